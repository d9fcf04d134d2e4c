/** The coupon of a return pays other sales: all at once, or a part of its value in each. */

import { warnOfClosedCashier } from '@/cashier/books/warnOfClosedCashier'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { printExchangeVoucherBalance } from '@/device/printout/printExchangeVoucherBalance'
import { getErrorMessage } from '@/helper/Function/errors'
import { roundDecimals } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { findExchangeVoucher } from '@/payment/portal/findExchangeVoucher'
import { getVoucherBalance, takeFromVoucher, VOUCHER_TOLERANCE } from '@/payment/records/voucherFields'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import type { DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { ExchangeVoucherRemainder } from '@/type/SceneSale'
import { STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER, STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { type AddPaymentOptions, addPayment } from './addPayment'
import { releaseExchangeVoucherPayment } from './releaseExchangeVoucherPayment'

/** Pays with the return of this number; what would be left of it is for the operator to decide. */
export function payWithExchangeVoucher(documentNumber: string): AppThunk<Promise<void>> {
  // The lock holds until the voucher has paid, been refused or left a decision to the operator, so
  // no other key moves the sale on during the lookup.
  return runSaleCommand(takeVoucher(documentNumber), { joinAs: 'payWithExchangeVoucher', locks: true })
}

/**
 * Ends in one of three ways: it pays at once when nothing would be left, stores the remainder and
 * waits for a decision, or returns to the payment methods with a message. 20 against an open 150
 * pays at once; 100 against 60 asks about the 40.
 */
function takeVoucher(documentNumber: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      const found = await dispatch(findExchangeVoucher(documentNumber))
      // The sale may have ended during the lookup; anything written now would land in a state that
      // no longer belongs to it.
      if (dispatch(isSaleOver())) return
      // Reads the payments after the lookup, so that they are the current ones and not those from
      // when the number was typed.
      const document = checkVoucher(found, getState().SceneSale.paymentList)
      const balance = getVoucherBalance(document)
      const paymentValue = Math.min(balance, getState().SceneSale.totalRemaining)
      // Rounds away binary residue: 0.3 - 0.1 gives 0.19999999999999998, which becomes 0.2.
      const remainder = roundDecimals(balance - paymentValue, 2)
      if (remainder <= VOUCHER_TOLERANCE) {
        dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
        await dispatch(applyVoucher(document, paymentValue))
        return
      }
      // Only state so far: nothing is taken from the voucher until the operator decides. The typed
      // number fills in for a missing document number, which the refund entry needs later.
      const exchangeVoucherRemainder = {
        document: { ...document, document_number: document.document_number || documentNumber },
        paymentValue,
        remainder,
        balance,
      }
      dispatch(updateSaleReducer({ exchangeVoucherRemainder, saleStatus: STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER }))
    } catch (error) {
      // Refusals from `checkVoucher` and failures of the Portal both end here; the text is escaped
      // because the message is treated as markup.
      const interactiveError = escapeHtml(describePortalFailure(error))
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD, interactiveError }))
    }
  }
}

/**
 * The order of the checks decides the message: a voucher used up by this very sale is reported as
 * used here, not in another sale.
 */
function checkVoucher(document: DocumentRecord | null, payments: readonly SalePayment[]): DocumentRecord {
  if (!document) throw new Error('Documento não encontrado.')
  if (document.status === 'cancelled') throw new Error('Vale-troca inválido: a devolução foi cancelada.')
  if (payments.some(({ iddocumentreturn }) => iddocumentreturn === document.iddocument)) {
    throw new Error('Vale-troca já utilizado nessa venda.')
  }
  if (getVoucherBalance(document) <= 0) throw new Error('Vale-troca já utilizado em outra venda.')
  return document
}

/** The rest stays on the voucher, and the customer gets it in writing. */
export function keepExchangeVoucherRemainder(): AppThunk<Promise<void>> {
  return runSaleCommand(payAndKeepRemainder(), { locks: true })
}

function payAndKeepRemainder(): AppThunk<Promise<void>> {
  return async dispatch => {
    // Claims the remainder before anything else happens, so a repeated call gets null and pays
    // nothing.
    const left = dispatch(takeRemainder())
    if (!left) return
    // Nobody waits for paper.
    void dispatch(printBalance(left))
    // The payment is awaited, unlike the receipt, so the sale stays locked until the voucher has
    // paid.
    await dispatch(applyVoucher(left.document, left.paymentValue))
  }
}

/** The rest goes to the customer in cash once the sale is finished: the voucher is worth nothing any more. */
export function refundExchangeVoucherRemainder(): AppThunk<Promise<void>> {
  return runSaleCommand(payAndRefundRemainder(), { locks: true })
}

function payAndRefundRemainder(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const left = dispatch(takeRemainder())
    if (!left) return
    const { document, paymentValue, remainder } = left
    // Without an open cashier the refund is still recorded with the sale, but moves no cash; the
    // operator is told before the payment goes on.
    await dispatch(
      warnOfClosedCashier(
        'Não há caixa aberto. A devolução da sobra do vale-troca será registrada na venda, mas sem movimentação de caixa.',
      ),
    )
    const refund = {
      iddocument: document.iddocument,
      documentNumber: document.document_number,
      amount: remainder,
    }
    // Appends to the list, as several vouchers in one sale can each leave a refund. It is filled
    // before the payment, which may finish the sale.
    dispatch(
      updateSaleReducer({
        exchangeVoucherCashRefundList: [...getState().SceneSale.exchangeVoucherCashRefundList, refund],
      }),
    )
    // Closing makes `applyVoucher` use up the full total: 60 pays for goods, 40 goes out in cash,
    // and 100 counts as used.
    await dispatch(applyVoucher(document, paymentValue, { exchangeVoucherClosed: true }))
  }
}

/** The voucher is not used. */
export function cancelExchangeVoucherRemainder(): AppThunk<Promise<void>> {
  // Both fields change in one update, so the sale never waits for a decision on a remainder that
  // is gone.
  return updateSaleReducer({ exchangeVoucherRemainder: null, saleStatus: STATUS_WAITING_PAYMENT_METHOD })
}

/** Each remainder is decided once: a second touch finds none. */
function takeRemainder(): AppThunk<ExchangeVoucherRemainder | null> {
  return (dispatch, getState) => {
    const { exchangeVoucherRemainder } = getState().SceneSale
    // Reading and clearing happen without an await in between, so no second call can slip in; the
    // constant still holds the old remainder for the caller.
    if (exchangeVoucherRemainder) dispatch(cancelExchangeVoucherRemainder())
    return exchangeVoucherRemainder
  }
}

/** The voucher keeps its balance without a receipt, too. */
function printBalance(left: ExchangeVoucherRemainder): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      // Failures are caught here because the caller does not await this promise, and a rejection
      // would go unhandled.
      await dispatch(printExchangeVoucherBalance(left))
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
  options: Pick<AddPaymentOptions, 'exchangeVoucherClosed'> = {},
): AppThunk<Promise<void>> {
  return async dispatch => {
    const { iddocument } = document
    // Taken first, so that a payment never counts while the voucher still shows the money as
    // available.
    await takeFromVoucher(iddocument, options.exchangeVoucherClosed ? document.total_document : paymentValue)
    const isTaken = await dispatch(addPayment({ ...options, iddocumentreturn: iddocument, paymentValue }))
    // Only an explicit false means refused; any other result leaves the voucher charged.
    if (isTaken === false) {
      await dispatch(releaseExchangeVoucherPayment({ iddocumentreturn: iddocument, value: paymentValue }))
    }
  }
}
