/** From the search for a delivery's customer to the open order. */

import * as v from 'valibot'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatPhone, onlyNumbers, validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { filledText } from '@/helper/Function/lenientFields'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { insertPreSale } from '@/order/presale/insertPreSale'
import { CUSTOMER_LIMIT_MS } from '@/payment/portal/searchCustomers'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { withCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { server } from '@/sync/client/PortalClient'
import type { Customer, SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { setSaleCustomer } from './setSaleCustomer'

/**
 * Clears the reason as well, or the next customer search would still be taken for a delivery's.
 */
export function closeDeliveryCustomerSearch(): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: is.STATUS_MANAGING_PRESALE, customerSearchReason: null })
}

/**
 * Puts the found customer into the sale for review. The delivery reason moves from the search to
 * the customer form, so the search counts as finished while the form still knows what it serves.
 */
export function reviewDeliveryCustomer(customer: Customer): AppThunk<Promise<void>> {
  return (dispatch, getState) =>
    dispatch(
      updateSaleReducer({
        saleStatus: is.STATUS_REVIEWING_CUSTOMER,
        ...withCustomer(getState().SceneSale, customer),
        customerSearchReason: null,
        createCustomerModalReason: 'delivery',
        createCustomerPrefill: null,
      }),
    )
}

/** What was searched for is not typed again. */
export function createDeliveryCustomer(searchText: string): AppThunk<Promise<void>> {
  return (dispatch, getState) =>
    dispatch(
      updateSaleReducer({
        saleStatus: is.STATUS_CREATING_CUSTOMER,
        ...withCustomer(getState().SceneSale, null),
        customerSearchReason: null,
        createCustomerModalReason: 'delivery',
        createCustomerPrefill: readPrefill(searchText.trim()),
      }),
    )
}

/**
 * The order decides: any letter makes the whole text a name, so 'Ana 2' is one. Then comes a valid
 * CPF or CNPJ, and only then a phone; 11 digits that form a valid CPF are therefore never read as
 * a mobile number. Text that fits nothing gives an empty prefill.
 */
function readPrefill(text: string): SceneSaleState['createCustomerPrefill'] {
  if (/\p{L}/u.test(text)) return { name: text }
  const digits = onlyNumbers(text)
  if (validateCpf(digits) || validateCnpj(digits)) return { cpfcnpj: digits }
  // The digits must be 10 or 11 after the punctuation is removed; with the country code +55 in
  // front there are 12 or 13, and no phone is filled in.
  const isPhone = /^[\d\s().+-]+$/.test(text) && [10, 11].includes(digits.length)
  return isPhone ? { phone: formatPhone(digits) } : {}
}

/** Opens a delivery order for the customer, under the next number that the Portal gives. */
export function startDeliveryPresale(
  customer: Customer,
  inStorePickup = false,
  deliveryForecast = '',
): AppThunk<Promise<void>> {
  // The number is fetched before anything is written, so a failing Portal leaves the sale's
  // customer and type as they were.
  return runSaleCommand(async (dispatch, getState) => {
    try {
      const preSaleIdentificator = await dispatch(underVeil('Por favor, aguarde...', fetchDeliveryNumber))
      // The sale may have ended while the Portal was asked; the number is then dropped and no
      // order is opened.
      if (dispatch(isSaleOver())) return
      await dispatch(
        setSaleCustomer(customer, {
          saleStatus: is.STATUS_WAITING_PRODUCT,
          preSaleIdentificator,
          preSaleType: is.PRESALETYPE_DELIVERY,
          createCustomerPrefill: null,
          inStorePickup,
          deliveryForecast,
        }),
      )
      // Customer, number and type must already be in the sale here, since the insertion gets no
      // arguments. Its success is read from selectedPreSale: when that is empty, the sale starts
      // anew.
      await dispatch(insertPreSale())
      // The operator knows why: what he entered now could not be saved.
      if (!getState().SceneSale.selectedPreSale) await dispatch(resetSaleState())
    } catch (error) {
      reportCaughtError('medium', 'presale-sync', `Erro ao iniciar o pedido Delivery: ${getErrorMessage(error)}`, error)
      // The reset waits for the click on Ok, so the sale is not cleared before the operator has
      // confirmed the message.
      const onClick = () => dispatch(resetSaleState())
      dispatch(
        dialogShow({
          title: 'Houve uma falha',
          text: escapeHtml(describePortalFailure(error)),
          buttons: [{ text: 'Ok', color: 'success', icon: 'check', hotkey: 'enter', onClick }],
        }),
      )
    }
  })
}

/**
 * Throws when the answer holds no usable number, which brings startDeliveryPresale to its failure
 * dialog. The time limit is the one of the customer search, as the operator waits under the veil
 * meanwhile.
 */
async function fetchDeliveryNumber(): Promise<string> {
  const answer = await server.get('/presale/delivery/identificator', {}, { timeout: CUSTOMER_LIMIT_MS })
  // An answer can be plain `true`, which carries no data; it is read as null and so goes through
  // the same check as a missing number.
  const number = v.safeParse(filledText, answer === true ? null : answer.data?.identificator)
  if (!number.success) throw new Error('Não foi possível gerar o próximo número de pedido Delivery.')
  return number.output
}
