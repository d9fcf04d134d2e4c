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
import { server } from '@/sync'
import type { DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { ExchangeVoucherRemainder } from '@/type/SceneSale'
import { RETURNTYPE_CASH, STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER, STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { addPayment } from './addPayment'

/** Less than this is nothing. */
const TOLERANCE = 0.001
const NOT_FOUND = 'Documento não encontrado.'

/** Pays with the return of this number; what would be left of it is for the operator to decide. */
export function payWithExchangeVoucher(documentNumber: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      const found = (await findHere(documentNumber)) ?? (await dispatch(findOnPortal(documentNumber)))
      const document = checkVoucher(found, getState().SceneSale.paymentList)
      const balance = getBalance(document)
      const paymentValue = Math.min(balance, getState().SceneSale.totalRemaining)
      const remainder = roundDecimals(balance - paymentValue, 2)
      if (remainder <= TOLERANCE) {
        await dispatch(applyVoucher(document, paymentValue, false))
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
      dispatch(
        updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD, interactiveError: getErrorMessage(error) }),
      )
    }
  }
}

/** The number as it stands on the coupon, with or without its leading zeros. */
async function findHere(documentNumber: string): Promise<DocumentRecord | undefined> {
  if (!Number(documentNumber)) throw new Error(NOT_FOUND)
  const returns = db.document.where('operation').equals('sale-return')
  return returns.filter(({ document_number }) => Number(document_number) === Number(documentNumber)).first()
}

function findOnPortal(documentnumber: string): AppThunk<Promise<DocumentRecord | null>> {
  return async dispatch => {
    dispatch(setLoading(true))
    try {
      const answer = await server.get<{ document?: DocumentRecord | null }>('/document/search-exchange-voucher', {
        documentnumber,
      })
      return answer === true ? null : (answer.data.document ?? null)
    } finally {
      dispatch(setLoading(false))
    }
  }
}

function getBalance({ total_document, exchange_voucher_used_value }: DocumentRecord): number {
  return roundDecimals(Number(total_document) - Number(exchange_voucher_used_value ?? 0), 2)
}

function checkVoucher(document: DocumentRecord | null, payments: readonly SalePayment[]): DocumentRecord {
  if (!document) throw new Error(NOT_FOUND)
  if (document.status === 'cancelled') throw new Error('Vale-troca inválido: a devolução foi cancelada.')
  // Its coupon has a number too, but the customer has had the money.
  if (document.return_type === RETURNTYPE_CASH) {
    throw new Error('Vale-troca inválido: a devolução foi paga em dinheiro.')
  }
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
  return async dispatch => {
    const left = dispatch(takeRemainder())
    if (!left) return
    try {
      await dispatch(printBalance(left))
    } catch (error) {
      reportError('medium', 'terminal-printer', `Falha ao imprimir o saldo do vale-troca: ${getErrorMessage(error)}`)
      showFastMessage('Não foi possível imprimir o comprovante do saldo do vale-troca.', 'error')
    }
    await dispatch(applyVoucher(left.document, left.paymentValue, false))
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
    await dispatch(applyVoucher(document, paymentValue, true))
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
    if (exchangeVoucherRemainder) dispatch(updateSaleReducer({ exchangeVoucherRemainder: null }))
    return exchangeVoucherRemainder
  }
}

function printBalance({ document, paymentValue, remainder }: ExchangeVoucherRemainder): AppThunk<Promise<unknown>> {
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
    await printContent(state, dispatch, content)
  }
}

/** Writes down what the voucher has paid before the payment counts; a refused payment gives it back. */
function applyVoucher(document: DocumentRecord, paymentValue: number, closes: boolean): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { iddocument, total_document, exchange_voucher_used_value } = document
    const { paymentMethodList, selectedPaymentMethodIndex } = getState().SceneSale
    const method = paymentMethodList[selectedPaymentMethodIndex ?? -1]
    const used = closes ? total_document : Number(exchange_voucher_used_value ?? 0) + paymentValue
    await db.document.update(iddocument, describeUse(used, total_document))
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
    const isTaken = await dispatch(
      addPayment({
        iddocumentreturn: iddocument,
        paymentValue,
        exchangeVoucherClosed: closes,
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
    const document = await db.document.get(iddocumentreturn)
    if (document) {
      const used = Number(document.exchange_voucher_used_value ?? 0) - value - (refund?.amount ?? 0)
      await db.document.update(iddocumentreturn, describeUse(used, document.total_document))
    }
    if (refund) {
      const exchangeVoucherCashRefundList = getState().SceneSale.exchangeVoucherCashRefundList.filter(
        other => other.iddocument !== iddocumentreturn,
      )
      dispatch(updateSaleReducer({ exchangeVoucherCashRefundList }))
    }
  }
}
