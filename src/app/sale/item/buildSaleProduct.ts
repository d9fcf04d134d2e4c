/*
 * Turns a product and its entry into a complete sale line without touching the sale. The product's
 * codes and the category names are read first, for they decide which code and EAN the line shows,
 * and the EAN in turn decides whether a fractional quantity is believed. Values of the entry go
 * before those of the catalogue, and what neither gives becomes null, zero or a default. The price
 * before a price list is worked out apart, from the same entry, so that the line can tell what it
 * would have cost.
 */
import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { roundDecimals } from '@/helper/Function/numbers'
import { isPriceListAsked } from '@/payment/pricing/getChargedPrice'
import { getComplementsPrice } from '@/payment/pricing/getComplementsPrice'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { getSalePriceListIds } from '@/payment/pricing/priceLists'
import type { ProductRecord } from '@/type/database'
import { PRODUCT_TAX_FIELDS, type SaleEntry, type SaleProduct } from '@/type/SaleProduct'
import { readProductCodes } from './productCodes'

/** From this length on a code is no PLU, and stands for the product outside this shop too. */
const EAN_LENGTH = 8

/** Makes a line of the sale from a product and the data of its entry; the sale stays as it is. */
export async function buildSaleProduct(
  { SceneSale, HelperSettings }: Pick<AppState, 'SceneSale' | 'HelperSettings'>,
  entry: SaleEntry,
): Promise<SaleProduct> {
  const { product } = entry
  const [codes, categoryNames] = await Promise.all([readProductCodes(product), readCategoryNames()])
  // The first code of the type counts when a product has several.
  const codeOfType = (type: string) => codes.find(({ codetype }) => codetype === type)?.code ?? null
  const unitEan = codeOfType('ean13')
  // `||` lets an empty code fall through as well: first the code of the entry, then the `ean13`,
  // then whichever code the product lists first.
  const product_code = entry.code || unitEan || codes[0]?.code || null
  // The units are sold, not the box whose code was read.
  const isUnitsCode = product_code !== codeOfType('dun14') && (product_code ?? '').length >= EAN_LENGTH
  // A 13-digit code that was read becomes the EAN itself, while a PLU such as 123 or the `dun14`
  // of the box leaves the product's `ean13`, or null when it has none.
  const product_ean = isUnitsCode ? product_code : unitEan
  const { userSeller } = SceneSale

  // `??` keeps an entry price of 0, as for a free item, and takes the catalogue price only when
  // the entry has none. A marketplace sale keeps the ordered quantity as it came, past the
  // correction in `getSaleQuantity`.
  return {
    internal_uuid: crypto.randomUUID(),
    idproduct: product.idproduct,
    product_name: product.name,
    product_code,
    product_plu: codeOfType('plu'),
    product_ean,
    product_unit: product.unit ?? '',
    category_name: categoryNames.get(product.idcategory ?? '') ?? null,
    ...copyPresent(product, COPIED_FIELDS),
    ...describeGoods(product),
    item_kind: product.item_kind || 'product',

    price: roundDecimals(entry.price ?? product.price, 2),
    price_before_manual_edit: entry.price_before_manual_edit ?? null,
    price_before_price_list: getPriceBeforePriceList({ SceneSale, HelperSettings }, entry),
    quantity: isMarketplaceSale(SceneSale) ? (entry.quantity ?? 1) : getSaleQuantity(entry, product_ean),
    cancelled: false,
    note: entry.note ?? null,
    complements: entry.complements ?? null,
    pizzasnapshot: entry.pizzasnapshot ?? null,
    customer_name: entry.customer_name ?? null,

    unit_discount: entry.unit_discount ?? 0,
    total_discount: entry.total_discount ?? 0,
    unit_surcharge: entry.unit_surcharge ?? 0,
    total_surcharge: entry.total_surcharge ?? 0,
    prorated_delivery_fee: entry.prorated_delivery_fee ?? 0,
    prorated_service_fee: entry.prorated_service_fee ?? 0,
    unit_promotion: entry.unit_promotion ?? 0,
    total_promotion: entry.total_promotion ?? 0,

    idproductcombo: entry.idproductcombo ?? null,
    comboInstanceUuid: entry.comboInstanceUuid ?? null,
    comboName: entry.comboName ?? null,
    comboUnitPrice: entry.comboUnitPrice ?? null,
    comboQuantity: entry.comboQuantity ?? null,
    comboBasePrice: entry.comboBasePrice ?? null,
    comboDiscount: entry.comboDiscount ?? null,

    // A pizza's price comes from its flavours alone.
    wholesale_price: entry.pizzasnapshot ? null : (product.wholesale_price ?? null),
    wholesale_quantity: entry.pizzasnapshot ? null : (product.wholesale_quantity ?? null),
    vip_promotions: entry.pizzasnapshot ? null : (product.vip_promotions ?? null),

    iduserseller: userSeller?.iduser ?? null,
    userseller_name: userSeller?.name ?? null,
    ...(entry.idpresale && { idpresale: entry.idpresale }),
    registered_at: trustedNow().toISOString(),
    entry_method: entry.entryMethod || 'manual',
  }
}

/** What the catalogue alone knows of a line's goods: no stored document has these fields. */
export function describeGoods(product: ProductRecord) {
  // Tags "a,b" stay whole in `product_tags` and become two elements in `tags`. The two copied ids
  // are left out when the product lacks them, whereas the other fields are then null.
  return {
    product_tags: product.tags ?? null,
    tags: product.tags?.split(',') ?? null,
    ...copyPresent(product, ['idcategory', 'idproductionplace']),
    variable_weight: product.variable_weight ?? null,
    securityweightcheck: product.securityweightcheck ?? null,
    securityweight: product.securityweight ?? null,
    alcoholic: product.alcoholic ?? null,
    urlphoto: product.urlphoto ?? null,
    idproductreturnable: product.idproductreturnable ?? null,
  }
}

function readCategoryNames(): Promise<Map<string, string>> {
  return readUntilChanged('categoryNames', ['category'], async () => {
    return new Map((await db.category.toArray()).map(({ idcategory, name }) => [idcategory, name]))
  })
}

/**
 * Declared below its use, which works because `buildSaleProduct` runs only after the module has
 * loaded.
 */
const COPIED_FIELDS = ['unit', ...PRODUCT_TAX_FIELDS] as const

/**
 * Presence decides and not the value: a field that holds null is copied as null, one that the
 * product lacks does not appear in the line at all.
 */
function copyPresent<Field extends keyof ProductRecord>(product: ProductRecord, fields: readonly Field[]) {
  return Object.fromEntries(fields.filter(field => field in product).map(field => [field, product[field]])) as {
    [Key in Field]?: ProductRecord[Key]
  }
}

/** A Brazilian EAN read for something sold by the unit never carries a fraction; a combo may hold half of it. */
function getSaleQuantity({ product, quantity = 1, comboInstanceUuid }: SaleEntry, ean: string | null): number {
  // Must come before the correction below, which would turn the half unit of a combo into a whole
  // one.
  if (comboInstanceUuid) return quantity
  const isBrazilianEan = ean !== null && ean.length > 6 && ean.startsWith('789')
  // 0.35 of a product in UN with an EAN from 789 on becomes 1; the same 0.35 in KG stays, and so
  // does a whole 3. The EAN is the line's, so it counts even when the product was entered by its
  // PLU.
  return product.unit === 'UN' && !Number.isInteger(quantity) && isBrazilianEan ? 1 : quantity
}

/** The catalogue price, when one of the customer's price lists made the line cheaper. */
function getPriceBeforePriceList(
  { SceneSale, HelperSettings }: Pick<AppState, 'SceneSale' | 'HelperSettings'>,
  {
    product,
    price,
    complements,
    price_before_manual_edit,
    idproductcombo,
    comboInstanceUuid,
    pizzasnapshot,
  }: SaleEntry,
): number | null {
  // Such a line owes its price to something else than a price list, so a difference from the
  // catalogue would be credited wrongly.
  const isOtherwisePriced = price_before_manual_edit || idproductcombo || comboInstanceUuid || pizzasnapshot
  if (isOtherwisePriced || isPriceListAsked(HelperSettings)) return null
  // Complements are added because the entry's price is compared as a whole: 10.00 with 2.00 of
  // complements makes 12.00, so an entry at 11.00 answers 12.00, and one at 12.00 or more answers
  // null.
  const cataloguePrice = roundDecimals(product.price + getComplementsPrice(complements ?? null), 2)
  if (price === null || price === undefined || price >= cataloguePrice) return null
  // A lower price in a sale without any price list has another cause, and is not marked.
  return getSalePriceListIds(SceneSale).length ? cataloguePrice : null
}
