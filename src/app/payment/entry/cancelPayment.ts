import { keepBudgetPaidBack, keepPaidBack } from '@/cashier/books/orderMoney'
import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { openCashDrawer } from '@/device/print/openCashDrawer'
import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { cancelCustomerOrderPayment } from '@/order/customerOrder/cancelCustomerOrderPayment'
import { isPreSaleGone, leavePaymentsOfGonePreSales, tellPaymentsStay } from '@/order/portal/leaveSavedPayments'
import { savePreSale } from '@/order/presale/savePreSale'
import { dismissFormerMember } from '@/payment/customer/setSaleCustomer'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { endVoucherUse } from '@/payment/records/voucherUse'
import { giveMoneyBack } from '@/sale/engine/cancellation/giveMoneyBack'
import { notePaymentReturned } from '@/sale/engine/cancellation/notePaymentReturned'
import { type Reversal, reverseTefPayment } from '@/sale/engine/cancellation/reverseTefPayment'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { spreadPaymentMethodAdjustments } from '@/sale/totals/paymentMethodAdjustment'
import { toCents } from '@/sale/totals/splitCents'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'
import { isTefPayment, isTefReversed } from '@/tef/tefPayments'
import { noteUnregisteredCharge } from '@/tef/tefPending'
import type { SalePayment } from '@/type/SalePayment'
import { PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD, STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { releaseExchangeVoucherPayment } from './releaseExchangeVoucherPayment'
import { undoChargeLeftOpen } from './undoChargeLeftOpen'

/** Takes one payment back, once somebody who may has agreed. */
export function cancelPayment(index: number): AppThunk {
  return dispatch => {
    dispatch(
      askPermission(
        'can_cancel_payment',
        // A second press meanwhile would give its value back twice.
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
    if (!payment || (await dispatch(refuseForGonePreSale(payment)))) return
    if (!isTefPayment(payment)) await notePaymentReturned(payment)
    // A cancelled sale that stopped halfway may have given it back already.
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
    if (payment.iddocument) {
      await keepBudgetPaidBack(getState(), payment)
      void dispatch(synchronizeDocument())
    }

    const { paymentList, selectedPaymentListIndex } = getState().SceneSale
    const rest = paymentList.filter(other => other !== payment)
    const selected = Math.min(selectedPaymentListIndex ?? 0, rest.length - 1)
    dispatch(updateSaleReducer({ paymentList: rest, selectedPaymentListIndex: rest.length ? selected : null }))
    if (payment.iddocumentreturn) await endVoucherUse()
    if (payment.drawer_opened) void dispatch(openCashDrawer())
    const undoing = await dispatch(undoChargeLeftOpen(payment))
    const result = undoing ?? reversal
    if (!undoing && (await dispatch(isPaidPix(payment)))) await dispatch(giveMoneyBack([payment]))
    if (result.outcome !== 'reversed') {
      const charge = { ...payment, tefmodel: payment.tefmodel ?? undefined }
      noteUnregisteredCharge({ result: charge, paymentData: { paymentValue: payment.value } })
      dispatch(showUnreversedPayment(payment, result.message))
    }

    if (toCents(payment.paymentmethod_discount) > 0 || toCents(payment.paymentmethod_surcharge) > 0) {
      const { promotionSumary } = getState().SceneSale
      const lines = [...promotionSumary[PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]]
      const position = lines.indexOf(payment.paymentmethod_adjustment_line ?? '')
      if (position >= 0) lines.splice(position, 1)
      dispatch(
        updateSaleReducer({
          promotionSumary: { ...promotionSumary, [PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]: lines },
        }),
      )
      await dispatch(spreadPaymentMethodAdjustments(null))
    }
    // Also when the other payments cover the sale: it is not stored yet, and the next Enter finalizes it.
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
    // What promotions gave to the payment's method goes with its last payment: the others may earn nothing.
    const { promotionSumary: summary } = getState().SceneSale
    const isPromotionOver = payment.has_promotion && !rest.some(other => other.has_promotion)
    const isPricedForAnother = rest.length === 0 && (await dispatch(dismissFormerMember()))
    const hasMethodTexts = rest.length === 0 && summary[PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD].length > 0
    if (isPromotionOver || isPricedForAnother || hasMethodTexts) {
      await dispatch(backToProductsFromPayment())
      await dispatch(goToPayment())
    }
    await keepPaidBack(getState(), getState().SceneSale, [payment])
    // The Portal must not go on counting it as paid.
    if (payment.idpresale) await dispatch(savePreSale())
  }
}

/** Somebody has seen the customer pay it, and no card client gives it back by itself. */
function isPaidPix(payment: SalePayment): AppThunk<Promise<boolean>> {
  return async (_dispatch, getState) => {
    if (payment.type !== 'pix' || isTefPayment(payment) || isMarketplaceSale(getState().SceneSale)) return false
    const method = await db.paymentmethod.get(payment.idpaymentmethod)
    const isOfProvider = getState().HelperSettings.mercadopago.active && Number(method?.mercadopago) === 1
    return isOfProvider || Boolean(payment.tefmodel)
  }
}

/** Whoever billed its presale meanwhile, or joined it to another one, has counted the payment. */
function refuseForGonePreSale(payment: SalePayment): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const isStill = () => getState().SceneSale.paymentList.includes(payment)
    await dispatch(leavePaymentsOfGonePreSales())
    const preSale = getState().SceneSale.preSaleListForPayment.find(({ idpresale }) => idpresale === payment.idpresale)
    const isGone = isStill() && payment.from_presale && preSale && (await dispatch(isPreSaleGone(preSale)))
    if (isGone) dispatch(tellPaymentsStay(preSale, [payment]))
    if (isStill() && !isGone) return false
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
    return true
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
