import type { AppThunk } from '@/core/store'
import type { DocumentRecord } from '@/type/database'
import { assignProductionOrderNumber } from './assignProductionOrderNumber'
import { forgetKitchenOrdersOf, keepKitchenOrder } from './kitchenOrders'
import { postProductionOrder } from './postProductionOrder'
import { warnSendingFailed } from './productionWarnings'
import { sendWaitingOrder, warnOrderNotSent } from './sendWaitingOrder'
import { type AnswerOptions, takeProductionAnswer } from './takeProductionAnswer'

export interface ProductionOptions extends Pick<AnswerOptions, 'pizzaProductIds'> {
  /** The operator sends it again. */
  manual?: boolean
  salePriority?: boolean
}

/**
 * Has the Portal print a stored sale at the places that prepare its items. Never throws: the operator is told, and what
 * could not be sent is sent again when the line is back.
 */
export function sendDocumentToProduction(
  document: DocumentRecord,
  { manual, salePriority = false, pizzaProductIds }: ProductionOptions = {},
): AppThunk<Promise<{ sent: boolean }>> {
  return async (dispatch, getState) => {
    const { general, presale } = getState().HelperSettings
    const { iddocument } = document
    const fail = (error: unknown) => {
      const number = document.presale_identificator
      dispatch(manual ? warnSendingFailed(number, error) : warnOrderNotSent(iddocument, number, error))
      return { sent: false }
    }
    try {
      await assignProductionOrderNumber(document, String(general.terminalNumber ?? ''))
      if (!manual) await keepKitchenOrder({ iddocument, salePriority, pizzaProductIds })
    } catch (error) {
      return fail(error)
    }
    const sending = dispatch(manual ? sendAgain(document) : sendWaitingOrder(iddocument, document)).catch(fail)
    // Where the Portal numbers the orders, the coupon needs its answer.
    return presale.sharedAutonumber === false && !manual ? { sent: true } : sending
  }
}

function sendAgain(document: DocumentRecord): AppThunk<Promise<{ sent: boolean }>> {
  return async dispatch => {
    const answer = await postProductionOrder(document, { manual: true })
    await forgetKitchenOrdersOf(document.iddocument)
    return dispatch(takeProductionAnswer(document, answer, { keepsNumber: true }))
  }
}
