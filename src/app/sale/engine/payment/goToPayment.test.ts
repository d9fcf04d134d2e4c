/*
 * Drives a sale into the payment phase and back against a test database, checking the status it
 * stops on and the totals in between. The first tests cover the questions asked on the way in. The
 * later ones cover what happens to benefits, payments and method discounts when the sale goes
 * back, and a failure midway. Amounts are in reais, and several tests enter the payment twice to
 * show that nothing is taken off a second time.
 */
import { expect, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import { makeLine, makePayment, openTestSale, type TestSaleOptions } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { computePaymentMethodAdjustment } from '@/sale/totals/paymentMethodAdjustment'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { backToPaymentMethods } from './backToPaymentMethods'
import { backToProductsFromPayment } from './backToProductsFromPayment'
import { goToPayment } from './goToPayment'
import { isSaleKept } from './saleBeforePromotions'

const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', sequence: 1 }
const PIX = { idpaymentmethod: 'pix', active: 1, name: 'Pix', type: 'pix', sequence: 2, discountpercentage: 10 }
/**
 * Pix stands before cash although its sequence is higher, so the loaded list has to be sorted to
 * pass.
 */
const records = { paymentmethod: [PIX, CASH] }

/** Ten of these cost R$ 8,00 each, fewer R$ 10,00. */
const wholesaleLine = (quantity: number) => makeLine({ quantity, wholesale_price: 8, wholesale_quantity: 10 })

/**
 * Each case ends on the status where a single step to the payment stops. Without a price the line
 * costs 10, which is below the amounts that bring up a limit or a registration.
 */
const QUESTIONS: {
  name: string
  options?: TestSaleOptions
  /**
   * These fields are spread over the product list, so they complete the sale. The case at the
   * limit needs its customer: without one, 200,000 would stop at the registration that starts from
   * 10,000.
   */
  sale?: Partial<SceneSaleState>
  price?: number
  asked: is.SaleStatus
}[] = [
  {
    name: 'the items may add up to R$ 200.000,00',
    price: 200_000,
    sale: { selectedCustomer: { idcustomer: '7' } },
    asked: is.STATUS_WAITING_PAYMENT_METHOD,
  },
  {
    name: 'a cent more stops the sale, whatever is discounted',
    price: 200_000.01,
    asked: is.STATUS_WAITING_PRODUCT,
  },
  { name: 'from R$ 10.000,00 on the customer registers', price: 10_000, asked: is.STATUS_CREATING_CUSTOMER },
  {
    name: 'a company without an address gets no NF-e',
    options: { settings: { fiscal: { active: true, transmit55WhenCnpj: true } } },
    sale: { customerCpfCnpj: '11.444.777/0001-61' },
    asked: is.STATUS_CREATING_CUSTOMER,
  },
  {
    name: 'the store wants to know who sold',
    options: { settings: { general: { activeSellerControl: true, userSellerIsRequired: true } } },
    asked: is.STATUS_WAITING_USER_SELLER,
  },
  {
    name: 'the store wants a CPF on every coupon',
    options: { settings: { general: { forceCustomerCpfCnpjOnSale: true } } },
    asked: is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
  },
  {
    name: 'a club asks for its customer',
    options: { settings: { crescevendas: { active: true } } },
    asked: is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION,
  },
  {
    name: 'what no kitchen makes is not asked about',
    options: { settings: { presale: { active: true, askPriorityType: true } } },
    asked: is.STATUS_WAITING_PAYMENT_METHOD,
  },
]
for (const { name, options, sale: fields, price = 10, asked } of QUESTIONS) {
  test(name, async () => {
    // The payment methods are present unless a case brings records of its own.
    const { dispatch, fill, sale } = await openTestSale({ records, ...options })
    await fill({ productList: [makeLine({ price })], ...fields })
    await dispatch(goToPayment())
    expect(sale().saleStatus).toBe(asked)
    // Just the case of 200,000.01 is above the limit; the others must leave no error behind.
    expect(sale().interactiveError).toBe(price > 200_000 ? 'Total não pode ser maior que R$ 200.000,00' : '')
  })
}

test('a dish is asked for its place and its priority, each once', async () => {
  const presale = { active: true, askConsumptionTypeOnSelfCheckout: true, askPriorityType: true }
  // The production place is what makes the line a dish for the kitchen. The last case above has
  // the priority setting but no such category, and goes straight on.
  const category = [{ idcategory: 'kitchen', active: 1, name: 'Pratos', idproductionplace: 'stove' }]
  const { dispatch, fill, sale } = await openTestSale({ settings: { presale }, records: { ...records, category } })
  await fill({ productList: [makeLine({ idcategory: 'kitchen' })] })
  const asked: unknown[] = []
  // No answer is given between the presses. A question that was put once does not hold the sale
  // again, so three presses pass two questions and reach the methods.
  for (let press = 0; press < 3; press += 1) {
    await dispatch(goToPayment())
    asked.push(sale().saleStatus)
  }
  expect(asked).toEqual([
    is.STATUS_WAITING_CONSUMPTION_TYPE,
    is.STATUS_WAITING_PRIORITY_TYPE,
    is.STATUS_WAITING_PAYMENT_METHOD,
  ])
})

test('a held key, and a CPF given at the payment, apply the benefits once', async () => {
  const { dispatch, fill, sale } = await openTestSale({ records })
  await fill({ productList: [wholesaleLine(10)] })
  // Both calls start before either has ended, as when a key repeats. Neither gives false, which is
  // the result of a failed step.
  const [first, second] = await Promise.all([dispatch(goToPayment()), dispatch(goToPayment())])
  expect([first, second]).toEqual([undefined, undefined])
  // Ten pieces reach the wholesale quantity: 10 × 8.00 = 80. Had the lower price not been applied,
  // the total would be 100.
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_SHOWING_PROMOTION_SUMARY, totalFinal: 80 })
  const summary = sale().promotionSumary[is.PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]
  // One message for the two calls shows that the benefit was applied once.
  expect(summary).toEqual(['Produto "Produto rice" atualizado para o preço atacado de R$ 8,00.'])
  expect(sale().paymentMethodList.map(method => method.name)).toEqual(['Dinheiro', 'Pix'])

  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  // Puts the sale on the CPF question from within the payment, then goes on from there. The
  // summary has to stay the same, not gain a second line.
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ }))
  await dispatch(goToPayment())
  expect(sale().promotionSumary[is.PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]).toEqual(summary)
})

const WAYS_BACK = [
  { name: 'the cancel key of the payment methods', goBack: () => backToProductsFromPayment() },
  {
    name: 'a question that was asked over the payment',
    // Just a change of status, with no command to wait for. The benefits still have to come off.
    goBack: () => updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }),
  },
]
for (const { name, goBack } of WAYS_BACK) {
  test(`${name} takes the benefits of paying off the items`, async () => {
    const { dispatch, fill, sale } = await openTestSale({ records })
    const line = makeLine({ quantity: 10 })
    await fill({ productList: [line] })
    await dispatch(goToPayment())
    // What a club or a promotion would give.
    await fill({ productList: [{ ...line, total_promotion: 30 }], promotionApplyedIds: ['9'] })
    expect(sale().totalFinal).toBe(70)

    await dispatch(goBack())
    // Polled because the plain status change returns before the clean-up has finished. The state
    // is compared after the kept sale is gone.
    await expect.poll(() => dispatch(isSaleKept())).toBe(false)
    expect(sale()).toMatchObject({
      saleStatus: is.STATUS_WAITING_PRODUCT,
      totalFinal: 100,
      promotionApplyedIds: [],
    })
  })
}

test('going back keeps the payments but cashback, and what the method gave with them', async () => {
  const { dispatch, fill, sale } = await openTestSale({ records })
  await fill({ productList: [makeLine({ price: 100 })] })
  await dispatch(goToPayment())
  // The discount belongs to the part paid with Pix: 40 settles 44.44 of the sale, and 10% of that
  // is 4.44.
  const pix = makePayment({
    type: 'pix',
    value: 40,
    paymentmethod_discount: 4.44,
    paymentmethod_adjustment_line: 'Desconto de 10% (R$ 4,44) no pagamento com Pix.',
  })
  const cashback = makePayment({ type: 'cashback', value: 5 })
  // The cashback is there twice, so the filter has to drop both and not just the first match.
  await fill({ paymentList: [pix, cashback, cashback] })

  await dispatch(backToProductsFromPayment())
  expect(sale().paymentList).toEqual([pix])
  // 100 - 4.44 = 95.56 in total, and 95.56 - 40 = 55.56 still to pay. The discount stays because
  // its payment stays.
  expect(sale()).toMatchObject({ totalFinal: 95.56, totalRemaining: 55.56 })
  await dispatch(goToPayment())
  // The same totals after the second entry: the 4.44 is not deducted again.
  expect(sale()).toMatchObject({ totalFinal: 95.56, totalRemaining: 55.56 })
  // The summary line comes from the payment itself, so it is back although no method was chosen
  // this time.
  expect(sale().promotionSumary[is.PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]).toEqual([
    pix.paymentmethod_adjustment_line,
  ])
})

test('the service fee stays due after a payment whose method took a surcharge', async () => {
  const { dispatch, fill, sale } = await openTestSale({ records, settings: { general: { autoAplly10Percent: true } } })
  await fill({ productList: [makeLine({ price: 100 })] })
  await dispatch(goToPayment())
  // The automatic fee is 10% of 100, which gives 110.
  expect(sale().totalFinal).toBe(110)
  await fill({ paymentList: [makePayment({ type: 'credit-card', value: 40, paymentmethod_surcharge: 1.17 })] })
  await dispatch(backToProductsFromPayment())
  await dispatch(goToPayment())
  // The fee stays 10 and is not reckoned on the surcharge: 100 + 10 + 1.17 = 111.17, less the 40
  // paid leaves 71.17.
  expect(sale()).toMatchObject({ totalServiceFee: 10, totalFinal: 111.17, totalRemaining: 71.17 })
})

test('going back from a method chosen right after a sale discount takes its discount off the items', async () => {
  const { dispatch, fill, sale } = await openTestSale({ records })
  await fill({ productList: [makeLine({ price: 100, total_discount: 20 })] })
  // Enters the payment by status alone, without `goToPayment`, so the way back has to work without
  // the steps that it takes.
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD }))
  await dispatch(computePaymentMethodAdjustment(PIX))
  // The method's 10% is taken from what the sale discount left: 100 - 20 = 80, less 8 gives 72.
  expect(sale().totalFinal).toBe(72)
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
  // Back at 80, not 100: the sale discount was there before the payment and stays. Polled, since
  // the status change does not wait for the result.
  await expect.poll(sale).toMatchObject({ totalFinal: 80, paymentMethodAdjustment: null })
})

test('a line cancelled between two payments does not take the discount of the first with it', async () => {
  const { dispatch, fill, sale } = await openTestSale({ records })
  const [kept, cancelled] = [makeLine({ price: 60 }), makeLine({ price: 40 })]
  await fill({ productList: [kept, cancelled] })
  await dispatch(goToPayment())
  await fill({ paymentList: [makePayment({ type: 'pix', value: 36, paymentmethod_discount: 4 })] })
  await dispatch(backToProductsFromPayment())
  // The discount of 4 is shared by price: 60 of 100 carries 2.40 and 40 of 100 carries 1.60.
  expect(sale().productList.map(line => line.prorated_paymentmethod_discount)).toEqual([2.4, 1.6])

  await fill({ productList: sale().productList.map((line, index) => ({ ...line, cancelled: index === 1 })) })
  await dispatch(goToPayment())
  // The remaining line now carries the full 4, as the payment that earned it still stands: 60 - 4
  // = 56, less 36 paid leaves 20. Losing the cancelled line's 1.60 would give 57.60.
  expect(sale()).toMatchObject({ totalFinal: 56, totalRemaining: 20 })
})

test('another method takes the discount of the last one back', async () => {
  const { dispatch, fill, sale } = await openTestSale({ records })
  await fill({ productList: [makeLine({ price: 100 })] })
  await dispatch(goToPayment())
  // Takes 10% of 100 off the items, hence the 90 below.
  await dispatch(computePaymentMethodAdjustment(PIX))
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_VALUE, paymentCardNsu: '123' }))
  expect(sale().totalFinal).toBe(90)
  await dispatch(backToPaymentMethods())
  // Price, card number and status are undone together, and the items are at 100 again for the next
  // method's own adjustment.
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
    totalFinal: 100,
    paymentMethodAdjustment: null,
    paymentCardNsu: '',
  })
  // The message about the discount goes too, so the summary does not announce a benefit that was
  // withdrawn.
  expect(sale().promotionSumary[is.PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]).toEqual([])
})

test('a failure on the way leaves the sale with its items and prices', async () => {
  const { dispatch, fill, sale, getState } = await openTestSale({ records })
  // Nine pieces are one short of the wholesale quantity, so the total is 9 × 10 = 90 before and
  // after.
  await fill({ productList: [wholesaleLine(9)] })
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ }))
  // The failure is placed in the read of promotions, when the step to the payment is already under
  // way.
  const read = vi.spyOn(db.promotion, 'where').mockImplementation(() => {
    throw new Error('Banco de dados fechado')
  })
  // The error does not reject the promise; the caller gets false and the operator a dialog.
  expect(await dispatch(goToPayment())).toBe(false)
  // Put back before the checks, so a failed expectation does not leave the table broken for
  // others.
  read.mockRestore()
  // The sale ends at the items, not on the CPF question it started from, and no kept copy remains.
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, totalFinal: 90 })
  expect(dispatch(isSaleKept())).toBe(false)
  expect(getState().HelperDialog.dialogs[0]).toMatchObject({ title: 'Houve uma falha', text: 'Banco de dados fechado' })
})
