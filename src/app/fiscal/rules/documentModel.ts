import { normalizeAlphanumeric, removeMask, validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import type { DocumentRecord } from '@/type/database'
import type { StoredSettings } from '@/type/HelperSettings'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'

/**
 * Which fiscal model a sale is issued under: a coupon (NFC-e, "65") unless the customer or the settings ask for an
 * NF-e ("55").
 */

/** The sale's customer and total, shaped as the document that will hold them. */
export type CustomerDocument = Partial<Pick<DocumentRecord, 'customer_cpf_cnpj' | 'total_document' | 'model'>>
export type DocumentModel = '55' | '65'
/** A model that was chosen, if any was: "55", "65" or nothing. */
export type ChosenModel = string | null | undefined

/** What the operator chose during the sale. */
export interface ModelChoices {
  customerNfeRequested?: boolean
  customerCnpjModel?: ChosenModel
  saleNoteModel?: ChosenModel
}

/** From this total on the law wants to know who buys, and his sale needs an NF-e. */
export const IDENTIFIED_TOTAL = 10_000

const isSelfCheckout = (settings: StoredSettings) => settings.general?.saleModel === SALEMODEL_SELFCHECKOUT

export function isDocumentModel(model: ChosenModel): model is DocumentModel {
  return model === '55' || model === '65'
}

/** A customer with a valid CPF, at a counter with an operator. */
export function isCpfCustomer({ customer_cpf_cnpj: cpf }: CustomerDocument, settings: StoredSettings): boolean {
  return !isSelfCheckout(settings) && typeof cpf === 'string' && removeMask(cpf).length === 11 && validateCpf(cpf)
}

/** A customer with a valid CNPJ other than the store's own, at a counter with an operator. */
export function hasForeignCnpjCustomer(document: CustomerDocument, settings: StoredSettings): boolean {
  const cnpj = document.customer_cpf_cnpj
  if (isSelfCheckout(settings) || typeof cnpj !== 'string') return false
  return validateCnpj(cnpj) && !isStoreCnpj(cnpj, settings)
}

const isStoreCnpj = (cnpj: string, settings: StoredSettings) =>
  normalizeAlphanumeric(cnpj) === normalizeAlphanumeric(settings.store?.cnpj)

/** Whether the sale offers the button that asks for an NF-e. */
export function isNfeOnDemandEnabled(settings: StoredSettings): boolean {
  const { active, nfeOnDemandButton } = settings.fiscal ?? {}
  return active === true && nfeOnDemandButton !== false && !isSelfCheckout(settings)
}

/** The model chosen with the NF-e button, as far as button and customer allow it. */
export function getOnDemandDocumentModel(
  document: CustomerDocument,
  settings: StoredSettings,
  chosenModel: ChosenModel = null,
): DocumentModel | null {
  const isAllowed =
    isNfeOnDemandEnabled(settings) && (isCpfCustomer(document, settings) || hasForeignCnpjCustomer(document, settings))
  return isAllowed && isDocumentModel(chosenModel) ? chosenModel : null
}

export function isCpfNfeWanted(
  document: CustomerDocument,
  settings: StoredSettings,
  customerNfeRequested = false,
  saleNoteModel: ChosenModel = null,
): boolean {
  if (!isCpfCustomer(document, settings)) return false
  const onDemandModel = getOnDemandDocumentModel(document, settings, saleNoteModel)
  if (onDemandModel) return onDemandModel === '55'
  const mode = settings.fiscal?.nfeForCpfMode
  return mode === 'always' || (mode === 'ask' && (customerNfeRequested || document.model === '55'))
}

/** Whether the operator is asked if a CPF customer wants an NF-e. */
export function isCpfNfeAsked(document: CustomerDocument, settings: StoredSettings): boolean {
  return settings.fiscal?.nfeForCpfMode === 'ask' && isCpfCustomer(document, settings)
}

/** Whether the operator is asked for the model of a CNPJ customer's document. */
export function isCnpjNfeAsked(document: CustomerDocument, settings: StoredSettings): boolean {
  return settings.fiscal?.nfeForCnpjMode === 'ask' && hasForeignCnpjCustomer(document, settings)
}

export function getCnpjDocumentModel(
  document: CustomerDocument,
  settings: StoredSettings,
  cnpjModel: ChosenModel = null,
  saleNoteModel: ChosenModel = null,
): DocumentModel | null {
  const answeredModel = isDocumentModel(cnpjModel) && isCnpjNfeAsked(document, settings) ? cnpjModel : null
  return getOnDemandDocumentModel(document, settings, saleNoteModel) ?? answeredModel
}

/** Whether the customer calls for an NF-e. */
export function needsNfeForCustomer(document: CustomerDocument, settings: StoredSettings): boolean {
  const { customer_cpf_cnpj: cpfCnpj, total_document: total = 0 } = document
  if (typeof cpfCnpj !== 'string' || cpfCnpj.trim() === '') return false
  return removeMask(cpfCnpj).length > 11 || isCpfNfeWanted(document, settings) || total >= IDENTIFIED_TOTAL
}

/** The model of a document that nobody chose one for. */
export function getDefaultDocumentModel(document: CustomerDocument, settings: StoredSettings): DocumentModel {
  const { model, customer_cpf_cnpj: cpfCnpj } = document
  if (isCpfNfeWanted(document, settings)) return '55'
  if (isDocumentModel(model) && isCnpjNfeAsked(document, settings)) return model
  const isNfe =
    settings.fiscal?.transmit55WhenCnpj === true &&
    needsNfeForCustomer(document, settings) &&
    !isStoreCnpj(cpfCnpj ?? '', settings)
  return isNfe ? '55' : '65'
}

/** The model of the sale in progress; its state can be passed as the choices. */
export function getDocumentModel(
  document: CustomerDocument,
  settings: StoredSettings,
  { customerNfeRequested = false, customerCnpjModel, saleNoteModel }: ModelChoices = {},
): DocumentModel {
  return (
    getOnDemandDocumentModel(document, settings, saleNoteModel) ??
    (isCpfNfeWanted(document, settings, customerNfeRequested) ? '55' : null) ??
    getCnpjDocumentModel(document, settings, customerCnpjModel) ??
    getDefaultDocumentModel({ ...document, model: null }, settings)
  )
}
