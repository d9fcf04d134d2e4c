import { sumOf } from '@/helper/Function/lists'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { perUnit } from '@/sale/totals/perUnit'
import { getLineGrossCents, splitByLargestRemainder, splitWithinCaps, toCents } from '@/sale/totals/splitCents'
import type { SaleProduct } from '@/type/SaleProduct'
import { getKeptDiscount, getKeptSaleDiscount } from './keptDiscounts'

export interface DocumentDiscountRequest {
  productList: readonly SaleProduct[]
  totalFinal: number
  /** In reais. */
  value: number
  /** On top of the discounts that the lines have, instead of in their place. */
  addToCurrent: boolean
  /** Only lines of these products; empty for all. */
  idproducts: readonly string[]
}

export interface SpreadDiscount {
  productList: SaleProduct[]
  /** Cents that this discount adds. */
  addedCents: number
  /** The sale's new total discount, in cents. */
  totalCents: number
}

/** A line on which the discount may lie, in cents. */
interface Place {
  index: number
  quantity: number
  gross: number
  /** What the line can bear after its promotions. */
  maximum: number
  /** Its discount when the splitting begins; an operator's discount that is replaced is gone by then. */
  start: number
}

const SMALLEST_QUANTITY = 0.0001
const sumDiscounts = (lines: readonly SaleProduct[]) => sumOf(lines.map(line => toCents(line.total_discount)))

/** Spreads a discount on the whole sale over its lines; null when no line may take it. At least a cent stays due. */
export function spreadDocumentDiscount(request: DocumentDiscountRequest): SpreadDiscount | null {
  const { productList, totalFinal, value, addToCurrent } = request
  const places = findPlaces(request)
  if (places.length === 0) return null

  const current = sumDiscounts(productList.filter(line => !line.cancelled))
  // What would be due without any discount: promotions are off it already.
  const highest = Math.max(0, toCents(totalFinal) + current - 1)
  const takingPart = sumDiscounts(places.flatMap(place => productList[place.index] ?? []))
  const base = addToCurrent ? current : current - takingPart + sumOf(places.map(place => place.start))
  const addedCents = Math.min(toCents(value), Math.max(0, highest - base))
  const totalCents = base + addedCents

  const discounts = spreadOverPlaces(places, totalCents - (current - takingPart))
  const discounted = [...productList]
  for (const [position, place] of places.entries()) {
    const line = productList[place.index]
    if (line) discounted[place.index] = setDiscount(line, place, discounts[position] ?? 0, request)
  }
  return { productList: discounted, addedCents, totalCents }
}

/** The smallest quantity first: it gets the odd cent. */
function findPlaces({ productList, addToCurrent, idproducts }: DocumentDiscountRequest): Place[] {
  const places = productList.flatMap((line, index) => {
    if (line.cancelled || (idproducts.length > 0 && !idproducts.includes(line.idproduct))) return []
    const quantity = Math.max(parseNumber(line.quantity) ?? 0, SMALLEST_QUANTITY)
    const gross = getLineGrossCents(line)
    const promotion = toCents(line.total_promotion ?? (line.unit_promotion ?? 0) * quantity)
    const maximum = Math.max(0, gross - promotion)
    const start = Math.min(toCents(addToCurrent ? line.total_discount : getKeptDiscount(line)), maximum)
    return [{ index, quantity, gross, maximum, start }]
  })
  return places.sort((a, b) => a.quantity - b.quantity)
}

/** In proportion to what the lines are worth; what is too much for one goes where there is still room. */
function spreadOverPlaces(places: readonly Place[], total: number): number[] {
  const added = total - sumOf(places.map(place => place.start))
  const shares = splitByLargestRemainder(
    Math.max(0, added),
    places.map(place => place.gross),
  )
  const borne = places.map(({ start, maximum }, index) => Math.min(start + (shares[index] ?? 0), maximum))
  const moved = splitWithinCaps(
    total - sumOf(borne),
    places.map(({ maximum }, index) => maximum - (borne[index] ?? 0)),
  )
  return borne.map((cents, index) => cents + (moved[index] ?? 0))
}

function setDiscount(
  line: SaleProduct,
  { start }: Place,
  cents: number,
  { addToCurrent, idproducts }: DocumentDiscountRequest,
): SaleProduct {
  const total = cents / 100
  const ofSale = (cents - start) / 100 + (addToCurrent ? (line.prorated_discount ?? 0) : getKeptSaleDiscount(line))
  const prorated = idproducts.length > 0 ? Math.min(line.prorated_discount ?? 0, total) : ofSale
  return {
    ...line,
    total_discount: total,
    unit_discount: perUnit(total, line.quantity),
    prorated_discount: Math.max(0, roundDecimals(prorated, 2)),
  }
}
