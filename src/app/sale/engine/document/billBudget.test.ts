// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { db } from '@/helper/Database/database'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { buildDocumentPayment } from '@/payment/finalize/buildDocumentPayment'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { cancelFinishedDocument } from '@/sale/engine/cancellation/cancelFinishedDocument'
import { makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { getSaleCommandsEnd } from '@/sale/engine/state/runSaleCommand'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import { startTefTransaction } from '@/tef/startTefTransaction'
import type { DocumentRecord } from '@/type/database'
import { OPERATION_SALE, STATUS_WAITING_CUSTOMER_CPFCNPJ } from '@/type/sale'
import { startCardTerminal } from '../../../../../standins/card'
import { billBudget } from './billBudget'

/**
 * Stored in the database and also passed to billBudget. Some tests spread extra fields over the
 * passed copy alone, so what they check can come only from the argument.
 */
const BUDGET = {
  iddocument: 'budget',
  created: new Date(),
  status: 'active',
  operation: 'budget',
  document_number: 7,
} as DocumentRecord

/**
 * Stores a budget of 2 x 10 whose 20 have really been charged at the test terminal, so that a
 * later cancellation has a transaction to reverse. Fiscal documents and printing are switched off.
 */
async function openBudgetPaidByCard() {
  const card = await startCardTerminal()
  // Registered before anything else can fail, so the terminal is closed even if the rest of the
  // set-up throws.
  onTestFinished(() => card.close())
  const counter = await openTestSale({
    settings: { fiscal: { active: false }, printer: { active: false }, tef: { ...card.settings(), model: 'paygo' } },
    records: {
      document: [BUDGET],
      documentproduct: [
        {
          iddocumentproduct: '1',
          iddocument: 'budget',
          sequential: 1,
          idproduct: 'rice',
          product_name: 'Arroz',
          price: 10,
          quantity: 2,
        },
      ],
      product: [{ idproduct: 'rice', name: 'Arroz', active: 1 }],
    },
  })
  const method = { idpaymentmethod: 'credit', active: 1 as const, name: 'Crédito', type: 'credit-card' }
  const charge = await startTefTransaction(counter.getState(), counter.dispatch, method, 20, 1)
  const payment = { ...method, ...charge, value: 20, received: 20, change: 0 }
  // The payment is stored under the budget's id, which is how billing can find it.
  await db.documentpayment.add(buildDocumentPayment(payment, 'budget'))
  window.history.pushState(null, '', '/Sale')
  return { ...counter, card }
}

test('a budget paid by card becomes a sale with that payment, and is closed', async () => {
  const { dispatch } = await openBudgetPaidByCard()
  await dispatch(billBudget(BUDGET))
  expect(await dispatch(finalizeSale())).toBe(true)
  const documents = await db.document.toArray()
  // Sorted, because the order of the stored documents depends on their ids and the test does not
  // set that of the sale.
  expect(documents.map(({ operation, status }) => `${operation} ${status}`).sort()).toEqual([
    'budget cancelled',
    'sale active',
  ])
  // If no sale was stored, the empty id finds no payment and the comparison below fails with a
  // readable difference.
  const iddocument = documents.find(({ operation }) => operation === 'sale')?.iddocument ?? ''
  // The card's transaction number must survive the move from the budget to the sale. Its value
  // comes from the terminal, so only its type is checked.
  expect(await db.documentpayment.where({ iddocument }).toArray()).toMatchObject([
    {
      paymentmethod_name: 'Crédito',
      paymentmethod_type: 'credit-card',
      total_payment: 20,
      card_nsu: expect.any(String),
    },
  ])
})

// Two kinds of repetition are covered: a second call while the first is still running, and another
// one after both are done. Lines or payments loaded twice would show as 40 instead of 20.
test('pressed twice, or chosen again, a budget is billed once', async () => {
  const { dispatch, sale } = await openBudgetPaidByCard()
  await Promise.all([dispatch(billBudget(BUDGET)), dispatch(billBudget(BUDGET))])
  await dispatch(billBudget(BUDGET))
  expect(sale()).toMatchObject({ totalFinal: 20, totalReceived: 20 })
  expect(sale().interactiveError).toContain('já efetiva um orçamento')
})

// Two payments lie on the budget, 20 by card and 5 added here, and both are cancelled while it is
// being billed. Billing it again must not bring them back as money received.
test('what was given back while billing pays nothing when the budget is billed again', async () => {
  const { dispatch, getState, sale, card } = await openBudgetPaidByCard()
  await db.documentpayment.add(buildDocumentPayment(makePayment({ value: 5 }), 'budget'))
  await dispatch(billBudget(BUDGET))
  for (const left of [1, 0]) {
    // Always the first one: after it is removed, the next payment moves to index 0.
    dispatch(cancelPayment(0))
    await expect.poll(() => sale().paymentList).toHaveLength(left)
    // Until then a second one is the same press again.
    await getSaleCommandsEnd(getState)
  }
  // Two payments were cancelled but only one was made at the terminal, so it sees a single
  // reversal.
  expect(card.operations().map(({ operation }) => operation)).toEqual(['charge', 'reverse'])

  await dispatch(resetSaleState())
  await dispatch(billBudget(BUDGET))
  expect(sale()).toMatchObject({ paymentList: [], totalRemaining: 20 })
  // With 20 still to pay the sale cannot be closed, and the budget must remain active with no
  // second document beside it.
  expect(await dispatch(finalizeSale())).toBe(false)
  expect(await db.document.toArray()).toMatchObject([{ operation: 'budget', status: 'active' }])
  // Dialogs left by the steps before are closed, so that the last expectation sees only those
  // opened by cancelling the budget.
  while (getState().HelperDialog.dialogs.length > 0) dispatch(dialogHide())
  await dispatch(cancelFinishedDocument(BUDGET, null))
  expect((await db.document.toArray())[0]?.status).toBe('cancelled')
  expect(getState().HelperDialog.dialogs).toEqual([])
})

// The lines are stored in reverse and must come out by their sequential, quantity 2 first. They
// keep the quoted price of 10 although the product now costs 12, but take its new ncm. The total
// is 20 + (10 - 1) = 29: the complement's price of 1 is not added again. Of the payment only the 9
// that were due count as received, without the change.
test('a billed budget brings lines, payments and customer, each line with an identity', async () => {
  const budget = { ...BUDGET, customer_cpf_cnpj: '11144477735' }
  const line = { iddocument: 'budget', idproduct: 'rice', product_name: 'Arroz', price: 10, unit: 'UN', ncm: 'old' }
  const { dispatch, sale } = await openTestSale({
    records: {
      document: [budget],
      documentproduct: [
        { ...line, iddocumentproduct: '2', sequential: 2, quantity: 1, total_discount: 1 },
        { ...line, iddocumentproduct: '1', sequential: 1, quantity: 2, complements: '{"Molho":{"Alho":{"price":1}}}' },
      ],
      documentpayment: [
        {
          iddocumentpayment: 'p',
          iddocument: 'budget',
          paymentmethod_name: 'Dinheiro',
          paymentmethod_type: 'cash',
          total_payment: 9,
          total_received: 10,
          total_change: 1,
        },
      ],
      product: [{ idproduct: 'rice', active: 1, name: 'Arroz', price: 12, ncm: 'new' }],
    },
  })
  await dispatch(billBudget(budget))
  expect(sale()).toMatchObject({
    operation: OPERATION_SALE,
    customerCpfCnpj: '111.444.777-35',
    budgetOringinId: 'budget',
    totalFinal: 29,
    totalReceived: 9,
    productList: [{ quantity: 2, price: 10, ncm: 'new', complements: { Molho: {} } }, { quantity: 1 }],
    paymentList: [{ name: 'Dinheiro', type: 'cash', value: 9, received: 9, change: 0 }],
  })
  // A set drops duplicates, so a size of 2 means that no two lines share a uuid.
  expect(new Set(sale().productList.map(each => each.internal_uuid)).size).toBe(2)
})

// The stored budget has no customer; the CNPJ is only on the copy that is passed in.
test('a company whose budget is billed gets the NF-e that it wants, not a coupon', async () => {
  const { dispatch, getState, sale } = await openTestSale({
    settings: { fiscal: { active: true, nfeForCnpjMode: 'ask' } },
    records: { document: [BUDGET] },
  })
  await dispatch(billBudget({ ...BUDGET, customer_cpf_cnpj: '45997418000153' }))
  const [question] = getState().HelperDialog.dialogs
  // If the dialog or its button is absent, nothing is pressed and the expectation on the model
  // fails.
  await question?.buttons?.find(({ text }) => text === 'NF-e (A4)')?.onClick?.()
  expect(sale().customerCnpjModel).toBe('55')
})

// The budget's line says nothing about alcohol. Only the product record does, so billing has to
// bring that flag along for goToPayment to stop and ask for the document.
test('a budget of alcohol asks who buys it when it becomes a sale', async () => {
  const { dispatch, sale } = await openTestSale({
    settings: { general: { forceCustomerCpfCnpjWhenAlcoolic: true } },
    records: {
      document: [BUDGET],
      documentproduct: [{ iddocumentproduct: '1', iddocument: 'budget', idproduct: 'beer', price: 5, quantity: 1 }],
      product: [{ idproduct: 'beer', name: 'Cerveja', active: 1, alcoholic: 1 }],
    },
  })
  await dispatch(billBudget(BUDGET))
  await dispatch(goToPayment())
  expect(sale().saleStatus).toBe(STATUS_WAITING_CUSTOMER_CPFCNPJ)
})

// The lines cost 20, less the 6 that were quoted. The total is read after goToPayment, so the
// discount must survive that step as well as the billing.
test('a VIP price that was quoted stays, though nobody is identified as a VIP any more', async () => {
  const line = {
    iddocument: 'budget',
    idproduct: 'rice',
    price: 10,
    quantity: 2,
    unit_promotion: 3,
    total_promotion: 6,
  }
  const vip = { vip_unit_discount: 3, total_vip_discount: 6, vip_quantity: 2, id_vip_promotion: 'v' }
  const { dispatch, sale } = await openTestSale({
    records: { document: [BUDGET], documentproduct: [{ iddocumentproduct: '1', ...line, ...vip }] },
  })
  await dispatch(billBudget(BUDGET))
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(14)
})

// Added as texts, these amounts would be joined and not summed. As numbers they make 2 x 10 + 0,50
// of the payment surcharge + 1 of the new one = 21,50, so the new surcharge must not displace that
// of the payment.
test('a budget that came back from the Portal, its numbers as texts, takes a surcharge to the cent', async () => {
  const line = {
    iddocument: 'budget',
    idproduct: 'rice',
    price: '10.00',
    quantity: '2.000',
    total_surcharge: '0.50',
    prorated_paymentmethod_surcharge: '0.50',
  }
  // The cast lets texts through where the record type expects numbers.
  const { dispatch, sale } = await openTestSale({
    records: { document: [BUDGET], documentproduct: [{ iddocumentproduct: '1', ...line } as never] },
  })
  await dispatch(billBudget(BUDGET))
  await dispatch(applySaleSurcharge(1, 'value', true, false, { skipPermission: true, keepStatus: true }))
  expect(sale().totalFinal).toBe(21.5)
})

// The budget holds only the seller's id; the name must be looked up among the stored users.
test('a billed budget keeps its customer, its note and its seller', async () => {
  const { dispatch, sale } = await openTestSale({
    records: { document: [BUDGET], user: [{ iduser: 'caio', name: 'Caio Lima' }] },
  })
  const customer = { idcustomer: 'joana', customer_name: 'Joana Alves', customer_cpf_cnpj: '248.153.602-94' }
  await dispatch(billBudget({ ...BUDGET, ...customer, note: 'Entregar na obra', iduserseller: 'caio' }))
  expect(sale()).toMatchObject({
    customerId: 'joana',
    customerName: 'Joana Alves',
    saleNote: 'Entregar na obra',
    userSeller: { name: 'Caio Lima' },
  })
})

test('a quotation that is credited to nobody earns the commission of the seller who was named before', async () => {
  const line = { iddocumentproduct: '1', iddocument: 'budget', sequential: 1, product_name: 'Vestido', quantity: 1 }
  const { dispatch, sale, fill } = await openTestSale({
    records: { document: [BUDGET], documentproduct: [{ ...line, idproduct: 'vestido', price: 199.9 }] },
  })
  // Named before billing, since the budget itself has no seller and its line can get one only from
  // the sale.
  await fill({ userSeller: { iduser: 'bia', name: 'Bia Ramos' } })
  await dispatch(billBudget(BUDGET))
  expect(sale().productList).toMatchObject([{ iduserseller: 'bia', userseller_name: 'Bia Ramos' }])
})

// In binary fractions 0.1 + 0.2 + 0.3 gives 0.6000000000000001, while 0.3 + 0.2 + 0.1 gives 0.6.
// The sequentials run opposite to the ids, so the order of the sum can differ from the stored one.
// Whichever is used, the promotion must cover the full weight: 0,6 kg at 10 is 6, less 1 per kg,
// which leaves 5,40.
test('three weights of a quotation are all of it, in whatever order they are added up', async () => {
  // The promotion is 1 per kg, so its total equals the weight. The records contain no promotion,
  // which leaves the line as the only source of this discount.
  const weigh = (quantity: number, sequential: number) => ({
    ...{
      iddocumentproduct: String(quantity),
      iddocument: 'budget',
      sequential,
      idproduct: 'cheese',
      quantity,
      price: 10,
    },
    ...{
      product_name: 'Queijo',
      unit: 'KG',
      unit_promotion: 1,
      total_promotion: quantity,
      applied_promotions: 'ended',
    },
  })
  const { dispatch, sale } = await openTestSale({
    records: { document: [BUDGET], documentproduct: [weigh(0.1, 3), weigh(0.2, 2), weigh(0.3, 1)] },
  })
  await dispatch(billBudget(BUDGET))
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(5.4)
})
