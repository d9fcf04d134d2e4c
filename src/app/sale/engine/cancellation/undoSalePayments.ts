import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { openCashDrawer } from '@/device/print/openCashDrawer'
import { reportError } from '@/helper/Function/report/reportError'
import { cancelCustomerOrderPayment } from '@/order/customerOrder/cancelCustomerOrderPayment'
import { releaseExchangeVoucherPayment } from '@/payment/entry/releaseExchangeVoucherPayment'
import { findRegisteredTefPayment } from '@/sale/engine/guard/findRegisteredTefPayment'
import { wasPaidBefore } from '@/sale/state/salePredicates'
import { readOpenCharges, type SiTefCharge } from '@/tef/siTef/fiscalRecords'
import { isTefPayment, isTefReversed } from '@/tef/tefPayments'
import { isSameCharge } from '@/type/CardCharge'
import type { SalePayment } from '@/type/SalePayment'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'
import { markCharges, markPayments } from './markCharges'
import { type FailedReversal, reverseTefPayment } from './reverseTefPayment'
import { undoHeldCharges } from './undoHeldCharges'

export interface UndoPaymentsOptions {
  /** The charges stay: the customer settles them with his card's operator. */
  discardWithoutReversal?: boolean
  /** A reversal that fails leaves every payment as it was, so that it can be tried again. */
  stopOnFailure?: boolean
}

export interface UndonePayments {
  /** With what became of their charges. */
  payments: SalePayment[]
  /** The reversal that stopped it: nothing else was given back. */
  stoppedBy?: FailedReversal
}

/** Gives back what the payments of the open sale hold: card charges, vouchers, deposits, the money in the drawer. */
export function undoSalePayments(options: UndoPaymentsOptions = {}): AppThunk<Promise<UndonePayments>> {
  return async (dispatch, getState) => {
    const stoppedBy = await dispatch(settleCharges(options))
    if (stoppedBy) return { payments: getState().SceneSale.paymentList, stoppedBy }
    const { SceneSale: paidSale } = getState()
    const { paymentList: payments } = paidSale
    const ownPayments = payments.filter(payment => !wasPaidBefore(paidSale, payment))
    for (const payment of ownPayments) {
      await dispatch(releaseExchangeVoucherPayment(payment))
      await dispatch(cancelCustomerOrderPayment(payment))
    }
    if (ownPayments.some(({ drawer_opened }) => drawer_opened)) void dispatch(openCashDrawer())
    return { payments }
  }
}

/** Gives back the cards of this sale, and notes on each what became of it. Answers the reversal that stopped it. */
function settleCharges({
  discardWithoutReversal,
  stopOnFailure,
}: UndoPaymentsOptions): AppThunk<Promise<FailedReversal | undefined>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const { paymentList } = sale
    if (await findRegisteredTefPayment(paymentList, { ignoreDocument: sale.budgetOringinId })) {
      dispatch(markCharges(paymentList, 'skipped'))
      return undefined
    }
    const paidBefore = paymentList.filter(payment => wasPaidBefore(sale, payment))
    dispatch(markCharges(paidBefore, 'skipped'))
    if (!discardWithoutReversal) return dispatch(reverseCharges(stopOnFailure))
    dispatch(markCharges(getState().SceneSale.paymentList.filter(isCharged), 'failed'))
    return undefined
  }
}

/** The customer still pays it, and only for this sale. */
const isCharged = (payment: SalePayment) => !isTefReversed(payment) && payment.tef_reversal !== 'skipped'

const isAmong = (charges: readonly SiTefCharge[]) => (payment: SalePayment) =>
  isCharged(payment) && charges.some(charge => isSameCharge(charge, payment))

function reverseCharges(stopOnFailure = false): AppThunk<Promise<FailedReversal | undefined>> {
  return async (dispatch, getState) => {
    const { paymentList } = getState().SceneSale
    const hasCards = paymentList.some(isTefPayment) || paymentList.some(isAmong(readOpenCharges()))
    if (!hasCards && getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT) return undefined
    const undoing = dispatch(undoOpenCards())
    // A sale without a card does not wait for the TEF client.
    if (!hasCards) return undefined
    await undoing

    let hasFailed = false
    for (const payment of getState().SceneSale.paymentList.filter(isTefPayment).filter(isCharged)) {
      const reversal = await reverseTefPayment(dispatch, getState(), payment)
      const isReversed = reversal.outcome === 'reversed'
      if (!isReversed && stopOnFailure) return { ...reversal, payment }
      dispatch(markCharges([payment], isReversed ? 'done' : 'failed'))
      hasFailed ||= !isReversed
    }
    if (hasFailed) dispatch(showUnreversedCard())
    return undefined
  }
}

function undoOpenCards(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const held = readOpenCharges()
    const isWaitedFor = getState().SceneSale.paymentList.some(isAmong(held))
    if (isWaitedFor) dispatch(setLoading(true))
    const { undone, ...undoing } = await dispatch(undoHeldCharges())
    if (isWaitedFor) dispatch(setLoading(false))
    if (undoing.outcome === 'reversed') {
      dispatch(markPayments(isAmong(undone), 'requested'))
      return
    }
    dispatch(markPayments(isAmong(held), 'requested'))
    reportError('high', 'tef', `Estorno do cartão não concluído ao cancelar a venda: ${undoing.message}`)
    dispatch(showUnreversedCard())
  }
}

function showUnreversedCard(): AppThunk {
  return dialogShow({
    title: 'Estorno do cartão não concluído',
    text: 'O estorno do pagamento no cartão não foi concluído.<br>Confira a transação no menu administrativo do TEF antes de devolver o cartão ao cliente.',
  })
}
