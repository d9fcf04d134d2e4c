import type { AppThunk } from '@/core'
import type { ReductionInfo } from '@/sale/item'
import type { UserRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { CancellationRequest, SceneSaleState } from '@/type/SceneSale'

export function decreaseProductQuantity(
  _index: number | null,
  _lineUuid: string | null = null,
  _info: ReductionInfo | null = null,
): AppThunk<Promise<void>> {
  throw new Error('decreaseProductQuantity is not filled in yet')
}

export function increaseProductQuantity(
  _index: number | null,
  _lineUuid: string | null = null,
): AppThunk<Promise<void>> {
  throw new Error('increaseProductQuantity is not filled in yet')
}

/** Opens the quantity entry for a line. */
export function editLineQuantity(_index: number): AppThunk<Promise<void>> {
  throw new Error('editLineQuantity is not filled in yet')
}

/** Quantities taken out of this sale are recorded, and may need a supervisor. */
export function isQuantityReductionRecorded(_sale: SceneSaleState, _saleModel: string): boolean {
  throw new Error('isQuantityReductionRecorded is not filled in yet')
}

/** Gives the info at once when nobody has to allow the reduction; else asks, and `continueQuantityReduction` goes on. */
export function requestQuantityReduction(
  _request: Omit<CancellationRequest, 'target'>,
  _onRefused?: () => unknown,
  _permissionUser: UserRecord | null = null,
): AppThunk<Promise<ReductionInfo | null>> {
  throw new Error('requestQuantityReduction is not filled in yet')
}

export function continueQuantityReduction(
  _request: Omit<CancellationRequest, 'target'>,
  _info: ReductionInfo,
): AppThunk<Promise<void>> {
  throw new Error('continueQuantityReduction is not filled in yet')
}

/** Audits what was taken out of a line and gives its record for `removedProductList`. */
export function buildRemovedQuantityRecord(
  _line: SaleProduct,
  _previousQuantity: number,
  _newQuantity: number,
  _info: ReductionInfo,
): SaleProduct {
  throw new Error('buildRemovedQuantityRecord is not filled in yet')
}

/** Gives the line being edited the quantity that was typed. */
export function changeLineQuantity(_done?: () => void, _info: ReductionInfo | null = null): AppThunk<Promise<void>> {
  throw new Error('changeLineQuantity is not filled in yet')
}
