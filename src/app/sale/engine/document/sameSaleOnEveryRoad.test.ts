// @vitest-environment jsdom
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { createAppStore } from '@/core/store'
import { db } from '@/helper/Database/database'
import { loadSettings } from '@/helper/Function/settings/loadSettings'
import { reserveCustomerOrderForPayment } from '@/order/customerOrder/customerOrderPayment'
import { insertPreSale } from '@/order/presale/insertPreSale'
import { loadPreSale } from '@/order/presale/loadPreSale'
import { setSaleCustomer } from '@/payment/customer/setSaleCustomer'
import { addPayment } from '@/payment/entry/addPayment'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { applyItemDiscount } from '@/sale/engine/discount/itemDiscount'
import { applyItemSurcharge } from '@/sale/engine/discount/itemSurcharge'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { applyReturnableVoucher } from '@/sale/engine/promotion/applyReturnableVoucher'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { createSaleMiddleware } from '@/sale/engine/state/saleMiddleware'
import { addProduct } from '@/sale/item/addProduct'
import { openCounter, putProducts } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import { restoreSavedSale } from '@/sale/screen/restoreSavedSale'
import { replaceSale, updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import { toCents } from '@/sale/totals/splitCents'
import type { ProductRecord, TaxFields } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { OPERATION_BUDGET, PRESALETYPE_WAIT } from '@/type/sale'
import { billBudget } from './billBudget'
import { reloadItemsIntoSale, viewDocumentForReload } from './reloadSale'
import { confirmProductsForReturn, loadDocumentForReturn } from './saleReturn'
import { putPreSaleAway } from './savePreSaleAndReset'

/** The same purchase is sold straight, and on a detour on which it is stored and read again: both leave the same records. */

type Counter = Awaited<ReturnType<typeof openShop>>

/** Every tax field has a value of its own, so that no two can be mistaken for each other. */
const TAXES: Required<TaxFields> = {
  ...{ ncm: '22021000', origin: '1', cfop: '5102', cest: '0300700', csosn: '103', ccs: '11', cbenef: 'SP012345' },
  ...{ icms_cst: '20', icms_aliquota: 18, icms_reduction: 7 },
  ...{ pis_cst: '01', pis_aliquota: 1.65, cofins_cst: '02', cofins_aliquota: 7.6 },
  ...{ ibs_cst: '000', ibs_est_aliquota: 0.1, ibs_est_reduction: 3, ibs_mun_aliquota: 0.05, ibs_mun_reduction: 4 },
  ...{ cbs_cst: '200', cbs_aliquota: 0.9, cbs_reduction: 5, cclasstrib: '000001' },
  ...{ is_cst: '010', is_cclasstrib: '000002', is_aliquota: 2, is_aliquota_specific: 0.3 },
}
/** What a line takes over from the catalogue, besides its taxes. */
const GOODS = {
  ...{
    idcategory: 'fried',
    idproductionplace: 'oven',
    variable_weight: 1,
    securityweightcheck: 1,
    securityweight: 0.431,
  },
  ...{ alcoholic: 1, urlphoto: 'pastel.png', idproductreturnable: 'box' },
}
/**
 * The parts of LANCHE, which carries them as JSON text. Their ids are not on the shelf below, so a
 * cart cannot draw them as lines of their own.
 */
const COMBO = ['hamburguer', 'suco'].map(idproductchild => ({ idproductchild, quantity: 1, applydiscount: true }))
/**
 * The position of an entry is its identity in a cart: place 0 is LATA, and openShop gives it the
 * code "1". CANS relies on LATA being first, and EVERYTHING picks its adjustments by odd and even
 * places, so reordering the shelf changes what both examples test. ringUp also treats some
 * products by their idproduct.
 */
const SHELF = [
  { idproduct: 'LATA', price: 4.5 }, // three for two
  { idproduct: 'ARROZ', price: 10, wholesale_price: 9, wholesale_quantity: 6 },
  { idproduct: 'AZEITE', price: 39.9, vip_promotions: '[{"id":"vip-azeite","mode":"price","value":35}]' },
  { idproduct: 'CERVEJA', price: 7.99, alcoholic: 1, tags: 'gelada,lata' }, // cheaper on Joana's list
  { idproduct: 'LANCHE', price: 20, product_type: 'combo', comboitems: JSON.stringify(COMBO) },
  { idproduct: 'QUEIJO', price: 49.9, unit: 'KG', weight_balance: 1 }, // cheaper for the club's members
  { idproduct: 'PIZZA', price: 43.21 },
  { idproduct: 'PASTEL', price: 12.3, tags: 'massa,frito', ...GOODS },
  { idproduct: 'MONTAGEM', price: 33.33, item_kind: 'service' },
] satisfies Partial<ProductRecord>[]
/** Has a price list, is in the fidelity club, and pays VIP prices. */
const JOANA = {
  ...{ idcustomer: 'joana', name: 'Joana Alves', reference: 'J-7', cpfcnpj: '24815360294' },
  ...{ status: 'active', idpricelist: 'amigos' },
}
/**
 * Positions in the sale's paymentMethodList, not ids. They have to agree with the order in which
 * openShop numbers the methods by sequence, since selectPaymentMethod and payPart work with the
 * bare index.
 */
const [PIX, CASH, DEPOSIT] = [0, 1, 2]
/** What a customer has paid ahead. */
const ORDER = { idcustomerorder: 'order', code: '301', customername: 'Rita', balance: 1.23 }
/** Empty boxes that the customer brought back. */
const VOUCHER = { idreturnablecontrol: 'v', sequential: 55, idproduct: 'box', quantity: 5, movetype: 'in' }

/**
 * Builds the shop once for a whole test. The catalogue, price lists and promotions stay as they
 * are while many purchases run through it; what a sale uses up is renewed by ringUp.
 */
async function openShop() {
  // With fiscal inactive, confirmProductsForReturn goes straight on to the refund without asking
  // about an NF-e, so no dialog holds up the return test.
  const counter = await openCounter({
    settings: {
      budget: { active: true, enablePayment: true },
      presale: { active: true },
      waitsale: { active: true, activePortal: true },
      pricelist: { active: true },
      vip: { active: true },
      fidelity: { active: true },
      serviceOrder: { active: true, posSale: true },
      fiscal: { active: false },
      printer: { active: false },
    },
  })
  // The taxes are spread first, so a shelf entry could replace one of them. The code is the
  // position plus one, and ringUp types the same number: place 3, CERVEJA, is found under "4".
  await putProducts(
    SHELF.map((product, index) => ({
      ...TAXES,
      ...product,
      name: product.idproduct,
      codes: [['plu', `${index + 1}`]],
    })),
  )
  await counter.portal.records('customer', [{ ...JOANA, vip: true }])
  const club = { participant: true, idpricelist: ['clube'], idfidelity: ['1'], customername: JOANA.name }
  // The answer must not run out, because one test sends many purchases through the same shop.
  await counter.portal.script({ path: '/customer/fidelity/list', times: Number.POSITIVE_INFINITY, body: club })
  // The club's list brings QUEIJO from 49.90 down to 45.45 per kilo. JOANA's own list, amigos, has
  // no entry for it, so the two lists do not compete for this product.
  await db.pricelistproduct.add({ idpricelistproduct: '2', idpricelist: 'clube', idproduct: 'QUEIJO', price: 45.45 })
  await db.user.add({ iduser: 'caio', name: 'Caio' })
  await db.pricelist.add({ idpricelist: 'amigos', status: 'active', name: 'Amigos' })
  await db.pricelistproduct.add({ idpricelistproduct: '1', idpricelist: 'amigos', idproduct: 'CERVEJA', price: 6.66 })
  const cans = { operator: 'each', value: '3', idproduct: ['LATA'] }
  // Every three cans give a full discount on one. With the carts of CANS, 3 + 6 + 2 = 11 cans make
  // three complete groups, so three cans are free and two are left over.
  await db.promotion.add({
    ...{ idpromotion: 'cans', name: 'Leve 3, pague 2', status: 'active' },
    conditions: JSON.stringify([{ rule: 'product_quantity', way: 'specific_product', inputs: cans }]),
    results: JSON.stringify([
      { rule: 'product_condition_discount', way: 'percent', inputs: { value: '100', quantity: '1' } },
    ]),
  })
  // This one is tied to the tag gelada and not to a product. CERVEJA is the one shelf entry with
  // that tag, so for Joana the promotion meets a price that her list has already lowered.
  await db.promotion.add({
    ...{ idpromotion: 'cold', name: 'Geladas', status: 'active' },
    conditions: JSON.stringify([
      { rule: 'product_quantity', way: 'product_tags', inputs: { operator: '>=', value: '1', producttag: ['gelada'] } },
    ]),
    results: JSON.stringify([
      { rule: 'product_tags_discount', way: 'value', inputs: { value: '0.5', producttag: ['gelada'] } },
    ]),
  })
  // Pix is the one method with a discount, 10 percent. A part paid with it therefore changes the
  // amounts of the sale itself, which the comanda road has to allow for.
  const pix = { idpaymentmethod: 'pix', name: 'Pix', type: 'other', discountpercentage: 10, sequence: 1 }
  const cash = { idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', allowchange: 1 as const, sequence: 2 }
  const deposit = { idpaymentmethod: 'deposit', name: 'Sinal', type: 'customer-order', sequence: 3 }
  await db.paymentmethod.bulkAdd([pix, cash, deposit].map(method => ({ active: 1 as const, ...method })))
  return counter
}

/**
 * Quantity and grams are both drawn for each entry, but ringUp uses the grams for QUEIJO alone.
 * They run from 101 to 1501 and end in 1, as in 123 * 10 + 1 = 1231, so a weight in kilos has
 * three decimals that matter. Zero is listed three times among six adjustments, which leaves about
 * half of the lines unadjusted.
 */
const bought = fc.record({
  place: fc.nat({ max: SHELF.length - 1 }),
  quantity: fc.integer({ min: 1, max: 7 }),
  grams: fc.integer({ min: 10, max: 150 }).map(step => step * 10 + 1),
  adjustment: fc.constantFrom(0, 0, 0, -0.33, -1.5, 0.77),
})
/**
 * In onSale a negative value is a discount, a positive one a surcharge and zero neither.
 * isDelivery has an effect with a surcharge only, because ringUp passes it to nothing else.
 */
const purchase = fc
  .record({
    cart: fc.array(bought, { minLength: 1, maxLength: 6 }),
    customer: fc.constantFrom(null, JOANA),
    onSale: fc.constantFrom(0, 0, -0.99, -1.5, 2.31),
    isDelivery: fc.boolean(),
    partPaidBy: fc.constantFrom(PIX, CASH, DEPOSIT),
    hasVoucher: fc.boolean(),
  })
  // A voucher takes the cent that a free can leaves to pay; when the promotion comes after it, another line bears that cent.
  .filter(({ cart, hasVoucher }) => !hasVoucher || cart.every(({ place }) => SHELF[place]?.idproduct !== 'LATA'))
/**
 * Taken from the generator, so the two fixed examples stop compiling when the generator gains a
 * field that they lack.
 */
type Purchase = typeof purchase extends fc.Arbitrary<infer Value> ? Value : never

/** Whatever the others are, this one has each kind of goods and of price. */
const EVERYTHING: Purchase = {
  cart: SHELF.map((_, place) => ({ place, quantity: 6, grams: 1231, adjustment: place % 2 ? -1.5 : 0.77 })),
  ...{ customer: JOANA, onSale: 0, isDelivery: false, partPaidBy: CASH, hasVoucher: true },
}

/** Three free cans leave a cent each to pay, which goes to the next cans. */
const CANS: Purchase = {
  cart: [3, 6, 2].map(quantity => ({ place: 0, quantity, grams: 0, adjustment: 0 })),
  ...{ customer: null, onSale: 0, isDelivery: false, partPaidBy: CASH, hasVoucher: false },
}

/** Rings the purchase up, as far as its payment. */
async function ringUp(
  { dispatch, fill, sale, portal }: Counter,
  { cart, customer, onSale, isDelivery, hasVoucher }: Purchase,
) {
  // The roads test rings each purchase up twice and compares the results, so both passes have to
  // start alike: an empty sale, no stored documents, and voucher and customer order as new.
  await dispatch(resetSaleState())
  // Voucher and deposit are as if no sale had used them.
  await Promise.all([db.document, db.documentproduct, db.documentpayment].map(table => table.clear()))
  await portal.records('returnablecontrol', [{ ...VOUCHER, used: 0, returned: 0, price: 1.11 }])
  await portal.records('customerorder', [{ ...ORDER, status: 'open', reservedby: null }])
  await fill({
    saleNote: 'Entregar na obra',
    userSeller: { iduser: 'caio', name: 'Caio' },
    customerCpfCnpjPromotionAsked: true,
  })
  // The customer comes before the goods, so each item is added to a sale that already knows whose
  // prices may apply.
  if (customer) await dispatch(setSaleCustomer(customer))
  for (const { place, quantity, grams, adjustment } of cart) {
    // Taken before the product is added, so it is the position that the new line will get. The
    // adjustment further down selects the line by it.
    const index = sale().productList.length
    const { idproduct } = SHELF[place] ?? SHELF[0]
    // These two carry a note, a name and either a pizza snapshot or complements, which the search
    // by code below is not given. The price of PASTEL already contains its complement: 12.30 +
    // 1.50 = 13.80.
    if (idproduct === 'PIZZA' || idproduct === 'PASTEL') {
      const product = await db.product.get(idproduct)
      if (!product) throw new Error(idproduct)
      await dispatch(
        addProduct({
          product,
          quantity,
          note: 'Bem passado',
          customer_name: 'Rita',
          ...(idproduct === 'PIZZA'
            ? { pizzasnapshot: { size: 'G', flavors: [{ name: 'Atum' }] } }
            : { price: 13.8, complements: { Molho: { Alho: { name: 'Alho', price: 1.5, quantity: 1 } } } }),
        }),
      )
    } else {
      // QUEIJO is sold by weight, so 1231 grams become a quantity of 1.231. The other products
      // take the drawn quantity as it is.
      await dispatch(
        searchProductByCode(String(place + 1), { quantity: idproduct === 'QUEIJO' ? grams / 1000 : quantity }),
      )
    }
    // The combo and the cans keep their price, so an adjustment drawn for them has no effect.
    if (adjustment === 0 || idproduct === 'LANCHE' || idproduct === 'LATA') continue
    // The discount and surcharge commands are given no line, so it has to be selected first. The
    // type "value" makes the number an amount and not a percentage: -1.5 takes off 1.50, while
    // 0.77 is added.
    await fill({ selectedProductListIndex: index, selectedProductInternalUuid: null, typeOfValueEntered: 'value' })
    await dispatch(adjustment < 0 ? applyItemDiscount(-adjustment) : applyItemSurcharge(adjustment))
  }
  if (onSale !== 0) await fill({ typeOfValueEntered: 'value' })
  if (onSale < 0) await dispatch(applySaleDiscount(-onSale))
  if (onSale > 0)
    await dispatch(applySaleSurcharge(onSale, 'value', true, isDelivery, { skipPermission: true, keepStatus: true }))
  // Without a voucher the sale stops short of the payment step. pay and payPart both go there
  // themselves, so it does not matter to them which way ringUp ended.
  if (!hasVoucher) return
  await dispatch(goToPayment())
  await dispatch(applyReturnableVoucher('55'))
}

/** Pays the rest in cash; answers the records that the sale became. */
async function pay({ dispatch }: Counter) {
  // addPayment gets no value here, so it pays what is open, including the rest after payPart. The
  // documents are read right after it, so the sale must be finalized by the time it resolves.
  // Budgets are filtered out because the budget road leaves one in the same table.
  await dispatch(goToPayment())
  await dispatch(selectPaymentMethod(CASH))
  await dispatch(addPayment())
  const documents = (await db.document.toArray()).filter(({ operation }) => operation !== 'budget')
  // Guards the comparisons that follow: two empty results would be equal and the test would pass
  // without a sale.
  expect(documents.length).toBeGreaterThan(0)
  // Services have a document of their own.
  documents.sort((a, b) => a.operation.localeCompare(b.operation))
  // Lines and payments are sorted so that two runs list them in the same order; the comparison
  // goes by position and would otherwise fail on order alone.
  return Promise.all(
    documents.map(async document => {
      const { iddocument } = document
      const lines = await db.documentproduct.where({ iddocument }).sortBy('sequential')
      const payments = await db.documentpayment.where({ iddocument }).sortBy('created')
      return { document, lines, payments }
    }),
  )
}

/**
 * Leaves the sale open on purpose. A deposit is reserved from customer order 301, whose balance is
 * 1.23. Other methods pay 30 percent in whole cents: a total of 43.21 gives 1296.3, rounded to
 * 1296, so 12.96 is paid.
 */
async function payPart({ dispatch, sale }: Counter, method: number) {
  await dispatch(goToPayment())
  const paymentMethod = sale().paymentMethodList[method]
  if (method === DEPOSIT && paymentMethod) return dispatch(reserveCustomerOrderForPayment(paymentMethod, 301))
  await dispatch(selectPaymentMethod(method))
  await dispatch(addPayment({ paymentValue: Math.round(sale().totalFinal * 30) / 100 }))
}

/** Every field that a line can have, each with a value of its own. A new field is missing here until it has one too. */
const LINE: Required<SaleProduct> = {
  ...{ internal_uuid: 'line', idproduct: 'PASTEL', product_name: 'Pastel', product_code: '7890000000017' },
  ...{ product_plu: '17', product_ean: '7890000000024', product_unit: 'UN', unit: 'UN', category_name: 'Frituras' },
  ...{ ...TAXES, ...GOODS, product_tags: 'massa,frito', tags: ['massa', 'frito'] },
  ...{ returnableUsedQuantity: 1, returnableDiscount: 0.11, marketplaceDiscount: 0.08 },
  returnableVouchers: [{ sequential: 55, idproduct: 'box', quantity: 2, price: 0.11 }],
  ...{ clubDiscount: 0.12, clubSaleDiscount: 0.13, item_kind: 'product', price: 40, quantity: 3, cancelled: false },
  ...{ cancelled_at: null, cancelled_by: null, iddocument: 'budget' },
  ...{ price_before_manual_edit: 47, price_before_price_list: 46, note: 'Sem cebola', customer_name: 'Rita' },
  complements: { Borda: { Catupiry: { name: 'Catupiry', price: 5.5, quantity: 2 } } },
  pizzasnapshot: { size: { name: 'Grande' }, flavors: [{ name: 'Atum', price: 31.5 }] },
  ...{ unit_discount: 1, total_discount: 3, prorated_discount: 1.4, unit_surcharge: 2, total_surcharge: 6 },
  ...{ prorated_surcharge: 4.5, prorated_surcharge_percent: true, prorated_delivery_fee: 4.1 },
  ...{ prorated_service_fee: 4.2, prorated_paymentmethod_discount: 0.9, prorated_paymentmethod_surcharge: 0.7 },
  ...{ unit_promotion: 4, total_promotion: 12, promotion_applied: 2, applied_promotions: 'Leve 3\nPreço VIP' },
  ...{ wholesale_price: 38, wholesale_quantity: 5, is_wholesale: true, price_before_wholesale: 45 },
  vip_promotions: '[{"id":"v","mode":"price","value":39}]',
  ...{ vip_unit_discount: 1.1, total_vip_discount: 2.2, vip_quantity: 2, id_vip_promotion: 'v' },
  ...{ verantis_benefit_applied: true, verantis_discount_total: 1.9, verantis_previous_unit_promotion: 0.3 },
  ...{ verantis_previous_total_promotion: 0.8, verantis_previous_promotion_applied: 1 },
  verantis_previous_applied_promotions: 'Leve 3',
  ...{ iduserseller: 'caio', userseller_name: 'Caio', idpresale: null, idpresaleproduct: null },
  ...{
    from_service_order: true,
    id_service_order_item: 'item',
    sequential_origin: 4,
  },
  vip_return_base: { quantity: 5, vip_quantity: 4, total_vip_discount: 3.3 },
  ...{ registered_at: '2026-03-02T12:00:00.000Z', entry_method: 'scanner' },
  ...{ idproductcombo: 'combo', comboInstanceUuid: 'instance', comboName: 'Combo', comboUnitPrice: 99 },
  ...{ comboQuantity: 2, comboBasePrice: 41, comboDiscount: 0.14 },
}

/** 3 × 40,00 − 3,00 − 12,00 + 6,00 */
const TOTAL = 111

/** Parts of a payment on several comandas are another story. */
const PAYMENT: Required<Omit<SalePayment, 'shares'>> = {
  ...{ idpaymentmethod: 'credit', name: 'Crédito', type: 'credit-card', value: TOTAL, received: 120, change: 9 },
  ...{ installments: 3, tefmodel: null, acquirer: 'Rede', card_acquirer: 'Rede 2', card_nsu: '004711' },
  ...{ card_authorization_code: '0815', card_brand: 'Visa', card_number: '1234******5678', card_bin: '123456' },
  ...{ card_receipt_date: '0203', card_receipt_time: '120000', customer_print: 'VIA CLIENTE', store_print: 'VIA LOJA' },
  ...{ control_code: '000042', tef_reversal: 'skipped', idcustomer: 'rita', customer_cpf_cnpj: '529.982.247-25' },
  ...{ customer_name: 'Rita', customer_reference: '0007', customer_enterprise: 'Usina', covenant_balance: 12.3 },
  ...{ covenant_limit: 300.5, iddocumentreturn: 'return', exchange_voucher_closed: 0, id_customer_order: 'order' },
  ...{ customer_order_code: '0012', paymentmethod_discount: 0.9, paymentmethod_surcharge: 0.7 },
  ...{ paymentmethod_adjustment_line: 'Desconto de 1%', drawer_opened: false },
  ...{ idpresale: null, split_reference: 'part', idcashierpayment: 'p1' },
  ...{
    from_presale: true,
    of_open_bill: false,
    iddocument: 'old',
    iddocumentpayment: 'old-1',
    paymentmethod_name: 'Crédito',
  },
  ...{ paymentmethod_type: 'credit-card', total_payment: 111, total_transaction: 222 },
}

/** As a Portal answers that got the record as a form: its fields are texts. */
const asTexts = (rows: unknown) =>
  (rows as object[]).map(row =>
    Object.fromEntries(
      Object.entries(row).map(([field, value]) => [field, /number|boolean/.test(typeof value) ? String(value) : value]),
    ),
  )

/**
 * Rewrites each stored presale under its own id, with the numbers and booleans of its lines and
 * payments as texts: 1.5 becomes "1.5" and true becomes "true". Nulls and nested objects stay as
 * they are. A road that calls this shows that reading such texts back gives the same sale.
 */
async function answerTexts({ portal }: Counter) {
  for (const { idpresale, products, payments } of await portal.records('presale')) {
    await portal.records('presale', [{ idpresale, products: asTexts(products), payments: asTexts(payments) }])
  }
}

/**
 * The budget road sets these to undefined, which takes them out of the field comparison. A payment
 * field that is not listed here is compared, so a new one that a document cannot hold makes the
 * test fail until it is added. The satisfies clause rejects names that SalePayment does not have.
 */
const PAYMENT_UNKNOWN_TO_DOCUMENTS = [
  ...['iddocument', 'iddocumentpayment', 'idpresale', 'from_presale', 'of_open_bill', 'idcashierpayment'],
  ...['customer_order_code', 'customer_print', 'store_print', 'tef_reversal', 'drawer_opened'],
  'paymentmethod_adjustment_line',
] as const satisfies readonly (keyof SalePayment)[]

/**
 * A road receives a counter with an open sale, stores that sale, reads it again and answers the
 * counter on which to go on. Callers have to use the answered counter, since a road may replace
 * the store. With isPaidInPart, payPart runs before both the straight payment and the detour, so
 * that both sides have the same payments.
 */
interface Road {
  isPaidInPart?: boolean
  detour: (counter: Counter) => Promise<Counter>
  /** The stored fields that may differ after it, in a sale of one document or of goods and services apart. */
  differs?: (bought: Purchase, isDivided: boolean) => RegExp | null
  /** What it changes on the line and on the payment with every field; undefined is not compared. */
  lineChanges?: Partial<Record<keyof SaleProduct, unknown>>
  paymentChanges?: Partial<Record<keyof SalePayment, unknown>>
}

/**
 * Shared by the two roads that store a presale. The ids are given on the way, so any text will do
 * for them.
 */
const FROM_PORTAL = {
  lineChanges: { idpresale: expect.any(String), idpresaleproduct: expect.any(String), vip_promotions: null },
  paymentChanges: { idpresale: expect.any(String) },
}

/** No stored line has a field for these, and the catalogue does not know them. */
const UNKNOWN_TO_DOCUMENTS = [
  ...['internal_uuid', 'cancelled_at', 'cancelled_by', 'customer_name', 'from_service_order'],
  'iddocument',
  ...['comboInstanceUuid', 'comboName', 'comboUnitPrice', 'comboQuantity', 'comboBasePrice', 'comboDiscount'],
  ...['price_before_manual_edit', 'price_before_price_list', 'price_before_wholesale'],
  ...['is_wholesale', 'wholesale_price', 'wholesale_quantity', 'vip_promotions', 'vip_return_base'],
  ...['idpresale', 'idpresaleproduct', 'returnableUsedQuantity', 'returnableVouchers'],
  // The document tells of these as a whole.
  ...['clubDiscount', 'clubSaleDiscount', 'returnableDiscount', 'marketplaceDiscount'],
  ...['verantis_benefit_applied', 'verantis_discount_total', 'verantis_previous_unit_promotion'],
  ...['verantis_previous_total_promotion', 'verantis_previous_promotion_applied'],
  'verantis_previous_applied_promotions',
] as const satisfies readonly (keyof SaleProduct)[]

const ROADS: Record<string, Road> = {
  budget: {
    // What promotions gave stands in the lines; the coupon tells of those that the sale itself brought.
    differs: () => /^(promotion_sumary|id_vip_member)$/,
    lineChanges: {
      ...Object.fromEntries(UNKNOWN_TO_DOCUMENTS.map(field => [field, undefined])),
      promotion_applied: 3,
    },
    paymentChanges: {
      ...Object.fromEntries(PAYMENT_UNKNOWN_TO_DOCUMENTS.map(field => [field, undefined])),
      // Its change was handed over with the budget.
      ...{ received: TOTAL, change: 0, total_transaction: TOTAL },
    },
    // The sale is finalized as a budget, reset and billed from the stored record, so what
    // billBudget brings back cannot come from the old sale in memory. ringUp has emptied the
    // document table, so the active budget found here belongs to this purchase. Both checks stop
    // the test at once if no budget was made.
    async detour(counter) {
      const { dispatch, fill } = counter
      await fill({ operation: OPERATION_BUDGET })
      if (!(await dispatch(finalizeSale()))) throw new Error('no budget')
      const budgets = await db.document.where({ operation: 'budget' }).toArray()
      const budget = budgets.find(({ status }) => status === 'active')
      if (!budget) throw new Error('no budget')
      await dispatch(resetSaleState())
      await dispatch(billBudget(budget))
      return counter
    },
  },
  comanda: {
    ...FROM_PORTAL,
    isPaidInPart: true,
    // What a method gives is spread over the lines anew, and the taxes follow. Between goods and services it moves cents.
    differs({ partPaidBy }, isDivided) {
      // Without Pix only id_vip_member may differ. With Pix, a sale in one document may also
      // differ in its lines and tax totals. A divided one may differ in its payments and in every
      // total except those that the lookahead names, such as total_gross. The sum over all
      // documents is still compared to the cent, because sumCents works on the unfiltered records.
      if (partPaidBy !== PIX) return /^id_vip_member$/
      return isDivided
        ? /^(lines|payments|id_vip_member)$|^total_(?!gross|quantity|discount|surcharge|change)/
        : /^(lines|id_vip_member)$|^total_(icms|pis|cofins|ibs|cbs)/
    },
    // The first insertPreSale puts the sale away through its callback. The second is given the
    // same number, 77, and no callback, so the comanda is open again for the payment. Between them
    // the Portal's copy is turned into texts and the local one is deleted, which leaves the Portal
    // as the source.
    async detour(counter) {
      const { dispatch } = counter
      await dispatch(updateSaleReducer({ preSaleIdentificator: '77' }))
      await dispatch(insertPreSale(false, () => dispatch(putPreSaleAway())))
      await answerTexts(counter)
      // The second terminal has never seen it.
      await db.presale.clear()
      await dispatch(updateSaleReducer({ preSaleIdentificator: '77' }))
      await dispatch(insertPreSale())
      return counter
    },
  },
  parked: {
    ...FROM_PORTAL,
    differs: () => /^id_vip_member$/,
    // Unlike the comanda, a parked sale has no number to call it by. It is found by its type among
    // the Portal's records and handed to loadPreSale as a row, after answerTexts has turned its
    // values into texts.
    async detour(counter) {
      const { dispatch, portal } = counter
      await dispatch(updateSaleReducer({ preSaleType: PRESALETYPE_WAIT }))
      await dispatch(insertPreSale(false, () => dispatch(putPreSaleAway())))
      await answerTexts(counter)
      const waiting = (await portal.records('presale')).filter(row => row.presaletype === 'wait')
      // More than one would mean that an earlier purchase is still waiting, and the wrong sale
      // could be loaded below.
      expect(waiting).toHaveLength(1)
      await dispatch(updateSaleReducer({ preSaleType: PRESALETYPE_WAIT }))
      await dispatch(loadPreSale(waiting[0] as PreSale))
      return counter
    },
  },
  'power cut': {
    isPaidInPart: true,
    // A second store stands for the restarted program: nothing of the first one's memory reaches
    // it, only what was saved. The settings are loaded before the sale is restored.
    async detour(counter) {
      const { dispatch, getState } = createAppStore([createSaleMiddleware()])
      await dispatch(loadSettings())
      dispatch(restoreSavedSale())
      const sale = () => getState().SceneSale
      // Everything bound to the store has to be replaced together. A dispatch or sale kept from
      // the old counter would go on working with the sale from before the cut.
      return { ...counter, dispatch, getState, sale, fill: fields => dispatch(replaceSale(fields)) }
    },
  },
}

/** Each document has its own ones, and its own moment of upload; and what a customer had audited before the detour is in the books of that sale. */
const OWN_FIELDS =
  /^(iddocument|iddocumentproduct|iddocumentpayment|created|document_number|registered_at|sale_attempt_id|sale_started_at|suspicious_action_ids|presale_identificator|document_group|split_reference|synchronization.*)$/

/**
 * Works on names at every depth, because JSON.stringify hands each key to the replacer: the
 * pattern "lines" drops a whole list, and total_icms drops a single value. Fields that are
 * undefined vanish as well, so they equal missing ones. The replacement concerns JSON text kept
 * inside a field, where quotes are escaped; a plain field with the value "55" is left alone.
 */
const withoutFields = (records: object, ...patterns: (RegExp | null | undefined)[]): object =>
  JSON.parse(
    JSON.stringify(records, (field, value) => (patterns.some(each => each?.test(field)) ? undefined : value))
      // The number of a voucher, which the Portal may answer as text.
      .replaceAll('\\"55\\"', '55'),
  )

test.each(Object.entries(ROADS))('%s: the same cents', { timeout: 600_000 }, async (_name, road) => {
  const counter = await openShop()
  // The examples are run first and count among the runs: with the default of 5, EVERYTHING and
  // CANS are followed by three random purchases. RANDOM_SALES raises the number. endOnFailure
  // stops at the first failing purchase and reports it as drawn, without searching for a smaller
  // one.
  await fc.assert(
    fc.asyncProperty(purchase, async bought => {
      const ringUpAndPayPart = async () => {
        await ringUp(counter, bought)
        if (road.isPaidInPart) await payPart(counter, bought.partPaidBy)
      }
      await ringUpAndPayPart()
      // The records have to be read before the second ringUp, which empties the tables that they
      // come from.
      const straight = await pay(counter)
      await ringUpAndPayPart()
      const found = await pay(await road.detour(counter))
      const compare = (records: object) =>
        withoutFields(records, OWN_FIELDS, road.differs?.(bought, straight.length > 1))
      // The total is compared first and without exceptions. The next check goes through each
      // field, leaving out those that belong to one document and those that the road declares.
      expect(sumCents(found)).toBe(sumCents(straight))
      expect(compare(found)).toEqual(compare(straight))
    }),
    { numRuns: Number(process.env.RANDOM_SALES ?? 5), endOnFailure: true, examples: [[EVERYTHING], [CANS]] },
  )
})

/**
 * Added up in whole cents, since sums of fractions drift: 0.1 + 0.2 is not exactly 0.3. Goods and
 * services in separate documents count together.
 */
const sumCents = (sale: Awaited<ReturnType<typeof pay>>) =>
  sale.reduce((sum, { document }) => sum + toCents(document.total_document), 0)

/** A voucher is spent with the first sale. */
const withoutVoucher = (bought: Purchase) => ({ ...bought, hasVoucher: false })

test('loaded as a new sale: the same cents', { timeout: 600_000 }, async () => {
  const counter = await openShop()
  await fc.assert(
    fc.asyncProperty(purchase.map(withoutVoucher), async bought => {
      await ringUp(counter, bought)
      const sold = await pay(counter)
      // Goods are preferred. If the purchase consisted of services alone there is no sale
      // document, and the first one is taken instead.
      const { document } = sold.find(({ document }) => document.operation === 'sale') ?? sold[0] ?? {}
      if (!document) throw new Error('no sale')
      await counter.dispatch(viewDocumentForReload(document))
      await counter.dispatch(reloadItemsIntoSale())
      // Deleted only after the reload, which starts from this document, and before the payment,
      // because pay gathers every document in the table and would count the old one too.
      await db.document.clear()
      expect(sumCents(await pay(counter))).toBe(Math.round(document.total_document * 100))
    }),
    {
      numRuns: Number(process.env.RANDOM_SALES ?? 5),
      endOnFailure: true,
      examples: [[withoutVoucher(EVERYTHING)], [CANS]],
    },
  )
})

test('return: the same cents', { timeout: 600_000 }, async () => {
  const counter = await openShop()
  const { dispatch, sale } = counter
  await fc.assert(
    fc.asyncProperty(purchase, async bought => {
      await ringUp(counter, bought)
      // pay sorts by operation, so this is the first document in that order. If it is not a sale,
      // the purchase is passed over without a check.
      const [{ document }] = await pay(counter)
      if (document.operation !== 'sale') return
      await dispatch(loadDocumentForReturn(document))
      // loadDocumentForReturn preselects a line only when it is the sole one, so all are selected
      // here. Otherwise a longer sale would end with the warning that nothing was chosen.
      const productListForReturn = sale().productListForReturn.map(line => ({ ...line, selected: true }))
      dispatch(updateSaleReducer({ productListForReturn }))
      await dispatch(confirmProductsForReturn())
      // The return is not paid out, so its total is read from the open sale and not from a stored
      // document. Returning every line in full has to give back exactly what was paid, whatever
      // discounts, vouchers and promotions went into it.
      expect(toCents(sale().totalFinal)).toBe(toCents(document.total_document))
      await dispatch(resetSaleState())
    }),
    { numRuns: Number(process.env.RANDOM_SALES ?? 5), endOnFailure: true, examples: [[EVERYTHING], [CANS]] },
  )
})

/**
 * toMatchObject demands a property for every key it is given, even one whose value is undefined.
 * Removing the key is what leaves the field uncompared.
 */
const withoutUndefined = (fields: object) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))

// Here one line and one payment are written straight into the state instead of being rung up, so
// that every field has a value that can get lost on the way.
test.each(Object.entries(ROADS))('%s: the same fields', async (_name, { detour, lineChanges, paymentChanges }) => {
  const counter = await openShop()
  await counter.fill({ productList: [LINE], paymentList: [PAYMENT] })
  // Checks the fixture before the detour: the line comes to 111 and the payment covers it, so a
  // later difference is due to the road.
  expect(counter.sale()).toMatchObject({ totalFinal: TOTAL, totalRemaining: 0 })
  const { productList, paymentList } = (await detour(counter)).sale()
  // The expected list has one entry, and toMatchObject compares the length of arrays, so a line
  // that is doubled or lost fails too. The changes are spread last and replace the values of LINE.
  // Extra fields on the stored line are tolerated.
  expect(productList).toMatchObject([withoutUndefined({ ...LINE, ...lineChanges })])
  expect(paymentList).toMatchObject([withoutUndefined({ ...PAYMENT, ...paymentChanges })])
})
