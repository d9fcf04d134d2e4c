/** Goods go on the fiscal document and services on one of their own, each with its share of every payment. */

import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { isServiceKind } from '@/helper/Function/product/serviceKind'
import { countPieces } from '@/helper/Function/product/units'
import { toCents } from '@/sale/totals/splitCents'
import {
  type DocumentPaymentRecord,
  type DocumentProductRecord,
  type DocumentRecord,
  SYNCHRONIZATION_HELD,
} from '@/type/database'
import { TAX_TOTALS } from './buildDocumentLines'
import { isExchangeCreditPayment, type PaymentAmounts, splitPaymentsByKind } from './splitPaymentsByKind'

/** A document with its rows, ready to be written. */
export interface DocumentWithRows {
  document: DocumentRecord
  /**
   * Each line repeats the document's iddocument, and sequential counts from 1 within that
   * document.
   */
  lines: DocumentProductRecord[]
  payments: DocumentPaymentRecord[]
}

/** What the service document says like the sale's. */
const SHARED_FIELDS = [
  'created',
  'operation_type',
  'origin',
  'terminal_number',
  'customer_cpf_cnpj',
  'customer_email',
  'customer_name',
  'customer_reference',
  'customer_fidelity',
  'customer_address_data',
  'id_service_order',
  'service_order_code',
  'service_order_item_description',
  'iduser',
  'iduserseller',
  'userseller_name',
  'note',
] as const

/**
 * Without taxes the tax totals are written as 0 rather than left out, so the record has the same
 * columns either way.
 */
export function sumDocumentTotals(lines: readonly DocumentProductRecord[], withTaxes = true) {
  // A missing or non-numeric column counts as 0, since one NaN would spoil the whole total.
  // Rounding after the sum removes floating-point drift.
  const sum = (field: keyof DocumentProductRecord) =>
    roundDecimals(
      sumBy(lines, line => Number(line[field]) || 0),
      2,
    )
  // Caps both fees below: prorated shares that add up to 5.01 on a surcharge of 5.00 are stored as
  // 5.00.
  const total_surcharge = sum('total_surcharge')
  return {
    ...Object.fromEntries(TAX_TOTALS.map(field => [field, withTaxes ? sum(field) : 0])),
    total_gross: sum('total_gross'),
    total_discount: sum('total_discount'),
    total_surcharge,
    total_promotion: sum('total_promotion'),
    total_vip_discount: sum('total_vip_discount'),
    total_quantity: sumBy(lines, line => countPieces(line.quantity, line.unit)),
    total_delivery_fee: Math.min(sum('prorated_delivery_fee'), total_surcharge),
    total_service_fee: Math.min(sum('prorated_service_fee'), total_surcharge),
    total_document: sumBy(lines, line => toCents(line.total_item)) / 100,
  }
}

/**
 * Makes two documents of a sale that adds up. The service document is held back from the upload until the other has its
 * number; its own is taken last, so that a refused division uses none up.
 */
export async function splitByKind(
  { document, lines, payments }: DocumentWithRows,
  takeServiceNumber: () => Promise<string>,
): Promise<[goods: DocumentWithRows, services: DocumentWithRows]> {
  // The service id is needed before its document exists, because its lines and payments are
  // stamped with it.
  const [serviceId, document_group] = [crypto.randomUUID(), crypto.randomUUID()]
  // Numbers the lines after filtering, so each document counts from 1 without gaps, and copies
  // them, so the caller's lines stay as they were.
  const takeLines = (isService: boolean, iddocument: string) =>
    lines
      .filter(line => isServiceKind(line.item_kind) === isService)
      .map((line, index) => ({ ...line, iddocument, sequential: index + 1 }))
  const [productLines, serviceLines] = [takeLines(false, document.iddocument), takeLines(true, serviceId)]
  const [productTotals, serviceTotals] = [sumDocumentTotals(productLines), sumDocumentTotals(serviceLines, false)]
  // Throws when the payments don't equal both totals to the cent or a voucher fits neither
  // document. It has to stay ahead of takeServiceNumber.
  const halves = dividePayments(payments, productTotals.total_document, serviceTotals.total_document, serviceId)

  // A field missing from the list doesn't reach the service document, and the cast below won't
  // point that out.
  const shared = Object.fromEntries(SHARED_FIELDS.map(field => [field, document[field]]))
  const serviceDocument: DocumentRecord = {
    ...(shared as Pick<DocumentRecord, (typeof SHARED_FIELDS)[number]>),
    ...serviceTotals,
    ...sumReceived(halves.services),
    iddocument: serviceId,
    status: 'active',
    operation: 'service',
    document_number: await takeServiceNumber(),
    document_group,
    contingency: 0,
    synchronization: SYNCHRONIZATION_HELD,
    id_vip_member: serviceTotals.total_vip_discount > 0 ? document.id_vip_member : null,
  }
  // The order of the spreads matters: the goods' totals replace those of the whole sale, while the
  // id, number and remaining fields stay.
  const productDocument = { ...document, ...productTotals, ...sumReceived(halves.products), document_group }
  return [
    { document: productDocument, lines: productLines, payments: halves.products },
    { document: serviceDocument, lines: serviceLines, payments: halves.services },
  ]
}

const sumReceived = (payments: readonly DocumentPaymentRecord[]) => ({
  total_received: sumBy(payments, payment => toCents(payment.total_received)) / 100,
  total_change: sumBy(payments, payment => toCents(payment.total_change)) / 100,
})

/**
 * Received less change equals the value in each half: a 50 payment tendered as 60 becomes 40 − 10
 * = 30 for goods and 20 − 0 = 20 for services.
 */
const toColumns = ({ value, received, change }: PaymentAmounts) => ({
  total_payment: value,
  total_received: received,
  total_change: change,
})

/** The product half of a divided payment remembers the whole: a card is reversed once, for all of it. */
function dividePayments(
  payments: DocumentPaymentRecord[],
  productsTotal: number,
  servicesTotal: number,
  serviceId: string,
) {
  // A payment without a received amount counts as paid exactly, without change.
  const amounts = payments.map(payment => ({
    value: payment.total_payment,
    received: payment.total_received ?? payment.total_payment,
    change: payment.total_change ?? 0,
    indivisible: isExchangeCreditPayment(payment),
  }))
  const halves: Record<'products' | 'services', DocumentPaymentRecord[]> = { products: [], services: [] }
  for (const [index, { product, service }] of splitPaymentsByKind(amounts, productsTotal, servicesTotal).entries()) {
    // Relies on splitPaymentsByKind answering one share for each payment, in the same order.
    const payment = payments[index]
    // Stays null unless the payment has both halves, and spreading null adds nothing, so an
    // undivided payment keeps any reference it came with.
    const link = product && service && { split_reference: crypto.randomUUID() }
    // This half keeps the payment's own ids. For 50 divided into 30 and 20 it stores total_payment
    // 30 and total_transaction 50.
    if (product) {
      halves.products.push({
        ...payment,
        ...toColumns(product),
        ...(link && { ...link, total_transaction: payment.total_payment }),
      })
    }
    if (service) {
      // A new row id is needed because the product half may already use the payment's own.
      const identity = { iddocumentpayment: crypto.randomUUID(), iddocument: serviceId }
      // Dropped only from a divided payment, where the product half states the whole. A payment
      // for services alone has no such partner and keeps its total_transaction.
      const { total_transaction: _whole, ...half } = payment
      // The identity must follow the spread, or the row would still point to the goods document.
      halves.services.push({ ...(product ? half : payment), ...identity, ...toColumns(service), ...link })
    }
  }
  return halves
}
