/*
 * Runs the adjustments of a whole sale against a real store: a promotion, a surcharge, a delivery
 * fee and a service fee. Each test opens a sale of its own, fills in its lines and then reads the
 * totals back from the state. The expected sums therefore cover both the split over the lines and
 * the totals worked out from them.
 */
import { expect, test } from 'vitest'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { applySaleSurcharge } from './applySaleSurcharge'
import { moveSurchargeOffCancelledLines } from './moveSurchargeOffCancelledLines'
import { spreadPromotionValue } from './spreadPromotionValue'

const SILENT = { skipPermission: true, keepStatus: true }

test('a promotion never makes the sale free, and its cents go to the first of equal lines', async () => {
  const { fill, sale } = await openTestSale()
  await fill({ productList: [makeLine({ price: 20 }), makeLine({ price: 20 }), makeLine({ price: 20 })] })
  // 1000 cents over three weights of 2000 give 333 each with equal remainders, so the one cent
  // left over goes to the first line.
  await fill({ productList: spreadPromotionValue(sale(), 10, 'Semana do cliente').productList })
  expect(sale().productList.map(line => line.total_promotion)).toEqual([3.34, 3.33, 3.33])
  expect(sale().productList[0]?.applied_promotions).toBe('Semana do cliente')

  // This comes on top of the first promotion. Of the 50.00 still owed, 90 may take no more than
  // 49.99. The label is null, so no name is added.
  await fill({ productList: spreadPromotionValue(sale(), 90, null).productList })
  expect(sale().totalFinal).toBe(0.01)
})

test('only one of surcharge, delivery fee and service fee is on the lines at a time', async () => {
  const { fill, sale, dispatch } = await openTestSale()
  await fill({ productList: [makeLine({ price: 33.33 }), makeLine({ price: 66.67 })] })
  await dispatch(applySaleSurcharge(10, 'percent', true, false, { ...SILENT, serviceFee: true }))
  expect(sale()).toMatchObject({ totalServiceFee: 10, totalFinal: 110 })
  await dispatch(applySaleSurcharge(7, 'value', true, true, SILENT))
  expect(sale()).toMatchObject({ totalServiceFee: 0, totalDeliveryFee: 7, totalSurcharge: 7, totalFinal: 107 })
})

test('a surcharge in reais stays in the sale when its line goes; a percentage leaves with it', async () => {
  const { fill, sale, dispatch } = await openTestSale()
  // Of 5 % on 100, the first line holds 3, which goes with it and leaves 2. The 5 reais move whole
  // to the other two lines.
  for (const { type, left } of [
    { type: 'value', left: 5 },
    { type: 'percent', left: 2 },
  ] as const) {
    await fill({ productList: [makeLine({ price: 60 }), makeLine({ price: 30 }), makeLine({ price: 10 })] })
    await dispatch(applySaleSurcharge(5, type, true, false, SILENT))
    const cancelled = sale().productList.map((line, index) => ({ ...line, cancelled: index === 0 }))
    await fill({ productList: moveSurchargeOffCancelledLines(cancelled, [0]) })
    expect(sale().totalSurcharge).toBe(left)
    expect(sale().totalFinal).toBe(40 + left)
  }
})

test('whoever is refused a delivery fee stands at the products again', async () => {
  const { fill, sale, dispatch, store } = await openTestSale({ operator: { can_apply_surcharge_document: 0 } })
  await fill({ productList: [makeLine()], saleStatus: 'STATUS_WAITING_PRODUCT' })
  await fill({ saleStatus: 'STATUS_WAITING_SALE_SURCHARGE' })
  await dispatch(applySaleSurcharge(8, 'value', false, true))
  // The dispatch has already returned while the question is still open, so the refusal has to come
  // after it.
  store.getState().HelperAskPermission.fail()
  expect(sale()).toMatchObject({ saleStatus: 'STATUS_WAITING_PRODUCT', totalSurcharge: 0 })
})
