import { expect, onTestFinished, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { finalizeTefTransaction } from '@/tef/heldTransactions'
import { startTefTransaction } from '@/tef/startTefTransaction'
import type { PaymentMethodRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import * as is from '@/type/sale'
import { startCardTerminal } from '../../../../../standins/card'
import { decodePrintout } from '../../../../../standins/printer/decodePrintout'
import { stubShell } from '../../../../../standins/shell/stubShell'
import { abandonCancellationReason, confirmCancellationReason } from './cancellationRequest'
import { cancelOpenSale } from './cancelOpenSale'

/**
 * A card payment written by hand, without any charge on the card machine. Cases that use it add
 * their own NSU.
 */
const CARD = { type: 'credit-card', tefmodel: 'elgin', card_authorization_code: 'A' }
/**
 * Other suspicious actions are filtered out. The expectations compare whole arrays, whose length
 * must match too, so a list of one also proves that the sale was registered only once.
 */
const readCancelledSales = async () =>
  (await db.suspiciousaction.toArray())
    .filter(action => action.actiontype === 'cancel-unfinished-sale')
    .map(action => JSON.parse(action.details))

test('the lines of a cancelled sale are kept for the customer who changes his mind', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  await fill({ productList: [makeLine({ idproduct: 'a' })], paymentList: [makePayment({ value: 5 })] })
  // A second press while the first is under way.
  await Promise.all([dispatch(cancelOpenSale(null)), dispatch(cancelOpenSale(null))])
  // Both presses together empty the sale, and the single entry below shows that the second did not
  // register it again.
  expect(sale()).toMatchObject({ productList: [], paymentList: [], saleStatus: is.STATUS_WAITING_PRODUCT })
  expect(await readCancelledSales()).toMatchObject([{ productList: [{ idproduct: 'a' }], payments: [{ value: 5 }] }])
})

test.for([true, false])('the drawer opens again only for a payment that had opened it: %s', async drawer_opened => {
  const jobs: string[] = []
  // Collects only what is sent to the printer. The outer void drops the number that push returns,
  // so the shell answers undefined to every command.
  stubShell(async (name, data) => void (name === 'print_raw' && jobs.push((data as { bytes: string }).bytes)))
  const printer = { active: true, model: 'escpos', connection: 'network', address: '10.0.0.9', columns: 48 } as const
  const { dispatch, fill, getState } = await openTestSale({ settings: { printer } })
  await fill({ productList: [makeLine()], paymentList: [makePayment({ value: 5, drawer_opened })] })
  await dispatch(cancelOpenSale(null))
  // The job is a string with one character per byte; latin1 turns it back into exactly those bytes
  // before decoding.
  const lines = jobs.flatMap(job => decodePrintout(Buffer.from(job, 'latin1')).lines)
  // With drawer_opened the printer gets one drawer pulse and nothing else; without it, no line at
  // all. The empty dialog list shows that neither case troubles the operator.
  expect([lines, getState().HelperDialog.dialogs]).toEqual([drawer_opened ? ['[gaveta 2]'] : [], []])
})

test('a look-up that hangs keeps no sale from being cancelled, nor does what waits behind it come after', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  await fill({ productList: [makeLine()] })
  const add = updateSaleReducer({ productList: [makeLine({ idproduct: 'late' })] })
  // The promise runs its callback at once, so `answer` already holds the real resolve function
  // when the commands are created.
  let answer = () => {}
  const answered = new Promise<void>(resolve => {
    answer = resolve
  })
  // The first command hangs on the unanswered look-up and the second waits behind it. Both want to
  // put the line 'late' into the sale.
  const commands = [runSaleCommand(inner => answered.then(() => inner(add))), runSaleCommand(inner => inner(add))]
  const ends = commands.map(command => dispatch(command))
  await dispatch(cancelOpenSale(null))
  // The look-up is answered only after the cancellation has finished, which is when a late write
  // could do harm.
  answer()
  // Both commands must also come to an end, or this wait would never finish. Only then does an
  // empty list prove that neither wrote its line.
  await Promise.all(ends)
  expect(sale().productList).toEqual([])
  expect(await readCancelledSales()).toMatchObject([{ productList: [{ idproduct: 'rice' }] }])
})

/** A sale whose customer pays with cards on a machine of this client. */
async function openCardSale(model: 'elgin' | 'paygo' | 'sitef') {
  const card = await startCardTerminal()
  // Registered right after the start, so the card machine is closed even when an expectation fails
  // later.
  onTestFinished(() => card.close())
  const counter = await openTestSale({ settings: { tef: { ...card.settings(), model } } })
  const method: PaymentMethodRecord = { idpaymentmethod: 'credito', active: 1, name: 'Crédito', type: 'credit-card' }
  // Makes a real charge on the card machine and returns it as a payment, but does not add it to
  // the sale: the caller has to pass it to fill. Another type, such as 'pix', changes only the
  // type; id and name stay those of the credit method.
  const charge = async (value: number, type = 'credit-card'): Promise<SalePayment> => {
    const result = await startTefTransaction(counter.getState(), counter.dispatch, { ...method, type }, value, 1)
    return {
      ...result,
      idpaymentmethod: 'credito',
      name: 'Crédito',
      type,
      value,
      received: value,
      change: 0,
    }
  }
  // NSUs of the reversals the machine was asked for, in order and including those it refused.
  // Other operations yield an empty list and drop out.
  const reversed = () =>
    card.operations().flatMap(({ operation, request }) => (operation === 'reverse' ? [request.card_nsu] : []))
  return { ...counter, card, charge, reversed }
}

test('the second of two cards is refused: the next try reverses only that one', async () => {
  const { dispatch, fill, sale, card, charge, reversed } = await openCardSale('elgin')
  const paymentList = [await charge(30), await charge(20)]
  await fill({ productList: [makeLine({ quantity: 5 })], paymentList })
  // Answers are used up in order: the first reversal succeeds, the second is refused. Nothing is
  // queued for a third, which therefore succeeds.
  card.next({ operation: 'reverse' })
  card.next({ operation: 'reverse', message: 'Estorno recusado pela rede.' })

  await dispatch(cancelOpenSale(null))
  expect(sale().interactiveError).toBe('Estorno recusado pela rede.')
  // The state of each card is kept in the sale between tries. 'done' on the first is what keeps
  // the next try from giving its 30 back twice.
  expect(sale().paymentList.map(payment => payment.tef_reversal)).toEqual(['done', null])
  await dispatch(cancelOpenSale(null))
  const [first, second] = paymentList.map(({ card_nsu }) => card_nsu)
  // Three requests for two cards: both in the first try, then only the refused one again.
  expect(reversed()).toEqual([first, second, second])
  // A single entry, so the try that was refused did not register the sale as cancelled.
  expect(await readCancelledSales()).toMatchObject([{ tefReversal: 'done' }])
})

test.for([
  { model: 'paygo', answer: 'an unacknowledged confirmation', behaviour: { silentConfirmation: true } },
  { model: 'elgin', answer: 'garbage', behaviour: { lose: true } },
  { model: 'sitef', answer: 'a crash', behaviour: { lose: true } },
] as const)('after $answer of $model the operator says whether the card went back', async ({ model, behaviour }) => {
  const { dispatch, getState, fill, sale, card, charge, reversed } = await openCardSale(model)
  await fill({ productList: [makeLine({ quantity: 5 })], paymentList: [await charge(30)] })
  // Confirms the charge, so that giving it back takes a reversal of its own rather than the
  // undoing of an open charge.
  await finalizeTefTransaction(getState(), dispatch, true)
  card.next({ operation: 'reverse', ...behaviour })
  await dispatch(cancelOpenSale(null))
  // The machine has given the money back, yet its answer was lost, so the sale must keep its line
  // and ask. No error is shown, because the outcome is unknown and not a refusal.
  expect([card.charged(), sale().productList.length, sale().interactiveError]).toEqual([0, 1, ''])

  const [question] = getState().HelperDialog.dialogs
  expect(question).toMatchObject({ title: 'Estorno interrompido', text: expect.stringContaining('R$ 30,00, NSU') })
  // If the button were missing, nothing would be pressed and the sale would keep its line, which
  // the next expectation notices.
  await question?.buttons.find(({ text }) => text === 'Cartão já estornado')?.onClick?.()
  // The word of the operator completes the cancellation: the machine still counts one reversal,
  // not a second one for the same card.
  expect([sale().productList, reversed()]).toEqual([[], ['000000001']])
  expect(await readCancelledSales()).toMatchObject([{ tefReversal: 'done' }])
})

test('SiTef undoes the charges that it holds open; one confirmed before is reversed', async () => {
  const { dispatch, getState, fill, card, charge, reversed } = await openCardSale('sitef')
  const confirmed = await charge(30)
  // Has to stand between the two charges: the 30 is confirmed by it, while the 20 and the Pix that
  // follow stay open.
  await finalizeTefTransaction(getState(), dispatch, true)
  const second = await charge(20)
  // Queued after the second charge, so it applies to the Pix of 10 and to no other.
  card.next({ result: { card_nsu: '' } })
  const paymentList = [confirmed, second, await charge(10, 'pix')]
  await fill({ productList: [makeLine({ quantity: 7 })], paymentList })

  await dispatch(cancelOpenSale(null))
  // All 60 went back by two ways: a reversal for the confirmed 30, and the undoing of the open 20
  // and 10, which leaves no reversal behind. The audit entry tells them apart as 'done' and
  // 'requested'.
  expect([card.charged(), card.held(), reversed()]).toEqual([0, [], [confirmed.card_nsu]])
  expect(await readCancelledSales()).toMatchObject([
    { payments: [{ tef_reversal: 'done' }, { tef_reversal: 'requested' }, { tef_reversal: 'requested' }] },
  ])
  expect(getState().HelperDialog.dialogs).toEqual([])
})

test('a guest who gives up after a Pix without NSU does not pay it with the next sale', async () => {
  const { dispatch, fill, card, charge } = await openCardSale('sitef')
  // openCardSale sets up only the card machine, so the self-checkout is switched on afterwards.
  await dispatch(saveSettings({ general: { saleModel: is.SALEMODEL_SELFCHECKOUT } }))
  card.next({ result: { card_nsu: '' } })
  await fill({ productList: [makeLine({ quantity: 5 })], paymentList: [await charge(10, 'pix')] })
  await dispatch(cancelOpenSale(null))
  // Nothing may stay open on the machine, since a later confirmation would then charge this Pix as
  // well.
  expect(card.held()).toEqual([])
})

test('a budget that is billed keeps its own card; what was charged on top is reversed', async () => {
  const { dispatch, fill, charge, reversed } = await openCardSale('elgin')
  const [paid, added] = [await charge(30), await charge(20)]
  const { card_nsu, card_authorization_code } = paid
  const stored = { iddocumentpayment: 'p', iddocument: 'd', created: new Date(), total_payment: 30 }
  // Written only now, because the stored payment needs the NSU and authorization code that the
  // charge has just returned.
  await db.table('documentpayment').add({ ...stored, card_nsu, card_authorization_code })
  await db.table('document').add({ iddocument: 'd', created: new Date(), operation: 'budget', document_number: 3 })
  // The first payment points to the budget 'd' that the sale comes from; the second has been added
  // at the counter and points to no document.
  const paymentList = [{ ...paid, iddocument: 'd' }, added]
  await fill({ productList: [makeLine({ quantity: 5 })], paymentList, budgetOringinId: 'd' })
  await dispatch(cancelOpenSale(null))
  // Only the added 20 goes back. The 30 is marked 'skipped', since the budget remains and is still
  // paid by it.
  expect(reversed()).toEqual([added.card_nsu])
  expect(await readCancelledSales()).toMatchObject([
    { payments: [{ tef_reversal: 'skipped' }, { tef_reversal: 'done' }] },
  ])
})

test('a charge that belongs to a registered sale is not reversed', async () => {
  const stored = { card_nsu: '1', card_authorization_code: 'A', total_payment: 10, created: new Date() }
  const { dispatch, fill, sale } = await openTestSale({
    records: {
      document: [{ iddocument: 'd', created: new Date(), operation: 'sale', document_number: 3 }],
      documentpayment: [{ iddocumentpayment: 'p', iddocument: 'd', ...stored }],
    },
  })
  // NSU '1' and authorization code 'A' are the same as in the stored payment of sale 'd', which is
  // how the charge is recognised as belonging there.
  await fill({ productList: [makeLine()], paymentList: [makePayment({ ...CARD, card_nsu: '1' })] })
  await dispatch(cancelOpenSale(null))
  expect(sale().productList).toEqual([])
  // The open sale is emptied all the same, and the entry says 'skipped' to show that the card was
  // left alone on purpose.
  expect(await readCancelledSales()).toMatchObject([{ tefReversal: 'skipped' }])
})

test('nobody is charged for a discarded sale without the store knowing it', async () => {
  const { dispatch, fill } = await openTestSale({ settings: { general: { saleModel: is.SALEMODEL_SELFCHECKOUT } } })
  await fill({ productList: [makeLine()], paymentList: [makePayment({ ...CARD, card_nsu: '1' })] })
  await dispatch(cancelOpenSale(null, null, { discardWithoutReversal: true }))
  // Without a reversal the customer may still be charged, so the entry says 'failed' for the sale
  // as a whole and for the payment itself.
  expect(await readCancelledSales()).toMatchObject([{ tefReversal: 'failed', payments: [{ tef_reversal: 'failed' }] }])
})

test('a store that wants reasons gets one first; without one the sale goes on at the prices of its items', async () => {
  const { dispatch, fill, sale } = await openTestSale({ settings: { general: { requireCancelReasonSale: true } } })
  // Ten pieces just reach the wholesale quantity: in the payment phase they cost 10 × 8 = 80,
  // among the items 10 × 10 = 100.
  await fill({ productList: [makeLine({ quantity: 10, wholesale_price: 8, wholesale_quantity: 10 })] })
  // Used for both rounds. It starts from the payment phase each time, and cancelling there only
  // opens the choice of a reason.
  const askReason = async () => {
    await dispatch(goToPayment())
    expect(sale().totalFinal).toBe(80)
    await dispatch(cancelOpenSale(null))
    expect(sale().saleStatus).toBe(is.STATUS_CHOOSING_CANCELLATION_REASON)
  }
  await askReason()
  // Giving up the choice leads back to the items and not to the payment, so the total has to rise
  // from 80 to 100 again.
  await dispatch(abandonCancellationReason())
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_WAITING_PRODUCT,
    totalFinal: 100,
    cancellationRequest: null,
  })

  await askReason()
  // Added while the reason is being chosen, so its presence in the audit entry shows that the sale
  // is registered as it stands at confirmation.
  await fill({ paymentList: [makePayment({ type: 'cashback', value: 5 })] })
  dispatch(updateSaleReducer({ cancellationReasonCode: 'customer-giveup' }))
  // A second touch on the reason.
  await Promise.all([dispatch(confirmCancellationReason()), dispatch(confirmCancellationReason())])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, productList: [] })
  // One entry despite two touches, holding both the code of the reason and the text the operator
  // saw.
  expect(await readCancelledSales()).toMatchObject([
    { cancel_reason: 'Desistência do cliente', cancel_reason_code: 'customer-giveup', payments: [{ value: 5 }] },
  ])
})
