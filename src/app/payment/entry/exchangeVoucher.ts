/** The coupon of a return pays other sales: all at once, or a part of its value in each. */

import { type AppThunk, dialogShow, setLoading, showFastMessage } from '@/core'
import { buildStoreHeader, PrintBuilder, printContent } from '@/device'
import { db } from '@/helper/Database'
import {
  dateLibrary,
  formatNumber,
  getErrorMessage,
  getOpenCashierControl,
  reportError,
  roundDecimals,
  trustedNow,
} from '@/helper/Function'
import { updateSaleReducer } from '@/sale'
import { describePortalFailure, type PortalOptions, server } from '@/sync'
import type { DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { ExchangeVoucherRemainder } from '@/type/SceneSale'
import { STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER, STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { type AddPaymentOptions, addPayment } from './addPayment'

/** Less than this is nothing. */
const TOLERANCE = 0.001
const NOT_FOUND = 'Documento não encontrado.'
/** How long a voucher of this checkout waits to hear what others took from it. */
const OTHER_CHECKOUTS_MS = 3_000

/** Pays with the return of this number; what would be left of it is for the operator to decide. */
export function payWithExchangeVoucher(documentNumber: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      const document = checkVoucher(await dispatch(findVoucher(documentNumber)), getState().SceneSale.paymentList)
      const balance = getBalance(document)
      const paymentValue = Math.min(balance, getState().SceneSale.totalRemaining)
      const remainder = roundDecimals(balance - paymentValue, 2)
      if (remainder <= TOLERANCE) {
        dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
        await dispatch(applyVoucher(document, paymentValue))
        return
      }
      const exchangeVoucherRemainder = {
        document: { ...document, document_number: document.document_number || documentNumber },
        paymentValue,
        remainder,
        balance,
      }
      dispatch(updateSaleReducer({ exchangeVoucherRemainder, saleStatus: STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER }))
    } catch (error) {
      const interactiveError = describePortalFailure(error)
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD, interactiveError }))
    }
  }
}

/** The return as it is stored here, else as the Portal knows it. */
function findVoucher(documentNumber: string): AppThunk<Promise<DocumentRecord | null>> {
  return async dispatch => {
    const stored = await findHere(documentNumber)
    return dispatch(stored ? askOtherCheckouts(stored) : findOnPortal(documentNumber, { redundance: false }))
  }
}

/** The stored return with what other checkouts have taken from its voucher, too. Without the Portal what is known here counts. */
export function askOtherCheckouts(stored: DocumentRecord): AppThunk<Promise<DocumentRecord>> {
  return async dispatch => {
    const search = findOnPortal(String(stored.document_number), { timeout: OTHER_CHECKOUTS_MS })
    const known = await dispatch(search).catch(() => null)
    if (known?.iddocument !== stored.iddocument) return stored
    return {
      ...stored,
      exchange_voucher_used: stored.exchange_voucher_used ?? known.exchange_voucher_used,
      exchange_voucher_used_value: Math.max(getUsedValue(stored), getUsedValue(known)),
    }
  }
}

/** The number as it stands on the coupon, with or without its leading zeros. */
async function findHere(documentNumber: string): Promise<DocumentRecord | undefined> {
  if (!Number(documentNumber)) throw new Error(NOT_FOUND)
  const returns = db.document.where('operation').equals('sale-return')
  return returns.filter(({ document_number }) => Number(document_number) === Number(documentNumber)).first()
}

function findOnPortal(documentnumber: string, options: PortalOptions): AppThunk<Promise<DocumentRecord | null>> {
  return async dispatch => {
    dispatch(setLoading(true))
    try {
      const path = '/document/search-exchange-voucher'
      const answer = await server.get<{ document?: DocumentRecord | null }>(path, { documentnumber }, options)
      return answer === true ? null : (answer.data.document ?? null)
    } finally {
      dispatch(setLoading(false))
    }
  }
}

function getUsedValue({ exchange_voucher_used_value }: DocumentRecord): number {
  return Number(exchange_voucher_used_value ?? 0)
}

function getBalance(document: DocumentRecord): number {
  return roundDecimals(Number(document.total_document) - getUsedValue(document), 2)
}

function checkVoucher(document: DocumentRecord | null, payments: readonly SalePayment[]): DocumentRecord {
  if (!document) throw new Error(NOT_FOUND)
  if (document.status === 'cancelled') throw new Error('Vale-troca inválido: a devolução foi cancelada.')
  if (payments.some(({ iddocumentreturn }) => iddocumentreturn === document.iddocument)) {
    throw new Error('Vale-troca já utilizado nessa venda.')
  }
  if (document.exchange_voucher_used === 'S' || getBalance(document) <= 0) {
    throw new Error('Vale-troca já utilizado em outra venda.')
  }
  return document
}

/** The rest stays on the voucher, and the customer gets it in writing. */
export function keepExchangeVoucherRemainder(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const left = dispatch(takeRemainder())
    if (!left) return
    const print = () => dispatch(printBalance(left))
    // On the screen the coupon of the sale would take its place; on paper nobody waits for it.
    const isShown = getState().HelperSettings.printer.model === 'screen'
    if (!isShown) print()
    await dispatch(applyVoucher(left.document, left.paymentValue, isShown ? { onFinalizeSale: print } : {}))
  }
}

/** The rest goes to the customer in cash once the sale is finished: the voucher is worth nothing any more. */
export function refundExchangeVoucherRemainder(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const left = dispatch(takeRemainder())
    if (!left) return
    const { document, paymentValue, remainder } = left
    if (getState().HelperSettings.cashier.active && !(await getOpenCashierControl(getState()))) {
      dispatch(
        dialogShow({
          title: 'Caixa fechado',
          text: 'Não há caixa aberto. A devolução da sobra do vale-troca será registrada na venda, mas sem movimentação de caixa.',
        }),
      )
    }
    const refund = {
      iddocument: document.iddocument,
      documentNumber: document.document_number,
      amount: remainder,
    }
    dispatch(
      updateSaleReducer({
        exchangeVoucherCashRefundList: [...getState().SceneSale.exchangeVoucherCashRefundList, refund],
      }),
    )
    await dispatch(applyVoucher(document, paymentValue, { exchangeVoucherClosed: true }))
  }
}

/** The voucher is not used. */
export function cancelExchangeVoucherRemainder(): AppThunk<Promise<void>> {
  return updateSaleReducer({ exchangeVoucherRemainder: null, saleStatus: STATUS_WAITING_PAYMENT_METHOD })
}

/** Each remainder is decided once: a second touch finds none. */
function takeRemainder(): AppThunk<ExchangeVoucherRemainder | null> {
  return (dispatch, getState) => {
    const { exchangeVoucherRemainder } = getState().SceneSale
    if (exchangeVoucherRemainder) dispatch(cancelExchangeVoucherRemainder())
    return exchangeVoucherRemainder
  }
}

/** Never rejects: the voucher keeps its balance without a receipt, too. */
function printBalance({ document, paymentValue, remainder }: ExchangeVoucherRemainder): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const state = getState()
    const printer = new PrintBuilder(state.HelperSettings)
    const { columns } = printer
    const money = (value: number) => `R$ ${formatNumber(value)}`
    const printedAt = dateLibrary(trustedNow()).format('DD/MM/YYYY HH:mm:ss')
    const content = [
      printer.reset(),
      buildStoreHeader(printer, state.HelperSettings),
      printer.text('SALDO DO VALE-TROCA', true, columns, 'center'),
      printer.text(`Impresso em: ${printedAt}`, false, columns, 'center'),
      printer.line(),
      printer.feed(1),
      printer.text(`Cupom de devolução: ${document.document_number}`, false, columns, 'left'),
      printer.text(`Valor do vale-troca: ${money(document.total_document)}`, false, columns, 'left'),
      printer.text(`Utilizado nesta compra: ${money(paymentValue)}`, false, columns, 'left'),
      printer.line(),
      printer.text('Saldo restante:', false, columns, 'center'),
      printer.text(money(remainder), true, columns, 'center'),
      printer.feed(1),
      printer.text('APRESENTE ESSE CUPOM PARA USAR O SALDO', false, columns, 'center'),
      printer.feed(3),
    ]
    try {
      await printContent(state, dispatch, content)
    } catch (error) {
      reportError('medium', 'terminal-printer', `Falha ao imprimir o saldo do vale-troca: ${getErrorMessage(error)}`)
      showFastMessage('Não foi possível imprimir o comprovante do saldo do vale-troca.', 'error')
    }
  }
}

/** Writes down what the voucher has paid before the payment counts; a refused payment gives it back. */
function applyVoucher(
  document: DocumentRecord,
  paymentValue: number,
  options: Pick<AddPaymentOptions, 'exchangeVoucherClosed' | 'onFinalizeSale'> = {},
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { iddocument, total_document } = document
    const { paymentMethodList, selectedPaymentMethodIndex } = getState().SceneSale
    const method = paymentMethodList[selectedPaymentMethodIndex ?? -1]
    const used = options.exchangeVoucherClosed ? total_document : getUsedValue(document) + paymentValue
    await db.document.update(iddocument, describeUse(used, total_document))
    const isTaken = await dispatch(
      addPayment({
        ...options,
        iddocumentreturn: iddocument,
        paymentValue,
        // Another one may be chosen by now.
        idpaymentmethod: method?.idpaymentmethod,
        chargedMethod: method,
      }),
    )
    if (isTaken === false) {
      await dispatch(releaseExchangeVoucherPayment({ iddocumentreturn: iddocument, value: paymentValue }))
    }
  }
}

function describeUse(
  used: number,
  total: number,
): Pick<DocumentRecord, 'exchange_voucher_used' | 'exchange_voucher_used_value'> {
  const value = Math.max(0, roundDecimals(used, 2))
  return {
    exchange_voucher_used_value: value,
    exchange_voucher_used: value >= total - TOLERANCE ? 'S' : null,
  }
}

/** Gives the voucher of a payment that was taken back its value again, the cash that would have gone out included. */
export function releaseExchangeVoucherPayment({
  iddocumentreturn,
  value,
}: Pick<SalePayment, 'iddocumentreturn' | 'value'>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!iddocumentreturn) return
    const refunds = getState().SceneSale.exchangeVoucherCashRefundList
    const refund = refunds.find(({ iddocument }) => iddocument === iddocumentreturn)
    await giveVoucherBack(iddocumentreturn, value + (refund?.amount ?? 0))
    if (refund) {
      const exchangeVoucherCashRefundList = getState().SceneSale.exchangeVoucherCashRefundList.filter(
        other => other.iddocument !== iddocumentreturn,
      )
      dispatch(updateSaleReducer({ exchangeVoucherCashRefundList }))
    }
  }
}

/** In a transaction over `document` it is a part of that. */
async function giveVoucherBack(iddocument: string, amount: number): Promise<void> {
  const voucher = db.document.where('iddocument').equals(iddocument)
  await voucher.modify(document => {
    Object.assign(document, describeUse(getUsedValue(document) - amount, document.total_document))
  })
}

/**
 * Vouchers that paid cancelled documents pay others again; a rest that went out in cash stays paid out. For a transaction
 * over `document` and `documentpayment`.
 */
export async function releaseVouchersOfDocuments(documents: readonly DocumentRecord[]): Promise<void> {
  const payments = db.documentpayment.where('iddocument').anyOf(documents.map(({ iddocument }) => iddocument))
  for (const { iddocumentreturn, total_payment } of await payments.toArray()) {
    if (iddocumentreturn) await giveVoucherBack(iddocumentreturn, total_payment)
  }
}
