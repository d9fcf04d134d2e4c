/*
 * Runs the payment method's discounts and surcharges through a test sale and checks the totals
 * that come out. The first cases apply an adjustment and clear it again, which must restore the
 * sale exactly. The later tests add payments, whose earned discounts stay on the lines for as long
 * as the payment is in the list.
 */
import { expect, test } from 'vitest'
import { addPayment } from '@/payment/entry/addPayment'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import type { PaymentMethodRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import { PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD, STATUS_SHOWING_PROMOTION_SUMARY } from '@/type/sale'
import {
  clearPaymentMethodAdjustment,
  computePaymentMethodAdjustment,
  spreadPaymentMethodAdjustments,
} from './paymentMethodAdjustment'

/**
 * Has no discount or surcharge of its own, so a method built without either brings no adjustment.
 */
const method = (fields: Partial<PaymentMethodRecord>): PaymentMethodRecord => ({
  idpaymentmethod: 'pix',
  active: 1,
  name: 'Pix',
  ...fields,
})

/**
 * In the VIP case the lines come to 50 + 49 + 10 = 109 and only the first earns the discount, so 5
 * comes off and 104 is left. A discount of 100% is not accepted as terms at all, which leaves the
 * price at 50.
 */
const CASES: {
  name: string
  lines: Partial<SaleProduct>[]
  terms: Partial<PaymentMethodRecord>
  final: number
  line?: string
}[] = [
  {
    name: 'a discount of the method comes off the lines',
    lines: [{ price: 33.33 }, { price: 33.33 }, { price: 33.34 }],
    terms: { discountpercentage: 10 },
    final: 90,
    line: 'Desconto de 10% (R$ 10,00) no pagamento com Pix.',
  },
  {
    name: 'a surcharge of 2,5 % goes on the lines',
    lines: [{ price: 80 }],
    terms: { surchargepercentage: 2.5 },
    final: 82,
    line: 'Acréscimo de 2,5% (R$ 2,00) no pagamento com Pix.',
  },
  {
    name: 'lines at a VIP price or from a service order earn no discount',
    lines: [{ price: 50 }, { price: 50, total_vip_discount: 1, total_promotion: 1 }, { from_service_order: true }],
    terms: { discountpercentage: 10 },
    final: 104,
  },
  { name: 'a method never gives everything', lines: [{ price: 50 }], terms: { discountpercentage: 100 }, final: 50 },
]
for (const { name, lines, terms, final, line } of CASES) {
  test(name, async () => {
    const { fill, sale, dispatch } = await openTestSale()
    await fill({ productList: lines.map(fields => makeLine(fields)) })
    // Taken after the lines are filled in, as this is the total that clearing must bring back.
    const before = sale().totalFinal
    await dispatch(computePaymentMethodAdjustment(method(terms)))
    expect(sale().totalFinal).toBe(final)
    if (line) expect(sale().promotionSumary[PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]).toEqual([line])

    // Where the method brought nothing, no adjustment is held and clearing returns early; the same
    // expectations still apply.
    await dispatch(clearPaymentMethodAdjustment())
    expect(sale()).toMatchObject({ totalFinal: before, paymentMethodAdjustment: null })
    expect(sale().promotionSumary[PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]).toEqual([])
  })
}

test('what payments earned is spread afresh each time, and leaves with its payment', async () => {
  const { fill, sale, dispatch } = await openTestSale()
  const lines = [{ price: 33.33 }, { price: 33.33 }, { price: 33.34 }]
  // The 4.44 splits into 1.48 for each of the three lines. That leaves 95.56 to pay in all, and
  // 55.56 after the 40 paid.
  const paymentList = [makePayment({ value: 40, paymentmethod_discount: 4.44 })]
  await fill({ productList: lines.map(fields => makeLine(fields)), paymentList })
  // Each run takes off the share a line carries before adding the new one, so three runs give the
  // same result as one.
  for (let again = 0; again < 3; again += 1) await dispatch(spreadPaymentMethodAdjustments(null))
  expect(sale()).toMatchObject({ totalFinal: 95.56, totalRemaining: 55.56 })
  expect(sale().productList.map(line => line.total_promotion)).toEqual([1.48, 1.48, 1.48])

  // Emptying the list does not touch the lines; the next spread takes the shares off.
  await fill({ paymentList: [] })
  await dispatch(spreadPaymentMethodAdjustments(null))
  expect(sale().totalFinal).toBe(100)
})

// Pix takes 10% off 100, so 90 is asked. Paying 40 of that settles 44.44 of the price and earns
// 4.44, which leaves 100 - 4.44 - 40 = 55.56 for cash.
test('a method announces what it brings, and the next one what the payments before it earned', async () => {
  const paymentmethod = [
    method({ discountpercentage: 10, type: 'pix', sequence: 1 }),
    method({ idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', sequence: 2, allowchange: 1 }),
  ]
  const { fill, sale, dispatch } = await openTestSale({ records: { paymentmethod } })
  await fill({ productList: [makeLine({ price: 100 })] })
  await dispatch(goToPayment())
  await dispatch(selectPaymentMethod(0))
  expect(sale()).toMatchObject({ saleStatus: STATUS_SHOWING_PROMOTION_SUMARY, paymentValue: 90 })
  await dispatch(addPayment({ paymentValue: 40 }))
  await dispatch(selectPaymentMethod(1))
  // Cash has no terms of its own, yet the summary is shown again because of what the Pix payment
  // earned.
  expect(sale()).toMatchObject({ saleStatus: STATUS_SHOWING_PROMOTION_SUMARY, paymentValue: 55.56 })
})
