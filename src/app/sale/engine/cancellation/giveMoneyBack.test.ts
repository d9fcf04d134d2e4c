// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import type { DocumentPaymentRecord, DocumentRecord, IFoodOrderRecord, PaymentMethodRecord } from '@/type/database'
import { decodePrintout } from '../../../../../standins/printer/decodePrintout'
import { stubShell } from '../../../../../standins/shell/stubShell'
import { cancelFinishedDocument } from './cancelFinishedDocument'
import { cancelOpenSale } from './cancelOpenSale'

beforeEach(() => window.history.pushState(null, '', '/Sale'))

const CASH: PaymentMethodRecord = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash' }
const PIX: PaymentMethodRecord = { idpaymentmethod: 'pix', active: 1, name: 'Pix', type: 'pix' }
/**
 * Its id matches the cashback method 7 in the settings of openCounter. The type 'other' is not
 * among the types without money, so this case rests on isClubCashback alone.
 */
const CLUB: PaymentMethodRecord = { idpaymentmethod: '7', active: 1, name: 'Clube', type: 'other' }
const ACCOUNT: PaymentMethodRecord = { idpaymentmethod: 'account', active: 1, name: 'Convênio', type: 'covenant' }

/**
 * Opens a test sale with a network printer and the cashier control off. A test can replace or add
 * tables through `records`, which are spread after the default payment methods.
 */
async function openCounter(records: object = {}) {
  const jobs: string[] = []
  // Keeps the bytes of each raw print job; the void makes the stub answer undefined, whatever the
  // command.
  stubShell(async (name, data) => void (name === 'print_raw' && jobs.push((data as { bytes: string }).bytes)))
  const printer = { active: true, model: 'escpos', connection: 'network', address: '10.0.0.9', columns: 48 } as const
  const counter = await openTestSale({
    settings: { cashier: { active: false }, printer, crescevendas: { idpaymentmethodCashback: 7 } },
    records: { paymentmethod: [CASH, PIX, ACCOUNT], ...records },
  })
  // The bytes arrive as a string with one character per byte, hence latin1. A job counts when the
  // drawer pulse is all it decodes to, so a printed receipt would not be taken for an opened
  // drawer.
  const countPulses = () =>
    jobs.filter(job => decodePrintout(Buffer.from(job, 'latin1')).lines.join() === '[gaveta 2]').length
  return { ...counter, countPulses, notices: () => counter.getState().HelperDialog.dialogs.map(({ text }) => text) }
}

const pay = ({ idpaymentmethod, name, type }: PaymentMethodRecord, value: number) =>
  makePayment({ idpaymentmethod, name: name ?? '', type: type ?? '', value })

// In the first case the two cash payments, 12 and 8, are summed to one line of 20,00 after the
// Pix, and the drawer opens once, not twice. In the second the account's 5 is left out, and a Pix
// alone opens no drawer.
test.for([
  {
    payments: [pay(PIX, 15), pay(CASH, 12), pay(CASH, 8)],
    text: /15,00<\/b> \(Pix\)<br><b>.*20,00<\/b> \(Din/,
    pulses: 1,
  },
  { payments: [pay(PIX, 15), pay(ACCOUNT, 5)], text: /^<b>R\$.15,00<\/b> \(Pix\)$/, pulses: 0 },
  { payments: [pay(ACCOUNT, 5)], text: null, pulses: 0 },
  { payments: [pay(CLUB, 5)], text: null, pulses: 0 },
  // The store's own code stood in for the card machine, or its Pix had no number to reverse it by.
  { payments: [{ ...pay(PIX, 5), tefmodel: 'sitef' }], text: /^<b>R\$.5,00<\/b> \(Pix\)$/, pulses: 0 },
])('of an open sale the customer gets back $text', async ({ payments, text, pulses }) => {
  const { dispatch, fill, notices, countPulses } = await openCounter()
  await fill({ productList: [makeLine({ price: 100 })], paymentList: payments })
  await dispatch(cancelOpenSale(null))
  expect(notices()).toEqual(text ? [expect.stringMatching(text)] : [])
  // Polled because giveMoneyBack does not wait for the drawer: the cancellation can end before the
  // print job arrives.
  await expect.poll(countPulses).toBe(pulses)
})

/** The demo store's order 301 holds 10,00. */
test.each([
  { name: 'that the Portal has closed with the sale', status: 'collected', cash: 10 },
  { name: 'that never heard of the sale', status: 'open', cash: 0 },
  { name: 'that nobody can ask, which has the sale', synchronization: 2, isDown: true, cash: 10 },
  { name: 'that nobody can ask, which lacks the sale', synchronization: 1, isDown: true, cash: 0 },
])('a cancelled sale and the deposit of an order $name', async ({ status, synchronization = 2, isDown, cash }) => {
  const order = { id_customer_order: 'encomenda-301', customer_order_code: '301' }
  const usual = { iddocument: 'D', created: new Date(), status: 'active', operation: 'sale', document_number: 7 }
  // By the names of the cases, 2 marks a sale that the Portal has and 1 a sale that it lacks.
  const document = { ...usual, ...order, synchronization } as DocumentRecord
  const payment: Partial<DocumentPaymentRecord> = {
    ...order,
    iddocumentpayment: 'P',
    iddocument: 'D',
    paymentmethod_type: 'customer-order',
    total_payment: 10,
  }
  // The deposit of 10 and a cash payment of 10 paid the same sale. With equal amounts, the test
  // shows that the two are told apart by their wording.
  const { dispatch, notices, portal } = await openCounter({
    document: [document],
    documentpayment: [
      { ...payment, paymentmethod_type: 'customer-order', total_payment: 10 } as DocumentPaymentRecord,
      { ...CASH, iddocumentpayment: 'Q', iddocument: 'D', paymentmethod_name: 'Dinheiro', total_payment: 10 } as object,
    ],
    cashiercontrol: [{ idcashiercontrol: 'C', opened: new Date(0), created: new Date(0) }],
  })
  await dispatch(
    saveSettings({ cashier: { active: true, activePortal: true, blockCancelSaleOutsideOpenedCashier: false } }),
  )
  // The cases without a status leave the order alone, as nobody will be able to ask about it.
  if (status) await portal.records('customerorder', [{ idcustomerorder: 'encomenda-301', status }])
  // With each call dropped, isHeldByOrder has no answer and falls back on the synchronization
  // mark: sent means the deposit is paid out, not yet sent means that it stays with the order.
  if (isDown) await portal.script({ path: '*', times: Number.POSITIVE_INFINITY, drop: true })
  await dispatch(cancelFinishedDocument(document, null))
  // Of two notices with the same amount the second would pass for the first.
  expect(notices()).toEqual(
    cash
      ? [expect.stringMatching(/10,00<\/b> \(Dinheiro\)<br>.*10,00<\/b> em dinheiro/)]
      : [expect.stringContaining('continua na encomenda 301'), expect.stringContaining('10,00</b> (Dinheiro)')],
  )
  // The books show the deposit alone: one movement of 10 when it is paid out, not 20 with the cash
  // payment, and none when it stays.
  const refunds = (await db.cashiercontrolmovement.toArray()).map(({ amount }) => amount)
  expect(refunds).toEqual(cash ? [cash] : [])
})

test("what a marketplace's customer paid here goes back from here, open or finished; the rest is the marketplace's", async () => {
  const document = { iddocument: 'D', created: new Date(), status: 'active', operation: 'sale', total_document: 30 }
  const stored = (method: PaymentMethodRecord, total_payment: number) => ({
    ...{ iddocumentpayment: method.idpaymentmethod, iddocument: 'D', idpaymentmethod: method.idpaymentmethod },
    ...{ paymentmethod_name: method.name, paymentmethod_type: method.type, total_payment },
  })
  const order = { idifoodorder: 'O', iddocument: 'D', status: 'CANCELLED' }
  const { dispatch, fill, notices } = await openCounter({
    document: [document],
    documentpayment: [stored(PIX, 25), stored(CASH, 5)],
    ifoodorder: [order],
  })
  // Makes Pix the method that stands for what the customer paid to the marketplace, so the 25 are
  // left out both times.
  await dispatch(saveSettings({ ifood: { paymentMethodReference: 'pix' } }))
  await dispatch(cancelFinishedDocument(document as DocumentRecord, null))
  const ifoodOrder = { ...order, created: new Date() } as IFoodOrderRecord
  // The cash is 7 here and 5 in the finished document, so each expected notice can be traced to
  // its own cancellation.
  await fill({ ifoodOrder, productList: [makeLine({ price: 100 })], paymentList: [pay(PIX, 25), pay(CASH, 7)] })
  await dispatch(cancelOpenSale(null))
  // The patterns are anchored at both ends: a further line for the Pix would fail them.
  expect(notices()).toEqual([
    expect.stringMatching(/^<b>R\$.5,00<\/b> \(Dinheiro\)$/),
    expect.stringMatching(/^<b>R\$.7,00<\/b> \(Dinheiro\)$/),
  ])
})

test('a cancelled cash sale opens the drawer, and a Pix that no card client gives back is told', async () => {
  const document = { iddocument: 'D', created: new Date(), status: 'active', operation: 'sale', total_document: 50 }
  // The stored Pix has a tefmodel but no number to reverse it by, the case in which the card
  // client cannot give it back.
  const stored = ({ idpaymentmethod, name, type }: PaymentMethodRecord, total_payment: number) => ({
    ...{ iddocumentpayment: idpaymentmethod, iddocument: 'D', idpaymentmethod, total_payment },
    ...{ paymentmethod_name: name, paymentmethod_type: type, tefmodel: type === 'pix' ? 'elgin' : null },
  })
  const { dispatch, notices, countPulses } = await openCounter({
    document: [document as DocumentRecord],
    documentpayment: [stored(CASH, 30), stored(PIX, 20)],
  })
  // Even with reversal on cancelling switched on, the 20 of the Pix must be told to the operator.
  await dispatch(saveSettings({ tef: { cancelPaymentOnCancelSale: true } }))
  await dispatch(cancelFinishedDocument(document as DocumentRecord, null))
  await expect.poll(countPulses).toBe(1)
  // Both methods stand in one notice, in the order in which the payments were stored: 30,00 in
  // cash, then 20,00 by Pix.
  expect(notices()).toEqual([expect.stringMatching(/30,00<\/b> \(Dinheiro\)<br><b>.*20,00<\/b> \(Pix\)/)])
})
