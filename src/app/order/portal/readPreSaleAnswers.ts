/** Checks what the Portal says about presales. Numbers may come as texts, and texts as numbers. */

import * as v from 'valibot'
import { parseJsonObject } from '@/helper/Function/json'
import { parseNumber, parsePositiveNumber } from '@/helper/Function/numbers'
import { parsePortalFlag } from '@/order/rules/orderSettings'
import { withParsedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import { perUnit } from '@/sale/totals/perUnit'
import { Amount, Figure, OptionalText, read, Text } from '@/sync/client/answerShapes'
import type { SalePayment } from '@/type/SalePayment'
import { PRODUCT_TAX_FIELDS, type PreSaleProduct, type SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'

/**
 * Only an absent field takes the default of false. A null still goes through parsePortalFlag.
 */
const Flag = v.pipe(v.optional(v.unknown(), false), v.transform(parsePortalFlag))

/**
 * Shared by the listed presale and the printed one. The id is left out because only the list
 * demands it. A missing or null identificator becomes an empty text, so sorting by it has a text
 * to compare.
 */
const PRESALE_FIELDS = {
  identificator: v.nullish(Text, ''),
  presaletype: OptionalText,
  totalpresale: Amount,
  totalquantity: Amount,
  iduserseller: OptionalText,
  usersellername: OptionalText,
  place: OptionalText,
  note: OptionalText,
  customername: OptionalText,
  customerphone: OptionalText,
  forecastdeliverydate: OptionalText,
}
/**
 * Loose, so that fields not named here, such as the status and the update stamp, get through
 * unchecked. A strict object would drop them, and the cache and later writes need them.
 */
const PreSaleShape = v.looseObject({ idpresale: Text, ...PRESALE_FIELDS })

/** A line and a payment travel as forms, which make texts of everything: here they have their types again. */
const asShape = <Field extends string>(fields: readonly Field[], shape: v.GenericSchema) =>
  Object.fromEntries(fields.map(field => [field, v.optional(shape)]))
/**
 * asShape wraps this in optional, so a figure that the Portal left out stays absent and does not
 * turn into a number.
 */
const OptionalFigure = v.pipe(v.unknown(), v.transform(parseNumber))
/** Unlike a no, an unknown answer is still open. */
const YesOrNo = v.nullable(v.pipe(v.unknown(), v.transform(parsePortalFlag)))

/**
 * Of the tax fields only the rates and reductions are turned into numbers; the others pass as they
 * came. LineShape ends in a cast, so the compiler does not notice a numeric field missing here: it
 * would silently stay a text.
 */
const LINE_FIGURES = [
  ...PRODUCT_TAX_FIELDS.filter(field => /_aliquota|_reduction/.test(field)),
  'alcoholic',
  'variable_weight',
  'securityweightcheck',
  'securityweight',
  'price_before_price_list',
  'price_before_wholesale',
  'wholesale_price',
  'wholesale_quantity',
  'returnableUsedQuantity',
  'returnableDiscount',
  'clubDiscount',
  'clubSaleDiscount',
  'marketplaceDiscount',
  'promotion_applied',
  'vip_quantity',
  'verantis_discount_total',
  'verantis_previous_unit_promotion',
  'verantis_previous_total_promotion',
  'verantis_previous_promotion_applied',
  'sequential_origin',
  'comboUnitPrice',
  'comboQuantity',
  'comboBasePrice',
  'comboDiscount',
] as const satisfies readonly (keyof SaleProduct)[]
const LINE_FLAGS = [
  'is_wholesale',
  'prorated_surcharge_percent',
  'from_service_order',
  'verantis_benefit_applied',
] as const satisfies readonly (keyof SaleProduct)[]

/**
 * The fields are converted first, because the transform calculates with them. One line that does
 * not fit fails the whole answer. An empty internal_uuid counts as missing, and a line with
 * neither identity gets a new random one at each reading, so it can't be recognised by it from one
 * reading to the next.
 */
const LineShape = v.pipe(
  v.looseObject({
    ...asShape(LINE_FIGURES, OptionalFigure),
    ...asShape(LINE_FLAGS, YesOrNo),
    price: Figure,
    quantity: Figure,
    cancelled: Flag,
    product_code: OptionalText,
    note: OptionalText,
    unit_discount: Amount,
    total_discount: Amount,
    unit_surcharge: Amount,
    total_surcharge: Amount,
    unit_promotion: Amount,
    total_promotion: Amount,
    total_vip_discount: Amount,
    vip_unit_discount: Amount,
    prorated_discount: Amount,
    prorated_surcharge: Amount,
    prorated_delivery_fee: Amount,
    prorated_service_fee: Amount,
    prorated_paymentmethod_discount: Amount,
    prorated_paymentmethod_surcharge: Amount,
    pizzasnapshot: v.optional(v.unknown()),
  }),
  v.transform(
    line =>
      ({
        ...withParsedPizzaSnapshot(line),
        unit_discount: fitUnitValue(line.unit_discount, line.total_discount, line.quantity),
        unit_surcharge: fitUnitValue(line.unit_surcharge, line.total_surcharge, line.quantity),
        unit_promotion: fitUnitValue(line.unit_promotion, line.total_promotion, line.quantity),
        // An order of the ERP has no other identity than the Portal's.
        internal_uuid: line.internal_uuid || line.idpresaleproduct || crypto.randomUUID(),
        complements: parseJsonObject(line.complements),
        price_before_manual_edit: parsePositiveNumber(line.price_before_manual_edit),
      }) as unknown as PreSaleProduct,
  ),
)

/** A waiter may have raised the quantity since. What was given in reais stays, as it does on a line that grows here. */
function fitUnitValue(unit: number, total: number, quantity: number): number {
  // With 1.00 off per unit and 2.00 in total, a quantity raised from 2 to 4 gives 4.00 against
  // 2.00, so the 2.00 is spread anew at 0.50 each. A gap below one cent is mere rounding: 0.333 on
  // 3 units makes 0.999 against 1.00, and the unit value stays. Without a total there is nothing
  // to spread.
  return total > 0 && Math.abs(unit * quantity - total) >= 0.01 ? perUnit(total, quantity) : unit
}

/**
 * Received is not among them, because it has a fallback of its own in PaymentShape.
 */
const PAYMENT_FIGURES = [
  'installments',
  'covenant_balance',
  'covenant_limit',
  'exchange_voucher_closed',
  'paymentmethod_discount',
  'paymentmethod_surcharge',
  'total_payment',
  'total_transaction',
] as const satisfies readonly (keyof SalePayment)[]
const PAYMENT_FLAGS = ['drawer_opened', 'from_presale'] as const satisfies readonly (keyof SalePayment)[]

/**
 * Where received can't be read it is worked out: a value of 50 with change of 10 gives 60. A
 * received of 0 is kept, since only null or undefined falls back.
 */
const PaymentShape = v.pipe(
  v.looseObject({
    ...asShape(PAYMENT_FIGURES, OptionalFigure),
    ...asShape(PAYMENT_FLAGS, YesOrNo),
    value: Figure,
    change: Amount,
  }),
  v.transform(
    payment =>
      ({
        ...payment,
        received: parseNumber(payment.received) ?? payment.value + payment.change,
      }) as unknown as SalePayment,
  ),
)
/**
 * The fallback is a function, so that each answer gets an array of its own. A shared one would
 * carry payments pushed into it over to the next presale.
 */
const Payments = v.nullish(v.array(PaymentShape), () => [])

/**
 * The lines are required while the payments may be missing: an answer without lines must fail and
 * not pass for an empty comanda. This object is not loose, so the last two fields are named merely
 * to be let through as they came.
 */
const ItemsShape = v.object({
  productList: v.array(LineShape),
  paymentList: Payments,
  surchargewaived: v.optional(v.unknown()),
  totalquantity: v.optional(v.unknown()),
})
export type PreSaleItems = v.InferOutput<typeof ItemsShape>

const CustomerShape = v.object({
  name: OptionalText,
  phone: OptionalText,
  phone2: OptionalText,
  neighborhood: OptionalText,
  address: OptionalText,
  addressnumber: OptionalText,
  addresscomplement: OptionalText,
  addressreference: OptionalText,
  cep: OptionalText,
})
/**
 * Unlike in ItemsShape, missing products become an empty list here and do not fail the reading.
 */
const WholePreSaleShape = v.looseObject({
  ...PRESALE_FIELDS,
  created: OptionalText,
  customer: v.nullish(CustomerShape, null),
  products: v.nullish(v.array(LineShape), () => []),
  payments: Payments,
})
/** A presale with its lines, payments and customer, as it is printed. */
export type WholePreSale = v.InferOutput<typeof WholePreSaleShape>

export const MISSING_ITEMS = 'Não foi possível carregar a lista de produtos.'

export function readPreSaleList(data: unknown): PreSale[] {
  // The list itself must be there, even if empty. That lets fetchPreSale take a missing entry for
  // a presale that is gone, and not for a bad answer.
  return read(v.object({ presale: v.array(PreSaleShape) }), data).presale
}

export function readInsertedPreSale(data: unknown): PreSale | null {
  // A missing or null presale is a valid answer here and gives null.
  return read(v.object({ presale: v.nullish(PreSaleShape, null) }), data).presale
}

export function readPreSaleItems(data: unknown): PreSaleItems {
  return read(ItemsShape, data, MISSING_ITEMS)
}

export function readWholePreSale(data: unknown): WholePreSale {
  const failure = 'Não foi possível carregar os dados da pré-venda para impressão.'
  return read(v.object({ presale: WholePreSaleShape }), data, failure).presale
}

/** The stamp that a write answers, ready to be merged into the presale. */
export function readNewStamp(data: unknown): Pick<PreSale, 'update'> {
  const { update } = read(v.object({ update: OptionalText }), data)
  // Without a stamp the result has no update key at all, so that merging it leaves the old stamp
  // in place.
  return update ? { update } : {}
}
