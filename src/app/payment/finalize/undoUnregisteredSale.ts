import { navigateTo } from '@/core/history'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { isSaleScene } from '@/helper/Function/screen'
import { escapeHtml } from '@/helper/Function/text'
import { undoSalePayments } from '@/sale/engine/cancellation/undoSalePayments'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE, OPERATION_SALE_RETURN, type SaleOperation } from '@/type/sale'
import { queueSaleEndEvent } from './attemptTrail'
import type { UnnumberedDocumentError } from './registerDocument'
import { takeBackDocument } from './takeBackDocument'

/**
 * A sale without a number is no sale: nothing of it stays, the customer's money goes back, and the operator is told.
 * Answers what whoever started the finalization is told.
 */
export function undoUnregisteredSale(failure: UnnumberedDocumentError): AppThunk<Promise<Error>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const operation = failure.document.operation === 'sale' ? OPERATION_SALE : OPERATION_SALE_RETURN
    queueSaleEndEvent(sale, operation, null)
    // Before the payments: a start after a power cut finishes what is stored, and these are no longer sure.
    await takeBackDocument(sale)
    await dispatch(undoSalePayments())
    if (isSaleScene()) dispatch(showUnregisteredSale(operation, failure.message))
    await dispatch(resetSaleState({ releaseServiceOrderReservation: true }))
    return dispatch(leaveForMarketplace(sale, failure))
  }
}

function showUnregisteredSale(operation: SaleOperation, reason: string): AppThunk {
  const isReturn = operation === OPERATION_SALE_RETURN
  const word = isReturn ? 'devolução' : 'venda'
  const models = isReturn ? 'NF-e' : 'NFC-e/NF-e'
  return dialogShow({
    title: `${isReturn ? 'Devolução' : 'Venda'} não registrada`,
    text: `Não foi possível numerar e transmitir esta ${word}, e ela não será registrada.<br>Verifique a série e o número fiscal do caixa (${models}) e refaça a ${word}.<br><br>${escapeHtml(reason)}`,
  })
}

/** An order of a marketplace waits in its own scene to be billed again. */
function leaveForMarketplace({ ifoodOrder, food99Order }: SceneSaleState, failure: Error): AppThunk<Error> {
  return () => {
    if (!ifoodOrder && !food99Order) return failure
    if (isSaleScene()) navigateTo(ifoodOrder ? '/IFoodManager' : '/Food99Manager')
    return new Error(`Venda do pedido ${ifoodOrder ? 'iFood' : 'da 99Food'} não registrada.`, { cause: failure })
  }
}
