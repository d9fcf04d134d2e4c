import { type AppThunk, dialogShow, setLoading } from '@/core'
import { openCashDrawer } from '@/device'
import { getErrorMessage, reportError } from '@/helper/Function'
import { cancelCustomerOrderPayment } from '@/order'
import { releaseExchangeVoucherPayment } from '@/payment'
import { finalizeTefTransaction, isTefPayment, isTefReversed } from '@/tef'
import type { SalePayment, TefReversal } from '@/type/SalePayment'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'
import { findRegisteredTefPayment } from '../guard/findRegisteredTefPayment'
import { updateSaleReducer } from '../state/updateSaleReducer'
import { reverseTefPayment } from './reverseTefPayment'

export interface UndoPaymentsOptions {
  /** The charges stay: the customer settles them with his card's operator. */
  discardWithoutReversal?: boolean
  /** A reversal that fails leaves every payment as it was, so that it can be tried again. */
  stopOnFailure?: boolean
}

/**
 * Gives back what the payments of the open sale hold: card charges, vouchers, deposits, the money in the drawer. Answers
 * the payments with what became of their charges, or null when a failed reversal stopped it.
 */
export function undoSalePayments({
  discardWithoutReversal = false,
  stopOnFailure = false,
}: UndoPaymentsOptions = {}): AppThunk<Promise<SalePayment[] | null>> {
  return async (dispatch, getState) => {
    const { paymentList, budgetOringinId } = getState().SceneSale
    const registered = await findRegisteredTefPayment(paymentList, { ignoreDocument: budgetOringinId })
    // The budget that was being billed stays, with what its customer paid for it.
    const isOfBudget = ({ iddocument }: SalePayment) => Boolean(iddocument) && iddocument === budgetOringinId
    dispatch(markCharges(payment => (registered || isOfBudget(payment) ? 'skipped' : payment.tef_reversal)))
    if (registered) return dispatch(releasePayments())
    if (discardWithoutReversal) dispatch(markCharges(({ tef_reversal }) => tef_reversal ?? 'failed'))
    else if (!(await dispatch(reverseCharges(stopOnFailure)))) return null
    return dispatch(releasePayments())
  }
}

/** What payments other than cards hold. */
function releasePayments(): AppThunk<Promise<SalePayment[]>> {
  return async (dispatch, getState) => {
    const payments = getState().SceneSale.paymentList
    for (const payment of payments) {
      await dispatch(releaseExchangeVoucherPayment(payment))
      await dispatch(cancelCustomerOrderPayment(payment))
    }
    if (payments.some(payment => payment.drawer_opened)) await dispatch(openCashDrawer())
    return payments
  }
}

/** Notes on the card payments what became of their charges, so that no retry reverses one twice. */
function markCharges(stateOf: (payment: SalePayment) => TefReversal | null | undefined): AppThunk<void> {
  return (dispatch, getState) => {
    const { paymentList } = getState().SceneSale
    if (!paymentList.some(isTefPayment)) return
    dispatch(
      updateSaleReducer({
        paymentList: paymentList.map(payment =>
          isTefPayment(payment) ? { ...payment, tef_reversal: stateOf(payment) } : payment,
        ),
      }),
    )
  }
}

function reverseCharges(stopOnFailure: boolean): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const isSelfCheckout = getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT
    if (isSelfCheckout && !getState().SceneSale.paymentList.some(isTefPayment)) return true
    await dispatch(undoHeldCharges())

    let hasFailed = false
    for (const payment of getState().SceneSale.paymentList) {
      if (!isCharged(payment)) continue
      const markAs = (state: TefReversal) =>
        dispatch(markCharges(other => (isSameCharge(other, payment) ? state : other.tef_reversal)))
      if (await reverseTefPayment(dispatch, getState(), payment, () => markAs('done'))) {
        // Also where there was nothing to reverse.
        markAs('done')
        continue
      }
      if (stopOnFailure) return false
      markAs('failed')
      hasFailed = true
    }
    if (hasFailed) dispatch(showUnreversedCard())
    return true
  }
}

/** The customer still pays it, and only for this sale. */
function isCharged(payment: SalePayment): boolean {
  return isTefPayment(payment) && !isTefReversed(payment) && payment.tef_reversal !== 'skipped'
}

function isSameCharge(one: SalePayment, other: SalePayment): boolean {
  return one.card_nsu === other.card_nsu && one.card_authorization_code === other.card_authorization_code
}

/**
 * A SiTef client holds charges open until their sale is confirmed, and undoes them together. Those that its answer does not
 * name were confirmed before: they are left to be reversed one by one.
 */
function undoHeldCharges(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isHeld = (payment: SalePayment) => payment.tefmodel === 'sitef' && isCharged(payment)
    const mayHold = getState().SceneSale.paymentList.some(isHeld)
    if (mayHold) dispatch(setLoading(true))
    try {
      const undone = await finalizeTefTransaction(getState(), dispatch, false)
      const isUndone = (payment: SalePayment) =>
        isHeld(payment) && undone.some(({ card_nsu }) => card_nsu === payment.card_nsu)
      dispatch(markCharges(payment => (isUndone(payment) ? 'requested' : payment.tef_reversal)))
    } catch (error) {
      reportError('high', 'tef', `Estorno do cartão não concluído ao cancelar a venda: ${getErrorMessage(error)}`)
      dispatch(markCharges(payment => (isHeld(payment) ? 'requested' : payment.tef_reversal)))
      dispatch(showUnreversedCard())
    } finally {
      if (mayHold) dispatch(setLoading(false))
    }
  }
}

function showUnreversedCard(): AppThunk {
  return dialogShow({
    title: 'Estorno do cartão não concluído',
    text: 'O estorno do pagamento no cartão não foi concluído.<br>Confira a transação no menu administrativo do TEF antes de devolver o cartão ao cliente.',
  })
}
