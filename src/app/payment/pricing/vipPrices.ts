import type { AppState, AppThunk } from '@/core/store'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { isRecord, parseJson } from '@/helper/Function/json'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import { isPaidPreSale } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { VipLimit } from '@/type/promotion'
import type { SaleProduct } from '@/type/SaleProduct'
import { OPERATION_SALE_RETURN } from '@/type/sale'
import { getComplementsPrice } from './getComplementsPrice'
import { isMarketplaceSale } from './isMarketplaceSale'
import { takesSpecialPrice } from './takesSpecialPrice'

export const VIP_LABEL = 'Preço VIP'

/** The VIP promotion that a line gets. */
interface VipOffer {
  id: string
  unitDiscount: number
  quantity: number
  isLimited: boolean
}

/** Every line with the best VIP price that is open to it, or without one; the same list when nothing changes. */
export function computeVipPrices(
  lines: SaleProduct[],
  vipCustomer: boolean,
  vipLimits: readonly VipLimit[] = [],
  now: Date = trustedNow(),
): SaleProduct[] {
  const moment = vipCustomer ? dateLibrary(now).format('YYYY-MM-DD HH:mm:ss') : ''
  const remaining = new Map(vipLimits.map(limit => [limit.idvippromotion, Math.max(0, limit.remaining)]))
  const priced = lines.map(line => {
    if (line.cancelled) return line
    if (line.verantis_benefit_applied) return withoutVipUnderClubBenefit(line)
    const offer = getQuotedOffer(line, remaining) ?? (vipCustomer ? findBestOffer(line, moment, remaining) : null)
    if (offer?.isLimited) remaining.set(offer.id, roundDecimals((remaining.get(offer.id) ?? 0) - offer.quantity, 3))
    return offer || line.total_vip_discount ? withOffer(line, offer) : line
  })
  return priced.every((line, index) => line === lines[index]) ? lines : priced
}

/** What a loaded line was promised stays, whoever is identified by now, and uses up its limit. Such a line names no others. */
function getQuotedOffer(line: SaleProduct, remaining: ReadonlyMap<string, number>): VipOffer | null {
  const { id_vip_promotion: id, total_vip_discount: total, vip_quantity: quantity, vip_promotions } = line
  if (vip_promotions || !id || !total || !quantity || !takesSpecialPrice(line)) return null
  return { id, unitDiscount: total / quantity, quantity, isLimited: remaining.has(id) }
}

function findBestOffer(line: SaleProduct, moment: string, remaining: ReadonlyMap<string, number>): VipOffer | null {
  if (!line.vip_promotions || !takesSpecialPrice(line) || !(line.quantity > 0 && line.price > 0)) return null
  const stored: unknown = typeof line.vip_promotions === 'string' ? parseJson(line.vip_promotions) : line.vip_promotions
  const asMoment = (time: unknown) => String(time).replace('T', ' ').slice(0, 19)
  let best: VipOffer | null = null
  for (const { id, mode, value, start, end, limit } of Array.isArray(stored) ? stored.filter(isRecord) : []) {
    if (!id || (start && moment < asMoment(start)) || (end && moment >= asMoment(end))) continue
    const isLimited = limit !== null && limit !== undefined
    const quantity = roundDecimals(Math.min(line.quantity, isLimited ? (remaining.get(String(id)) ?? 0) : Infinity), 3)
    const unitDiscount = getUnitDiscount(line, mode, parseNumber(value) ?? 0)
    const isBetter = roundDecimals(unitDiscount * quantity - (best ? best.unitDiscount * best.quantity : 0), 8) > 0
    if (isBetter) best = { id: String(id), unitDiscount, quantity, isLimited }
  }
  return best
}

/** A VIP price is that of the product: its complements are still paid. */
function getUnitDiscount({ price, complements }: SaleProduct, mode: unknown, value: number): number {
  if (value <= 0) return 0
  if (mode === 'price') return Math.max(0, price - getComplementsPrice(complements) - value)
  return mode === 'percent' && value < 100 ? (price * value) / 100 : 0
}

/**
 * Like `toCents`, but true halves go up. A VIP discount is a difference or a percentage of prices: 1,005 is a whole half cent to
 * the customer, and 100,49999999999999 cents to a double.
 */
const inCents = (amount: number) => Math.round(roundDecimals(amount * 100, 6))

/** The VIP discount is a part of the line's promotion, and leaves at least a cent to pay. */
function withOffer(line: SaleProduct, offer: VipOffer | null): SaleProduct {
  const { price, quantity } = line
  const base = Math.max(0, roundDecimals((line.unit_promotion || 0) - (line.vip_unit_discount ?? 0), 8))
  const discount = line.total_discount ?? line.unit_discount * quantity
  const room = Math.round(price * quantity * 100) - inCents(discount) - inCents(base * quantity) - 1
  const total = offer ? Math.max(0, Math.min(inCents(offer.unitDiscount * offer.quantity), room)) / 100 : 0
  const given = total > 0 ? offer : null
  const fields = {
    total_vip_discount: total,
    vip_unit_discount: given ? roundDecimals(total / quantity, 8) : 0,
    vip_quantity: given?.quantity ?? 0,
    id_vip_promotion: given?.id ?? null,
  }
  const isSame =
    fields.total_vip_discount === (line.total_vip_discount ?? 0) &&
    fields.vip_unit_discount === (line.vip_unit_discount ?? 0) &&
    fields.vip_quantity === (line.vip_quantity ?? 0) &&
    fields.id_vip_promotion === (line.id_vip_promotion ?? null)
  if (isSame) return line
  return {
    ...line,
    ...fields,
    unit_promotion: roundDecimals(base + fields.vip_unit_discount, 8),
    total_promotion: roundDecimals(base * quantity + total, 4),
    applied_promotions: setLabel(line.applied_promotions, given !== null),
  }
}

function setLabel(labels: string | null | undefined, isVip: boolean): string | null {
  const others = (labels ?? '').split('\n').filter(label => label.trim() && label !== VIP_LABEL)
  return [...others, ...(isVip ? [VIP_LABEL] : [])].join('\n') || null
}

/** The club's benefit takes the place of the VIP price, also in the values kept for taking that benefit back. */
function withoutVipUnderClubBenefit(line: SaleProduct): SaleProduct {
  const { vip_unit_discount: unit = 0, total_vip_discount: total = 0 } = line
  if (!total) return line
  const lessUnit = (value = 0) => Math.max(0, roundDecimals(value - unit, 8))
  const lessTotal = (value = 0) => Math.max(0, roundDecimals(value - total, 4))
  return {
    ...line,
    total_vip_discount: 0,
    vip_unit_discount: 0,
    vip_quantity: 0,
    id_vip_promotion: null,
    unit_promotion: lessUnit(line.unit_promotion),
    total_promotion: lessTotal(line.total_promotion),
    applied_promotions: setLabel(line.applied_promotions, false),
    ...(line.verantis_discount_total !== undefined && {
      verantis_previous_unit_promotion: lessUnit(line.verantis_previous_unit_promotion),
      verantis_previous_total_promotion: lessTotal(line.verantis_previous_total_promotion),
      verantis_previous_applied_promotions: setLabel(line.verantis_previous_applied_promotions, false),
    }),
  }
}

/** A return gives back what was paid; a marketplace's order and a presale paid in full cost what was paid for them. */
export function arePricesFixed(sale: AppState['SceneSale']): boolean {
  return sale.operation === OPERATION_SALE_RETURN || isMarketplaceSale(sale) || isPaidPreSale(sale)
}

/** Gives the sale's lines their VIP prices, or takes them back. */
export function applyVipPrices(): AppThunk {
  return (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    if (arePricesFixed(sale)) return
    const productList = computeVipPrices(sale.productList, sale.vipCustomer, sale.vipLimits)
    if (productList !== sale.productList) dispatch(updateSaleReducer({ productList }))
  }
}

/** Whether the line costs less at its VIP price than it would at its wholesale price. */
export function isVipBelowWholesale(line: SaleProduct): boolean {
  const vipCents = inCents(line.total_vip_discount ?? 0)
  const wholesalePrice = Number(line.wholesale_price) + getComplementsPrice(line.complements)
  return vipCents > 0 && inCents(line.price * line.quantity) - vipCents < inCents(wholesalePrice * line.quantity)
}

/** What a stored line says of its VIP price. A return gives back the share of what comes back. */
export function vipDocumentFields(line: SaleProduct, maxDiscount: number, isReturn: boolean) {
  const base = isReturn && line.vip_return_base?.quantity ? line.vip_return_base : null
  const ratio = base ? Math.min(1, line.quantity / base.quantity) : 1
  const { vip_quantity = 0, total_vip_discount = 0 } = base ?? line
  const discount = Math.min(roundDecimals(total_vip_discount * ratio, 2), maxDiscount)
  if (!(discount > 0)) return { id_vip_promotion: null, vip_quantity: 0, total_vip_discount: 0 }
  return {
    id_vip_promotion: line.id_vip_promotion ?? null,
    vip_quantity: roundDecimals(vip_quantity * ratio, 3),
    total_vip_discount: discount,
  }
}
