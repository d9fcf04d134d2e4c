import type { AppState } from '@/core'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import type { SaleOperation, SaleStatus } from '@/type/sale'

/** Nothing has been entered yet. */
export function isSaleEmpty(_sale: SceneSaleState): boolean {
  throw new Error('isSaleEmpty is not filled in yet')
}

/** The sale is in its payment phase. */
export function isPaymentStatus(_status: SaleStatus | null, _lastStatus?: SaleStatus | null): boolean {
  throw new Error('isPaymentStatus is not filled in yet')
}

export function isPresaleManagementStatus(_status: SaleStatus | null): boolean {
  throw new Error('isPresaleManagementStatus is not filled in yet')
}

export function getStartOperation(_budget: HelperSettings['budget'], _operation: SaleOperation): SaleOperation {
  throw new Error('getStartOperation is not filled in yet')
}

/** A promotion club asks for the customer before the payment. */
export function isPromotionClubActive(_settings: HelperSettings): boolean {
  throw new Error('isPromotionClubActive is not filled in yet')
}

export function hasAlcoholicProduct(_state: AppState): boolean {
  throw new Error('hasAlcoholicProduct is not filled in yet')
}

/** Some line is made in a kitchen or another production place. */
export function hasProductionPlaceItems(_productList: readonly SaleProduct[]): Promise<boolean> {
  throw new Error('hasProductionPlaceItems is not filled in yet')
}
