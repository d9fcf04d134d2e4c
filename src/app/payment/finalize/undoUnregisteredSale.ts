import { navigateTo } from '@/core/history'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { deleteDocumentWithLines } from '@/helper/Database/deleteDocumentWithLines'
import { isSaleScene } from '@/helper/Function/screen'
import { escapeHtml } from '@/helper/Function/text'
import { deleteServiceReceipt } from '@/payment/records/serviceReceipt'
import { undoSalePayments } from '@/sale/engine/cancellation/undoSalePayments'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE, OPERATION_SALE_RETURN, type SaleOperation } from '@/type/sale'
import { queueSaleEndEvent } from './attemptTrail'
import { reopenBudget } from './firstTry'
import type { UnnumberedDocumentError } from './registerDocument'
import { withdrawFromPortal } from './withdrawFromPortal'

/**
 * A sale without a number is no sale: nothing of it stays, the customer's money goes back, and the operator is told.
 * Answers what whoever started the finalization is told.
 */
export function undoUnregisteredSale(failure: UnnumberedDocumentError): AppThunk<Promise<Error>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const operation = failure.document.operation === 'sale' ? OPERATION_SALE : OPERATION_SALE_RETURN
    queueSaleEndEvent(sale, operation, null)
    await dispatch(undoSalePayments())
    await reopenBudget(sale)
    await deleteServiceReceipt(failure.document.iddocument)
    await deleteDocumentWithLines(failure.document.iddocument)
    void dispatch(withdrawFromPortal(failure.document.iddocument))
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
