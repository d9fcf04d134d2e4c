import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { isNfeSale } from '@/fiscal/rules/isNfeSale'
// biome-ignore lint/suspicious/noImportCycles: the way to payment opens the registration, which leads back to it
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { openDeliveryCustomerSearch } from './openDeliveryCustomerSearch'

const COUPON = { saleNoteModel: '65', customerNfeRequested: false, customerCnpjModel: '65' } as const

/** An NF-e needs the customer's record: without it the sale goes on with a coupon, where the store leaves that choice. */
export function takeCouponInstead(): AppThunk<void> {
  return (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const isNfe = (choice = {}) => isNfeSale({ SceneSale: { ...SceneSale, ...choice }, HelperSettings })
    if (!isNfe() || isNfe(COUPON)) return
    dispatch(updateSaleReducer(COUPON))
    showFastMessage('Sem o cadastro não há NF-e: a venda segue com cupom (NFC-e).', 'warning')
  }
}

/** Leaves the registration without saving. A sale that is being paid goes on. */
export function leaveCustomerRegistration(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { createCustomerModalReason: reason } = getState().SceneSale
    if (reason === 'delivery') return dispatch(openDeliveryCustomerSearch())
    if (reason === 'payment' || reason === 'saleTotal') dispatch(takeCouponInstead())
    if (reason === 'payment') await dispatch(goToPayment())
    else dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
  }
}
