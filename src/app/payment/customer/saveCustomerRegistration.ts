/*
 * Sends the customer form to the Portal and hands the customer that comes back to a delivery
 * pre-sale, to payment or back to product entry, depending on what asked for the registration. The
 * form is checked first, then written under a veil, and the flow goes on only if `isSaleOver`
 * answers no afterwards. The record used from there on is the one read from the Portal's answer,
 * because that one carries the id. Each refusal ends in a dialog and changes nothing on the sale
 * here.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { isCpfNfeWanted } from '@/fiscal/rules/documentModel'
import { normalizeAlphanumeric, validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { escapeHtml } from '@/helper/Function/text'
import { readCustomer } from '@/payment/portal/readCustomer'
import { describeInvalidCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import { isSaleReturnWithNfe } from '@/sale/engine/document/isSaleReturnWithNfe'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { server } from '@/sync/client/PortalClient'
import type { Customer } from '@/type/SceneSale'
import { STATUS_REVIEWING_CUSTOMER, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { type CustomerForm, findCustomerFormFault, isCustomerUnchanged } from './customerForm'
import { startDeliveryPresale } from './deliveryCustomer'
import { setSaleCustomer } from './setSaleCustomer'

const SAVE_LIMIT_MS = 15_000

/** Writes the form to the Portal and goes on with what asked for the registration. A failure leaves the form open. */
export function saveCustomerRegistration(form: CustomerForm): AppThunk<Promise<void>> {
  const save: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const { saleStatus, selectedCustomer, createCustomerModalReason: reason } = getState().SceneSale
    // A new customer never takes the identity of one that the sale still has.
    const reviewed = saleStatus === STATUS_REVIEWING_CUSTOMER && selectedCustomer?.idcustomer ? selectedCustomer : null
    const deliverTo = (customer: Customer) =>
      dispatch(startDeliveryPresale(customer, form.instorepickup, form.deliveryForecast))
    const fail = (text: string) => dispatch(dialogShow({ title: 'Houve uma falha', text }))

    // An unchanged customer with a destination goes straight to delivery. This comes before the
    // checks, so an old record is neither validated nor written again.
    if (reason === 'delivery' && reviewed && isCustomerUnchanged(form, reviewed) && hasDestination(form)) {
      return deliverTo(reviewed)
    }
    // The number's fault wins: the form is only examined when the number has none.
    const fault =
      findNumberFault(form, reviewed, getState()) ?? findCustomerFormFault(form, isNfeForCpf(form, getState()))
    if (fault) return fail(fault)
    let customer: Customer
    try {
      // `writeCustomer` also throws when the answer holds no usable customer, so this one catch
      // covers both a failed request and an empty answer.
      customer = await dispatch(underVeil('Salvando cliente...', () => writeCustomer(form, reviewed)))
    } catch (error) {
      return fail(escapeHtml(describePortalFailure(error)))
    }
    // The sale may have ended during the request. The customer then stays saved in the Portal but
    // is not put on the sale.
    if (dispatch(isSaleOver())) return
    await (reason === 'delivery' ? deliverTo(customer) : dispatch(goOnWith(customer)))
  }
  return runSaleCommand(save, { joinAs: 'saveCustomerRegistration' })
}

/**
 * Pickup in the store needs no address. Otherwise all four texts must hold more than blanks.
 */
const hasDestination = ({ instorepickup, statename, cityname, address, addressnumber }: CustomerForm) =>
  instorepickup || [statename, cityname, address, addressnumber].every(text => text.trim())

/** A number typed here goes on the document, so it is checked like one typed at the prompt. */
function findNumberFault({ cpfcnpj }: CustomerForm, reviewed: Customer | null, state: AppState): string | null {
  const number = normalizeAlphanumeric(cpfcnpj)
  // Both sides are normalized, and the number already on the reviewed record is not checked again.
  // An old invalid number therefore does not block a correction to the other fields.
  const isTyped = number !== '' && number !== normalizeAlphanumeric(reviewed?.cpfcnpj)
  const isChecked = isTyped && state.HelperSettings.general.validadeCustomerCpfCnpj
  return isChecked && !validateCpf(number) && !validateCnpj(number) ? describeInvalidCpfCnpj(number) : null
}

function isNfeForCpf({ cpfcnpj }: CustomerForm, { SceneSale: sale, HelperSettings: settings }: AppState): boolean {
  // Takes the number from the form, since the sale does not have it yet.
  const document = { customer_cpf_cnpj: cpfcnpj, total_document: sale.totalFinal }
  return isSaleReturnWithNfe(sale) || isCpfNfeWanted(document, settings, sale.customerNfeRequested, sale.saleNoteModel)
}

async function writeCustomer(form: CustomerForm, reviewed: Customer | null): Promise<Customer> {
  // The id is sent only for a reviewed customer; a new one goes without it.
  const fields = { ...form, ...(reviewed && { idcustomer: reviewed.idcustomer }) }
  const answer = await server.post('/customer/create-or-update', fields, { timeout: SAVE_LIMIT_MS })
  // The answer can be a bare `true`, which carries no customer and ends in the error below.
  const customer = answer === true ? null : readCustomer(answer.data?.customer)
  if (!customer?.idcustomer) throw new Error(`Não foi possível ${reviewed ? 'atualizar' : 'criar'} o cliente.`)
  return customer
}

function goOnWith(customer: Customer): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Read before `setSaleCustomer` runs. That method spreads this change over what `withCustomer`
    // yields, so these two values survive the new customer.
    const { createCustomerModalReason: reason, customerNfeRequested, customerCnpjModel } = getState().SceneSale
    // What the sale asked the form for was decided by its customer, whose number may have been corrected here.
    await dispatch(setSaleCustomer(customer, reason ? { customerNfeRequested, customerCnpjModel } : {}))
    if (reason === 'saleTotal' || reason === 'payment') await dispatch(goToPayment())
    else dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, nextSaleStatus: null }))
  }
}
