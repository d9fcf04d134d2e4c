/**
 * Whose sale is it? The buyer is one person, and nobody else writes who he is: the others spread what these functions
 * answer into their own change of the sale. At the counter `setSaleCustomer` does that, with his prices.
 */

import { formatCpfCnpj, normalizeAlphanumeric } from '@/helper/Function/identifiers'
import type { DocumentRecord } from '@/type/database'
import type { Customer, CustomerField, PreSale, SaleChange, SceneSaleState } from '@/type/SceneSale'
import { PRESALETYPE_DELIVERY } from '@/type/sale'

type Buyer = Pick<SceneSaleState, CustomerField>

export const NO_FIDELITY = {
  availablePriceListIds: [],
  fidelityParticipant: false,
  fidelityCustomerName: null,
  fidelityCpfCnpj: null,
} satisfies SaleChange
export const NO_VIP = {
  vipCustomer: false,
  vipCustomerName: null,
  vipCpfCnpj: null,
  idVipMember: null,
  vipLimits: [],
} satisfies SaleChange

/** What a document or a comanda says of its customer, short of his record. */
type NamedCustomer = Pick<Customer, 'idcustomer' | 'reference' | 'name' | 'cpfcnpj'>

/** Changes of the sale may not name these fields: here alone they may. */
const write = (buyer: Partial<Buyer>): SaleChange => buyer as SaleChange

/** The customer of this record, whole, or whoever has this bare CPF/CNPJ; null is nobody. */
export function withCustomer(sale: SceneSaleState, customer: Customer | null): SaleChange {
  if (keepsBuyer(sale, customer)) return write({ customerCpfCnpj: formatCpfCnpj(customer?.cpfcnpj) || null })
  const buyer = replaceBuyer(sale, customer ?? {}, customer?.idcustomer ? customer : null)
  // A guest who was only called by his name gives his number.
  const isOnlyNamed = customer && !customer.name && !sale.customerId && !sale.customerCpfCnpj
  return isOnlyNamed ? { ...buyer, ...withName(sale.customerName) } : buyer
}

/** Somebody is called so; an empty name is an answer, too. */
export const withName = (customerName: string | null) => write({ customerName })

/** A bare number may be the buyer's own. A delivery still goes to whom it was ordered for: only its coupon gets the number. */
export function keepsBuyer(sale: SceneSaleState, customer: Customer | null): boolean {
  if (!customer || customer.idcustomer) return false
  return sale.preSaleType === PRESALETYPE_DELIVERY || isBuyer(sale, customer)
}

/** The customer whom a stored document or an order names. One that names nobody leaves whoever was chosen before. */
export function withNamedCustomer(sale: SceneSaleState, customer: NamedCustomer): SaleChange {
  const { idcustomer, reference, name, cpfcnpj } = customer
  const isKnown = sale.selectedCustomer !== null && isBuyer(sale, customer)
  if (isKnown || !(idcustomer || reference || name || cpfcnpj)) return {}
  return { ...(!isBuyer(sale, customer) && forgetPrices(sale)), ...replaceBuyer(sale, customer, null) }
}

/** The customer of a stored document that is sold again. */
export function withDocumentCustomer(sale: SceneSaleState, document: DocumentRecord): SaleChange {
  const { idcustomer, customer_reference: reference, customer_name: name, customer_cpf_cnpj: cpfcnpj } = document
  return withNamedCustomer(sale, { idcustomer, reference, name, cpfcnpj })
}

/** The guest of the comanda that begins a bill. */
export function withGuest(sale: SceneSaleState, preSale: PreSale, takesNumber: boolean): SaleChange {
  const { idcustomer, customerreference: reference, customername: name, customercpfcnpj } = preSale
  return withNamedCustomer(sale, { idcustomer, reference, name, cpfcnpj: takesNumber ? customercpfcnpj : null })
}

/** The number of a payer or of a club's member: it names the buyer only while nothing else does. */
export function withFirstNumber(sale: SceneSaleState, cpfcnpj: string): SaleChange {
  return sale.customerCpfCnpj || sale.customerId ? {} : write({ customerCpfCnpj: formatCpfCnpj(cpfcnpj) || null })
}

/** Whether the sale is his: by the records where both have one, else by the numbers. */
export function isBuyer(sale: SceneSaleState, { idcustomer, cpfcnpj }: NamedCustomer): boolean {
  if (sale.customerId && idcustomer) return String(sale.customerId) === String(idcustomer)
  const number = normalizeAlphanumeric(cpfcnpj)
  return number !== '' && number === normalizeAlphanumeric(sale.customerCpfCnpj)
}

function replaceBuyer(sale: SceneSaleState, customer: NamedCustomer, record: Customer | null): SaleChange {
  const buyer: Buyer = {
    selectedCustomer: record,
    customerId: customer.idcustomer ? String(customer.idcustomer) : null,
    customerReference: customer.reference || null,
    customerCpfCnpj: formatCpfCnpj(customer.cpfcnpj) || null,
    customerName: customer.name || null,
  }
  // With the customer goes his answer to "NFC-e ou NF-e?".
  const answers = { customerNfeRequested: false, customerCnpjModel: null }
  return { ...(!isBuyer(sale, customer) && answers), ...write(buyer) }
}

/** At the counter the lines are priced anew; what is loaded keeps its prices, and only the next item must not get his. */
function forgetPrices({ customerCpfCnpj, fidelityCpfCnpj, vipCpfCnpj }: SceneSaleState): SaleChange {
  const isHis = (cpfcnpj: string | null) => Boolean(cpfcnpj) && cpfcnpj === normalizeAlphanumeric(customerCpfCnpj)
  return {
    customerPriceListId: null,
    ...(isHis(fidelityCpfCnpj) && NO_FIDELITY),
    ...(isHis(vipCpfCnpj) && NO_VIP),
  }
}
