/** What the sale asks of SiTef on the desktop. */

import type { AppDispatch, AppState } from '@/core/store'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { formatNumber } from '@/helper/Function/numbers'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { canOfferInstallments } from '@/tef/resolvePaymentMethodByCardModality'
import { describeTefFailure, type TefCardResult, TefError, UnansweredError } from '@/tef/TefCardResult'
import {
  getReversedType,
  getReversedValue,
  type ReversedPayment,
  type TefCharge,
  type TefReceipts,
} from '@/tef/TefClient'
import { isSameCharge } from '@/type/CardCharge'
import { tellUndoneCharges } from './discardSiTefRolledBackPayments'
import {
  createFiscalRecord,
  hasOpenCharges,
  markSaleRecordAbandoned,
  markSaleRecordDue,
  openSaleRecord,
  readSaleRecord,
  SALE_RECORD_KEY,
  type SiTefCharge,
  storeRecord,
} from './fiscalRecords'
import { createSiTefClient, SiTefClient } from './SiTefClient'
import { SITEF_FUNCTION, type SiTefOptions } from './SiTefConversation'
import { runWithSiTefLock, runWithSiTefSaleLock } from './siTefLock'

/** The charge stopped because other cards of the sale were undone; the operator has been told. */
export const OTHER_CARDS_UNDONE = 'SITEF_OTHER_CARDS_UNDONE'

/** Charges a card or a Pix. The charge stays open until `finalizeSiTefTransaction` confirms or undoes it. */
export function startSiTefTransaction(
  state: AppState,
  dispatch: AppDispatch,
  charge: TefCharge,
): Promise<TefCardResult> {
  return runWithSiTefSaleLock(async () => {
    const [functionCode, options] = choosePaymentFunction(state, charge)
    const client = await createSiTefClient(state, dispatch)
    if (client.undoneByConfiguration.length > 0) {
      throw new TefError('Os outros cartões desta venda foram desfeitos pelo TEF.', OTHER_CARDS_UNDONE)
    }
    const record = await openSaleRecord()
    const result = await client
      .iniciaFuncaoSiTefInterativo(functionCode, charge.value, { ...options, transactionData: record })
      .catch(error => cleanUpAfter(error, client, dispatch))
    if (result.card_nsu || charge.method.type === 'pix') {
      const charges = [...record.charges, { tefmodel: 'sitef', card_nsu: result.card_nsu, value: charge.value }]
      await storeRecord(SALE_RECORD_KEY, { ...record, charges })
    } else await undoSaleRecord(client, dispatch)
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

/**
 * Undoes what a failed function may have left: an approval that nobody heard of. After a plain refusal (`TefError`)
 * there is none, and the sale's other cards, which would be undone with it, are left alone.
 */
async function cleanUpAfter(error: unknown, client: SiTefClient, dispatch: AppDispatch): Promise<never> {
  if (!(error instanceof TefError) || !hasOpenCharges()) await undoSaleRecord(client, dispatch)
  throw error
}

/** What a failed function left under the sale's record must not be confirmed with the sale; the other cards go too. */
async function undoSaleRecord(client: SiTefClient, dispatch: AppDispatch): Promise<void> {
  try {
    await markSaleRecordAbandoned()
    await dispatch(tellUndoneCharges('após uma falha do TEF', await client.undoSaleRecord()))
  } catch (error) {
    reportCaughtError('high', 'tef', 'Transação do TEF que falhou não pôde ser desfeita', error)
  }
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
    if (client.undoneByConfiguration.some(charge => isSameCharge(charge, payment))) return {}
    const result = await client
      .iniciaFuncaoSiTefInterativo(SITEF_FUNCTION.reversal, '', {
        transactionData: await openSaleRecord(),
        metodo: getReversedType(payment),
        valor: formatNumber(getReversedValue(payment), 2, ',', ''),
        data: onlyNumbers(payment.card_receipt_date),
        documento: payment.card_nsu ?? '',
      })
      .catch(error => cleanUpAfter(error, client, dispatch))
      .catch(error => {
        throw error instanceof TefError ? error : new UnansweredError(describeTefFailure(error))
      })
    await markSaleRecordDue()
    // Due, it is confirmed with the next configuration at the latest: the card goes back either way.
    await client
      .confirmSaleRecord()
      .catch(error => reportCaughtError('high', 'tef', 'Confirmação do estorno adiada: o TEF não respondeu', error))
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
  return runWithSiTefSaleLock(async () => {
    const record = readSaleRecord()
    if (!record) return []
    const client = new SiTefClient(state, dispatch)
    try {
      await client.configureOnce()
      if (confirm || record.due) await client.confirmSaleRecord()
      else await client.undoSaleRecord()
    } catch (error) {
      // Otherwise the next sale's card would join the record, and confirm these charges with its own.
      if (!confirm) await markSaleRecordAbandoned()
      throw error
    }
    return record.due && !confirm ? [] : record.charges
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
