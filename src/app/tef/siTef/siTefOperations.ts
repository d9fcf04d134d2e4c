/** What the sale asks of SiTef on the desktop. */

import type { AppDispatch, AppState } from '@/core/store'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { formatNumber } from '@/helper/Function/numbers'
import { canOfferInstallments } from '@/tef/resolvePaymentMethodByCardModality'
import { describeTefFailure, type TefCardResult, TefError, UnansweredError } from '@/tef/TefCardResult'
import {
  getReversedType,
  getReversedValue,
  type ReversedPayment,
  type TefCharge,
  type TefReceipts,
} from '@/tef/TefClient'
import { tellUndoneCharges } from './discardSiTefRolledBackPayments'
import {
  createFiscalRecord,
  markSaleRecordDue,
  openSaleRecord,
  SALE_RECORD_KEY,
  type SiTefCharge,
  storeRecord,
} from './fiscalRecords'
import { createSiTefClient, SiTefClient } from './SiTefClient'
import { SITEF_FUNCTION, type SiTefOptions } from './SiTefConversation'
import { runWithSiTefLock, runWithSiTefSaleLock } from './siTefLock'

/** Charges a card or a Pix. The charge stays open until `finalizeSiTefTransaction` confirms or undoes it. */
export function startSiTefTransaction(
  state: AppState,
  dispatch: AppDispatch,
  charge: TefCharge,
): Promise<TefCardResult> {
  return runWithSiTefSaleLock(async () => {
    const [functionCode, options] = choosePaymentFunction(state, charge)
    const client = await createSiTefClient(state, dispatch)
    const record = await openSaleRecord()
    const result = await client
      .iniciaFuncaoSiTefInterativo(functionCode, charge.value, { ...options, transactionData: record })
      .catch(async error => {
        if (!(error instanceof TefError)) await undoUnheardCharge(client, dispatch)
        throw error
      })
    if (result.card_nsu || charge.method.type === 'pix') {
      const charges = [...record.charges, { tefmodel: 'sitef', card_nsu: result.card_nsu, value: charge.value }]
      await storeRecord(SALE_RECORD_KEY, { ...record, charges })
    } else await undoUnheardCharge(client, dispatch)
    return result
  }, 'begin')
}

function choosePaymentFunction(
  { SceneSale }: AppState,
  { method, installments }: TefCharge,
): [number, Partial<SiTefOptions>] {
  if (method.identifybycard) {
    const inFull = { paramAdic: '[10;17;18;19;27;28;34;35;];', somenteAVista: true, parcelas: 1 }
    const mayBeSplit = canOfferInstallments(SceneSale.paymentMethodList, method)
    return [SITEF_FUNCTION.anyCard, mayBeSplit ? { paramAdic: '[10;];' } : inFull]
  }
  if (method.type === 'debit-card' || method.type === 'voucher') return [SITEF_FUNCTION.debit, {}]
  if (method.type === 'credit-card') return [SITEF_FUNCTION.credit, { parcelas: installments }]
  if (method.type === 'pix') return [SITEF_FUNCTION.pix, {}]
  throw new TefError('Método de pagamento não suportado.')
}

/** An approval that the sale never heard of must not be confirmed with it; its other cards are undone, too. */
async function undoUnheardCharge(client: SiTefClient, dispatch: AppDispatch): Promise<void> {
  await dispatch(tellUndoneCharges('após uma falha do TEF', await client.undoSaleRecord()))
}

/**
 * Reverses a charge. The confirmation of the reversal also confirms the other cards of the open sale: from then on they
 * can only be reversed.
 */
export function cancelSiTefTransaction(
  state: AppState,
  dispatch: AppDispatch,
  payment: ReversedPayment,
): Promise<TefReceipts> {
  return runWithSiTefSaleLock(async () => {
    const client = await createSiTefClient(state, dispatch)
    const result = await client
      .iniciaFuncaoSiTefInterativo(SITEF_FUNCTION.reversal, '', {
        transactionData: await openSaleRecord(),
        metodo: getReversedType(payment),
        valor: formatNumber(getReversedValue(payment), 2, ',', ''),
        data: onlyNumbers(payment.card_receipt_date),
        documento: payment.card_nsu ?? '',
      })
      .catch(error => {
        throw error instanceof TefError ? error : new UnansweredError(describeTefFailure(error))
      })
    await client.confirmSaleRecord()
    return result
  }, 'keep')
}

/** Confirms or undoes all open charges of the sale, and answers them. */
export async function finalizeSiTefTransaction(
  state: AppState,
  dispatch: AppDispatch,
  confirm: boolean,
): Promise<SiTefCharge[]> {
  // Before the library is asked: whatever fails from here on, these charges are never undone.
  if (confirm) await markSaleRecordDue()
  return runWithSiTefSaleLock(() => {
    const client = new SiTefClient(state, dispatch)
    return confirm ? client.confirmSaleRecord() : client.undoSaleRecord()
  }, 'end')
}

/**
 * Opens the menu of SiTef. It runs under a fiscal record of its own, so that its end confirms no card of an unfinished
 * sale.
 */
export function startSiTefAdministrativeMenu(state: AppState, dispatch: AppDispatch): Promise<TefReceipts> {
  return runWithSiTefLock(async () => {
    const client = await createSiTefClient(state, dispatch)
    const transactionData = createFiscalRecord()
    const result = await client.iniciaFuncaoSiTefInterativo(SITEF_FUNCTION.menu, '', { transactionData })
    await client.finalizaFuncaoSiTefInterativo(true, transactionData)
    return result
  })
}
