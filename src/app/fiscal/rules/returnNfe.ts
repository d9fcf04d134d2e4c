import { onlyNumbers } from '@/helper/Function/identifiers'
import type { DocumentRecord } from '@/type/database'
import type { StoredSettings } from '@/type/HelperSettings'
import { isValidSaleKey, padModel } from './saleKey'

type MaybeDocument = { readonly [Field in keyof DocumentRecord]?: DocumentRecord[Field] | null } | null | undefined

/** The trimmed key of a valid fiscal document, to which its return refers; else null. */
export function getDocumentSaleKey(document: MaybeDocument): string | null {
  const isFiscal =
    document?.status === 'active' && !document.cancelled && ['55', '65'].includes(padModel(document.model))
  return isFiscal && isValidSaleKey(document.sale_key) ? (document.sale_key?.trim() ?? null) : null
}

/** A valid fiscal document that the tax authority accepted. */
export function isAuthorizedFiscalDocument(document: MaybeDocument): boolean {
  const isAccepted = Boolean(document?.sale_protocol?.trim()) || document?.fiscal_status === 'authorized'
  return isAccepted && getDocumentSaleKey(document) !== null
}

/** Whether the operator is asked if the return of this document issues an NF-e. */
export function isNfeOnSaleReturnAsked(originDocument: MaybeDocument, settings: StoredSettings): boolean {
  return settings.fiscal?.nfeOnSaleReturnMode === 'ask' && isAuthorizedFiscalDocument(originDocument)
}

export function shouldIssueNfeOnSaleReturn(
  originDocument: MaybeDocument,
  settings: StoredSettings,
  requested: boolean | null = false,
): boolean {
  const mode = settings.fiscal?.nfeOnSaleReturnMode
  const isWanted = mode === 'always' || (mode === 'ask' && requested === true)
  return isWanted && isAuthorizedFiscalDocument(originDocument)
}

/** The last three digits of a sale's CFOP, and those of its return. */
export const RETURN_CFOP_MAP: Readonly<Record<string, string>> = {
  '101': '201',
  '401': '410',
  '402': '410',
  '403': '411',
  '404': '411',
  '405': '411',
}
const OTHER_RETURN_CFOP = '202'

/** The CFOP of a returned line; what is no sale's or return's CFOP stays as it is. */
export function getReturnCfop<Cfop extends string | null | undefined>(cfop: Cfop, interstate = false): Cfop | string {
  const digits = onlyNumbers(cfop)
  if (digits.length !== 4 || digits.startsWith('3')) return cfop
  const kind = digits.slice(1)
  const isEntry = digits.startsWith('1') || digits.startsWith('2')
  const returnKind = isEntry ? kind : (RETURN_CFOP_MAP[kind] ?? OTHER_RETURN_CFOP)
  return `${interstate ? 2 : 1}${cfop?.includes('.') ? '.' : ''}${returnKind}`
}
