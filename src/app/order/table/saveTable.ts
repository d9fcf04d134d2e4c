import type { AppThunk } from '@/core/store'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { noticePreSaleFailure } from '@/order/portal/preSaleFailures'
import { savePreSale } from '@/order/presale/savePreSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { readTable, takeTableReading } from './readTable'
import { isTableClosed } from './tableState'

const FAILURE = 'Erro ao atualizar pré-venda'

/**
 * Sends what the guests ordered; false when the Portal does not have it. A waiter may have written to the table since
 * it was read: then it is read and saved once more. Runs inside a sale command.
 */
export function saveTable(isSecondTry = false): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const known = getState().SceneSale.selectedPreSale
    if (!known) return false
    // Nothing is added to a closed table, and the cashier may be changing it.
    if (isTableClosed(getState())) return true

    const outcome: { isSaved: boolean; conflict?: unknown } = { isSaved: false }
    const markSent = () => {
      outcome.isSaved = true
      const productList = getState().SceneSale.productList.map(line => ({ ...line, idpresale: known.idpresale }))
      return dispatch(updateSaleReducer({ productList }))
    }
    const onConflict = (error: unknown) => {
      outcome.conflict = error
    }
    await dispatch(savePreSale(markSent, false, { mustReachPortal: true, onConflict }))
    if (!outcome.conflict) return outcome.isSaved
    try {
      if (isSecondTry) throw outcome.conflict
      await dispatch(takeTableReading(await dispatch(awaitPortal(() => readTable(known)))))
    } catch (error) {
      noticePreSaleFailure(FAILURE, error)
      return false
    }
    return dispatch(saveTable(true))
  }
}
