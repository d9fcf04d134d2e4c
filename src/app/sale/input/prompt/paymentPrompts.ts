/*
 * Builds the value entries of the payment step: amount, instalments, NSU, vouchers, and the
 * discount or surcharge on the whole sale. Some callbacks hand `close` to their thunk, which can
 * keep the entry open; others close it through `closeAnd` before the thunk starts. Cancelling
 * leads back to the payment methods, except for a surcharge that was asked from the products.
 */
import { isDeliveryFeeMode } from '@/order/rules/orderSettings'
import { confirmPaymentInstallments } from '@/payment/entry/confirmPaymentInstallments'
import { confirmPaymentValue } from '@/payment/entry/confirmPaymentValue'
import { payWithExchangeVoucher } from '@/payment/entry/exchangeVoucher'
import { NSU_MAX_LENGTH } from '@/payment/entry/normalizeNsu'
import { confirmPaymentNsu } from '@/payment/entry/paymentNsu'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { applyReturnableVoucher } from '@/sale/engine/promotion/applyReturnableVoucher'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import * as is from '@/type/sale'
import { getValueUnit, type StatusPrompts, switchValueUnit, toPaymentMethods } from './promptTools'

/**
 * Kept as text, so a voucher such as 00012345 keeps its zeros.
 */
const VOUCHER_MASK = '9'.repeat(8)

export const PAYMENT_PROMPTS = {
  [is.STATUS_WAITING_PAYMENT_VALUE]: ({ sale, dispatch, close, closeAnd }) => {
    // Without a selected method the index is -1 and `method` is undefined: the amount is still
    // asked, only without the hint about the receipt.
    const method = sale.paymentMethodList[sale.selectedPaymentMethodIndex ?? -1]
    return {
      title: 'Informe o valor recebido',
      money: true,
      decimal: 2,
      value: sale.paymentValue,
      extraText: method?.requirevalueentry ? 'Digite o valor recebido conforme o comprovante' : null,
      // Stored first, because `confirmPaymentValue` is given only `close`.
      onConfirm: (paymentValue: number) => {
        dispatch(updateSaleReducer({ paymentValue }))
        dispatch(confirmPaymentValue(close))
      },
      onCancel: closeAnd(backToPaymentMethods),
    }
  },
  [is.STATUS_WAITING_PAYMENT_INSTALLMENTS]: ({ dispatch, close, closeAnd }) => ({
    title: 'Informe número de parcelas',
    mask: '99',
    value: '1',
    // The mask delivers text: '03' is stored as the number 3.
    onConfirm: text => {
      dispatch(updateSaleReducer({ paymentInstallments: Number(text) }))
      dispatch(confirmPaymentInstallments(close))
    },
    onCancel: closeAnd(backToPaymentMethods),
  }),
  [is.STATUS_WAITING_PAYMENT_NSU]: ({ dispatch, close, clearOrLeave }) => ({
    title: 'NSU do comprovante da maquininha',
    freeText: true,
    freeTextMaxLength: NSU_MAX_LENGTH,
    onConfirm: text => dispatch(confirmPaymentNsu(text, close)),
    onCancel: clearOrLeave(backToPaymentMethods),
  }),
  [is.STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT]: ({ closeAnd }) => ({
    title: 'Informe o cupom de devolução',
    mask: VOUCHER_MASK,
    // `closeAnd` only returns a function, so the trailing call is what runs it. The entry is gone
    // before the voucher is processed.
    onConfirm: number => closeAnd(() => payWithExchangeVoucher(number))(),
    onCancel: closeAnd(toPaymentMethods),
  }),
  [is.STATUS_WAITING_RETURNABLE_SEQUENTIAL]: ({ closeAnd }) => ({
    title: 'Escaneie o vale-desconto',
    // Without a mask the entry delivers a number, but the voucher thunk takes text.
    onConfirm: (number: number) => closeAnd(() => applyReturnableVoucher(String(number)))(),
    onCancel: closeAnd(toPaymentMethods),
  }),
  [is.STATUS_WAITING_SALE_DISCOUNT]: ({ sale, dispatch, close, closeAnd }) => ({
    title: 'Desconto na venda',
    ...getValueUnit(sale),
    onClickSymbol: closeAnd(() => switchValueUnit(sale)),
    onConfirm: (value: number) => dispatch(applySaleDiscount(value, close)),
    onCancel: closeAnd(toPaymentMethods),
  }),
  [is.STATUS_WAITING_SALE_SURCHARGE]: ({ sale, settings, closeAnd }) => {
    // One status serves two questions: in delivery fee mode the same value is titled and applied
    // as a fee, with the flag passed on as the last argument.
    const isDeliveryFee = isDeliveryFeeMode(settings, sale.preSaleType)
    const add = (value: number) => closeAnd(() => applySaleSurcharge(value, undefined, false, isDeliveryFee))()
    // The products ask for it as well; nobody pays from there unseen.
    const isFromProducts = sale.lastSaleStatus === is.STATUS_WAITING_PRODUCT
    // Decided when the entry opens: a sale that came from STATUS_WAITING_PRODUCT returns there,
    // any other goes to the payment methods.
    const leave = closeAnd(
      isFromProducts ? () => updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }) : toPaymentMethods,
    )
    return {
      title: isDeliveryFee ? 'Taxa de entrega' : 'Acréscimo na venda',
      ...getValueUnit(sale),
      onConfirm: add,
      onCancel: leave,
    }
  },
} satisfies StatusPrompts
