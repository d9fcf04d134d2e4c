// @vitest-environment jsdom
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { startRecord } from '@/core/shell'
import { db } from '@/helper/Database/database'
import { addPayment } from '@/payment/entry/addPayment'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { applyItemDiscount } from '@/sale/engine/discount/itemDiscount'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { openCounter, putProducts } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import { getPaymentSummary } from '@/sale/screen/payment/getPaymentSummary'
import { DEMO_CRESCEVENDAS } from '../../../../standins/portal/outside/clubs'

/**
 * Random sales through the commands of the counter, against a customer with a pocket calculator: whole cents, and no code of
 * the terminal.
 */

const SHELF = [
  { code: '1', name: 'LATA', cents: 450 }, // three for two
  { code: '2', name: 'ARROZ', cents: 1000, wholesale: 900, from: 6 },
  { code: '3', name: 'AZEITE', cents: 3990, vip: 3500, wholesale: 3300, from: 4 },
  { code: '4', name: 'SABÃO', cents: 799, vip: 749 },
  { code: '5', name: 'LANCHE', cents: 2000 }, // a combo of two products for 22,00
  { code: '6', name: 'QUEIJO', cents: 4990 }, // by the kilogram
] as const
const MEMBER = '52998224725'
/** The club takes this off a purchase with rice, and off every purchase. */
const CLUB = { code: '2', onRice: 50, onSale: 100 }
/** So much comes off a purchase of at least so much, if anything in it is at no VIP price. */
const LARGE = { from: 6000, off: 300 }
/**
 * Handed to `selectPaymentMethod`; they must keep the order in which `openShop` adds the methods.
 */
const [PIX, CASH] = [0, 1]
const PIX_PERCENT = 10

/**
 * One line of a random cart. `place` counts the shelf from 0, while the product codes begin at 1.
 * Cheese is sold by `grams` and ignores `quantity`; the other products do the reverse.
 */
interface Bought {
  place: number
  quantity: number
  /** What a piece of cheese weighs. */
  grams: number
  /** An operator's discount on the line, in cents. */
  discount: number
}

/** What comes off for the Pix would bring it below the promotion that it has. */
const JUST_LARGE = {
  ...{ cart: [{ place: 5, quantity: 1, grams: 1241, discount: 0 }], isVip: false, isMember: true },
  ...{ saleDiscount: 0, goesBack: false, pixShare: 0.5, goesBackPaid: true },
}

/** What the customer reckons before any discount on the whole sale: without and with what the items were discounted. */
function reckon(cart: readonly Bought[], isVip: boolean, isMember: boolean) {
  // Stays free of the item discounts until the end, because a discount on the whole sale replaces
  // them and the test then needs the amount without them.
  let owed = 0
  let itemDiscounts = 0
  let hasUsualPrice = false
  // Counts over the whole cart: 4 and 2 bags of rice on separate lines reach the 6 for the
  // wholesale price.
  const countOf = (place: number) => cart.reduce((sum, each) => sum + (each.place === place ? each.quantity : 0), 0)
  for (const { place, quantity, grams, discount } of cart) {
    const product: { cents: number; vip?: number; wholesale?: number; from?: number } = SHELF[place] ?? SHELF[0]
    const prices = [product.cents]
    if (isVip && product.vip) prices.push(product.vip)
    if (product.wholesale && product.from && countOf(place) >= product.from) prices.push(product.wholesale)
    // The lowest price open to the customer wins: a VIP with 4 bottles of oil pays 3300, not 3500.
    const price = Math.min(...prices)
    // Cheese is rounded once per line: 4990 × 1241 / 1000 = 6192.59, so 6193.
    owed += place === 5 ? Math.round((price * grams) / 1000) : price * quantity
    // A VIP's line counts as usual when the product has no VIP price or the wholesale price beat
    // it.
    hasUsualPrice ||= !isVip || price !== product.vip
    itemDiscounts += discount
  }
  // Must come before the test for the large purchase, which looks at what is left after the club.
  // The part for rice comes off once, however many bags there are.
  if (isMember) owed -= CLUB.onSale + (countOf(1) > 0 ? CLUB.onRice : 0)
  // The item discounts lower the amount that is tested, but are not taken from `owed`.
  // `JUST_LARGE` has 6193 - 100 = 6093, so it gets the 300 off and owes 5793.
  if (hasUsualPrice && owed - itemDiscounts >= LARGE.from) owed -= LARGE.off
  // Every third can is free, 7 cans giving 2. This comes last, so free cans still count towards
  // the large purchase.
  owed -= Math.floor(countOf(0) / 3) * SHELF[0].cents
  return { owed, itemDiscounts }
}

/**
 * Prepares one counter for all the random sales: the club's answers, the shelf, two promotions and
 * two payment methods. The amounts come from the constants that `reckon` uses, turned into reais,
 * so both sides change together.
 */
async function openShop() {
  const counter = await openCounter({
    settings: {
      crescevendas: { active: true, ...DEMO_CRESCEVENDAS },
      fiscal: { active: false },
      printer: { active: false },
    },
  })
  startRecord.relayAddress = `${counter.portal.url}/relay`
  const discounts = {
    products: [{ code: CLUB.code, discount_value: CLUB.onRice / 100, quantity: 1 }],
    subtotal: CLUB.onSale / 100,
  }
  const path = `/relay/${DEMO_CRESCEVENDAS.serverUrl}/admin/api/v2/shops`
  // The same answer serves every purchase. It names rice even when none is in the cart, and
  // `reckon` expects that part only when there is some.
  await counter.portal.script({ path, times: Number.POSITIVE_INFINITY, body: { response: { discounts } } })
  const children = ['hamburguer', 'suco'].map(idproductchild => ({ idproductchild, quantity: 1, applydiscount: true }))
  await putProducts(
    SHELF.map(({ code, name, cents, ...special }) => ({
      ...{ idproduct: name, name, price: cents / 100, codes: [['plu', code]] },
      ...('wholesale' in special && { wholesale_price: special.wholesale / 100, wholesale_quantity: special.from }),
      ...('vip' in special && {
        vip_promotions: JSON.stringify([{ id: name, mode: 'price', value: special.vip / 100 }]),
      }),
      ...(name === 'QUEIJO' && { unit: 'KG', weight_balance: 1 }),
      ...(name === 'LANCHE' && { product_type: 'combo', comboitems: JSON.stringify(children) }),
    })),
  )
  // Stores a promotion with one condition and one result, each as a JSON list.
  const promote = (name: string, condition: object, result: object) =>
    db.promotion.add({
      ...{ idpromotion: name, name, status: 'active' },
      ...{ conditions: JSON.stringify([condition]), results: JSON.stringify([result]) },
    })
  const threeCans = { operator: 'each', value: '3', idproduct: ['LATA'] }
  await promote(
    'Leve 3, pague 2',
    { rule: 'product_quantity', way: 'specific_product', inputs: threeCans },
    { rule: 'product_condition_discount', way: 'percent', inputs: { value: '100', quantity: '1' } },
  )
  await promote(
    'Compra grande',
    { rule: 'document_total', way: 'totaldocument', inputs: { operator: '>=', value: String(LARGE.from / 100) } },
    { rule: 'document_discount', way: 'value', inputs: { value: String(LARGE.off / 100) } },
  )
  const pix = { idpaymentmethod: 'pix', name: 'Pix', type: 'other', discountpercentage: PIX_PERCENT, sequence: 1 }
  const cash = { idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', allowchange: 1 as const, sequence: 2 }
  await db.paymentmethod.bulkAdd([pix, cash].map(method => ({ active: 1 as const, ...method })))
  return counter
}

/**
 * Three of the five discount choices are 0, so many lines stay undiscounted. The weights run from
 * 101 to 1501 grams and end in 1; 150 grams would cost 748.5 cents, the half that must not occur.
 */
const bought = fc.record({
  place: fc.nat({ max: SHELF.length - 1 }),
  quantity: fc.integer({ min: 1, max: 4 }),
  // Never a whole half cent, which floating-point numbers round either way.
  grams: fc.integer({ min: 10, max: 150 }).map(step => step * 10 + 1),
  discount: fc.constantFrom(0, 0, 0, 7, 33),
})

test('the total, the screen and the stored sale are what a plain calculation says', async () => {
  const { dispatch, fill, sale } = await openShop()
  const readTotal = () => Math.round(sale().totalFinal * 100)
  const purchase = fc.record({
    cart: fc.array(bought, { minLength: 1, maxLength: 6 }),
    isVip: fc.boolean(),
    isMember: fc.boolean(),
    saleDiscount: fc.constantFrom(0, 0, 1, 99, 150),
    goesBack: fc.boolean(),
    pixShare: fc.constantFrom(0, 0, 0.3, 0.5),
    goesBackPaid: fc.boolean(),
  })

  await fc.assert(
    fc.asyncProperty(purchase, async ({ cart, isVip, isMember, saleDiscount, goesBack, pixShare, goesBackPaid }) => {
      // All runs share one counter, so what the last sale left in the state must go first.
      await dispatch(resetSaleState())
      await fill({
        vipCustomer: isVip,
        customerCpfCnpjPromotion: isMember ? MEMBER : null,
        customerCpfCnpjPromotionAsked: true,
      })
      for (const each of cart) {
        // Neither a combo's nor a promotion's price is to be discounted here.
        if (each.place === 0 || each.place === 4) each.discount = 0
        // Read before the product is added: it is the position that the new line will take, and
        // the discount below needs it.
        const index = sale().productList.length
        const quantity = each.place === 5 ? each.grams / 1000 : each.quantity
        await dispatch(searchProductByCode(SHELF[each.place]?.code ?? '', { quantity }))
        if (each.discount === 0) continue
        await fill({ selectedProductListIndex: index, selectedProductInternalUuid: null, typeOfValueEntered: 'value' })
        await dispatch(applyItemDiscount(each.discount / 100))
      }
      // Only after the loop, which sets some of the cart's discounts to 0; reckoned earlier, they
      // would be counted here but never given.
      const { owed, itemDiscounts } = reckon(cart, isVip, isMember)
      let expected = owed - itemDiscounts
      await dispatch(goToPayment())
      expect(readTotal()).toBe(expected)
      // Coming to the payment a second time must not take the club's part or a promotion off
      // again.
      if (goesBack) {
        await dispatch(backToProductsFromPayment())
        await dispatch(goToPayment())
        expect(readTotal()).toBe(expected)
      }
      if (saleDiscount > 0) {
        await fill({ typeOfValueEntered: 'value' })
        await dispatch(applySaleDiscount(saleDiscount / 100))
        // The discount on the sale takes the place of the operator's item discounts, while the
        // club's part and the promotions stay. With 5793 owed, 33 off items and 99 off the sale,
        // the total goes from 5760 to 5694.
        expected = owed - saleDiscount
        expect(readTotal()).toBe(expected)
      }

      // At a VIP price nothing is taken off for the Pix: how much of the sale that is, no customer reckons.
      if (pixShare > 0 && !isVip) {
        const part = Math.round(expected * pixShare)
        await dispatch(selectPaymentMethod(PIX))
        await dispatch(addPayment({ paymentValue: part / 100 }))
        // The part paid is what remains after the 10 percent, so it is 90 percent of what it
        // settles: 2897 paid takes 322 off, and 5793 becomes 5471.
        const pixDiscount = Math.round((part * PIX_PERCENT) / (100 - PIX_PERCENT))
        expected -= pixDiscount
        expect(readTotal()).toBe(expected)
        if (goesBackPaid) {
          await dispatch(backToProductsFromPayment())
          await dispatch(goToPayment())
          // The discount on the sale is given anew at each payment; those of the items are there again.
          expected = owed - itemDiscounts - pixDiscount
          expect(readTotal()).toBe(expected)
        }
      }
      const rows = getPaymentSummary(sale())
      // A row that is not shown counts as 0.
      const row = (label: string) => Math.round((rows.find(each => each.label === label)?.value ?? 0) * 100)
      const shown =
        row('Total da venda') - row('Total promoções') - row('Desconto VIP') - row('Total desconto') - row('Total pago')
      expect(shown).toBe(row('Total restante'))

      await dispatch(selectPaymentMethod(CASH))
      // With no amount given, the cash is to settle the rest, and the stored sale is read right
      // after.
      await dispatch(addPayment())
      // Earlier runs store their sales in the same database, so the newest document is the one to
      // check.
      const [document] = await db.document.orderBy('created').reverse().limit(1).toArray()
      const lines = await db.documentproduct.where({ iddocument: document?.iddocument ?? '' }).toArray()
      const payments = await db.documentpayment.where({ iddocument: document?.iddocument ?? '' }).toArray()
      // Rounds each amount before adding, so that floating-point errors cannot pile up.
      const add = (amounts: number[]) => amounts.reduce((sum, amount) => sum + Math.round(amount * 100), 0)
      // The document, its lines and its payments must each add up to the same cents, so every
      // discount has to reach the lines as well.
      expect([
        add([document?.total_document ?? 0]),
        add(lines.map(line => line.total_item)),
        add(payments.map(payment => payment.total_payment)),
      ]).toEqual([expected, expected, expected])
    }),
    { numRuns: Number(process.env.RANDOM_SALES ?? 30), endOnFailure: true, examples: [[JUST_LARGE]] },
  )
}, 600_000)
