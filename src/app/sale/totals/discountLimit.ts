import type { AppState } from '@/core/store'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { getOperatorDiscount } from '@/payment/pricing/keptDiscounts'
import type { UserRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SaleProduct } from '@/type/SaleProduct'
import { toCents } from './splitCents'

/** What operators gave away, measured against the prices before their changes. */
export interface GrantedDiscount {
  grantedCents: number
  referenceGrossCents: number
}

export interface GrantOptions {
  priceOverrideIndex?: number
  priceOverridePrice?: number
  explicitDiscount?: number
}

export interface LineGrantValues {
  price?: number
  unitDiscount?: number
}

export type PricedLine = Pick<SaleProduct, 'price' | 'quantity'> & Partial<SaleProduct>

/** Doubles that differ by less than this are the same grant. */
const TOLERANCE = 1e-6

/** The discount limit in percent, or null for none. A user's own limit rules over the store's. */
export function getMaxDiscountPercent(
  settings: HelperSettings,
  user: Partial<UserRecord> | null = null,
): number | null {
  const { max_discount_percent } = user ?? getLoggedUser() ?? {}
  return parsePositiveNumber(max_discount_percent) ?? parsePositiveNumber(settings.store.maxDiscountPercent)
}

function getReferencePrice(line: PricedLine): number {
  return Math.max(line.price_before_manual_edit ?? 0, line.price)
}

/** Manual price reductions and operator discounts; promotions, VIP prices, combos, clubs and vouchers give on the shop's account. */
export function calculateGrantedDiscount(
  productList: readonly PricedLine[],
  { priceOverrideIndex, priceOverridePrice, explicitDiscount }: GrantOptions = {},
): GrantedDiscount {
  let referenceGrossCents = 0
  let reductionCents = 0
  let discountCents = 0
  for (const [index, line] of productList.entries()) {
    if (line.cancelled) continue
    const referencePrice = getReferencePrice(line)
    const price = index === priceOverrideIndex ? (priceOverridePrice ?? line.price) : line.price
    referenceGrossCents += toCents(referencePrice * line.quantity)
    reductionCents += Math.max(0, toCents((referencePrice - price) * line.quantity))
    discountCents += toCents(getOperatorDiscount(line))
  }
  if (explicitDiscount !== undefined) discountCents = toCents(explicitDiscount)
  return { grantedCents: reductionCents + discountCents, referenceGrossCents }
}

export function isDiscountWithinLimit(
  { HelperSettings }: Pick<AppState, 'HelperSettings'>,
  {
    productList,
    permissionUser = null,
    ...options
  }: GrantOptions & { productList: readonly PricedLine[]; permissionUser?: Partial<UserRecord> | null },
): boolean {
  const limit = getMaxDiscountPercent(HelperSettings, permissionUser)
  if (limit === null) return true
  const { grantedCents, referenceGrossCents } = calculateGrantedDiscount(productList, options)
  return grantedCents <= Math.round((referenceGrossCents * limit) / 100)
}

/** A change that keeps or lowers the granted share never needs a permission, even above the limit. */
export function raisesGrantedShare(before: GrantedDiscount, after: GrantedDiscount): boolean {
  return after.grantedCents * before.referenceGrossCents > before.grantedCents * after.referenceGrossCents
}

function getUnitGrant(line: PricedLine, { price = line.price, unitDiscount }: LineGrantValues): number {
  const lineDiscount = line.unit_discount || (line.quantity > 0 ? (line.total_discount ?? 0) / line.quantity : 0)
  return Math.max(0, getReferencePrice(line) - price) + (unitDiscount ?? lineDiscount)
}

export function isLineDiscountOverLimit(
  settings: HelperSettings,
  line: PricedLine,
  values: LineGrantValues,
  user: Partial<UserRecord> | null = null,
): boolean {
  const limit = getMaxDiscountPercent(settings, user)
  return limit !== null && 100 * getUnitGrant(line, values) > getReferencePrice(line) * limit + TOLERANCE
}

/** The change raises what is given per unit, beyond the limit. */
export function isItemDiscountOverLimit(
  settings: HelperSettings,
  line: PricedLine,
  newValues: LineGrantValues,
  oldValues: LineGrantValues,
  user: Partial<UserRecord> | null = null,
): boolean {
  const isRaised = getUnitGrant(line, newValues) > getUnitGrant(line, oldValues) + TOLERANCE
  return isRaised && isLineDiscountOverLimit(settings, line, newValues, user)
}
