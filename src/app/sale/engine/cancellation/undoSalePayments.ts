import { type AppThunk, dialogShow, hasShell } from '@/core'
import { openCashDrawer } from '@/device'
import { getErrorMessage, reportError } from '@/helper/Function'
import { cancelCustomerOrderPayment } from '@/order'
import { releaseExchangeVoucherPayment } from '@/payment'
import { finalizeTefTransaction, isTefPayment } from '@/tef'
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
    const registered = await findRegisteredTefPayment(getState().SceneSale.paymentList)
    if (registered) dispatch(markCharges(() => 'skipped'))
    else if (discardWithoutReversal) dispatch(markCharges(({ tef_reversal }) => tef_reversal ?? 'failed'))
    else if (!(await dispatch(reverseCharges(stopOnFailure)))) return null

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
    const { HelperSettings: settings, SceneSale: sale } = getState()
    const isSelfCheckout = settings.general.saleModel === SALEMODEL_SELFCHECKOUT
    if (isSelfCheckout && !sale.paymentList.some(isTefPayment)) return true
    if (settings.tef.model === 'sitef' && hasShell()) {
      dispatch(undoHeldTransaction())
      dispatch(markCharges(() => 'requested'))
      return true
    }

    let hasFailed = false
    for (const payment of sale.paymentList) {
      if (!isTefPayment(payment) || payment.tef_reversal === 'done') continue
      const isReversed = await reverseTefPayment(dispatch, getState(), payment)
      if (!isReversed && stopOnFailure) return false
      hasFailed ||= !isReversed
      const isThis = (other: SalePayment) =>
        other.card_nsu === payment.card_nsu && other.card_authorization_code === payment.card_authorization_code
      dispatch(markCharges(other => (isThis(other) ? (isReversed ? 'done' : 'failed') : other.tef_reversal)))
    }
    if (hasFailed) dispatch(showUnreversedCard())
    return true
  }
}

/** A SiTef client holds the charge open until the sale is confirmed; undoing it may take its time. */
function undoHeldTransaction(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      await finalizeTefTransaction(getState(), dispatch, false)
    } catch (error) {
      reportError('high', 'tef', `Estorno do cartão não concluído ao cancelar a venda: ${getErrorMessage(error)}`)
      dispatch(showUnreversedCard())
    }
  }
}

function showUnreversedCard(): AppThunk {
  return dialogShow({
    title: 'Estorno do cartão não concluído',
    text: 'O estorno do pagamento no cartão não foi concluído.<br>Confira a transação no menu administrativo do TEF antes de devolver o cartão ao cliente.',
  })
}
