/*
 * Turns a stored document line back into one that the sale can work with, and finds out whether
 * its price was the catalogue's retail or wholesale one. A restored line is built in layers: nulls
 * for fields that storage lacks, then the stored values, then conversions that override them. The
 * wholesale check takes such a line with its product and gives just the fields to merge into it,
 * or an empty object when the price matches neither reference.
 */
import { parseJsonObject } from '@/helper/Function/json'
import { parseNumber } from '@/helper/Function/numbers'
import { parsePortalFlag } from '@/order/rules/orderSettings'
import { getComplementsPrice } from '@/payment/pricing/getComplementsPrice'
import { toCents } from '@/sale/totals/splitCents'
import type { DocumentProductRecord, ProductRecord } from '@/type/database'
import type { EntryMethod, ProductComplementSelection, SaleProduct } from '@/type/SaleProduct'

/**
 * A stored line as a line of the sale, with an identity of its own: buttons and live events address lines by it. That of a
 * cancelled sale still has all its fields.
 */
export function restoreDocumentLine(stored: DocumentProductRecord | SaleProduct): SaleProduct {
  // The order of the layers matters. Stored values win over the nulls above them, and what follows
  // the spread wins over the stored values: a quantity of '2.000' becomes 2, and a missing one 0.
  // The internal_uuid is new on each call, so a caller that replaces a line already in the sale
  // has to put the old one back.
  return {
    // What a stored line has no field for.
    product_tags: null,
    tags: null,
    variable_weight: null,
    securityweightcheck: null,
    securityweight: null,
    alcoholic: null,
    urlphoto: null,
    idproductreturnable: null,
    price_before_manual_edit: null,
    price_before_price_list: null,
    customer_name: null,
    wholesale_price: null,
    wholesale_quantity: null,
    vip_promotions: null,
    comboInstanceUuid: null,
    comboName: null,
    comboUnitPrice: null,
    comboQuantity: null,
    comboBasePrice: null,
    comboDiscount: null,

    ...stored,
    // The Portal answers some numbers as text.
    quantity: parseNumber(stored.quantity) ?? 0,
    price: parseNumber(stored.price) ?? 0,
    vip_quantity: parseNumber(stored.vip_quantity) ?? 0,
    vip_unit_discount: parseNumber(stored.vip_unit_discount) ?? 0,
    total_vip_discount: parseNumber(stored.total_vip_discount) ?? 0,
    internal_uuid: crypto.randomUUID(),
    product_code: stored.product_code ?? null,
    product_plu: stored.product_plu ?? null,
    product_ean: stored.product_ean ?? null,
    product_unit: stored.unit ?? '',
    unit: stored.unit ?? '',
    category_name: stored.category_name ?? null,
    item_kind: stored.item_kind ?? 'product',
    cancelled: false,
    note: stored.note ?? null,
    complements: parseJsonObject(stored.complements) as ProductComplementSelection | null,
    pizzasnapshot: parseJsonObject(stored.pizzasnapshot),
    idproductcombo: stored.idproductcombo ?? null,
    unit_discount: parseNumber(stored.unit_discount) ?? 0,
    total_discount: parseNumber(stored.total_discount) ?? 0,
    unit_surcharge: parseNumber(stored.unit_surcharge) ?? 0,
    total_surcharge: parseNumber(stored.total_surcharge) ?? 0,
    prorated_discount: parseNumber(stored.prorated_discount) ?? 0,
    prorated_surcharge: parseNumber(stored.prorated_surcharge) ?? 0,
    prorated_paymentmethod_discount: parseNumber(stored.prorated_paymentmethod_discount) ?? 0,
    prorated_paymentmethod_surcharge: parseNumber(stored.prorated_paymentmethod_surcharge) ?? 0,
    ...((stored.prorated_surcharge_percent ?? null) !== null && {
      prorated_surcharge_percent: parsePortalFlag(stored.prorated_surcharge_percent),
    }),
    prorated_delivery_fee: parseNumber(stored.prorated_delivery_fee) ?? 0,
    prorated_service_fee: parseNumber(stored.prorated_service_fee) ?? 0,
    unit_promotion: parseNumber(stored.unit_promotion) ?? 0,
    total_promotion: parseNumber(stored.total_promotion) ?? 0,
    iduserseller: stored.iduserseller ?? null,
    userseller_name: stored.userseller_name ?? null,
    registered_at: stored.registered_at ?? '',
    entry_method: (stored.entry_method as EntryMethod | null) ?? 'imported',
  }
}

/** What was stored at the catalogue's price, or at its wholesale price, costs what its quantity earns. */
export function describeWholesalePrice(
  { price, unit_promotion, complements }: SaleProduct,
  product: ProductRecord,
): Partial<SaleProduct> {
  const { wholesale_price, wholesale_quantity } = product
  // Complements cost the same on top of either price, so both references include them before they
  // are compared with the line.
  const extra = getComplementsPrice(complements)
  const retail = product.price + extra
  // Without a positive wholesale price the reference falls back to retail, so a line that is a
  // cent or more cheaper does not pass for wholesale.
  const wholesale = Number(wholesale_price) > 0 ? Number(wholesale_price) + extra : retail
  // With a retail price of 10 and a wholesale price of 8, a line stored at 8 is wholesale and
  // remembers 10 as its price before.
  const is_wholesale = price < retail && toCents(price) === toCents(wholesale)
  // The promotion is taken off before comparing: 12 with a unit_promotion of 2 counts as the
  // retail price of 10. A line at 9 without one matches neither and gets no wholesale fields.
  if (!is_wholesale && toCents(price - unit_promotion) !== toCents(retail)) return {}
  return { wholesale_price, wholesale_quantity, is_wholesale, price_before_wholesale: is_wholesale ? retail : null }
}
