/*
 * Turns the lines of a sale into the product rows of its document and adds up their taxes. Lines
 * are taken in order, and for each one discount and surcharge are netted first, the tax
 * classification is completed next, and the taxes are computed last from the finished row. Totals
 * are rounded at each step, so the sums are made of the same figures that are stored. The document
 * must already carry the customer's address, because the CFOP depends on it.
 */
import { isInterstateOperation } from '@/fiscal/rules/customerAddress'
import { getReturnCfop } from '@/fiscal/rules/returnNfe'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { normalizeJsonObject } from '@/helper/Function/json'
import { roundDecimals } from '@/helper/Function/numbers'
import { isServiceKind } from '@/helper/Function/product/serviceKind'
import { reportError } from '@/helper/Function/report/reportError'
import { vipDocumentFields } from '@/payment/pricing/vipPrices'
import { toIsoTime } from '@/sale/state/saleAttempt'
import type { DocumentProductRecord, DocumentRecord, ProductRecord, TaxTotals } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { PRODUCT_TAX_FIELDS, type SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE_RETURN } from '@/type/sale'
import { computeLineTaxes } from './computeLineTaxes'

/**
 * The tax fields that are summed from the rows into the document; a name missing here is not added
 * up. The satisfies clause rejects names that TaxTotals doesn't have.
 */
export const TAX_TOTALS = [
  'total_icms_base',
  'total_icms',
  'total_pis_base',
  'total_pis',
  'total_cofins_base',
  'total_cofins',
  'total_ibs_est_base',
  'total_ibs_est',
  'total_ibs_mun_base',
  'total_ibs_mun',
  'total_cbs_base',
  'total_cbs',
] as const satisfies readonly (keyof TaxTotals)[]

/**
 * These are stored as null when unknown, and for services even if the line or the catalogue has a
 * value.
 */
const SELECTIVE_TAX_FIELDS = ['is_cst', 'is_cclasstrib', 'is_aliquota', 'is_aliquota_specific'] as const

/**
 * Shared by all calls, so it is copied before use: adding into it directly would carry the taxes
 * of one sale into the next.
 */
const NO_TAXES = Object.fromEntries(TAX_TOTALS.map(field => [field, 0])) as unknown as TaxTotals

export interface DocumentLines {
  lines: DocumentProductRecord[]
  /** Discount and surcharge that cancelled each other on a line: taken off both totals of the document. */
  nettedAmount: number
  taxTotals: TaxTotals
}

/**
 * Products are keyed by idproduct. A line whose product is not in the map is still built, from its
 * own fields alone.
 */
interface LineContext {
  sale: SceneSaleState
  settings: HelperSettings
  document: DocumentRecord
  products: Map<string, ProductRecord>
  isReturnWithNfe: boolean
}

/**
 * Zero counts as filled, so a rate of 0 on the line is not replaced by the catalogue's; a text of
 * blanks counts as empty.
 */
const isEmpty = (value: unknown) => value === null || value === undefined || String(value).trim() === ''

/** The lines of the sale as they are stored: numbered, with their totals to the cent and their taxes. */
export function buildDocumentLines(context: LineContext): DocumentLines {
  const result: DocumentLines = { lines: [], nettedAmount: 0, taxTotals: { ...NO_TAXES } }
  for (const line of context.sale.productList) {
    if (line.cancelled) continue
    // Compared at three decimals, so 0.0004 counts as nothing. The negated form also catches NaN,
    // which a plain <= 0 would let through. Such a line is reported and left out, and the rest of
    // the sale goes on.
    if (!(roundDecimals(line.quantity, 3) > 0)) {
      reportError(
        'medium',
        'finalize-skipped-item',
        `Item com quantity invalida ignorado na finalizacao. idproduct=${line.idproduct} nome=${line.product_name} quantity=${line.quantity}`,
      )
      continue
    }
    // The number follows the rows kept so far, so skipped lines leave no gap.
    const { record, overlap } = buildLine(context, line, result.lines.length + 1)
    result.lines.push(record)
    result.nettedAmount = roundDecimals(result.nettedAmount + overlap, 2)
    // Rounding after each addition keeps binary remainders from piling up: 0.1 + 0.2 stays 0.3.
    for (const field of TAX_TOTALS) {
      result.taxTotals[field] = roundDecimals((result.taxTotals[field] ?? 0) + (record[field] ?? 0), 2)
    }
  }
  return result
}

/** Discount and surcharge of a line; where the price can't bear the discount, what both share is taken off both. */
export function netLineTotals(line: SaleProduct) {
  const { price, quantity } = line
  const gross = roundDecimals(price * quantity, 2)
  // A total on the line wins over unit times quantity, even when it is 0, because the unit value
  // may have lost cents in the division. Four decimals are kept here, and only the line's final
  // total is cut to cents.
  const promotion = roundDecimals(line.total_promotion ?? (line.unit_promotion ?? 0) * quantity, 4)
  const discount = roundDecimals(line.total_discount ?? (line.unit_discount ?? 0) * quantity, 4)
  const surcharge = roundDecimals(line.total_surcharge ?? (line.unit_surcharge ?? 0) * quantity, 4)
  // With gross 20, discount 21 and surcharge 5, the discount is too large, so 5 comes off both and
  // leaves 16 and 0. The total is 4, the same as 20 − 21 + 5. A discount the price can bear gives
  // an overlap of 0 and leaves both amounts alone.
  const overlap = roundDecimals(discount + promotion, 2) > gross ? Math.min(discount, surcharge) : 0
  const netDiscount = roundDecimals(discount - overlap, 4)
  const netSurcharge = roundDecimals(surcharge - overlap, 4)
  return {
    gross,
    promotion,
    discount: netDiscount,
    surcharge: netSurcharge,
    overlap,
    total: roundDecimals(gross - netDiscount - promotion + netSurcharge, 2),
  }
}

function buildLine(context: LineContext, line: SaleProduct, sequential: number) {
  const { sale, document, products } = context
  const product = products.get(line.idproduct)
  const isService = isServiceKind(product?.item_kind ?? line.item_kind)
  const totals = netLineTotals(line)
  const { quantity } = line
  // Netting may shrink the discount or surcharge below the shares recorded in it, so each share is
  // cut to what is left: 21 prorated out of a discount now at 16 becomes 16. A missing share
  // becomes 0.
  const capped = (value: number | undefined, most: number) => Math.min(value ?? 0, most)

  // The caller lets only quantities above zero through, which the divisions by quantity rely on.
  // The unit discount is recomputed only after netting, as in 16 / 2 = 8; otherwise the line's own
  // value is kept.
  const record: DocumentProductRecord = {
    iddocumentproduct: crypto.randomUUID(),
    created: trustedNow(),
    iddocument: document.iddocument,
    sequential,
    idproduct: line.idproduct,
    product_name: line.product_name,
    product_code: line.product_code,
    product_plu: line.product_plu,
    product_ean: line.product_ean,
    category_name: line.category_name,
    unit: line.product_unit || line.unit,
    original_price: line.price,
    ...getTaxFields(context, line, product, isService),
    price: line.price,
    quantity,
    complements: normalizeJsonObject(line.complements),
    pizzasnapshot: normalizeJsonObject(line.pizzasnapshot),
    total_gross: totals.gross,
    unit_discount: roundDecimals(totals.overlap ? totals.discount / quantity : line.unit_discount, 8),
    total_discount: totals.discount,
    prorated_discount: capped(line.prorated_discount, totals.discount),
    clubDiscount: line.clubDiscount,
    clubSaleDiscount: line.clubSaleDiscount,
    returnableDiscount: line.returnableDiscount,
    unit_surcharge: roundDecimals(totals.surcharge / quantity, 8),
    total_surcharge: totals.surcharge,
    prorated_surcharge: capped(line.prorated_surcharge, totals.surcharge),
    prorated_delivery_fee: capped(line.prorated_delivery_fee, totals.surcharge),
    prorated_service_fee: capped(line.prorated_service_fee, totals.surcharge),
    prorated_paymentmethod_surcharge: capped(line.prorated_paymentmethod_surcharge, totals.surcharge),
    unit_promotion: line.unit_promotion ?? 0,
    total_promotion: totals.promotion,
    vip_unit_discount: line.vip_unit_discount ?? 0,
    ...vipDocumentFields(line, totals.promotion, sale.operation === OPERATION_SALE_RETURN),
    total_item: totals.total,
    applied_promotions: line.applied_promotions,
    iduserseller: line.iduserseller,
    userseller_name: line.userseller_name,
    note: line.note,
    idproductcombo: line.idproductcombo ?? null,
    item_kind: isService ? 'service' : 'product',
    registered_at: toIsoTime(line.registered_at) ?? toIsoTime(sale.saleStartedAt),
    entry_method: line.entry_method ?? 'imported',
    ...(document.operation === 'budget' && {
      prorated_paymentmethod_discount: line.prorated_paymentmethod_discount,
      prorated_surcharge_percent: line.prorated_surcharge_percent,
    }),
    ...(line.id_service_order_item && { id_service_order_item: line.id_service_order_item }),
    ...(Number(line.sequential_origin) > 0 && { sequential_origin: Number(line.sequential_origin) }),
  }
  // Taxes are read from the finished row, so this can't move up. A service skips the calculation
  // and gets zeros, with null for the selective tax.
  const taxes = isService ? { ...NO_TAXES, total_is_base: null, total_is: null } : computeLineTaxes(record)
  return { record: { ...record, ...taxes }, overlap: totals.overlap }
}

/** The classification of the line, completed from the catalogue, with the code that fits where the goods go. */
function getTaxFields(
  { settings, document, isReturnWithNfe }: LineContext,
  line: SaleProduct,
  product: ProductRecord | undefined,
  isService: boolean,
) {
  // Decided field by field: the line's own value stands, and the catalogue fills in only what is
  // blank.
  const fields = Object.fromEntries(
    PRODUCT_TAX_FIELDS.map(field => [field, isEmpty(line[field]) ? product?.[field] : line[field]]),
  ) as Partial<Pick<SaleProduct, (typeof PRODUCT_TAX_FIELDS)[number]>>
  const classification = {
    ...fields,
    ...Object.fromEntries(SELECTIVE_TAX_FIELDS.map(field => [field, isService ? null : (fields[field] ?? null)])),
  }
  const cfop = String(fields.cfop ?? '')
  // Without this exit an empty CFOP would be stored as a lone 5 or 6.
  if (isService || !cfop) return classification

  const isInterstate = isInterstateOperation({ HelperSettings: settings }, document)
  if (isReturnWithNfe) return { ...classification, cfop: getReturnCfop(cfop, isInterstate) }
  // Only the first digit changes: 5.102 becomes 6.102 across state lines, and 6.102 becomes 5.102
  // within the state.
  const sold = `${isInterstate ? '6' : '5'}${cfop.slice(1)}`
  // 5.405 sold to another state would turn into 6.405; it is stored as 6.102 with CSOSN 102
  // instead, whatever CSOSN the line had.
  return sold === '6.405' ? { ...classification, cfop: '6.102', csosn: '102' } : { ...classification, cfop: sold }
}
