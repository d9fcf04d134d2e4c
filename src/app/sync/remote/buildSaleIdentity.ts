import { deepClone, isRecord } from '@/helper/Function/json'
import { encodeForm } from '@/sync/client/encodeFields'
import type { SceneSaleState } from '@/type/SceneSale'

const CUSTOMER_FIELDS = ['idcustomer', 'reference', 'name', 'cpfcnpj', 'phone', 'email', 'idpricelist', 'update']

const TRANSACTION_FIELDS = [
  'idverantistransaction',
  'iddocument',
  'idempotencyKey',
  'requestFingerprint',
  'cartFingerprint',
  'sessionKey',
  'identifierType',
  'portalTransactionId',
  'externalKey',
  'benefitData',
  'state',
  'operation',
  'synchronization',
]

export type SaleIdentity = ReturnType<typeof buildSaleIdentity>

/** All that tells one state of a sale from another. Identities are compared as texts: the order of the fields counts. */
export function buildSaleIdentity(sale: SceneSaleState) {
  return deepClone({
    customer: {
      customerCpfCnpj: sale.customerCpfCnpj ?? null,
      customerCpfCnpjPromotion: sale.customerCpfCnpjPromotion ?? null,
      customerEmail: sale.customerEmail ?? null,
      customerName: sale.customerName ?? null,
      customerPhone: sale.customerPhone ?? null,
      customerPriceListId: sale.customerPriceListId ?? null,
      customerId: sale.customerId ?? null,
      customerReference: sale.customerReference ?? null,
      customerFidelity: sale.customerFidelity ?? null,
      selectedCustomer: pickFields(sale.selectedCustomer, CUSTOMER_FIELDS),
    },
    verantisIdentifier: sale.verantisIdentifier ?? null,
    verantisTransaction: pickFields(sale.verantisTransaction, TRANSACTION_FIELDS),
    sessionKey: sale.saleKey || null,
    saleStartedAt: sale.saleStartedAt ?? null,
    operation: sale.operation ?? null,
    saleStatus: sale.saleStatus ?? null,
    saleNote: sale.saleNote ?? null,
    preSaleIdentificator: sale.preSaleIdentificator ?? null,
    preSaleType: sale.preSaleType ?? null,
    salePriority: sale.salePriority ?? false,
    productList: sale.productList.map(toCanonical),
    paymentCount: sale.paymentList.length,
    totalQuantity: sale.totalQuantity ?? null,
    totalFinal: sale.totalFinal ?? null,
  })
}

/** The Portal gets an identity as a form and gives it back with texts for numbers and nulls, so that encoding counts too. */
export function isSameSaleIdentity(identity: SaleIdentity, expected: unknown): boolean {
  if (!isRecord(expected)) return false
  return JSON.stringify(identity) === JSON.stringify(expected) || encodeForm(identity) === encodeForm(expected)
}

function pickFields(record: unknown, fields: readonly string[]): Record<string, unknown> | null {
  return isRecord(record) ? Object.fromEntries(fields.map(field => [field, record[field] ?? null])) : null
}

/** Keys sorted at every depth, absent values as null. */
function toCanonical(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(toCanonical)
  if (!isRecord(value) || value instanceof Date) return value ?? null
  return Object.fromEntries(
    Object.keys(value)
      .sort()
      .map(key => [key, toCanonical(value[key])]),
  )
}
