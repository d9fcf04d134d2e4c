/** A customer's record as the operator types it. */

import { applyValueGetterMask } from '@/core/valueGetter/applyValueGetterMask'
import { isValidStateRegistration } from '@/fiscal/rules/customerAddress'
import { formatPhone, normalizeAlphanumeric, onlyNumbers } from '@/helper/Function/identifiers'
import type { Customer } from '@/type/SceneSale'

const FIELDS = [
  'name',
  'phone',
  'cpfcnpj',
  'rgie',
  'birthday',
  'email',
  'cep',
  'statename',
  'cityname',
  'neighborhood',
  'address',
  'addressnumber',
  'addresscomplement',
  'addressreference',
] as const

export type CustomerField = (typeof FIELDS)[number]
export type CustomerTexts = Record<CustomerField, string>

export interface CustomerForm extends CustomerTexts {
  instorepickup: boolean
  /** YYYY-MM-DD HH:mm:00, or empty. */
  deliveryForecast: string
}

/** With their masks. */
export const CPF_LENGTH = 14
export const CNPJ_LENGTH = 18
export const CEP_LENGTH = 9

export const CUSTOMER_MASKS = {
  phone: formatPhone,
  cep: (text: string) => applyValueGetterMask(onlyNumbers(text), '00000-000'),
  /** A CNPJ may hold letters from its first place on, so the CPF's layout takes them too. */
  cpfcnpj: (text: string) => {
    const characters = normalizeAlphanumeric(text)
    return applyValueGetterMask(characters, characters.length > 11 ? 'AA.AAA.AAA/AAAA-00' : 'AAA.AAA.AAA-AA')
  },
}

const isMasked = (field: CustomerField): field is keyof typeof CUSTOMER_MASKS => field in CUSTOMER_MASKS

/** The form's texts for a record, masked as if they had been typed; what the record lacks is empty. */
export function toCustomerTexts(customer: Customer | null): CustomerTexts {
  const read = (field: CustomerField) => {
    const text = customer?.[field] ?? ''
    if (field === 'birthday') return text.slice(0, 10)
    return isMasked(field) ? CUSTOMER_MASKS[field](text) : text
  }
  return Object.fromEntries(FIELDS.map(field => [field, read(field)])) as CustomerTexts
}

export function isCustomerUnchanged(form: CustomerTexts, customer: Customer): boolean {
  const [typed, known] = [toCustomerTexts({ ...form }), toCustomerTexts(customer)]
  return FIELDS.every(field => typed[field].trim() === known[field].trim())
}

const ADDRESS_LABELS = [
  ['cep', 'CEP'],
  ['statename', 'estado'],
  ['cityname', 'cidade'],
  ['neighborhood', 'bairro'],
  ['address', 'endereço'],
  ['addressnumber', 'número'],
] as const

const required = (label: string) => `O campo <b>${label}</b> é obrigatório.`

/** The first thing that a company, or a person who gets an NF-e, must still tell, as markup; null when nothing lacks. */
export function findCustomerFormFault(form: CustomerTexts, isNfeForCpf: boolean): string | null {
  const isCompany = form.cpfcnpj.length === CNPJ_LENGTH
  if (!isCompany && !(isNfeForCpf && form.cpfcnpj.length === CPF_LENGTH)) return null
  if (!form.name.trim()) return required('nome')
  if (isCompany && !form.rgie.trim()) {
    return `${required('inscrição estadual')} Se o cliente não tem inscrição estadual (não contribuinte), digite <b>ISENTO</b> (basta pressionar a tecla <b>I</b>).`
  }
  if (isCompany && !isValidStateRegistration(form.rgie)) {
    return 'A <b>inscrição estadual</b> informada é inválida. Informe de 2 a 14 números ou digite <b>ISENTO</b> se o cliente não tiver.'
  }
  const missing = ADDRESS_LABELS.find(([field]) => !form[field].trim())
  return missing ? required(missing[1]) : null
}
