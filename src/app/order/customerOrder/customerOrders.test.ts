/*
 * Runs the customer order thunks against a test sale and a Portal whose answers can be scripted by
 * path. The tests compare what the Portal holds, which cash movements the local database keeps,
 * and what the sale state or the last dialog shows. Most of them break one request with a rule
 * used once and then check that money is neither lost nor paid out twice. The helper openOrder
 * prepares the sale, the open shift and the selected order for each test.
 */
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { fetchCustomerOrder, postCancellation, postDeposit } from '@/order/portal/customerOrderCalls'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { type CashierControlMovementRecord, type PaymentMethodRecord, SYNCHRONIZATION_WAITING } from '@/type/database'
import { cancelCustomerOrder } from './cancelCustomerOrder'
import { reserveCustomerOrderForPayment } from './customerOrderPayment'
import { registerCustomerOrderDeposit } from './registerCustomerOrderDeposit'

/**
 * CASH takes the deposit and pays refunds and surplus; DEPOSIT is the method under which an
 * order's balance pays a sale.
 */
const CASH = { idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', active: 1 } as PaymentMethodRecord
const DEPOSIT = { idpaymentmethod: 'deposit', name: 'Sinal', type: 'customer-order', active: 1 } as PaymentMethodRecord
/**
 * A refusal with words is a definite no, unlike the 404 with an empty body below, which leaves the
 * outcome open.
 */
const REFUSAL = { status: 409, message: 'Recusado.' }

/** The demo store's order 301, which holds 10,00. */
async function openOrder({ hasCashier = true } = {}) {
  const counter = await openTestSale({
    settings: {
      cashier: { active: hasCashier, activePortal: true },
      printer: { active: false },
      sound: { active: false },
    },
    records: {
      paymentmethod: [CASH, DEPOSIT],
      cashiercontrol: [{ idcashiercontrol: 'shift', opened: new Date(), iduser: 'ana', synchronization: 1 }],
    },
  })
  const readOrder = () => fetchCustomerOrder('encomenda-301')
  const order = await readOrder()
  // cancelCustomerOrder works on the selected order and returns silently without one.
  await counter.fill({ customerOrderSelected: order })
  return {
    ...counter,
    readOrder,
    // The order is the one read at the start, so a balance that changes later is not seen here; 50
    // on top of the 10 it holds makes 60.
    deposit: () => counter.dispatch(registerCustomerOrderDeposit(order, CASH, 50)),
    cancel: (refund = true) => counter.dispatch(cancelCustomerOrder({ reason: 'Desistiu', refund })),
    lastDialog: () => counter.getState().HelperDialog.dialogs.at(-1),
    // The fields of the calls made to one action, in the order they were sent. The tests below
    // find numbers and booleans in them as text.
    sent: async (action: string) => (await counter.portal.calls(`/customerorder/${action}`)).map(call => call.fields),
  }
}

// Only a refusal proves that the Portal did not book the deposit, so only then is the cash
// movement removed. In the other cases the movement stays and the Portal must end up with the same
// money.
test.each([
  { name: 'never arrives', rule: { drop: true }, isKept: true },
  { name: 'loses its answer', rule: { lose: true }, isKept: true },
  { name: 'meets a 404 without words', rule: { status: 404, body: {} }, isKept: true },
  { name: 'meets a failing Portal', rule: { status: 500, message: 'Erro.' }, isKept: true },
  { name: 'is refused', rule: REFUSAL, isKept: false },
])('drawer and Portal agree on a deposit that $name', async ({ rule, isKept }) => {
  const { portal, deposit, readOrder } = await openOrder()
  await portal.script({ path: '/customerorder/deposit', times: 1, ...rule })
  await deposit()
  const balance = isKept ? 60 : 10
  // Polled because a deposit that never arrived the first time reaches the Portal later, possibly
  // after the thunk has ended.
  await expect.poll(async () => (await readOrder()).balance).toBe(balance)
  expect(await db.cashiercontrolmovement.count()).toBe(isKept ? 1 : 0)
})

test('without the cashier control a lost deposit is told, and looked up before it is repeated', async () => {
  const { portal, deposit, readOrder, lastDialog } = await openOrder({ hasCashier: false })
  await portal.script({ path: '/customerorder/deposit', times: 1, lose: true })
  await deposit()
  expect(lastDialog()).toMatchObject({ title: 'Falha no sinal', text: expect.stringContaining('antes de repetir') })
  // The Portal did book the lost deposit, 10 + 50, so a blind repeat would have booked it twice.
  expect((await readOrder()).balance).toBe(60)
})

// The first try writes the movement and gets no answer, so it stays. The second finds it and is
// refused, but does not delete it, because it was not written by that try. The third sends it
// again and succeeds.
test('a cancellation keeps one refund through its repeats', async () => {
  const { portal, cancel, sent, sale } = await openOrder()
  // A refund of a different order must not be taken for this order's earlier one.
  const ofAnother = { idcashiercontrolmovement: 'another', idcustomerorder: 'encomenda-300', operation: 'cash-refund' }
  await db.cashiercontrolmovement.add({ ...ofAnother, amount: 3 } as CashierControlMovementRecord)
  for (const rule of [{ lose: true }, REFUSAL, null]) {
    if (rule) await portal.script({ path: '/customerorder/cancel', times: 1, ...rule })
    await cancel()
  }
  const references = (await sent('cancel')).map(({ reference }) => reference)
  // All three calls carry the same reference, which is also the key of the single refund movement.
  expect(references).toEqual(Array(3).fill(references[0]))
  const refunds = (await db.cashiercontrolmovement.toCollection().primaryKeys()).filter(id => id !== 'another')
  expect(refunds).toEqual([references[0]])
  expect(sale().customerOrderSelected).toBeNull()
})

// The first try finds 50 at the Portal against the 10 shown, so it stops before any movement or
// cancellation and puts the current order into the state. The second try then refunds the 50 that
// the operator has seen.
test('a deposit that another checkout has taken meanwhile is not lost with the order', async () => {
  const { cancel, readOrder, sent, sale, lastDialog } = await openOrder()
  await postDeposit({ idcustomerorder: 'encomenda-301', amount: 40, reference: 'elsewhere' })
  await cancel()
  // The dot after the currency sign accepts whichever kind of space the formatter puts there.
  expect(lastDialog()?.text).toMatch(/agora são R\$.50,00.*<br>A encomenda não foi cancelada/)
  expect([await sent('cancel'), sale().customerOrderSelected?.balance]).toEqual([[], 50])
  await cancel()
  expect([await sent('cancel'), (await readOrder()).balance]).toMatchObject([[{ amount: '50' }], 0])
})

// No refund movement exists on this checkout, so the missing order is not taken for a lost answer,
// and the attempt ends before cash is booked.
test('an order that another checkout has cancelled pays nothing back a second time', async () => {
  const { cancel, lastDialog } = await openOrder()
  await postCancellation({ idcustomerorder: 'encomenda-301' })
  await cancel()
  expect(lastDialog()?.text).toContain('não está mais aberta')
  expect(await db.cashiercontrolmovement.count()).toBe(0)
})

// The refused try books a refund and deletes it again; the second asks for none, so it sends the
// amount 0 and writes no movement.
test('neither a refused cancellation nor a deposit that the store keeps takes cash out', async () => {
  const { portal, cancel, sent } = await openOrder()
  await portal.script({ path: '/customerorder/cancel', times: 1, ...REFUSAL })
  await cancel()
  await cancel(false)
  expect((await sent('cancel')).at(-1)).toMatchObject({ refund: 'false', amount: '0' })
  expect(await db.cashiercontrolmovement.count()).toBe(0)
})

test('a deposit pays its part, and is free again when the sale is cancelled', async () => {
  const { dispatch, fill, sale, sent } = await openOrder()
  await fill({ productList: [makeLine({ quantity: 3 })] })
  await dispatch(reserveCustomerOrderForPayment(DEPOSIT, 301))
  // The whole 10 is used on a sale of 30, which leaves 20 to pay and no surplus to ask about.
  expect(sale()).toMatchObject({ totalRemaining: 20, paymentList: [{ id_customer_order: 'encomenda-301' }] })
  await dispatch(cancelOpenSale(null))
  // Polled because the release is sent without being awaited.
  await expect.poll(() => sent('release')).toHaveLength(1)
})

test('the next customer does not wait until a deposit is free again', async () => {
  const { dispatch, fill, sale, portal } = await openOrder()
  await fill({ productList: [makeLine({ quantity: 3 })] })
  await dispatch(reserveCustomerOrderForPayment(DEPOSIT, 301))
  // The delay is far longer than this test's own limit of 15 s, so a cancellation that waited for
  // the release would fail it.
  await portal.script({ path: '/customerorder/release', delayMs: 60_000 })
  await dispatch(cancelOpenSale(null))
  expect(sale()).toMatchObject({ productList: [], paymentList: [] })
  // The release itself gives up after 20 s.
}, 15_000)

test('"Voltar" at the surplus pays nothing and frees the order', async () => {
  const { dispatch, fill, sale, sent, lastDialog } = await openOrder()
  await fill({ productList: [makeLine({ price: 4 })] })
  await dispatch(reserveCustomerOrderForPayment(DEPOSIT, 301))
  // The sale needs 4 of the 10, so the surplus dialog is open; its first button is "Voltar".
  await lastDialog()?.buttons[0].onClick?.()
  expect([sale().paymentList, sale().customerOrderRefundList, (await sent('release')).length]).toEqual([[], [], 1])
})

test('the surplus leaves the drawer with the sale, once', async () => {
  const { dispatch, fill, lastDialog } = await openOrder()
  await db.table('product').add({ idproduct: 'rice', name: 'Arroz', active: 1, unit: 'UN', price: 4 })
  await fill({ productList: [makeLine({ price: 4 })] })
  await dispatch(reserveCustomerOrderForPayment(DEPOSIT, 301))
  // The second button accepts the refund; the payment then covers the sale, which finalizes and
  // writes its document.
  await lastDialog()?.buttons[1].onClick?.()
  await expect.poll(() => db.document.count()).toBe(1)
  await dispatch(runSaleCommand(async () => {}))
  // Of the deposit of 10 the sale takes 4, so exactly one movement of 6 may leave the drawer.
  expect(await db.cashiercontrolmovement.toArray()).toMatchObject([
    { operation: 'cash-refund', movetype: 'out', amount: 6, description: 'Devolução de sinal da encomenda 301' },
  ])
})

/**
 * The document still waits for synchronization, so its use of the deposit has to be found in this
 * checkout's own records.
 */
const SOLD = { iddocument: 'sold', status: 'active', synchronization: SYNCHRONIZATION_WAITING }
const DEPOSIT_PAID = { id_customer_order: 'encomenda-301' }
// The deposit may be bound to a payment of a stored document or to one inside a presale's payment
// list; each case puts the link in only one of them.
test.each([
  {
    what: 'a sale',
    table: 'documentpayment',
    record: { iddocumentpayment: 'paid', iddocument: 'sold', total_payment: 10, ...DEPOSIT_PAID },
  },
  {
    what: 'a part of a comanda',
    table: 'presale',
    record: { idpresale: 'comanda-12', paymentList: [makePayment(DEPOSIT_PAID)] },
  },
])('a deposit that paid $what neither pays another sale nor goes back', async ({ table, record }) => {
  const { dispatch, fill, sale, cancel, sent, lastDialog } = await openOrder()
  const text = 'já foi usado neste caixa'
  await db.table('document').add(SOLD)
  await db.table(table).add(record)
  await cancel()
  expect(lastDialog()?.text).toContain(text)
  await fill({ productList: [makeLine({ quantity: 3 })] })
  // The spent deposit is noticed after the reservation succeeded, so the message appears in the
  // sale and no payment is added.
  await dispatch(reserveCustomerOrderForPayment(DEPOSIT, 301))
  expect(sale()).toMatchObject({
    paymentList: [],
    interactiveError: expect.stringContaining(text),
  })
  // Its reservation still keeps other checkouts away.
  expect([await sent('cancel'), await sent('release'), await db.cashiercontrolmovement.count()]).toEqual([[], [], 0])
})
