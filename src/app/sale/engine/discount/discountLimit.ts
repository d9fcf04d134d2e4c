/*
 * Declares the shapes that describe what operators give away, and the signatures that work on
 * them. A GrantedDiscount keeps the amount given beside the amount that it is measured against, so
 * that two states of a sale can be compared by share and not by amount alone. Some signatures take
 * the lines of a whole sale, others a single line with the values wanted for it.
 */
import type { AppState } from '@/core'
import type { UserRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SaleProduct } from '@/type/SaleProduct'

/** What operators gave away, measured against the prices before their changes. */
export interface GrantedDiscount {
  grantedCents: number
  referenceGrossCents: number
}

/**
 * Each field may be left out, and calculateGrantedDiscount takes an empty object by default, so a
 * list of lines alone makes a full call.
 */
export interface GrantOptions {
  priceOverrideIndex?: number
  priceOverridePrice?: number
  explicitDiscount?: number
}

/**
 * Both are optional: a caller may name a price, a discount per unit, or the two together.
 */
export interface LineGrantValues {
  price?: number
  unitDiscount?: number
}

/** The discount limit in percent, or null for none. */
export function getMaxDiscountPercent(_settings: HelperSettings, _user?: Partial<UserRecord> | null): number | null {
  throw new Error('getMaxDiscountPercent is not filled in yet')
}

export function calculateGrantedDiscount(
  _productList: readonly SaleProduct[],
  _options: GrantOptions = {},
): GrantedDiscount {
  throw new Error('calculateGrantedDiscount is not filled in yet')
}

export function isDiscountWithinLimit(
  _state: AppState,
  _change: GrantOptions & { productList: readonly SaleProduct[]; permissionUser?: Partial<UserRecord> | null },
): boolean {
  throw new Error('isDiscountWithinLimit is not filled in yet')
}

export function raisesGrantedShare(_before: GrantedDiscount, _after: GrantedDiscount): boolean {
  throw new Error('raisesGrantedShare is not filled in yet')
}

/** The change raises what is given per unit, beyond the limit. */
export function isItemDiscountOverLimit(
  _settings: HelperSettings,
  _line: SaleProduct,
  _newValues: LineGrantValues,
  _oldValues: LineGrantValues,
  _user?: Partial<UserRecord> | null,
): boolean {
  throw new Error('isItemDiscountOverLimit is not filled in yet')
}

export function isLineDiscountOverLimit(
  _settings: HelperSettings,
  _line: SaleProduct,
  _values: LineGrantValues,
  _user?: Partial<UserRecord> | null,
): boolean {
  throw new Error('isLineDiscountOverLimit is not filled in yet')
}
