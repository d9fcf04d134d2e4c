/*
 * Builds the TefClient for one IntPos model, where a charge, a reversal and a menu request each
 * run on an IntPosCall of their own. Each sends its request, takes '0' in field 009-000 of the
 * reply as approval, and turns a refusal into a TefError. A charge or a reversal must then confirm
 * the approved reply through the same call. Trouble after the approval gets an error type other
 * than TefError, so that a caller can tell a refusal from an outcome in doubt. A charge also notes
 * in storage how far it came, before the request, after the approval and after the confirmation.
 */
import type { AppDispatch, AppState } from '@/core/store'
import { focusApp } from '@/helper/Function/appWindow'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatMoney } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { toCents } from '@/sale/totals/splitCents'
import { maskCardNumbers } from '@/tef/maskCardNumbers'
import { type TefCardResult, TefError, UnansweredError, UnconfirmedChargeError } from '@/tef/TefCardResult'
import {
  getReversedValue,
  type ReversedPayment,
  type TefCharge,
  type TefClient,
  type TefReceipts,
} from '@/tef/TefClient'
import { INITIAL_SALE_STATE } from '@/type/SceneSale'
import { IntPosCall } from './IntPosCall'
import { describeRefusal, type IntPosModel, type IntPosOperation, readReplyMessage } from './intPosDialects'
import { readIntPosField } from './intPosMessage'
import { buildChargeRequest, buildMenuRequest, buildReversalRequest } from './intPosRequests'
import { noteLastTransaction } from './lastTransaction'
import { readChargeReply } from './readChargeReply'

/** Elgin, Scope and PayGo on the desktop: clients that run beside the terminal and are spoken to through files. */
export function createIntPosClient(model: IntPosModel): TefClient {
  // Runs once for each operation, so the debug setting is read at that moment and not when the
  // client is built.
  const open = ({ HelperSettings }: AppState, dispatch: AppDispatch, operation: IntPosOperation) =>
    new IntPosCall(dispatch, model, operation, Boolean(HelperSettings.system.debug))
  return {
    async charge(state, dispatch, request) {
      dispatch(updateSaleReducer({ loading: true, loadingText: 'Iniciando comunicação...' }))
      try {
        // The await holds back the finally block until the charge has settled; returning the bare
        // promise would end the loading state while the terminal is still at work.
        return await charge(model, open(state, dispatch, 'venda'), dispatch, request)
      } finally {
        // Runs after a failure too, and puts back the text that the charge replaces with '__hide'.
        dispatch(updateSaleReducer({ loading: false, loadingText: INITIAL_SALE_STATE.loadingText }))
        if (model === 'elgin') focusApp()
      }
    },
    reverse: (state, dispatch, payment) => reverse(model, open(state, dispatch, 'cancelamento'), payment),
    openMenu: (state, dispatch) => openMenu(model, open(state, dispatch, 'administrativo')),
  }
}

/**
 * A reply without a readable status gives '' here and so counts as not approved.
 */
const isApproved = (reply: string) => readIntPosField(reply, '009-000') === '0'

async function charge(
  model: IntPosModel,
  call: IntPosCall,
  dispatch: AppDispatch,
  request: TefCharge,
): Promise<TefCardResult> {
  const { transactionId } = call
  // Written before the request goes out, so that a charge cut off from here on leaves its
  // identifier behind for the models that keep a record.
  noteLastTransaction(model, { transactionId })
  // From its acknowledgement on, the client shows screens of its own.
  const reply = await call.ask(buildChargeRequest(model, request), () =>
    dispatch(updateSaleReducer({ loadingText: '__hide' })),
  )
  if (!isApproved(reply)) throw new TefError(describeRefusal(model, 'venda', reply))
  // Must come before the confirmation, since that is what makes the client keep the charge.
  requireSameCharge(reply, toCents(request.value))

  const result = readChargeReply(model, reply)
  // The sale refuses a card without NSU. So its charge is not confirmed, and the client undoes it by itself.
  if (!result.card_nsu && request.method.type !== 'pix')
    return model === 'elgin' ? { ...result, raw_response: reply } : result

  const approved = {
    transactionId,
    controlCode: readIntPosField(reply, '027-000'),
    cardAcquirer: readIntPosField(reply, '010-000'),
  }
  noteLastTransaction(model, approved)
  // Awaited before the confirmation: if it rejects, the charge ends here unconfirmed, and the
  // stored record stays without `finished`.
  await request.onApproved(result)
  // By now onApproved has run with this result, so a failure may not look like a refusal; the
  // error takes the result along for the caller.
  await call.confirmIntPosTransaction(reply).catch(error => {
    throw new UnconfirmedChargeError(getErrorMessage(error), result)
  })
  // The record is replaced as a whole, so the fields of the approval are written again next to
  // `finished`.
  noteLastTransaction(model, { ...approved, finished: true })
  return result
}

/**
 * Throws when the client approved another charge than the one asked for. Nobody confirms it then, and the client
 * undoes it by itself.
 */
function requireSameCharge(reply: string, cents: number): void {
  // A reply without an amount passes, as there is nothing to compare. With 1250 cents asked,
  // '000001250' passes because Number drops the zeros, while '1300' throws and names both amounts.
  const approved = readIntPosField(reply, '003-000')
  if (approved === '' || Number(approved) === cents) return
  throw new TefError(
    `O TEF aprovou ${escapeHtml(formatMoney(Number(approved) / 100))} em vez de ${formatMoney(cents / 100)}. O pagamento não foi confirmado. Tente de novo.`,
  )
}

async function reverse(model: IntPosModel, call: IntPosCall, payment: ReversedPayment): Promise<TefReceipts> {
  const card = `${formatMoney(getReversedValue(payment))}, NSU ${payment.card_nsu}`
  // Never returns: it reports the details with card numbers masked, then throws. The thrown text
  // is escaped and leaves out the underlying error, which goes to the report alone.
  const leaveUnanswered = (what: string, error: unknown) => {
    reportError('high', 'tef', `${what} (${card}): ${maskCardNumbers(getErrorMessage(error))}`)
    throw new UnansweredError(`${what} (${escapeHtml(card)}).`)
  }
  // Only silence is turned into the reversal's own UnansweredError; other errors of the call pass
  // through unchanged.
  const reply = await call.ask(buildReversalRequest(model, payment)).catch(error => {
    if (!(error instanceof UnansweredError)) throw error
    return leaveUnanswered('O TEF não respondeu ao pedido de estorno', error)
  })
  // Must come before the approval test, which would take an empty status for a refusal although
  // the reversal may have gone through.
  if (!readIntPosField(reply, '009-000')) leaveUnanswered('O TEF deu uma resposta ilegível ao estorno', reply)
  if (!isApproved(reply)) throw new TefError(describeRefusal(model, 'cancelamento', reply))
  // A client undoes a reversal that nobody confirmed to it, and the card stays charged. Without an acknowledgement
  // nobody knows whether it got the confirmation.
  await call
    .confirmIntPosTransaction(reply)
    .catch(error => leaveUnanswered('O TEF aprovou o estorno, mas não respondeu à confirmação', error))
  return { customer_print: readIntPosField(reply, '713'), store_print: readIntPosField(reply, '715') }
}

/**
 * Unlike a charge or a reversal, an approved menu reply is not confirmed from here.
 */
async function openMenu(model: IntPosModel, call: IntPosCall): Promise<TefReceipts | true> {
  const reply = await call.ask(buildMenuRequest())
  // The list has three entries in this order; a part that the reply lacks is an empty string.
  if (isApproved(reply)) return { printList: ['029', '713', '715'].map(key => readIntPosField(reply, key)) }
  // Leaving the menu also arrives as a reply without approval; `true` stands for an ending with
  // nothing to print, and printTefReceipts returns at once on it.
  if (readReplyMessage(model, reply).toLowerCase() === 'operacao cancelada') return true
  throw new TefError(describeRefusal(model, 'administrativo', reply))
}
