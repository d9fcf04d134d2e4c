import { expect, onTestFinished, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { reverseTefPayment } from '@/sale/engine/cancellation/reverseTefPayment'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { runWithSiTefSaleLock } from '@/tef/siTef/siTefLock'
import { startTefTransaction } from '@/tef/startTefTransaction'
import { clearTefPendingOfSale, markTefPendingReturned } from '@/tef/tefPending'
import {
  DOCUMENT_OPERATIONS,
  OPERATION_BUDGET,
  OPERATION_SALE,
  SALEMODEL_PRESALECOLLECTOR,
  SALEMODEL_TRADITIONAL,
  type SaleModel,
  STATUS_CANCELLING_PAYMENT,
} from '@/type/sale'
import { startCardTerminal } from '../../../../standins/card'
import { checkTefOnArrival } from './checkTefOnArrival'

const CHARGE = { tefmodel: 'paygo', card_nsu: '000000007', card_authorization_code: '51317' }
/**
 * Spread over CHARGE in the test below, the undefined values wipe its card fields, so this payment
 * carries no charge.
 */
const CASH = { tefmodel: undefined, card_nsu: undefined, card_authorization_code: undefined }

/**
 * The first sale holds a card payment too, but its NSU ends in 6 where the pending charge ends in
 * 7: having some card payment is not enough.
 */
const CASES = [
  { name: 'a charge that the returned sale lacks is shown', payments: [{ card_nsu: '000000006' }], isShown: true },
  { name: 'a charge among its payments is not', payments: [CHARGE, CASH], isShown: false },
]
test.for(CASES)('after a power cut $name', async ({ payments, isShown }) => {
  const { fill, dispatch, getState } = await openTestSale({ settings: { tef: { model: 'paygo' } } })
  await fill({
    productList: [makeLine({ price: 100 })],
    paymentList: payments.map(payment => makePayment({ ...CHARGE, ...payment, value: 40 })),
  })
  markTefPendingReturned(CHARGE)
  await dispatch(checkTefOnArrival())
  // The whole list is compared, so the second case demands that no dialog at all was queued.
  expect(getState().HelperDialog.dialogs.map(({ text }) => text?.includes('NSU: 000000007'))).toEqual(
    isShown ? [true] : [],
  )
})

test.each<{ saleModel: SaleModel; isAsked: boolean }>([
  { saleModel: SALEMODEL_TRADITIONAL, isAsked: true },
  { saleModel: SALEMODEL_PRESALECOLLECTOR, isAsked: false },
])(
  'the card library is asked for what it holds open where sales are paid: $saleModel',
  async ({ saleModel, isAsked }) => {
    const card = await startCardTerminal()
    onTestFinished(() => card.close())
    // Both rows use the sitef model, which leaves the sale model alone to decide whether the
    // terminal is called.
    const { dispatch } = await openTestSale({ settings: { general: { saleModel }, tef: card.settings('sitef') } })
    await dispatch(checkTefOnArrival())
    expect(card.calls().length > 0).toBe(isAsked)
  },
)

// Three charges are made: 40, then 18.90 that fails for want of an answer, then 18.90 that
// succeeds. The middle one, NSU 000000002, has to outlive the clearing done for the other two.
test('a charge that never entered a sale is remembered through the next card and its stored sale', async () => {
  const { card, dispatch, getState, fill, payment } = await openSalePaidByCard()
  const method = { idpaymentmethod: 'debit', active: 1, name: 'Débito', type: 'debit-card' }
  card.next({ silentConfirmation: true })
  await expect(startTefTransaction(getState(), dispatch, method, 18.9)).rejects.toThrow('não respondeu')
  const second = makePayment({ ...(await startTefTransaction(getState(), dispatch, method, 18.9)), value: 18.9 })
  await fill({ paymentList: [payment, second] })
  clearTefPendingOfSale([payment, second])
  await fill({ paymentList: [] })
  // The warning is left unanswered at the first arrival, so the second one repeats it: only its
  // button forgets the charge.
  for (const _arrival of [1, 2]) await dispatch(checkTefOnArrival())
  const warnings = getState().HelperDialog.dialogs
  expect(warnings.map(({ text }) => /Valor: (.*?)<br>NSU: (\d+)/.exec(text ?? '')?.slice(1))).toEqual([
    ['R$ 18,90', '000000002'],
    ['R$ 18,90', '000000002'],
  ])
  // Once settled, a third arrival adds nothing and the count stays at two.
  warnings[0]?.buttons[0]?.onClick?.()
  await dispatch(checkTefOnArrival())
  expect(getState().HelperDialog.dialogs).toHaveLength(2)
})

/**
 * The common start: goods of 40 fully paid by one card charge of 40, whose NSU is 000000001.
 */
async function openSalePaidByCard() {
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const counter = await openTestSale({ settings: { tef: card.settings('paygo') } })
  const method = { idpaymentmethod: 'debit', active: 1, name: 'Débito', type: 'debit-card' }
  const { dispatch, getState } = counter
  const payment = makePayment({ ...(await startTefTransaction(getState(), dispatch, method, 40)), value: 40 })
  await counter.fill({ productList: [makeLine({ price: 40 })], paymentList: [payment] })
  return { ...counter, card, payment }
}

test('after a power cut during a reversal the operator says whether the card still pays the sale', async () => {
  const { card, payment, fill, dispatch, getState, sale } = await openSalePaidByCard()
  await fill({ saleStatus: STATUS_CANCELLING_PAYMENT })
  card.next({ operation: 'reverse', delayMs: 1_000 })
  // Not awaited on purpose: the answer is held back for a second, so that the arrival check meets
  // a reversal still under way. The poll makes sure that the request has gone out first.
  const unheard = reverseTefPayment(dispatch, getState(), payment)
  await expect.poll(() => card.calls().some(request => request.includes('CNC'))).toBe(true)

  await dispatch(checkTefOnArrival())
  const [question] = getState().HelperDialog.dialogs
  expect(question?.text).toContain('R$ 40,00, NSU 000000001')
  await unheard
  // The first button sends the terminal another request and then puts the same question again, so
  // the operator can look before deciding.
  await question?.buttons?.[0]?.onClick?.()
  expect(card.calls().some(request => request.includes('ADM'))).toBe(true)
  const repeated = getState().HelperDialog.dialogs.at(-1)
  expect(repeated?.text).toBe(question?.text)
  // The last button takes the payment out, which leaves 40 to pay. That works only while the sale
  // is cancelling a payment or waiting for a payment method, hence the status set at the start.
  repeated?.buttons?.at(-1)?.onClick?.()
  await expect.poll(sale).toMatchObject({ paymentList: [], totalRemaining: 40 })
  // With the payment gone nothing is marked as owed, so no third question joins the two.
  await dispatch(checkTefOnArrival())
  expect(getState().HelperDialog.dialogs).toHaveLength(2)
})

test('a card that went back keeps no sale from being cancelled, though the operator said that it had not', async () => {
  const { payment, fill, dispatch, getState, sale } = await openSalePaidByCard()
  await reverseTefPayment(dispatch, getState(), payment)
  // The card has really been reversed; putting its payment back as owed imitates a terminal that
  // stopped before noting the answer.
  await fill({ paymentList: [{ ...payment, tef_reversal: 'owed' }] })
  await dispatch(checkTefOnArrival())
  const [question] = getState().HelperDialog.dialogs
  question?.buttons?.find(({ text }) => text === 'Não foi estornado')?.onClick?.()

  // After the operator's denial, cancelling the whole sale leaves the payment of 40 in place, on a
  // repeated try as well.
  for (let tries = 1; tries <= 2; tries += 1) {
    await dispatch(cancelOpenSale(null))
    expect(sale()).toMatchObject({ paymentList: [{ value: 40 }] })
  }
  // Cancelling the payment by itself is the way out: it leaves the list, and the sale can then be
  // emptied.
  dispatch(cancelPayment(0))
  await expect.poll(sale).toMatchObject({ paymentList: [], totalRemaining: 40 })
  await dispatch(cancelOpenSale(null))
  expect(sale().productList).toEqual([])
})

test.for([
  { type: 'credit-card', operation: OPERATION_SALE },
  { type: 'pix', operation: OPERATION_SALE },
  { type: 'credit-card', operation: OPERATION_BUDGET },
] as const)('a $type of what was registered before the power cut ($operation) is confirmed', async paid => {
  const { type, operation } = paid
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const { fill, dispatch, getState, sale } = await openTestSale({ settings: { tef: card.settings() } })
  await fill({ productList: [makeLine({ price: 40 })], operation })
  const method = { idpaymentmethod: 'sitef', active: 1, name: 'SiTef', type }
  const payment = makePayment({ ...(await startTefTransaction(getState(), dispatch, method, 40)), type, value: 40 })
  await fill({ paymentList: [payment] })
  // The document is stored under the open sale's attempt id while that sale still stands on the
  // screen with its payment, as when power fails between storing and clearing.
  const stored = { iddocument: 'sold', created: new Date() }
  const registration = { status: 'active', operation: DOCUMENT_OPERATIONS[operation], document_number: 8 }
  await db.table('document').add({ ...stored, ...registration, sale_attempt_id: sale().saleAttemptId })
  await db.table('documentpayment').add({ ...stored, ...payment, iddocumentpayment: 'paid', total_payment: 40 })
  await runWithSiTefSaleLock(async () => {}, 'end') // as a new start finds the lock
  await dispatch(checkTefOnArrival())
  // Charged 40 with nothing held open means confirmed; an undone charge would not leave the 40
  // standing.
  expect([card.charged(), card.held()]).toEqual([40, []])
})
