// @vitest-environment jsdom
import { describe, expect, test, vi } from 'vitest'
import { storage } from '@/core/storage'
import { renewDocumentClaim } from '@/delivery/food99/documentClaim'
import { retryPendingDocumentInforms } from '@/delivery/food99/informFood99Document'
import { searchIFoodOrderByKey } from '@/delivery/ifood/importOrderById'
import { openTestMarketplace } from '@/delivery/openTestMarketplace'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { undoFinishedDocument } from '@/sale/engine/cancellation/undoFinishedDocument'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { getAvailableActionGroups } from '@/sale/input/actionGroups'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import { SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { Portal } from '../../../../standins/portal'
import { checkRestoredFood99Sale } from './checkRestoredFood99Sale'
import { DELIVERY_CLOSE_DESCRIPTORS, generatePendingDeliveryDocuments } from './deliveryClosing'
import { generateDocument } from './generateDocument'
import { netFeesAndBenefits } from './netFeesAndBenefits'

// Benefits on the delivery fee lower the surcharge, and the rest becomes a discount: in the first
// row 8 of the 10 use up the fee and 2 remain. With sums false the benefits are left out and the
// fee of 8 stays whole. In the third row the goods of 5 can take only 5 of the 10, so the other 5
// bring the fee from 8 down to 3. In the last row 5 + 2 - 3 gives 4, and 4 - 3 gives 1.
test.each([
  { goods: 50, fee: 8, other: 0, benefits: 10, onFee: 8, sums: true, surcharge: 0, discount: 2 },
  { goods: 50, fee: 8, other: 0, benefits: 10, onFee: 8, sums: false, surcharge: 8, discount: 0 },
  { goods: 5, fee: 8, other: 0, benefits: 10, onFee: 0, sums: true, surcharge: 3, discount: 5 },
  { goods: 30, fee: 5, other: 2, benefits: 4, onFee: 3, sums: true, surcharge: 4, discount: 1 },
])(
  'fees and benefits on goods of $goods net to +$surcharge and -$discount',
  ({ goods, fee, other, benefits, onFee, sums, ...net }) => {
    // The order amount is 0 in each row, so the expected figures come from fees, benefits and
    // goods alone.
    const total = { orderAmount: 0, deliveryFee: fee, additionalFees: other, benefits }
    expect(netFeesAndBenefits({ total, benefitsOnDeliveryFee: onFee }, goods, sums)).toEqual(net)
  },
)

// Order 1002 shows a rounding rest: a document of 9.99 with 0.01 of change accounts for 10.00.
// Order 1005 has both corrections on one document: goods of 30, plus 4, minus 1, make 33.
test.each([
  { number: '1001', document: { total_document: 25.9, total_discount: 2, total_surcharge: 0 } },
  { number: '1002', document: { total_document: 9.99, total_change: 0.01 } },
  { number: '1003', document: { total_document: 54, total_change: 0 } },
  { number: '1005', document: { total_document: 33, total_discount: 1, total_surcharge: 4 } },
  { number: '4711', document: { total_document: 24 } },
  { number: '4712', document: { total_document: 8.99 } },
])('order $number becomes one document of its amount, and nobody is asked', async ({ number, document }) => {
  // The printer is set to ask, so the empty dialog list further down shows that this way of
  // billing does not put the question.
  const { dispatch, receive, sale, getState, dialogs } = await openTestMarketplace({
    printer: { active: true, askBeforePrinting: true },
  })
  const { id, row } = await receive(number)
  expect(await dispatch(generateDocument(row))).toBeNull()

  const documents = await db.document.toArray()
  expect(documents).toMatchObject([{ ...document, document_number: 1 }])
  // The numbers belong to two marketplaces, and an order lies in only one of the two tables, so
  // both are tried.
  expect(((await db.ifoodorder.get(id)) ?? (await db.food99order.get(id)))?.iddocument).toBe(documents[0]?.iddocument)
  expect([sale().productList, dialogs(), getState().HelperLoading.show]).toEqual([[], [], false])
  // Bills again with the row that was read before the coupon existed; the order must still be
  // recognised as billed.
  expect(await dispatch(generateDocument(row))).toMatchObject({ code: 'ALREADY_EMITTED' })
})

// The row is received before the cancellation and still lists the item. Order 4711 comes to 24 as
// a whole, as the table above shows, so 19.50 means that the cancelled 4.50 was left out.
test('an item that was cancelled at 99Food a moment ago is not charged on the coupon', async () => {
  const { dispatch, food99, portal, receive } = await openTestMarketplace()
  const { id, row } = await receive('4711')
  await food99.confirmOrder(id)
  // The item is cancelled by the id that the Portal's own record of the order gives it.
  const [{ detail } = {}] = await portal.records('food99order')
  const [item] = (detail as { order_items: { mdu_id: string }[] }).order_items
  await food99.cancelItems(id, [{ appItemId: '', mduId: String(item?.mdu_id), cancelAmount: 1 }])
  expect(await dispatch(generateDocument(row))).toBeNull()
  expect(await db.document.toArray()).toMatchObject([{ total_document: 19.5 }])
})

test('a dish with one extra is billed as the dish; a size that has the price, or the option of an unknown combo, as itself', async () => {
  // Without a payment method the sale stays open instead of becoming a document, so its lines can
  // be inspected.
  const { dispatch, receive, sale } = await openTestMarketplace({ ifood: { paymentMethodReference: null } })
  const option = (externalCode: string) => [{ name: 'Extra', externalCode, quantity: 1 }]
  // The rice is known and has a price of its own, so its extra only ends up in the note. The
  // second item has a unit price of 0, so its option decides the product. Code 999 is unknown, and
  // there the barcode of the option finds the coffee.
  const items = [
    { name: 'Arroz', externalCode: '103', quantity: 1, unitPrice: 16, totalPrice: 18, options: option('101') },
    { name: 'Refrigerante', externalCode: '101', quantity: 1, unitPrice: 0, totalPrice: 44, options: option('123') },
    { name: 'Combo', externalCode: '999', quantity: 1, unitPrice: 9, totalPrice: 9, options: option('7896000110015') },
  ]
  await dispatch(generateDocument((await receive('1003', { items })).row))
  expect(sale().productList.map(line => line.idproduct)).toEqual(['rice', 'banana', 'coffee'])
  expect(sale().productList[0]?.note).toBe('+1: Extra')
})

test.each(['COMBO-7', '12', '12B'])(
  'an item of code %s is not taken for a product with a text for a barcode',
  async code => {
    const { dispatch, receive, sale } = await openTestMarketplace({ ifood: { paymentMethodReference: null } })
    // Two product codes that are texts, stored with normalized forms of 'NaN' and '12'. Reading
    // the tested codes as numbers leads to those same values, so a search by the normalized form
    // alone would sell the cheese.
    const texts = { 'SEM GTIN': 'NaN', '12A': '12' }
    const codes = Object.entries(texts).map(([text, normalizedcode]) => ({ code: text, normalizedcode }))
    await db.productcode.bulkAdd(
      codes.map(row => ({ ...row, idproductcode: row.code, idproduct: 'cheese', codetype: 'ean13' })),
    )
    const items = [{ name: 'Combo', externalCode: code, quantity: 1, totalPrice: 5 }]
    await dispatch(generateDocument((await receive('1003', { items })).row))
    // The product 'any' is the default one, and it takes the name of the item.
    expect(sale().productList).toMatchObject([{ idproduct: 'any', product_name: 'Combo' }])
  },
)

test('unknown items keep their own names and quantities under the default product', async () => {
  // Accumulating is switched on because cake and pie both fall to the same default product; merged
  // into one line, they would lose their names.
  const { dispatch, receive, sale } = await openTestMarketplace({
    general: { accumulateProductQuantity: true },
    ifood: { paymentMethodReference: null },
  })
  const items = [
    { name: 'Bolo', externalCode: '8', quantity: 1, totalPrice: 5 },
    { name: 'Torta', externalCode: '9', quantity: 1, totalPrice: 5 },
    { name: 'Meia lata', externalCode: '101', quantity: 0.75, totalPrice: 3 },
  ]
  await dispatch(generateDocument((await receive('1003', { items })).row))
  // The third item has a known code, so it shows the product's name 'Lata' and not the
  // marketplace's 'Meia lata'. Its quantity stays a fraction.
  expect(sale().productList.map(line => [line.product_name, line.quantity])).toEqual([
    ['Bolo', 1],
    ['Torta', 1],
    ['Lata', 0.75],
  ])
  expect(window.location.hash).toBe('#/Sale')
})

// The code is what a batch gets back; the total is what the sale scene shows for the same order
// when it is opened by hand.
test.each([
  { number: '1004', code: 'REVIEW_REQUIRED', total: 20.43 },
  { number: '4713', code: 'REVIEW_REQUIRED', total: 4.5 },
  { number: '1006', code: 'REMAINING', total: 32.01 },
])('order $number stays pending in a batch, and opens on the sale scene otherwise', async ({ number, code, total }) => {
  const { dispatch, receive, sale, portal } = await openTestMarketplace()
  const { row } = await receive(number)
  expect(await dispatch(generateDocument(row, { isExternal: true }))).toMatchObject({ code })
  // An external billing that fails must leave neither lines in the sale nor another scene on the
  // screen.
  expect([sale().productList, window.location.hash]).toEqual([[], '#/Home'])
  // Polled because the claim may be given back only after the billing has returned. For the iFood
  // orders the list is empty from the start.
  await expect.poll(() => portal.records('food99claim')).toEqual([])
  // Billed by hand, the same row stays open on the sale scene for the cashier, and still no
  // document is written.
  await dispatch(generateDocument(row))
  expect([sale().totalFinal, window.location.hash, await db.document.count()]).toEqual([total, '#/Sale', 0])
})

// Each row breaks the billing at another point: the product search, the amount of the order, the
// limit for one line, and the change. The first name contains markup, so the expected text also
// shows that it is escaped in the dialog.
test.each([
  { name: 'an item without a product', changes: { items: [{ name: '<i>', quantity: 1 }] }, says: 'Nome: &lt;i&gt;' },
  { name: 'an order without an amount', changes: { total: {} }, says: 'não tem valor' },
  {
    name: 'a line above the limit',
    changes: { items: [{ externalCode: '103', quantity: 1, totalPrice: 900 }] },
    says: '500',
  },
  { name: 'change above the limit', changes: { total: { orderAmount: 99 } }, says: 'Troco deve ser menor' },
])('$name ends the billing in words, with an empty sale', async ({ changes, says }) => {
  // The limits are set for the last two rows: a line of 900 exceeds 500, and an order amount of 99
  // leaves more than 5 of change. Without a default product the unknown item of the first row has
  // nothing to stand in for it.
  const { dispatch, receive, sale, dialogs, getState } = await openTestMarketplace({
    general: { maxItemTotal: 500, paymentChangeLimit: 5 },
    ifood: { idproductDefault: null },
  })
  expect(await dispatch(generateDocument((await receive('1003', changes)).row))).toBeInstanceOf(Error)
  expect(dialogs()).toMatchObject([{ title: 'Erro ao gerar cupom fiscal', text: expect.stringContaining(says) }])
  // The failure also has to clear the order link and lift the loading veil, or the next sale would
  // start with remains of this one.
  expect([sale().productList, sale().ifoodOrder, getState().HelperLoading.show]).toEqual([[], null, false])
})

test.each([
  { daysAgo: 0, coupons: 1 },
  { daysAgo: 3, coupons: 0 },
])('a closing makes $coupons coupon(s) of an order of $daysAgo days ago that was looked up', async order => {
  // The shop writes budgets too.
  const { dispatch, portal, ifood } = await openTestMarketplace({ budget: { active: true } })
  // Only the marketplace's creation date is moved back; the row itself is stored now. Three days
  // exceed the one day that needsReview allows between the two.
  const createdAt = new Date(Date.now() - order.daysAgo * 24 * 3_600_000).toISOString()
  const id = await portal.order('1003', { createdAt })
  await portal.orderEvent(id, { fullCode: 'CONCLUDED' })
  // The events are acknowledged before the lookup, so the order reaches this terminal by its key
  // and not through its events.
  await ifood.apiEventsAcknowledgment((await portal.records('ifoodevent')).map(event => String(event.id)))
  await dispatch(searchIFoodOrderByKey(id))
  // The shift is taken to begin at the epoch, so no order is left out for its age and only the
  // status and needsReview decide.
  for (const descriptor of DELIVERY_CLOSE_DESCRIPTORS)
    await dispatch(generatePendingDeliveryDocuments(descriptor, new Date(0)))
  // Budgets are active but not the only mode, so the closing must write a sale; counting by
  // operation would expose a budget made in its place.
  const coupons = await db.document.where({ operation: 'sale' }).count()
  expect([await db.ifoodorder.count(), coupons]).toEqual([1, order.coupons])
})

// The cancelled order is without a document again, so listOrdersWithoutSale finds it. What holds
// it back is needsReview, which stops at the marks of an earlier billing.
test('a closing makes no second coupon of an order whose coupon was cancelled; its button does', async () => {
  const { dispatch, receive } = await openTestMarketplace()
  const { id, row } = await receive('1003')
  // A concluded order is one that the closing does bill, as the test before shows, so the status
  // is not what keeps it out here.
  await db.ifoodorder.update(id, { status: 'CONCLUDED' })
  await dispatch(generateDocument(row))
  await dispatch(undoFinishedDocument((await db.document.toCollection().first())?.iddocument ?? ''))
  for (const descriptor of DELIVERY_CLOSE_DESCRIPTORS)
    await dispatch(generatePendingDeliveryDocuments(descriptor, new Date(0)))
  // The cancelled document stays stored and is the one counted; a second coupon would make it two.
  expect(await db.document.count()).toBe(1)
  // Billing by hand does not go through needsReview, so a cashier can still ask for the new
  // coupon, here with the current row.
  expect(await dispatch(generateDocument((await db.ifoodorder.get(id)) ?? row))).toBeNull()
  expect(await db.document.count()).toBe(2)
})

// The first order gets a refusal in the Portal's words, which concerns that order only, and the
// loop goes on. The second gets no answer, which ends the loop, so two calls are made for four
// orders.
test('a closing waits for a silent Portal once, not a minute for each 99Food order; a refusal ends nothing', async () => {
  const { dispatch, receive, portal } = await openTestMarketplace()
  for (const _order of [1, 2, 3, 4]) {
    const { id } = await receive('4712')
    // The status must be among the billed ones, or the closing would skip these orders without
    // asking the Portal.
    await db.food99order.update(id, { status: 'CONFIRMED' })
  }
  const path = '/food99/order-document-claim'
  await portal.script({ path, status: 422, message: 'Pedido bloqueado' })
  // Three dropped answers cover all the remaining orders, so a loop that went on would show up as
  // more calls.
  await portal.script({ path, times: 3, drop: true })
  for (const descriptor of DELIVERY_CLOSE_DESCRIPTORS)
    await dispatch(generatePendingDeliveryDocuments(descriptor, new Date(0)))
  expect(await portal.calls(path)).toHaveLength(2)
})

// Two cases in one: first the sale is on the screen, then it exists only in storage, as after a
// restart. Billing must refuse in both.
test("a customer's sale is never thrown away, also when it is only on the disk", async () => {
  const { dispatch, receive, fill, dialogs, portal } = await openTestMarketplace()
  const { row } = await receive('4712')
  await fill({ productList: [makeLine()] })
  // The copy is kept because the reset below clears the stored sale as well; putting it back
  // afterwards leaves an empty screen with a sale on the disk.
  const saved = storage.getItem('lastSceneSaleState') ?? ''
  await dispatch(generateDocument(row))
  await dispatch(resetSaleState())
  storage.setItem('lastSceneSaleState', saved)
  // The failure has no code, so a closing would log it as a failed order and not as a pending one.
  expect(await dispatch(generateDocument(row, { isExternal: true }))).not.toHaveProperty('code')

  // One dialog for two refusals: the external billing adds none.
  expect(dialogs()).toMatchObject([{ text: expect.stringContaining('Há uma venda em andamento') }])
  expect(storage.getItem('lastSceneSaleState')).toBe(saved)
  // The sale in progress is noticed before the Portal is asked, so no claim is left behind for an
  // order that is not billed.
  expect(await portal.calls('/food99/order-document-claim')).toEqual([])
})

test('an order on the sale scene is sold: it can neither wait nor become a quotation', async () => {
  // Budgets and waiting sales are both switched on, so it is the order on the sale that removes
  // the two actions.
  const { dispatch, receive, getState } = await openTestMarketplace({
    budget: { active: true },
    waitsale: { active: true },
  })
  await dispatch(generateDocument((await receive('1004')).row))
  const offered = getAvailableActionGroups(getState()).flat()
  expect(offered).toContain('FINISH_SALE')
  expect(offered).not.toContain('SAVE_PRESALE')
  expect(offered).not.toContain('SWITCH_TO_BUDGET')
})

// The goods come to 32.01 by rounding. Less the benefit of 2 that is 30.01, and the order pays 30,
// which leaves 0.01. The cashier's discount must be added to the 2.00, giving 2.01; replacing it
// would raise the total to 32.00.
test("a discount on the cent that is left leaves the marketplace's own in place", async () => {
  const { dispatch, receive, sale } = await openTestMarketplace()
  const total = { subTotal: 32, benefits: 2, orderAmount: 30 }
  await dispatch(generateDocument((await receive('1006', { total })).row))
  expect(sale().totalRemaining).toBe(0.01)
  await dispatch(applySaleDiscount(0.01))
  expect(sale()).toMatchObject({ totalDiscount: 2.01, totalFinal: 30, totalRemaining: 0 })
})

test.each([{ crescevendas: { active: true } }, { verantis: { active: true } }])(
  'neither a club nor a way to pay changes the price of an order that is paid on the sale scene: %o',
  async clubs => {
    const { dispatch, receive, sale } = await openTestMarketplace({ ...clubs, ifood: { paymentMethodReference: null } })
    // A discount of 5 percent would turn 54 into 51.30, so an unchanged total shows that it was
    // not applied.
    await db.paymentmethod.update('app', { discountpercentage: 5 })
    await dispatch(generateDocument((await receive('1003')).row))
    await dispatch(goToPayment())
    expect(sale().saleStatus).toBe('STATUS_WAITING_PAYMENT_METHOD')
    await dispatch(selectPaymentMethod(0))
    expect(sale()).toMatchObject({ saleStatus: 'STATUS_WAITING_PAYMENT_VALUE', totalFinal: 54 })
  },
)

// The same row is billed twice: first with the cashier closed, which ends in a dialog and no
// document, then with an open shift.
test('no coupon is made that no closing of the cashier would count', async () => {
  const { dispatch, receive, dialogs } = await openTestMarketplace({ cashier: { active: true, activePortal: true } })
  const { row } = await receive('1003')
  expect(await dispatch(generateDocument(row))).toBeInstanceOf(Error)
  expect([await db.document.count(), dialogs()]).toMatchObject([0, [{ title: 'Caixa fechado' }]])

  const opened = new Date()
  // The record has no closing time, which makes it the open shift that the second billing needs.
  await db.cashiercontrol.add({
    idcashiercontrol: 'shift',
    created: opened,
    opened,
    synchronization: SYNCHRONIZATION_WAITING,
  })
  expect(await dispatch(generateDocument(row))).toBeNull()
})

// One order of each marketplace. The kitchen slip is printed at the finalization, so a second
// coupon for the same order could print it again.
test.each(['1003', '4712'])('order %s, its coupon cancelled, gets another one and is cooked once', async number => {
  const presale = { active: true, generatePreSaleOnFinalizeSale: true }
  const { dispatch, receive, portal } = await openTestMarketplace({ presale })
  await portal.records('productionplace', [{ idproductionplace: 'kitchen', name: 'Cozinha' }])
  // The products are tied to a production place, so that finalizing has something to send to the
  // kitchen.
  await portal.records(
    'product',
    ['soda', 'banana'].map(idproduct => ({ idproduct, idproductionplace: 'kitchen' })),
  )
  const { id, row } = await receive(number)
  const getCoupon = async () => ((await db.ifoodorder.get(id)) ?? (await db.food99order.get(id)))?.iddocument ?? ''
  await dispatch(generateDocument(row))
  const first = await getCoupon()
  await dispatch(undoFinishedDocument(first))
  // The link must be gone after the cancellation and still be gone after the terminal has polled
  // the Portal.
  await dispatch(pollRemoteRequest())
  expect(await getCoupon()).toBe('')
  expect(await dispatch(generateDocument(row))).toBeNull()
  const iddocument = await getCoupon()
  // The cancelled document is still stored, so only active ones are compared; exactly one may be
  // left, and the order must point to it.
  expect((await db.document.toArray()).filter(({ status }) => status === 'active')).toMatchObject([{ iddocument }])
  expect(iddocument).not.toBe(first)
  // One print call for two finalized coupons.
  expect(await portal.calls('/presale/document/print')).toHaveLength(1)
})

test('a 99Food order whose coupon another checkout has cancelled is not cooked again', async () => {
  const presale = { active: true, generatePreSaleOnFinalizeSale: true }
  const { dispatch, receive, portal } = await openTestMarketplace({ presale })
  const { id, row } = await receive('4712')
  // The order first receives the coupon of another checkout and then loses it. Polling after each
  // step lets this terminal see both states, since the coupon was never in its own database.
  for (const documentId of ['theirs', null]) {
    await portal.orderEvent(id, { documentId, documentDevice: documentId && 'other' })
    await dispatch(pollRemoteRequest())
  }
  expect(await dispatch(generateDocument(row))).toBeNull()
  // The order does get its coupon here, but nothing is sent to the kitchen.
  expect(await portal.calls('/presale/document/print')).toEqual([])
})

test('an iFood order whose link was lost in a crash gets no second coupon', async () => {
  const { dispatch, receive } = await openTestMarketplace()
  const { id, row } = await receive('1003')
  await dispatch(generateDocument(row))
  const { iddocument = '' } = (await db.document.toArray())[0] ?? {}

  // Only the link is removed. The document and the sale attempt stay, and through that attempt
  // loadOrder finds the coupon and links it again.
  await db.ifoodorder.update(id, { iddocument: undefined })
  expect(await dispatch(generateDocument(row))).toMatchObject({ code: 'ALREADY_EMITTED' })
  expect((await db.ifoodorder.get(id))?.iddocument).toBe(iddocument)
  expect(await db.document.count()).toBe(1)
})

test('an iFood order that a crash left stored without its number is billed under the same identity', async () => {
  const { dispatch, receive } = await openTestMarketplace()
  const { id, row } = await receive('1003')
  // The attempt on the row and the one on the stored document must match, since
  // findUnnumberedDocument is asked with the attempt of the row.
  const attempt = { saleAttemptId: 'first-try', saleStartedAt: new Date().toISOString() }
  await db.ifoodorder.update(id, attempt)
  // These fields must survive the billing, above all the id 'held'. The synchronization state is
  // not among them and is free to change.
  const stored = { iddocument: 'held', operation: 'sale', sale_attempt_id: 'first-try', total_document: 54 }
  await db.table('document').add({ ...stored, synchronization: SYNCHRONIZATION_HELD })
  expect(await dispatch(generateDocument(row))).toBeNull()
  // The list has exactly one element, so the held document was completed with number 1 and no
  // second one was written beside it.
  expect(await db.document.toArray()).toMatchObject([{ ...stored, document_number: 1 }])
})

describe('the claim of a 99Food order', () => {
  /** Another checkout of the store calls the Portal. */
  async function callAsOther(portal: Portal, path: string, fields: Record<string, string>) {
    // The nickname contains angle brackets, so the dialog text can show that a terminal's name is
    // escaped.
    await portal.records('device', [{ iddevice: 'other', nickname: 'Caixa <2>' }])
    const body = new URLSearchParams({ iddevice: 'other', ...fields }).toString()
    return (await fetch(`${portal.url}/api/device/food99/${path}`, { method: 'POST', body })).json()
  }

  test('is taken over only from a terminal that is silent and has not begun to write', async () => {
    const { dispatch, receive, portal, dialogs } = await openTestMarketplace()
    // Two orders in different states: the other checkout has only claimed the first, but for the
    // second it has also named a document, which counts as having begun to write.
    const [idle, begun] = [await receive('4712'), await receive('4711')]
    await callAsOther(portal, 'order-document-claim', { orderId: idle.id })
    await callAsOther(portal, 'order-document-claim', { orderId: begun.id, documentId: 'theirs' })

    expect(await dispatch(generateDocument(idle.row))).toMatchObject({ code: 'CLAIMED_ELSEWHERE' })
    // The second button is the one that takes over; it runs the billing again with force.
    const takeOver = dialogs()[0]?.buttons[1]?.onClick
    expect(dialogs()[0]?.text).toContain('<b>Caixa &lt;2&gt;</b>')
    // Force alone is not enough: the other terminal has just been in touch, so the Portal still
    // refuses.
    expect(await takeOver?.()).toMatchObject({ code: 'CLAIMED_ELSEWHERE' })
    // Moves the Portal's clock on until the other terminal counts as silent; the same button then
    // leads to a coupon.
    await portal.clock(200)
    expect(await takeOver?.()).toBeNull()

    // The clock has moved for this order too, so what refuses the takeover is the begun document
    // and not the time. The dialog has just its closing button.
    expect(await dispatch(generateDocument(begun.row, { force: true }))).toMatchObject({ code: 'CLAIMED_ELSEWHERE' })
    expect(dialogs().at(-1)).toMatchObject({ title: 'Emissão iniciada em outro caixa', buttons: [{ text: 'Ok' }] })
    expect(await db.document.count()).toBe(1)
  })

  test('whose answer was lost at the finalization: the coupon is written under the registered attempt', async () => {
    const { dispatch, receive, portal, sale } = await openTestMarketplace()
    const { row } = await receive('4712')
    // The first claim, at the start of the billing, is answered. The second one, at the
    // finalization, reaches the Portal but its answer is lost, so the Portal knows an attempt that
    // this terminal could not confirm.
    await portal.script({ path: '/food99/order-document-claim', skip: 1, lose: true })
    // Without this the failed billing would give the claim back, and there would be no registered
    // attempt to meet again.
    await portal.script({ path: '/food99/order-document-release', drop: true })
    expect(await dispatch(generateDocument(row))).toMatchObject({ code: 'PORTAL_UNAVAILABLE' })
    expect([sale().productList, await db.document.count()]).toEqual([[], 0])

    const [claim] = await portal.records('food99claim')
    expect(await dispatch(generateDocument(row))).toBeNull()
    // The Portal's attempt id has become the document id, because billFood99Order prefers it to a
    // new UUID.
    expect(await db.document.toArray()).toMatchObject([{ iddocument: claim?.documentAttempt }])
  })

  // Order 4712 goes straight on to the finalization and fails there, while 4713 opens for review
  // and is given up by the reset.
  test.each(['4712', '4713'])('is given back when the sale of order %s ends without a coupon', async number => {
    const { dispatch, receive, portal } = await openTestMarketplace()
    const { row } = await receive(number)
    // At the finalization nobody knows whether the claim was granted.
    await portal.script({ path: '/food99/order-document-claim', skip: 1, lose: true })
    await dispatch(generateDocument(row))
    await dispatch(resetSaleState())
    // Polled because the claim may be released only after the reset has returned.
    await expect.poll(() => portal.records('food99claim')).toEqual([])
  })

  test('lost to another checkout is told while its sale is open', async () => {
    const { dispatch, receive, portal, food99 } = await openTestMarketplace()
    const { id, row } = await receive('4713')
    // Order 4713 needs a review, so its sale stays open and the claim is in use while the other
    // checkout takes it.
    await dispatch(generateDocument(row))
    await portal.clock(200)
    await callAsOther(portal, 'order-document-claim', { orderId: id, force: 'true' })
    const told = vi.spyOn(food99, 'fastMessage')
    // The renewal is where this terminal learns of the loss; the cashier must be told once, not
    // again and again.
    await renewDocumentClaim(food99)
    expect(told).toHaveBeenCalledTimes(1)
  })

  test('stays with a terminal whose transmission failed', async () => {
    const { dispatch, receive, portal } = await openTestMarketplace({
      fiscal: { active: true, documentSeries65: null },
    })
    const { row } = await receive('4712')
    await portal.script({ path: '/fiscal*', status: 500, times: 9 })
    expect(await dispatch(generateDocument(row))).toMatchObject({ code: 'FINALIZE_FAILED' })
    const [claim] = await portal.records('food99claim')
    // A failed transmission may still have led to a coupon, so the claim stays with its attempt id
    // and is not given back.
    expect(claim?.documentAttempt).toBeTruthy()

    await dispatch(saveSettings({ fiscal: { documentSeries65: 1, nextDocumentNumber65: 1 } }))
    expect(await dispatch(generateDocument(row))).toBeNull()
    // Once the series is set, the second billing writes under the id that the claim has kept, not
    // under a new one.
    expect(await db.document.toArray()).toMatchObject([{ iddocument: claim?.documentAttempt }])
  })

  // Both ways must end alike: at the finalization the cashier tries to finish the sale, at the
  // restart checkRestoredFood99Sale finds the lost claim by itself.
  test.each(['finalization', 'restart'])(
    'lost to a coupon elsewhere discards the open sale at its %s, and its customer gets his money back',
    async moment => {
      const { dispatch, receive, portal, sale, fill, dialogs, food99 } = await openTestMarketplace()
      const { id, row } = await receive('4713')
      await dispatch(generateDocument(row))
      await callAsOther(portal, 'order-document', { orderId: id, documentId: 'theirs' })
      await renewDocumentClaim(food99)
      // The renewal has already stored the other checkout's coupon on the local row while the sale
      // is still open on the screen.
      expect(await db.food99order.get(id)).toMatchObject({ iddocument: 'theirs', documentdevice: 'other' })

      // 4.50 is the full amount of order 4713, so the sale could be finished if the claim were
      // still held.
      await fill({ paymentList: [makePayment({ value: 4.5 })] })
      await (moment === 'restart' ? dispatch(checkRestoredFood99Sale()) : dispatch(finalizeSale()))
      expect(dialogs()).toMatchObject([{ title: 'Cupom já emitido em outro caixa' }])
      // The sale is gone together with its payment, and no document was written for it.
      expect([sale().productList, await db.document.count()]).toEqual([[], 0])
    },
  )

  // A round without any waiting report must not keep later rounds from sending one, so the second
  // case runs an empty round first.
  test.each(['before', 'after'])('ends with a report that waits for the Portal, %s the first round', async moment => {
    const { dispatch, receive, portal, food99 } = await openTestMarketplace()
    const { id, row } = await receive('4712')
    if (moment === 'after') await retryPendingDocumentInforms(food99)
    await portal.script({ path: '/food99/order-document', drop: true })
    await dispatch(generateDocument(row))
    const linked = await db.food99order.get(id)
    // The coupon is valid and linked although the report was dropped; the flag on the row is what
    // a later round goes by.
    expect(linked?.documentinformpending).toBe(true)

    await retryPendingDocumentInforms(food99)
    expect((await db.food99order.get(id))?.documentinformpending).toBe(false)
    // The Portal has received the same id that the local row is linked to.
    expect(await portal.records('food99order')).toMatchObject([{ documentId: linked?.iddocument }])
  })
})
