// @vitest-environment jsdom
import { expect, test } from 'vitest'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { cancelFinishedDocument } from '@/sale/engine/cancellation/cancelFinishedDocument'
import { applyItemDiscount } from '@/sale/engine/discount/itemDiscount'
import { cancelSaleItem } from '@/sale/engine/line/cancelSaleItem'
import { decreaseProductQuantity, increaseProductQuantity } from '@/sale/engine/line/changeQuantity'
import { openTestSale } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { confirmProductPrice } from '@/sale/item/confirmProductPrice'
import { openCounter } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import { getReturnLineAmounts } from '@/sale/screen/dialog/getReturnLineAmounts'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import type { FoundDocument, SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { viewDocumentForReload } from './reloadSale'
import { confirmProductsForReturn, loadDocumentForReturn } from './saleReturn'

/**
 * Serves as the key of the sale and, further down, as the reference by which an earlier return
 * points to it.
 */
const KEY = '35261211222333000181650010000000011000040969'
/**
 * The case that gets no NF-e starts from these same fields and takes away just fiscal_status, so
 * that this one alone makes the difference.
 */
const AUTHORIZED = { model: '65', sale_key: KEY, fiscal_status: 'authorized', customer_cpf_cnpj: '111.444.777-35' }
/**
 * Has neither a sale_key nor an __iddocument: a sale that is known by its local id alone. Tests
 * add one or the other where they need it.
 */
const SOLD = { iddocument: 'sold', status: 'active', document_number: 4, total_document: 10 } as DocumentRecord
/**
 * One unit at 10,00. A second line made from this one needs its own iddocumentproduct and
 * sequential, since the lines of a return point back to the sold ones by sequential_origin.
 */
const LINE = {
  iddocumentproduct: '1',
  iddocument: 'sold',
  idproduct: 'rice',
  product_name: 'Arroz',
  unit: 'UN',
  price: 10,
  quantity: 1,
  sequential: 1,
}

/** A sale of one line, which comes back; answers the dialog that asks for an NF-e with the given button. */
async function giveBack(origin: Partial<DocumentRecord>, settings: SettingsPatch, answer?: string) {
  const { dispatch, sale, getState } = await openTestSale({ settings, records: { documentproduct: [LINE as never] } })
  await dispatch(loadDocumentForReturn({ ...SOLD, ...origin }))
  await dispatch(confirmProductsForReturn())
  const [dialog] = getState().HelperDialog.dialogs
  // A case without an answer must bring up no dialog, and one with an answer must, so an
  // unexpected question fails here and not in the comparison of the state.
  expect(Boolean(dialog)).toBe(Boolean(answer))
  await dialog?.buttons?.find(button => button.text === answer)?.onClick?.()
  return sale()
}

const nfe = (nfeOnSaleReturnMode: 'disabled' | 'ask' | 'always'): SettingsPatch => ({
  fiscal: { active: true, nfeOnSaleReturnMode },
})
const CASES: {
  name: string
  origin?: Partial<DocumentRecord>
  settings: SettingsPatch
  answer?: string
  result: Partial<SceneSaleState>
}[] = [
  {
    name: 'the customer gets a voucher where the shop gives no cash back',
    settings: {},
    result: { saleStatus: is.STATUS_WAITING_PRODUCT, returnType: 'exchange-voucher', totalFinal: 10 },
  },
  {
    name: 'where it does, the operator chooses',
    settings: { saleReturn: { active: true, enableCashReturn: true } },
    result: { saleStatus: is.STATUS_CHOOSING_RETURN_TYPE, returnType: null },
  },
  {
    name: 'an NF-e that the shop always issues needs its customer, and proposes that of the sale',
    origin: AUTHORIZED,
    settings: nfe('always'),
    result: {
      saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
      interactiveHumanIn: '11144477735',
      returnNfeRequested: true,
    },
  },
  {
    name: 'asked for an NF-e, the operator says yes',
    origin: AUTHORIZED,
    settings: nfe('ask'),
    answer: 'Emitir NF-e de devolução',
    result: { saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ, returnNfeRequested: true },
  },
  {
    name: 'or no',
    origin: AUTHORIZED,
    settings: nfe('ask'),
    answer: 'Sem NF-e',
    result: { saleStatus: is.STATUS_WAITING_PRODUCT, returnNfeRequested: false },
  },
  {
    name: 'a sale without an authorized document gets no NF-e',
    origin: { ...AUTHORIZED, fiscal_status: null },
    settings: nfe('always'),
    result: { saleStatus: is.STATUS_WAITING_PRODUCT, returnNfeRequested: false },
  },
]
for (const { name, origin = {}, settings, answer, result } of CASES) {
  test(name, async () => {
    expect(await giveBack(origin, settings, answer)).toMatchObject({ operation: is.OPERATION_SALE_RETURN, ...result })
  })
}

test('nothing is given back while nothing is chosen', async () => {
  // Two lines are needed here: that of a sale with a single line comes back without being chosen,
  // as the cases above rely on.
  const lines = [LINE, { ...LINE, iddocumentproduct: '2', sequential: 2 }]
  const { dispatch, sale } = await openTestSale({ records: { documentproduct: lines as never } })
  await dispatch(loadDocumentForReturn(SOLD))
  await dispatch(confirmProductsForReturn())
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_CONFIRMING_PRODUCTS_FOR_RETURN, operation: is.OPERATION_SALE })
})

test('a sale does not open for reload once the search was left', async () => {
  const { dispatch, sale } = await openTestSale({ records: { documentproduct: [LINE as never] } })
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_SEARCHING_DOCUMENT_RELOAD }))
  // Not awaited yet, so that the status changes while the sale is still loading. The late result
  // must not put the reload over a sale that already waits for a product.
  const loading = dispatch(viewDocumentForReload(SOLD))
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
  await loading
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
})

test('a sale of another checkout comes from the Portal, by the id that it has there', async () => {
  const { dispatch, sale, portal } = await openTestSale({ settings: { saleReturn: { searchDocumentsOnPortal: true } } })
  // Price and quantity come as text, as the Portal may send them. They have to end up as numbers:
  // '10.00' times '2.000' gives a total of 20 and a quantity of 2.
  await portal.script({
    path: '/document/load',
    times: 1,
    body: { document: { id_vip_member: 'v', documentproduct: [{ ...LINE, price: '10.00', quantity: '2.000' }] } },
  })
  const found: FoundDocument = { ...SOLD, __iddocument: '9000' }
  await dispatch(loadDocumentForReturn(found))
  // The Portal is asked once, and by __iddocument; the local id 'sold' must not be sent to it.
  expect((await portal.calls('/document/load')).map(({ fields }) => fields.iddocument)).toEqual(['9000'])
  await dispatch(confirmProductsForReturn())
  expect(sale()).toMatchObject({ idVipMember: 'v', totalFinal: 20, totalQuantity: 2, productList: [{ quantity: 2 }] })
})

test('a sale that comes without its lines is not given back as an empty one', async () => {
  const { dispatch, sale, portal } = await openTestSale({ settings: { saleReturn: { searchDocumentsOnPortal: true } } })
  // The answer arrives but has no documentproduct. That counts as a failed load with an error, not
  // as a sale of zero lines that could be confirmed.
  await portal.script({ path: '/document/load', times: 1, body: { document: { iddocument: '9000' } } })
  await dispatch(loadDocumentForReturn({ ...SOLD, __iddocument: '9000' }))
  expect(sale().interactiveError).toMatch(/^Não foi possível buscar a venda no Portal/)
  expect(sale().saleStatus).not.toBe(is.STATUS_CONFIRMING_PRODUCTS_FOR_RETURN)
})

/**
 * The first has no __iddocument, so there is nothing to ask the Portal for. The second is asked
 * for, and the reason for the refusal has to follow the general sentence in the message.
 */
const REFUSALS = [
  { name: 'known here only', found: SOLD, error: 'Venda não encontrada no Portal. Pesquise a venda novamente.' },
  {
    name: 'that the Portal cannot give',
    found: { ...SOLD, __iddocument: 'missing' },
    error: /^Não foi possível buscar a venda no Portal: .*Venda não encontrada/,
  },
]
for (const { name, found, error } of REFUSALS) {
  test(`with the search on the Portal, a sale ${name} is refused in words`, async () => {
    const { dispatch, sale } = await openTestSale({ settings: { saleReturn: { searchDocumentsOnPortal: true } } })
    await dispatch(loadDocumentForReturn(found))
    expect(sale().interactiveError).toMatch(error)
    expect(sale().productListForReturn).toEqual([])
  })
}

test('a return takes the chosen lines, with what they cost a VIP customer', async () => {
  const { dispatch, sale } = await openTestSale({
    records: {
      documentproduct: [
        { ...LINE, quantity: 3, vip_quantity: 3, total_vip_discount: 3, total_promotion: 3 },
        { ...LINE, iddocumentproduct: '2', sequential: 2 },
      ],
    },
  })
  await dispatch(loadDocumentForReturn({ ...SOLD, id_vip_member: 'v' }))
  // With more than one line nothing is selected beforehand, so the operator has to choose.
  expect(sale().productListForReturn.map(each => each.selected)).toEqual([false, false])

  // Marks the first line alone, and one of its three units.
  const chosen = sale().productListForReturn.map((each, index) => ({ ...each, selected: index === 0, quantity: 1 }))
  dispatch(updateSaleReducer({ productListForReturn: chosen }))
  await dispatch(confirmProductsForReturn())
  // The promotion of 3 over three units takes 1 off each, so one unit at 10 comes back as 9. In
  // vip_return_base stand the amounts of the three units sold, not those of the one that comes
  // back.
  expect(sale()).toMatchObject({
    operation: is.OPERATION_SALE_RETURN,
    idVipMember: 'v',
    totalFinal: 9,
    returnOriginDocument: { iddocument: 'sold', document_number: 4, sale_key: null },
    productList: [
      { quantity: 1, sequential_origin: 1, vip_return_base: { quantity: 3, vip_quantity: 3, total_vip_discount: 3 } },
    ],
  })
})

test('a return pays for the sold goods alone, at what was paid, and for none of them twice', async () => {
  const { dispatch, sale, portal } = await openCounter({
    settings: { stock: { active: true, preventOutOfStockSale: true } },
  })
  // The last ones were sold, and come back all the same.
  await portal.records('stock', [{ idproduct: 'lata', quantity: 0 }])
  // Three cans for the price of two, and one more.
  const cans = { ...LINE, idproduct: 'lata', price: 4.5, quantity: 3, total_promotion: 4.5 }
  const can = { ...LINE, idproduct: 'lata', price: 4.5, iddocumentproduct: '2', sequential: 2 }
  // The first line was paid at 13,50 less 4,50, which is 3,00 a can, and the second at 4,50 for
  // its single can. So four cans can come back, for 13,50 in all.
  await db.documentproduct.bulkAdd([cans, can] as never)
  await dispatch(loadDocumentForReturn(SOLD))
  dispatch(
    updateSaleReducer({ productListForReturn: sale().productListForReturn.map(line => ({ ...line, selected: true })) }),
  )
  await dispatch(confirmProductsForReturn())
  // Counts on a cancelled line keeping its place in the list, so that index 1 still means the
  // second one.
  for (const index of [0, 1]) await dispatch(cancelSaleItem(index, true, null, { iduser: 'sup' }))
  // Goods that were taken off must no longer count before they are entered again. The total is
  // polled because it may change a moment after the cancellation resolves.
  await expect.poll(() => sale().totalFinal).toBe(0)

  // Enters a code with the quantity typed before it, and gives the total and the error after it.
  // The last error is cleared first, so that each step shows its own.
  const enter = async (productQuantity: number | null, code: string) => {
    dispatch(updateSaleReducer({ productQuantity, interactiveError: '' }))
    await dispatch(searchProductByCode(code))
    return [sale().totalFinal, sale().interactiveError]
  }
  // Without a quantity one can is entered, and it comes back at the 3,00 of the first line.
  expect(await enter(null, '101')).toEqual([3, ''])
  // Four more would make five where four were sold. The whole entry is refused and the total stays
  // at 3.
  expect(await enter(4, '101')).toEqual([3, expect.stringContaining('mais do que foi vendido')])
  // Three more make exactly four: two at 3,00 from the first line and one at 4,50 from the second
  // bring the total from 3 to 13,50.
  expect(await enter(3, '101')).toEqual([13.5, ''])
  // The cancelled lines hold the places 0 and 1, so index 2 is the first can entered again. With
  // four cans back, the button meets the same bound as the typed code.
  await dispatch(increaseProductQuantity(2))
  expect(sale()).toMatchObject({
    totalFinal: 13.5,
    interactiveError: expect.stringContaining('mais do que foi vendido'),
  })
  // What the customer takes instead was not in that sale.
  expect(await enter(null, '103')).toEqual([13.5, expect.stringContaining('ARROZ 5KG')])
})

test('goods that were marked to come back, taken off and entered again cost the shop no dearer line', async () => {
  const { dispatch, sale } = await openCounter()
  const dear = { ...LINE, idproduct: 'lata', price: 7.5 }
  // The cheap line comes second in the sale, so taking goods simply in the order of the sale would
  // give back 7,50 for the first can.
  const marked = { ...dear, iddocumentproduct: '2', sequential: 2, price: 2.5, quantity: 3 }
  await db.documentproduct.bulkAdd([dear, marked] as never)
  await dispatch(loadDocumentForReturn(SOLD))
  const productListForReturn = sale().productListForReturn.map((line, index) => ({ ...line, selected: index === 1 }))
  dispatch(updateSaleReducer({ productListForReturn }))
  await dispatch(confirmProductsForReturn())
  // The return holds just the marked line, which stands at index 0 here although it was the second
  // one sold.
  await dispatch(cancelSaleItem(0, true, null, { iduser: 'sup' }))
  await expect.poll(() => sale().totalFinal).toBe(0)
  await dispatch(searchProductByCode('101'))
  // The can comes from the line that was marked, at 2,50.
  expect(sale().totalFinal).toBe(2.5)
  // More than what was marked comes from the other line.
  dispatch(updateSaleReducer({ productQuantity: 3 }))
  await dispatch(searchProductByCode('101'))
  // Of the three entered now, two are left on the marked line and the third comes from the dear
  // one: 2,50 + 5,00 + 7,50 = 15.
  expect(sale().totalFinal).toBe(15)
})

// Three at 10 less 6 were paid at 24, which is 8 a unit, so two give 16 and three give 24 again.
// With the surcharge a unit cost 12, hence 36, 24 and 36.
test.each([
  { name: 'a discount', given: { total_discount: 6 }, totals: [24, 16, 24] },
  { name: 'a surcharge', given: { total_surcharge: 6 }, totals: [36, 24, 36] },
])('one less, and one more again, comes back at what was paid with $name', async ({ given, totals }) => {
  const { dispatch, sale } = await openCounter()
  await db.documentproduct.add({ ...LINE, idproduct: 'lata', quantity: 3, ...given } as never)
  await dispatch(loadDocumentForReturn(SOLD))
  await dispatch(confirmProductsForReturn())
  // The total before any change comes first in the list, so that the last one can be seen to
  // return to it.
  const returned = [sale().totalFinal]
  for (const change of [decreaseProductQuantity, increaseProductQuantity]) {
    await dispatch(change(0))
    returned.push(sale().totalFinal)
  }
  expect(returned).toEqual(totals)
})

const giveOff =
  (value: number): AppThunk<unknown> =>
  dispatch => {
    // The discount itself takes nothing but the number. Which line it is for, and that the number
    // is an amount, it has to find in the state, so this update comes first.
    dispatch(updateSaleReducer({ selectedProductListIndex: 0, typeOfValueEntered: 'value' }))
    return dispatch(applyItemDiscount(value))
  }
const typePrice =
  (productPrice: number): AppThunk<unknown> =>
  dispatch => {
    // The confirmation takes no arguments: both the line and the new price must be in the state
    // before it runs.
    dispatch(updateSaleReducer({ selectedProductListEditingIndex: 0, productPrice }))
    return dispatch(confirmProductPrice())
  }
const [less, more] = [decreaseProductQuantity(0), increaseProductQuantity(0)]
// What the operator sets is kept per unit. 30 less 6 is 24, or 8 a unit, so two give 16. With 3
// off two units 17 is left, or 8,50 each, and a third brings 25,50. A typed 8 gives 24, 16 and 24.
// In the last case 30 less the promotion of 10 and the 1,00 leaves 19; two units come to 12,66,
// and the third must bring back the full 19 in spite of the rounding.
test.each([
  { name: '6,00 off for damage, and one less', steps: [giveOff(6), less], totals: [24, 16] },
  { name: 'one less, 3,00 off, and one more again', steps: [less, giveOff(3), more], totals: [20, 17, 25.5] },
  { name: 'a typed price', steps: [typePrice(8), less, more], totals: [24, 16, 24] },
  {
    name: '1,00 off what had a promotion, one less, and one more again',
    sold: { total_promotion: 10 },
    steps: [giveOff(1), less, more],
    totals: [19, 12.66, 19],
  },
])('what the operator changes on a return holds in another quantity: $name', async ({ sold, steps, totals }) => {
  const { dispatch, sale } = await openCounter()
  await db.documentproduct.add({ ...LINE, idproduct: 'lata', quantity: 3, ...sold } as never)
  await dispatch(loadDocumentForReturn(SOLD))
  await dispatch(confirmProductsForReturn())
  const returned: number[] = []
  // Unlike in the test above, the total before the first step is not noted, so each step has one
  // entry in totals.
  for (const step of steps) {
    await dispatch(step)
    returned.push(sale().totalFinal)
  }
  expect(returned).toEqual(totals)
})

test('goods that stay with the customer leave their part of the delivery fee with him', async () => {
  const { dispatch, sale } = await openCounter()
  // The same 4,80 stands in three fields but was charged once: each line was paid at 30 less 0,46
  // plus 4,80, which is 34,34.
  const fee = { total_surcharge: 4.8, prorated_surcharge: 4.8, prorated_delivery_fee: 4.8 }
  const delivered = { ...LINE, quantity: 3, total_discount: 0.46, ...fee }
  await db.documentproduct.bulkAdd([delivered, { ...delivered, iddocumentproduct: '2', sequential: 2 }] as never)
  await dispatch(loadDocumentForReturn(SOLD))
  const productListForReturn = sale().productListForReturn.map(line => ({ ...line, quantity: 2, selected: true }))
  dispatch(updateSaleReducer({ productListForReturn }))
  await dispatch(confirmProductsForReturn())
  // Two of the three units of a line are worth 22,89, their share of the fee included, and both
  // lines together 45,78.
  expect(sale().totalFinal).toBe(45.78)
  await dispatch(cancelSaleItem(0, true, null, { iduser: 'sup' }))
  await expect.poll(() => sale().totalFinal).toBe(22.89)
  // The line at index 1 goes down to one unit: 10 less 0,15 plus 1,60 of the fee is 11,45. The fee
  // has to shrink with the quantity; kept whole, it would be paid back for goods that stay with
  // the customer.
  await dispatch(decreaseProductQuantity(1))
  expect(sale().totalFinal).toBe(11.45)
})

test('what came back in an earlier return is not paid back again, unless that one was cancelled', async () => {
  const back = { iddocument: 'back', operation: 'sale-return', status: 'active', document_number: 1 }
  // The earlier return is tied to the sale by fiscal_key_reference, and its lines to the sold ones
  // by sequential_origin. It took two of the six units of the first line and the one unit of the
  // second.
  const { dispatch, sale } = await openTestSale({
    records: {
      document: [{ ...back, fiscal_key_reference: KEY } as never],
      documentproduct: [
        { ...LINE, quantity: 6 },
        { ...LINE, iddocumentproduct: '2', sequential: 2 },
        { ...LINE, iddocumentproduct: '3', iddocument: 'back', sequential_origin: 1, quantity: 2 },
        { ...LINE, iddocumentproduct: '4', iddocument: 'back', sequential: 2, sequential_origin: 2 },
      ] as never,
    },
  })
  // Loads the sale anew and gives, for each line offered, the quantity and the amount that can
  // still come back.
  const readOffer = async () => {
    await dispatch(loadDocumentForReturn({ ...SOLD, ...AUTHORIZED }))
    return sale().productListForReturn.map(line => [line.quantity, getReturnLineAmounts(line).total])
  }
  // Six less the two returned leaves 4, worth 40. The second line stays in the list, with nothing
  // left to give back.
  expect(await readOffer()).toEqual([
    [4, 40],
    [0, 0],
  ])
  // From here the earlier return covers the first line as well, so no line has anything left and
  // the load is refused as a whole.
  await db.documentproduct.update('3', { quantity: 6 })
  // Emptied by hand, since the offer of the last load could otherwise still stand in the state
  // when this one is refused.
  dispatch(updateSaleReducer({ productListForReturn: [] }))
  expect(await readOffer()).toEqual([])
  expect(sale().interactiveError).toMatch(/já foram devolvidos/)
  // The lines of the earlier return stay as they are. The status of its document alone makes the
  // six units and the one available again.
  await db.document.update('back', { status: 'cancelled' })
  expect(await readOffer()).toEqual([
    [6, 60],
    [1, 10],
  ])
})

test('goods of a shop without fiscal documents come back once, too', async () => {
  const { dispatch, sale, getState } = await openTestSale({
    settings: { fiscal: { active: false }, printer: { active: false } },
    records: {
      document: [SOLD],
      documentproduct: [LINE as never],
      product: [{ idproduct: 'rice', name: 'Arroz', active: 1 }],
    },
  })
  // This sale has no sale_key, so a return of it has to be recognised later by something other
  // than the fiscal key.
  await dispatch(loadDocumentForReturn(SOLD))
  await dispatch(confirmProductsForReturn())
  // Finishing has to succeed, since the second load can refuse the goods only if it finds this
  // return stored.
  expect(await dispatch(finalizeSale())).toBe(true)
  // The next load has to start from a clear sale, so that an empty list and the error come from
  // that load and not from the return just finished.
  await dispatch(resetSaleState())
  await dispatch(loadDocumentForReturn(SOLD))
  expect(sale()).toMatchObject({
    productListForReturn: [],
    interactiveError: expect.stringMatching(/já foram devolvidos/),
  })
  // The sale cannot simply be cancelled either once goods of it came back: the attempt brings up a
  // dialog that says so.
  await dispatch(cancelFinishedDocument({ ...SOLD, operation: 'sale' }, null))
  expect(getState().HelperDialog.dialogs[0]?.title).toBe('Venda com devolução')
})

test('a return that can not be finished leads back to its goods, not to the ways to pay', async () => {
  window.history.pushState(null, '', '#/Sale')
  const { dispatch, fill, sale, getState } = await openTestSale()
  // A return without goods is what finalizeSale refuses here: it gives false and opens a dialog.
  await fill({ operation: is.OPERATION_SALE_RETURN, productList: [] })
  expect(await dispatch(finalizeSale())).toBe(false)
  // The first button of the latest dialog decides where the operator lands, and for a return that
  // must be the entry of products.
  await getState().HelperDialog.dialogs.at(-1)?.buttons[0]?.onClick?.()
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
})
