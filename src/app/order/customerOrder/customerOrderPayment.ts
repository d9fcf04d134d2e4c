/** The deposit of a customer order pays for the sale in which the goods are collected. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { underVeil } from '@/core/veil/underVeil'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatMoney, roundDecimals } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { releaseCustomerOrderReservation, reserveCustomerOrder } from '@/order/portal/customerOrderCalls'
import { addPayment } from '@/payment/entry/addPayment'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { clearPaymentMethodAdjustment } from '@/sale/totals/paymentMethodAdjustment'
import type { PaymentMethodRecord } from '@/type/database'
import type { CustomerOrder } from '@/type/orders'
import { cancelCustomerOrderPayment } from './cancelCustomerOrderPayment'
import { requireCashMethod, requireOpenCashierForDeposit } from './depositMoney'
import { requireUnspentDeposit } from './requireUnspentDeposit'

interface DepositPayment {
  paymentMethod: PaymentMethodRecord
  order: CustomerOrder
  paymentValue: number
  /** What the sale does not need of the deposit. */
  remainder: number
}

/**
 * Failures of this payment go into the sale state as interactiveError instead of a dialog. The
 * text is escaped here, so callers pass it plain.
 */
const refuse = (message: string) => updateSaleReducer({ interactiveError: escapeHtml(message) })

/**
 * A sale takes one deposit this way: a payment that already carries an id_customer_order refuses
 * the next before the number is asked for.
 */
export function startCustomerOrderPayment(paymentMethod: PaymentMethodRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getState().SceneSale.paymentList.some(payment => payment.id_customer_order)) {
      return dispatch(refuse('Esta venda já está abatendo o sinal de uma encomenda.'))
    }
    dispatch(
      valueGetterShow({
        title: 'Número da encomenda',
        extraText: escapeHtml(paymentMethod.name),
        autoClose: true,
        onConfirm: (code: number) => dispatch(reserveCustomerOrderForPayment(paymentMethod, code)),
      }),
    )
  }
}

/**
 * Reserves the order first, then works out how much of its deposit the sale can use. With a
 * deposit of 10 and 20 still to pay, it pays 10 and leaves no remainder, so the payment is applied
 * at once. With 4 to pay, 6 remain, and the operator is asked before anything is paid.
 */
export function reserveCustomerOrderForPayment(
  paymentMethod: PaymentMethodRecord,
  code: number,
): AppThunk<Promise<void>> {
  return runSaleCommand(
    async (dispatch, getState) => {
      // Written as a negated comparison so that NaN is refused along with zero and negative
      // numbers.
      if (!(code > 0)) return dispatch(refuse('Informe o número da encomenda.'))
      // Set only after the deposit has proved unspent; the catch block reads it to decide whether
      // the reservation is given back.
      let order: CustomerOrder | undefined
      try {
        const reserved = await dispatch(underVeil('Consultando a encomenda...', () => reserveCustomerOrder(code)))
        // Not released when it is spent: the reservation is that of the sale which it paid.
        const { SceneSale: sale } = getState()
        await requireUnspentDeposit(reserved, sale)
        order = reserved
        await dispatch(clearPaymentMethodAdjustment())
        const deposit = roundDecimals(order.balance, 2)
        // The state is read again here because the adjustment cleared above may have changed the
        // total; the sale captured earlier would be out of date. A sale that is over counts as 0
        // and is refused below.
        const paymentValue = dispatch(isSaleOver()) ? 0 : Math.min(deposit, getState().SceneSale.totalRemaining)
        if (!(paymentValue > 0)) throw new Error('A venda não tem valor a pagar com o sinal.')
        const payment = { paymentMethod, order, paymentValue, remainder: roundDecimals(deposit - paymentValue, 2) }
        if (payment.remainder === 0) return dispatch(applyCustomerOrderPayment(payment))
        // Both are required before the surplus is offered, so a closed cashier or a missing cash
        // method frees the order while nothing has been paid yet.
        await requireOpenCashierForDeposit(getState())
        await requireCashMethod('a sobra do sinal')
        dispatch(offerSurplus(payment))
      } catch (error) {
        if (order) void releaseCustomerOrderReservation(order.idcustomerorder)
        dispatch(refuse(getErrorMessage(error)))
      }
    },
    { joinAs: 'reserveCustomerOrder', locks: true },
  )
}

/**
 * The reservation stands while the dialog is open. Going back releases it and leaves the sale as
 * it is; accepting applies the payment together with the refund of the remainder.
 */
function offerSurplus(payment: DepositPayment): AppThunk {
  const { order, paymentValue, remainder } = payment
  return dispatch => {
    const giveUp = () => releaseCustomerOrderReservation(order.idcustomerorder)
    const accept = () => dispatch(applyCustomerOrderPayment(payment))
    dispatch(
      dialogShow({
        title: 'Sobra do sinal',
        text: `A encomenda ${escapeHtml(order.code)} tem ${formatMoney(order.balance)} de sinal e a venda precisa de só ${formatMoney(paymentValue)}.<br>Devolver os ${formatMoney(remainder)} que sobram ao cliente, em dinheiro?`,
        buttons: [
          { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: giveUp },
          { text: 'Devolver em dinheiro', color: 'success', icon: 'check', hotkey: 'enter', onClick: accept },
        ],
      }),
    )
  }
}

function applyCustomerOrderPayment(payment: DepositPayment): AppThunk<Promise<void>> {
  const { paymentMethod, order, paymentValue, remainder } = payment
  const { idcustomerorder, code } = order
  return async (dispatch, getState) => {
    // Before the payment, which finalizes the sale.
    const refunds = remainder > 0 ? [{ idcustomerorder, code, amount: remainder, reference: crypto.randomUUID() }] : []
    dispatch(
      updateSaleReducer({ customerOrderRefundList: [...getState().SceneSale.customerOrderRefundList, ...refunds] }),
    )
    const { idpaymentmethod } = paymentMethod
    const added = await dispatch(
      addPayment({ idpaymentmethod, paymentValue, idcustomerorder, customerOrderCode: code }),
    )
    // A payment that was not added must leave no trace: this takes the refund noted above out of
    // the list again and releases the reservation.
    if (added === false) await dispatch(cancelCustomerOrderPayment({ id_customer_order: idcustomerorder }))
  }
}
