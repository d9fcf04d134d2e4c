import { flushStorage } from '@/core/flushStorage'
import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { openCashDrawer } from '@/device/print/openCashDrawer'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { cancelCustomerOrderPayment } from '@/order/customerOrder/cancelCustomerOrderPayment'
import { savePreSale } from '@/order/presale/savePreSale'
import { notePaymentReturned } from '@/sale/engine/cancellation/notePaymentReturned'
import { type Reversal, reverseTefPayment } from '@/sale/engine/cancellation/reverseTefPayment'
import { undoHeldCharges } from '@/sale/engine/cancellation/undoHeldCharges'
import { dropMethodPromotions } from '@/sale/engine/promotion/methodPromotions'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { replaceSummaryLine, spreadPaymentMethodAdjustments } from '@/sale/totals/paymentMethodAdjustment'
import { readSaleRecord } from '@/tef/siTef/fiscalRecords'
import { isTefPayment, isTefReversed } from '@/tef/tefPayments'
import { noteUnregisteredCharge } from '@/tef/tefPending'
import { isSameCharge } from '@/type/CardCharge'
import type { SalePayment } from '@/type/SalePayment'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { releaseExchangeVoucherPayment } from './releaseExchangeVoucherPayment'

/** Takes one payment back, once somebody who may has agreed. */
export function cancelPayment(index: number): AppThunk {
  return dispatch => {
    dispatch(
      askPermission(
        'can_cancel_payment',
        // A second press meanwhile would give the payment back twice.
        user =>
          dispatch(
            runSaleCommand(takePaymentBack(index, user?.iduser ?? null), { joinAs: 'cancelPayment', locks: true }),
          ),
        () => dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD })),
      ),
    )
  }
}

function takePaymentBack(index: number, iduserpermission: string | null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const payment = getState().SceneSale.paymentList[index]
    if (!payment) return
    if (!isTefPayment(payment)) await notePaymentReturned(payment)
    // A cancellation of the sale that stopped halfway may have given the card back already.
    const reversal: Reversal = isTefReversed(payment)
      ? { outcome: 'reversed' }
      : await reverseTefPayment(dispatch, getState(), payment)
    await registerSuspiciousAction('cancel-payment', {
      paymentmethod_name: payment.name,
      value: payment.value,
      drawer_opened: payment.drawer_opened === true,
      tefmodel: payment.tefmodel,
      card_nsu: payment.card_nsu,
      iduserpermission,
    })
    await dispatch(releaseExchangeVoucherPayment(payment))
    await dispatch(cancelCustomerOrderPayment(payment))

    // The sale has noted on it meanwhile how far its reversal got, or has lost the cards that the TEF client undid.
    const { paymentList } = getState().SceneSale
    // One card may pay a part of each comanda in the bill.
    const isSamePart = (paid: SalePayment) => paid.value === payment.value && paid.idpresale === payment.idpresale
    const isIt = (paid?: SalePayment) => paid && (paid === payment || (isSameCharge(paid, payment) && isSamePart(paid)))
    await dispatch(removePayment([paymentList[index], ...paymentList].find(isIt) ?? payment))
    if (payment.drawer_opened) void dispatch(openCashDrawer())
    // Also when the other payments cover the sale: it is not stored yet, and the next Enter finalizes it.
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))

    const isUndone = reversal.outcome === 'refused' && (await dispatch(undoChargeLeftOpen(payment)))
    if (reversal.outcome !== 'reversed' && !isUndone) {
      const charge = { ...payment, tefmodel: payment.tefmodel ?? undefined }
      noteUnregisteredCharge({ result: charge, paymentData: { paymentValue: payment.value } })
      dispatch(showUnreversedPayment(payment, reversal.message))
    }
    // The Portal must not go on counting the payment.
    if (payment.idpresale) await dispatch(savePreSale())
  }
}

/**
 * SiTef holds a sale's charges open, and would confirm this one with the next card. Answers whether it was undone: all are
 * undone together, so it stays where the sale has another one. An abandoned record waits for a library that is configured.
 */
function undoChargeLeftOpen(payment: SalePayment): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const record = readSaleRecord()
    const isHeld = (paid: SalePayment) => record?.charges.some(charge => isSameCharge(charge, paid)) ?? false
    if (record?.abandoned || !isHeld(payment) || getState().SceneSale.paymentList.some(isHeld)) return false
    // After a power cut the sale must not come back with a card that no longer pays.
    await flushStorage()
    const { undone } = await dispatch(undoHeldCharges())
    return undone.some(charge => isSameCharge(charge, payment))
  }
}

/** Takes the payment out of the sale, with what its method gave or took. */
function removePayment(payment: SalePayment): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentList, selectedPaymentListIndex, promotionSumary } = getState().SceneSale
    const rest = paymentList.filter(other => other !== payment)
    const selected = Math.min(selectedPaymentListIndex ?? 0, rest.length - 1)
    dispatch(
      updateSaleReducer({
        paymentList: rest,
        selectedPaymentListIndex: rest.length ? selected : null,
        promotionSumary: replaceSummaryLine(promotionSumary, payment.paymentmethod_adjustment_line),
      }),
    )
    if (rest.length === 0) await dispatch(dropMethodPromotions())
    if (payment.paymentmethod_discount || payment.paymentmethod_surcharge) {
      await dispatch(spreadPaymentMethodAdjustments(null))
    }
  }
}

/** The sale no longer shows the payment, and the customer is about to pay again. */
function showUnreversedPayment({ value, card_nsu }: SalePayment, reason: string): AppThunk {
  const charge = escapeHtml(`${formatMoney(value)}, NSU ${card_nsu}`)
  return dialogShow({
    title: 'Estorno do cartão não concluído',
    text: `O pagamento saiu da venda, mas o estorno no cartão não foi concluído (${charge}).<br>${reason}<br>Confira a transação no menu administrativo do TEF antes de cobrar de novo.`,
  })
}
