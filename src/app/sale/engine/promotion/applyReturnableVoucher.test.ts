// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { billBudget } from '@/sale/engine/document/billBudget'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { type DocumentRecord, SYNCHRONIZATION_WAITING } from '@/type/database'
import * as is from '@/type/sale'
import { applyReturnableVoucher } from './applyReturnableVoucher'

// The lines come to 30: three bottles at 5, one at 5 and a plain line of 10. The voucher has six
// units at 2, but the sale carries four crates, so it takes off 8 and leaves 22.
test('a voucher of six crates pays four bottles, once; going back to the items gives it back', async () => {
  const { dispatch, sale, fill, portal } = await openTestSale({ operator: { max_discount_percent: 10 } })
  const voucher = { sequential: '77', idproduct: 'crate', quantity: 6, movetype: 'in', used: 0, returned: 0, price: 2 }
  await portal.records('returnablecontrol', [{ idreturnablecontrol: 'r', ...voucher }])
  const bottle = { idproductreturnable: 'crate', price: 5 }
  await fill({ productList: [makeLine({ ...bottle, quantity: 3 }), makeLine(bottle), makeLine()] })
  await dispatch(goToPayment())

  // The units are taken from two lines, three from the first and one from the second, while the
  // voucher is listed once with used at 4.
  await dispatch(applyReturnableVoucher('77'))
  expect(sale()).toMatchObject({ totalFinal: 22, saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  expect(sale().returnableProductList).toMatchObject([{ idproduct: 'crate', used: 4 }])
  // Two units are still free on the voucher, yet the second call is refused, because its number
  // already stands in the sale with a use above zero.
  await dispatch(applyReturnableVoucher('77'))
  expect(sale()).toMatchObject({
    totalFinal: 22,
    interactiveError: 'O vale-desconto de identificador 77 já foi utilizado.',
  })

  // A discount on the sale leaves the voucher there, and only the discount counts against the limit.
  await dispatch(applySaleDiscount(2))
  // The second discount replaces the first: 22 less 1 is 21, not 19. With the voucher's 8 counted
  // in, either discount would exceed ten percent of 30.
  await dispatch(applySaleDiscount(1))
  expect(sale().totalFinal).toBe(21)

  // Going back has to clear the units marked on the lines as well as the list, or the same voucher
  // would find nothing to cover when it is applied again below.
  await dispatch(backToProductsFromPayment())
  expect(sale()).toMatchObject({ totalFinal: 30, returnableProductList: [] })
  await dispatch(goToPayment())
  await dispatch(applyReturnableVoucher('77'))
  expect(sale().totalFinal).toBe(22)
})

// Ten bottles at 12 make 120, the voucher takes 12 and the discount 3, so the budget is stored at
// 105. The billed sale has to arrive at the same total without the voucher being read again.
test('bottles that paid a part of a budget pay it in the sale too, beneath any further discount', async () => {
  const { dispatch, sale, fill } = await openBeerSale(
    { product: [{ idproduct: 'rice', name: 'Arroz', active: 1 }] },
    { budget: { active: true }, printer: { active: false } },
  )
  await fill({ operation: is.OPERATION_BUDGET })
  await dispatch(applyReturnableVoucher('1001'))
  await dispatch(applySaleDiscount(3))
  await dispatch(finalizeSale())
  const [budget] = await db.document.toArray()

  // The budget is billed into a new sale, so the voucher found there can come from the stored
  // document alone.
  await dispatch(resetSaleState())
  await dispatch(billBudget(budget as DocumentRecord))
  expect(sale().returnableProductList).toMatchObject([{ used: 6 }])
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(105)
  // The new discount takes the place of the budget's 3, but the voucher's 12 stays beneath it: 120
  // less 12 less 1 is 107.
  await dispatch(applySaleDiscount(1))
  expect(sale().totalFinal).toBe(107)
})

// No line names the keg as its packaging, so nothing is taken, no discount is given and the
// voucher is not listed as used. This counts as no error, hence the empty message.
test('a voucher for packaging that nobody buys gives nothing', async () => {
  const { dispatch, sale, fill, portal } = await openTestSale()
  const voucher = { sequential: '78', idproduct: 'keg', quantity: 1, movetype: 'in', used: 0, returned: 0, price: 50 }
  await portal.records('returnablecontrol', [{ idreturnablecontrol: 'r', ...voucher }])
  await fill({ productList: [makeLine()] })
  await dispatch(applyReturnableVoucher('78'))
  expect(sale()).toMatchObject({ totalFinal: 10, returnableProductList: [], interactiveError: '' })
})

/**
 * Opens a sale at payment with ten bottles at 12, 120 in total. The tests below apply voucher 1001
 * to it, whose six units at 2 bring it to 108.
 */
async function openBeerSale(records = {}, settings = {}) {
  const counter = await openTestSale({ records, settings })
  await counter.fill({ productList: [makeLine({ idproductreturnable: 'vasilhame-600', price: 12, quantity: 10 })] })
  await counter.dispatch(goToPayment())
  return counter
}

test('a voucher of six bottles that is scanned twice pays for six of ten', async () => {
  const { dispatch, sale } = await openBeerSale()
  // Both scans carry the leading zeros of the barcode, which the comparison by number has to see
  // through to recognise the second one.
  await dispatch(applyReturnableVoucher('00001001'))
  await dispatch(applyReturnableVoucher('00001001'))
  expect(sale()).toMatchObject({ totalFinal: 108, interactiveError: expect.stringContaining('já foi utilizado') })
})

test('bottles that paid a sale pay no other one, also before the Portal hears of it', async () => {
  const { dispatch, sale } = await openBeerSale()
  await dispatch(applyReturnableVoucher('1001'))
  // Active and waiting for synchronization are the two marks by which a document's vouchers are
  // counted as used although the Portal still reports them free.
  const document = { iddocument: 'sold', status: 'active', synchronization: SYNCHRONIZATION_WAITING }
  const returnable_data = JSON.stringify(sale().returnableProductList)
  // A second counter starts with the first sale among its documents. The six units used there
  // leave 6 - 6 = 0 for this sale, so it stays at 120.
  const counter = await openBeerSale({ document: [{ ...document, returnable_data }] })
  await counter.dispatch(applyReturnableVoucher('1001'))
  expect(counter.sale()).toMatchObject({ totalFinal: 120, returnableProductList: [] })
})

test('a Portal that does not answer holds the sale up once, not five times', async () => {
  const { dispatch, sale, portal } = await openBeerSale()
  // Five dropped answers are prepared although one is expected to be used, so that a repeated
  // request would show in the count of calls.
  await portal.script({ path: '/returnablecontrol/search', times: 5, drop: true })
  await dispatch(applyReturnableVoucher('1001'))
  expect(sale().interactiveError).toBe('O Portal não respondeu. Verifique a internet e tente novamente.')
  expect(await portal.calls('/returnablecontrol/search')).toHaveLength(1)
})

test('a voucher that comes without its price is refused, and uses no bottle up', async () => {
  const { dispatch, sale, portal } = await openBeerSale()
  // Without a price the credit would be six times undefined, which is NaN. The refusal must come
  // before the lines are changed, or they would count bottles as paid for with no credit given.
  const products = [{ sequential: 1001, idproduct: 'vasilhame-600', quantity: 6 }]
  await portal.script({ path: '/returnablecontrol/search', body: { time: '2026-01-01 10:00:00', products } })
  await dispatch(applyReturnableVoucher('1001'))
  expect(sale()).toMatchObject({ totalFinal: 120, returnableProductList: [], interactiveError: expect.any(String) })
})
