import { normalizeAlphanumeric, onlyNumbers, removeMask } from '@/helper/Function/identifiers'
import { parseJsonObject } from '@/helper/Function/json'
import type { DocumentRecord } from '@/type/database'
import type { StoredSettings } from '@/type/HelperSettings'

/** A customer's registration as the Portal sends it. */
export interface CustomerRegistration {
  idcustomer?: string | number | null
  name?: string | null
  cep?: string | null
  statename?: string | null
  stateabbr?: string | null
  cityname?: string | null
  citycode?: string | number | null
  neighborhood?: string | null
  address?: string | null
  addressnumber?: string | null
  addresscomplement?: string | null
  /** State registration. */
  rgie?: string | null
}

/** A customer's address as a document keeps it, as JSON text. */
export interface CustomerAddressData {
  cep?: string | null
  state_abbr?: string | null
  city_name?: string | null
  city_code?: string | number | null
  neighborhood?: string | null
  address?: string | null
  address_number?: string | null
  address_complement?: string | null
  rgie?: string | null
}

/** Empty when there is no customer. */
export function getCustomerAddressData(customer: CustomerRegistration | null | undefined): CustomerAddressData {
  if (!customer) return {}
  return {
    cep: customer.cep,
    state_abbr: customer.stateabbr,
    city_name: customer.cityname,
    city_code: customer.citycode,
    neighborhood: customer.neighborhood,
    address: customer.address,
    address_number: customer.addressnumber,
    address_complement: customer.addresscomplement,
    rgie: customer.rgie,
  }
}

const isFilled = (value: unknown) => typeof value === 'string' && value.trim() !== ''

/** Whether the registration has what an NF-e needs; a company's needs the state registration too. */
export function hasCompleteCustomerAddress(
  customer: CustomerRegistration | null | undefined,
  cpfCnpj: string | null | undefined,
): boolean {
  if (!customer?.idcustomer) return false
  const { name, cep, cityname, neighborhood, address, addressnumber, statename, stateabbr, rgie } = customer
  const isCompany = normalizeAlphanumeric(cpfCnpj).length > 11
  return (
    [name, cep, cityname, neighborhood, address, addressnumber].every(isFilled) &&
    Boolean(statename || stateabbr) &&
    (!isCompany || isFilled(rgie))
  )
}

/** Whether a document goes to another state: to a registered taxpayer there, or by delivery. */
export function isInterstateOperation(
  { HelperSettings }: { readonly HelperSettings: StoredSettings },
  document: Partial<Pick<DocumentRecord, 'customer_address_data' | 'operation_type'>>,
): boolean {
  const storeState = HelperSettings.store?.stateAbbreviation
  const { state_abbr: customerState, rgie }: CustomerAddressData = parseJsonObject(document.customer_address_data) ?? {}
  if (!storeState || !customerState || storeState.toUpperCase() === customerState.toUpperCase()) return false
  return onlyNumbers(rgie) !== '' || document.operation_type === 'delivery'
}

const EXEMPT = 'ISENTO'

export function isValidStateRegistration(value: string | null | undefined): boolean {
  const digits = onlyNumbers(value)
  return (value ?? '').trim().toUpperCase() === EXEMPT || (/^\d{2,14}$/.test(digits) && Number(digits) > 0)
}

/** What the field of a state registration keeps while it is typed; `previous` is what it held. */
export function normalizeStateRegistration(text: string | null | undefined, previous = ''): string {
  if (!text) return ''
  const typed = text.toUpperCase()
  if (typed.trim().startsWith('I')) {
    const isErasing = previous === EXEMPT && text.length < EXEMPT.length
    return isErasing ? '' : EXEMPT
  }
  return /^P?\d*$/.test(removeMask(typed)) ? typed : previous
}
