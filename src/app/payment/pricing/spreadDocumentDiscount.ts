import { sumOf } from '@/helper/Function/lists'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { perUnit } from '@/sale/totals/perUnit'
import { getLineGrossCents, toCents } from '@/sale/totals/splitCents'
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
  /** What no sale discount takes away. */
  floor: number
  /** Its discount when the splitting begins. */
  start: number
  discount: number
}

const SMALLEST_QUANTITY = 0.0001
const sumDiscounts = (lines: readonly SaleProduct[]) => sumOf(lines.map(line => toCents(line.total_discount)))

/** Spreads a discount on the whole sale over its lines; null when no line may take it. At least a cent stays due. */
export function spreadDocumentDiscount(request: DocumentDiscountRequest): SpreadDiscount | null {
  const { productList, totalFinal, value, addToCurrent, idproducts } = request
  const lines = productList.filter(line => !line.cancelled)
  const places = findPlaces(request)
  if (places.length === 0) return null

  const current = sumDiscounts(lines)
  // What would be due without any discount: promotions are off it already.
  const highest = Math.max(0, toCents(totalFinal) + current - 1)

  const keptElsewhere =
    idproducts.length > 0 ? current - sumDiscounts(places.flatMap(place => productList[place.index] ?? [])) : 0
  const base = addToCurrent ? current : keptElsewhere + sumOf(places.map(place => place.floor))
  const addedCents = Math.min(toCents(value), highest, Math.max(0, highest - base))
  const totalCents = base + addedCents

  spreadByGross(places, addedCents)
  const missing = () =>
    totalCents - keptBesides(places, lines, productList) - sumOf(places.map(place => place.discount))
  if (missing() > 0) spreadByRoom(places, missing())
  settle(places, missing())

  const discounted = [...productList]
  for (const place of places) {
    const line = productList[place.index]
    if (line) discounted[place.index] = setDiscount(line, place, request)
  }
  return { productList: discounted, addedCents, totalCents }
}

function findPlaces({ productList, addToCurrent, idproducts }: DocumentDiscountRequest): Place[] {
  return productList.flatMap((line, index) => {
    if (line.cancelled || (idproducts.length > 0 && !idproducts.includes(line.idproduct))) return []
    const quantity = Math.max(parseNumber(line.quantity) ?? 0, SMALLEST_QUANTITY)
    const gross = getLineGrossCents(line)
    const promotion = toCents(line.total_promotion ?? (line.unit_promotion ?? 0) * quantity)
    const maximum = Math.max(0, gross - promotion)
    const floor = Math.min(toCents(getKeptDiscount(line)), maximum)
    const start = addToCurrent ? toCents(line.total_discount) : floor
    return [{ index, quantity, gross, maximum, floor, start, discount: start }]
  })
}

/** The discounts of the lines that take no part. */
function keptBesides(
  places: readonly Place[],
  lines: readonly SaleProduct[],
  productList: readonly SaleProduct[],
): number {
  const taking = new Set(places.map(place => productList[place.index]))
  return sumDiscounts(lines.filter(line => !taking.has(line)))
}

/** In proportion to what the lines are worth; a line at its maximum leaves its part to the others. */
function spreadByGross(places: readonly Place[], amount: number): void {
  const total = sumOf(places.map(place => place.gross)) || 1
  const shares = places.map(place => {
    const remainder = (amount * place.gross) % total
    return { place, remainder, cents: (amount * place.gross - remainder) / total }
  })
  let leftover = amount - sumOf(shares.map(share => share.cents))
  const byRemainder = [...shares].sort((a, b) => b.remainder - a.remainder || a.place.quantity - b.place.quantity)
  for (const share of byRemainder) {
    if (leftover <= 0) break
    if (share.place.start + share.cents + 1 > share.place.maximum) continue
    share.cents += 1
    leftover -= 1
  }
  for (const { place, cents } of shares) place.discount = Math.min(place.start + cents, place.maximum)
}

/** What found no place goes where there is still room, in proportion to it. */
function spreadByRoom(places: readonly Place[], amount: number): void {
  const open = places.map(place => ({ place, room: place.maximum - place.discount })).filter(({ room }) => room > 0)
  const total = sumOf(open.map(({ room }) => room))
  if (total === 0) return
  const shares = open.map(({ place, room }) => ({
    place,
    room,
    remainder: (amount * room) % total,
    cents: Math.min(Math.floor((amount * room) / total), room),
  }))
  let leftover = amount - sumOf(shares.map(share => share.cents))
  const byRemainder = [...shares].sort(
    (a, b) => b.remainder - a.remainder || b.room - a.room || a.place.quantity - b.place.quantity,
  )
  for (const share of byRemainder) {
    if (leftover <= 0) break
    if (share.cents >= share.room) continue
    share.cents += 1
    leftover -= 1
  }
  for (const { place, cents } of shares) place.discount += cents
}

/** Brings every line within its bounds and the sum to the amount, as far as the lines can bear it. */
function settle(places: readonly Place[], missing: number): void {
  let left = missing
  for (const place of places) {
    const bounded = Math.min(Math.max(place.discount, place.floor), place.maximum)
    left -= bounded - place.discount
    place.discount = bounded
  }
  for (const place of [...places].sort((a, b) => a.quantity - b.quantity || a.index - b.index)) {
    if (left === 0) break
    const change =
      left > 0 ? Math.min(left, place.maximum - place.discount) : Math.max(left, place.floor - place.discount)
    place.discount += change
    left -= change
  }
}

function setDiscount(
  line: SaleProduct,
  place: Place,
  { addToCurrent, idproducts }: DocumentDiscountRequest,
): SaleProduct {
  const total = place.discount / 100
  const before = addToCurrent
    ? (line.prorated_discount ?? 0) + (place.discount - place.start) / 100
    : (place.discount - place.floor) / 100 + getKeptSaleDiscount(line)
  const prorated = idproducts.length > 0 ? Math.min(line.prorated_discount ?? 0, total) : before
  return {
    ...line,
    total_discount: total,
    unit_discount: perUnit(total, line.quantity),
    prorated_discount: Math.max(0, roundDecimals(prorated, 2)),
  }
}
