/*
 * Runs the line commands against a sale from openTestSale and checks the state they leave, along
 * with the audit rows in the local database. Most tests fill in the lines, dispatch one or more
 * commands and compare only the fields that matter. Typed quantities are simulated by writing the
 * editing index and the text into the state before changeLineQuantity. The expected sums depend on
 * which path is taken, since a single step keeps a typed discount while a typed quantity scales
 * it.
 */
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { confirmCancellationReason } from '@/sale/engine/cancellation/cancellationRequest'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import { spreadPaymentMethodAdjustments } from '@/sale/totals/paymentMethodAdjustment'
import type { SaleProduct } from '@/type/SaleProduct'
import * as is from '@/type/sale'
import { cancelSaleItem } from './cancelSaleItem'
import { changeLineQuantity, decreaseProductQuantity, increaseProductQuantity } from './changeQuantity'

/**
 * The details of an audit are stored as JSON text, so they are parsed before a test can match
 * their fields.
 */
const readAudits = async (type: string) => {
  const actions = await db.suspiciousaction.toArray()
  return actions.filter(action => action.actiontype === type).map(action => JSON.parse(action.details))
}

/**
 * Each case gives the line before one press, what stays, and what is taken out. In the case of
 * whole cents, the discount of 10 stays on the two units left, at 5 each, while the removed piece
 * records 10 - 6.67 = 3.33. A case without a removed piece expects no audit either.
 */
const REDUCTIONS: {
  name: string
  line: Partial<SaleProduct>
  left: Partial<SaleProduct>
  removed?: Partial<SaleProduct>
}[] = [
  {
    name: 'one of three leaves with its part of the promotion, and the discount stays',
    line: { quantity: 3, unit_discount: 1, total_discount: 3, unit_promotion: 2, total_promotion: 6 },
    left: { quantity: 2, total_discount: 3, total_promotion: 4 },
    removed: { quantity: 1, total_discount: 1, total_promotion: 2, cancelled: true, cancelled_by: 'ana' },
  },
  {
    name: 'what is taken out is in whole cents',
    line: { quantity: 3, unit_discount: 10 / 3, total_discount: 10 },
    left: { total_discount: 10, unit_discount: 5 },
    removed: { total_discount: 3.33 },
  },
  {
    name: 'the delivery fee is owed by what stays',
    line: { quantity: 2, total_surcharge: 4, prorated_surcharge: 4, prorated_delivery_fee: 4 },
    left: { total_surcharge: 4, prorated_delivery_fee: 4 },
    removed: { total_surcharge: 0, prorated_delivery_fee: 0 },
  },
  { name: 'a kilo of one and a half', line: { quantity: 1.5 }, left: { quantity: 0.5 }, removed: { quantity: 1 } },
  { name: 'the last one stays', line: { quantity: 1 }, left: { quantity: 1 } },
]
for (const { name, line, left, removed } of REDUCTIONS) {
  test(`the minus key: ${name}`, async () => {
    const { dispatch, fill, sale } = await openTestSale()
    const product = makeLine(line)
    await fill({ productList: [product] })
    await dispatch(decreaseProductQuantity(null, product.internal_uuid))
    expect(sale().productList).toMatchObject([left])
    expect(sale().removedProductList).toMatchObject(removed ? [removed] : [])
    // The removed piece must not share the identity of the line that stays, because lines are
    // found and replaced by internal_uuid.
    if (removed) expect(sale().removedProductList[0]?.internal_uuid).not.toBe(product.internal_uuid)
    expect(await readAudits('decrease-product-quantity')).toHaveLength(removed ? 1 : 0)
  })
}

// Going from 2 to 3 units adds no promotion: the total of 6 is spread as 2 each, and the discount
// of 3 as 1 each. Going back, the discount is again 1.5 each, while the promotion would shrink to
// 4, so it is not among the values compared.
test('one unit more shares what the others were given, and one less gives it back', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  const given = { total_discount: 3, total_promotion: 6, total_surcharge: 1.2 }
  await fill({ productList: [makeLine({ quantity: 2, ...given })] })
  await dispatch(increaseProductQuantity(0))
  expect(sale().productList).toMatchObject([{ ...given, quantity: 3, unit_discount: 1, unit_promotion: 2 }])
  await dispatch(decreaseProductQuantity(0))
  expect(sale().productList).toMatchObject([{ total_discount: 3, total_surcharge: 1.2, unit_discount: 1.5 }])
})

test('a discount never outgrows a line that shrinks', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  await fill({ productList: [makeLine({ quantity: 5, price: 2, total_discount: 3 })] })
  // Four presses take 5 units down to 1, worth 2, so the discount of 3 is capped at 2. The cap is
  // stored: the unit added afterwards brings the line to 4, but the discount remains 2.
  for (let press = 0; press < 4; press += 1) await dispatch(decreaseProductQuantity(0))
  expect(sale()).toMatchObject({ totalItems: 2, totalDiscount: 2, totalFinal: 0 })
  await dispatch(increaseProductQuantity(0))
  expect(sale()).toMatchObject({ totalItems: 4, totalDiscount: 2, totalFinal: 2 })
})

/**
 * Amounts in reais are owed by the sale whatever its size, so 7 remains 7. Seven percent follows
 * the goods: 2.8 on four units of 10 becomes 1.4 on two.
 */
const SURCHARGES = [
  { name: 'a delivery fee stays as it is', type: 'value', isDeliveryFee: true, left: 7 },
  { name: 'a surcharge of the sale in reais stays as it is', type: 'value', isDeliveryFee: false, left: 7 },
  { name: 'a percentage shrinks', type: 'percent', isDeliveryFee: false, left: 1.4 },
] as const
for (const { name, type, isDeliveryFee, left } of SURCHARGES) {
  test(`where fewer are taken, ${name}`, async () => {
    const { dispatch, fill, sale } = await openTestSale()
    await fill({ productList: [makeLine({ quantity: 4 })] })
    await dispatch(applySaleSurcharge(7, type, true, isDeliveryFee, { skipPermission: true, keepStatus: true }))
    // Both paths are covered in one run: the minus key takes the line from 4 to 3 through
    // stepQuantity, and the typed entry from 3 to 2 through rescaleLine.
    await dispatch(decreaseProductQuantity(0))
    dispatch(updateSaleReducer({ selectedProductListEditingIndex: 0, productQuantity: '2' }))
    await dispatch(changeLineQuantity())
    expect(sale()).toMatchObject({
      totalSurcharge: left,
      totalDeliveryFee: isDeliveryFee ? 7 : 0,
      totalFinal: 20 + left,
    })
  })
}

test('a payment taken back after a quantity changed leaves no part of its discount on the line', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  const payment = makePayment({ type: 'pix', value: 9, paymentmethod_discount: 1 })
  await fill({ productList: [makeLine({ quantity: 3 })], paymentList: [payment] })
  await dispatch(spreadPaymentMethodAdjustments(null))
  // The step scales the payment method's discount and the promotion total by the same ratio, so 1
  // on three units becomes 0.67 on two in both. Were they to differ, taking the payment back would
  // leave a remainder in total_promotion.
  await dispatch(decreaseProductQuantity(0))
  dispatch(updateSaleReducer({ paymentList: [] }))
  await dispatch(spreadPaymentMethodAdjustments(null))
  expect(sale().productList).toMatchObject([{ quantity: 2, total_promotion: 0 }])
})

test('a supervised reduction waits for the supervisor and the reason', async () => {
  const general = { requireQuantityReductionPermission: true, requireCancelReasonItem: true }
  const { dispatch, fill, sale, getState } = await openTestSale({
    settings: { general },
    operator: { can_cancel_item: 0 },
  })
  await fill({ productList: [makeLine({ quantity: 3 })] })
  // The dispatch ends while the prompt is still open, because this operator may not cancel items.
  // The quantity must still be 3.
  await dispatch(decreaseProductQuantity(0))
  expect(sale().productList[0]?.quantity).toBe(3)

  // Stands in for the supervisor's approval by calling the prompt's callback directly. Its result
  // is not awaited, so the next status is polled for.
  getState().HelperAskPermission.success({ iduser: 'sup', name: 'Sup' }, { scanned: false })
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_CHOOSING_CANCELLATION_REASON)
  expect(sale().productList[0]?.quantity).toBe(3)
  // Two letters between spaces are not accepted as a reason, and the question stays open. The
  // longer text passes and is audited without its spaces.
  dispatch(updateSaleReducer({ cancellationReasonCode: 'other', cancellationReasonText: ' ok ' }))
  await dispatch(confirmCancellationReason())
  expect(sale().saleStatus).toBe(is.STATUS_CHOOSING_CANCELLATION_REASON)
  dispatch(updateSaleReducer({ cancellationReasonText: ' amassado ' }))
  await dispatch(confirmCancellationReason())

  // Only now does the decrease run again, with the supervisor and the reason in its info, and take
  // the unit away.
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, productList: [{ quantity: 2 }] })
  expect(await readAudits('decrease-product-quantity')).toMatchObject([
    { iduserpermission: 'sup', cancel_reason: 'amassado', cancel_reason_code: 'other', previous_quantity: 3 },
  ])
})

test('a typed quantity takes the discounts along, but not over the limit', async () => {
  const { dispatch, fill, sale } = await openTestSale({ settings: { store: { maxDiscountPercent: 10 } } })
  const discounted = makeLine({ idproduct: 'a', quantity: 1, price: 50, unit_discount: 10, total_discount: 10 })
  await fill({ productList: [discounted, makeLine({ idproduct: 'b', price: 60 })] })
  const type = async (productQuantity: string) => {
    dispatch(updateSaleReducer({ selectedProductListEditingIndex: 0, productQuantity }))
    await dispatch(changeLineQuantity())
  }
  // Two units would carry a discount of 20 on goods worth 160, which is 12.5% against a limit of
  // 10%. The refusal leaves the sale at 50 + 60 - 10 = 100.
  await type('2')
  expect(sale().interactiveError).toBe('Com esta quantidade, o desconto já concedido passa do máximo permitido.')
  expect(sale().totalFinal).toBe(100)
  // Half a unit, typed with a decimal comma, scales the discount to 5 on goods worth 25 + 60 = 85.
  // That lowers the share, so the change goes through and the editing index is cleared.
  await type('0,5')
  expect(sale()).toMatchObject({ totalItems: 85, totalDiscount: 5, selectedProductListEditingIndex: null })
})

test('a cancelled line stays, struck through, or leaves; it is cancelled once', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  const [first, second] = [makeLine({ idproduct: 'a' }), makeLine({ idproduct: 'b' })]
  await fill({ productList: [first, second], saleStatus: is.STATUS_CANCELLING_PRODUCT })
  await dispatch(cancelSaleItem(0))
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  // The line is already cancelled, so this is refused and leaves no audit: three calls, but two
  // audits at the end.
  await dispatch(cancelSaleItem(0))
  expect(sale().interactiveError).toBe('Produto não encontrado para remoção.')
  // With keepCancelled false the line moves to removedProductList. It is found by its identity
  // alone, as no index is given.
  await dispatch(cancelSaleItem(null, false, second.internal_uuid))
  expect(sale().productList).toMatchObject([{ idproduct: 'a', cancelled: true, cancelled_by: 'ana' }])
  expect(sale().removedProductList).toMatchObject([{ idproduct: 'b', cancelled: true }])
  expect(sale().totalFinal).toBe(0)
  expect(await readAudits('cancel-product')).toHaveLength(2)
})

test('a combo is cancelled whole, by any of its lines', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  const combo = { comboInstanceUuid: 'combo', idproductcombo: '106' }
  await fill({ productList: [makeLine(combo), makeLine(), makeLine(combo)] })
  // Cancelling the third line also cancels the first, which shares its combo instance, and passes
  // over the separate line between them.
  await dispatch(cancelSaleItem(2))
  expect(sale().productList.map(line => line.cancelled)).toEqual([true, false, true])
})
