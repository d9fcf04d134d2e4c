import type { PortalOptions } from '@/sync'
import type { StoredSettings } from '@/type/HelperSettings'
import { unbuilt } from '../unbuilt'

/** Whether the Portal answers this terminal. */
export async function checkServerStatus(_state: { HelperSettings: StoredSettings }): Promise<boolean> {
  return unbuilt('checkServerStatus')
}

/** The Portal's stock of a product; absent when it has none. Failures go to the caller. */
export async function getProductStock(_idproduct: string, _options: PortalOptions = {}): Promise<number | undefined> {
  return unbuilt('getProductStock')
}

export interface ProductCodeStatus {
  reason?: 'no-price' | 'variation-parent' | 'inactive' | 'eligible' | null
  name?: string | null
}

/** Why a code is not sellable here, as the Portal tells; null when it does not say. Failures go to the caller. */
export async function getProductCodeStatus(
  _code: string,
  _preferEan = false,
  _options: PortalOptions = {},
): Promise<ProductCodeStatus | null> {
  return unbuilt('getProductCodeStatus')
}

export interface ProductStock {
  idproduct: string
  stock: number
}

/** The stock of several products at once. Failures go to the caller. */
export async function getProductStockList(
  _products: readonly { idproduct: string; plucode?: string | null }[],
): Promise<ProductStock[]> {
  return unbuilt('getProductStockList')
}
