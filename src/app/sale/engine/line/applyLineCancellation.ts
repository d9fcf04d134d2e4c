/*
 * Cancels lines of the open sale, one alone or the rest of a combo, and then settles what this
 * changes for the others. Both commands find their lines in the current state and stop with an
 * error message if none is left to cancel. cancelLines then audits and marks them and moves their
 * surcharges, the new list goes into the store, and settleLines clears the selection and applies
 * the wholesale prices. The list must be stored before settleLines runs, because that step is
 * given no lines of its own.
 */
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { playSound } from '@/helper/Function/playSound'
import { refuseServiceOrderItemChange } from '@/order/rules/serviceOrderLines'
import { applyWholesalePrices } from '@/payment/pricing/wholesalePrices'
import { type CancelReason, describeReasonForAudit } from '@/sale/engine/cancellation/cancellationReason'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { moveSurchargeOffCancelledLines } from '@/sale/totals/moveSurchargeOffCancelledLines'
import type { SaleProduct } from '@/type/SaleProduct'
import type { CancellationRequest } from '@/type/SceneSale'
import { findLineIndex } from './findLineIndex'

/** Cancels one line. It stays in the list, struck through, or leaves it for the record of removed lines. */
export function applyItemCancellation(
  request: CancellationRequest,
  reason: CancelReason | null,
): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { productList, removedProductList } = getState().SceneSale
    const index = findLineIndex(productList, request.index, request.productInternalUuid)
    const line = productList[index]
    // Covers an index that finds nothing as well as a line cancelled before, which would otherwise
    // be audited and stamped a second time.
    if (!line || line.cancelled) {
      dispatch(updateSaleReducer({ interactiveError: 'Produto não encontrado para remoção.' }))
      return
    }
    // Asked before cancelLines, which already writes the audit entry: a refused change must leave
    // no trace of a cancellation.
    if (dispatch(refuseServiceOrderItemChange(line))) return

    // Works on the full list, so the surcharge can move to the other lines before this one is
    // taken out.
    const lines = cancelLines(productList, [index], request, reason)
    // Taken from the new list, as `line` above still lacks the cancellation marks.
    const cancelled = lines[index]
    // Only an explicit false takes the line out; true or undefined leaves it struck through. With
    // index 1 of A, B, C the list becomes A, C and B joins the removed ones. Both lists go in one
    // update, so no state shows the line in both or in neither.
    dispatch(
      updateSaleReducer(
        request.keepCancelled === false && cancelled
          ? { productList: lines.toSpliced(index, 1), removedProductList: [...removedProductList, cancelled] }
          : { productList: lines },
      ),
    )
    await dispatch(settleLines())
  })
}

/** Cancels what is left of a combo, which always stays in the list. */
export function applyComboCancellation(
  { comboInstanceUuid, comboGroupIndexes, ...request }: CancellationRequest,
  reason: CancelReason | null,
): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { productList } = getState().SceneSale
    // The instance id decides when there is one, and the indexes count only without it. With
    // neither, nothing belongs and the error below is shown.
    const belongs = (line: SaleProduct, index: number) =>
      comboInstanceUuid ? line.comboInstanceUuid === comboInstanceUuid : comboGroupIndexes?.includes(index)
    const indexes = productList.flatMap((line, index) => (!line.cancelled && belongs(line, index) ? [index] : []))
    if (indexes.length === 0) {
      dispatch(updateSaleReducer({ interactiveError: 'Itens do combo não encontrados para remoção.' }))
      return
    }
    dispatch(updateSaleReducer({ productList: cancelLines(productList, indexes, request, reason) }))
    await dispatch(settleLines())
  })
}

/** The lines with these cancelled and audited, and their surcharges in reais moved to the others. */
function cancelLines(
  productList: readonly SaleProduct[],
  indexes: readonly number[],
  { iduserpermission = null }: Pick<CancellationRequest, 'iduserpermission'>,
  reason: CancelReason | null,
): SaleProduct[] {
  // Taken once, so all lines of a combo carry the same time.
  const cancelled_at = trustedNow().toISOString()
  const lines = productList.map((line, index) => {
    if (!indexes.includes(index)) return line
    // One entry for each line, holding the line as it stood before the marks are added.
    registerSuspiciousAction('cancel-product', { product: line, iduserpermission, ...describeReasonForAudit(reason) })
    return { ...line, cancelled: true, cancelled_at, cancelled_by: iduserpermission }
  })
  // The indexes refer to the full list, so this has to run before any line is removed from it.
  return moveSurchargeOffCancelledLines(lines, indexes)
}

/** Fewer units may cost the others their wholesale price. */
function settleLines(): AppThunk<Promise<void>> {
  return async dispatch => {
    // The selection is a position, which may point to another line once one has left the list.
    dispatch(updateSaleReducer({ selectedProductListIndex: null }))
    // Awaited, so the command does not end, nor the sound play, before the prices are settled.
    await dispatch(applyWholesalePrices())
    playSound('productDelete')
  }
}
