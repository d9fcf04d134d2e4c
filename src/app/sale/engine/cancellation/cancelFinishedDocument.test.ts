// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { valueGetterConfirm, valueGetterType } from '@/core/valueGetter/valueGetter'
import { db } from '@/helper/Database/database'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { checkTefOnArrival } from '@/sale/screen/checkTefOnArrival'
import { server } from '@/sync/client/PortalClient'
import type { CashierControlRecord, DocumentRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { startCardTerminal } from '../../../../../standins/card'
import { cancelFinishedDocument } from './cancelFinishedDocument'

const HOUR_MS = 60 * 60 * 1000
/**
 * Ages count from the real clock, so a record's place before or after a cashier's opening holds
 * whenever the tests run.
 */
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS)

type Records = NonNullable<Parameters<typeof openTestSale>[0]>['records']

/**
 * The finished sale that the tests vary by spreading over it. One hour old, it falls into the
 * shift of `OPEN_CASHIER`, which began four hours ago.
 */
const SALE = {
  iddocument: 'D',
  created: hoursAgo(1),
  status: 'active',
  operation: 'sale',
  document_number: 12,
  total_document: 30,
  synchronization: 2,
  contingency: 0,
} as DocumentRecord
/**
 * It keeps the id 'D', under which `readResult` looks. Its number comes back in the descriptions
 * of the cash movements below.
 */
const CASH_RETURN = { ...SALE, operation: 'sale-return', return_type: 'cash', document_number: '00300001' }
/**
 * Without a `closed` time it is still open. It belongs to "ana", which matters once each operator
 * has a cashier of his own.
 */
const OPEN_CASHIER = { idcashiercontrol: 'C', opened: hoursAgo(4), iduser: 'ana' } as CashierControlRecord

/** Cancels a document for the supervisor "sup" and answers what is left of it. */
async function cancel(document: Partial<DocumentRecord>, settings: SettingsPatch = {}, records: Records = {}) {
  // The same record is stored and handed to the cancellation, so both agree here. Tests in which
  // they must differ open the sale themselves.
  const stored = { ...SALE, ...document } as DocumentRecord
  // The cashier is off unless a test's own settings, spread last, switch it on; otherwise the
  // rules about shifts would meddle with tests of other things.
  const counter = await openTestSale({
    settings: { ...settings, cashier: { active: false, ...settings.cashier } },
    records: { ...records, document: [stored, ...(records.document ?? [])] },
  })
  const run = () => counter.dispatch(cancelFinishedDocument(stored, { iduser: 'sup' }))
  await run()
  // The result is read once, right after the cancellation. A test that goes on acting must call
  // `readResult` again, or it sees the old state.
  return { ...counter, run, ...(await readResult(counter)) }
}

/**
 * Looks at document 'D' only. `failure` is the text of the first dialog in the queue, whatever it
 * says: after a successful cancellation it may be a notice, and a dialog left open hides a later
 * one.
 */
async function readResult({ getState }: Pick<Awaited<ReturnType<typeof openTestSale>>, 'getState'>) {
  return {
    document: await db.document.get('D'),
    failure: getState().HelperDialog.dialogs[0]?.text ?? null,
    audit: (await db.suspiciousaction.orderBy('created').toArray()).map(({ actiontype, details }) => [
      actiontype,
      JSON.parse(details),
    ]),
  }
}

/** A card machine that has charged these amounts for the document. */
async function openCardTerminal(...amounts: number[]) {
  // Charges the amounts at the terminal first and builds the payment rows of document 'D' from
  // them, so `card.charged()` tells at any time how much has not gone back.
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const charge = async (value: number) => {
    // The number that the terminal gave the charge goes into the payment, and serves as its id as
    // well, so several payments of one document stay distinct.
    const card_nsu = card.chargeBefore(value)
    return { iddocumentpayment: card_nsu, iddocument: 'D', card_nsu, total_payment: value, tefmodel: 'elgin' }
  }
  const documentpayment = []
  for (const amount of amounts) documentpayment.push(await charge(amount))
  // `cancelPaymentOnCancelSale` is on here, so cards go back with their sale; a test of the
  // opposite overrides it.
  const tef = { ...card.settings(), model: 'elgin' as const, cancelPaymentOnCancelSale: true }
  return { card, tef, documentpayment }
}

test('a card that did not go back with its sale is told at each arrival until it is back', async () => {
  const { card, tef, documentpayment } = await openCardTerminal(30, 20)
  // The two answers are used up in order: the card of 30 goes back, the one of 20 is refused with
  // a message.
  card.next({ operation: 'reverse' })
  card.next({ operation: 'reverse', message: 'Rede fora do ar' })
  const counter = await cancel({}, { tef }, { documentpayment })
  // The refused card does not hold up the sale: it is cancelled all the same, and the dialog names
  // the amount that is still charged and the terminal's reason.
  expect(counter).toMatchObject({
    document: { status: 'cancelled', synchronization: 1 },
    failure: expect.stringMatching(/nº 12 foi cancelada, mas o estorno do cartão \(R\$ 20,00, NSU .*Rede fora do ar/),
    audit: [['cancel-finished-sale', { iddocument: 'D', iduserpermission: 'sup' }]],
  })
  // Closes what is still shown before it checks, so the dialogs it answers come from this arrival
  // alone.
  const arrive = async () => {
    while (counter.getState().HelperDialog.dialogs.length > 0) counter.dispatch(dialogHide())
    await counter.dispatch(checkTefOnArrival())
    return counter.getState().HelperDialog.dialogs
  }
  // The first notice is closed unanswered; the second arrival must bring it up again, and only
  // then is it acted on.
  await arrive()
  const [notice] = await arrive()
  await notice?.buttons.find(({ text }) => text === 'Estornar agora')?.onClick?.()
  expect(await arrive()).toEqual([])
  const reversed = card.operations().filter(({ operation }) => operation === 'reverse')
  // The 30 is sent once. The 20 is there twice, as the refused try and as the one started from the
  // notice.
  expect(reversed.map(({ request }) => request.value)).toEqual([30, 20, 20])
  expect(card.charged()).toBe(0)
})

test('whether a card went back unheard is for the operator to say', async () => {
  const { card, tef, documentpayment } = await openCardTerminal(30)
  // With `lose` the terminal carries the reversal out but its answer never arrives: `charged()` is
  // 0 already, while the application cannot know it.
  card.next({ operation: 'reverse', lose: true })
  const counter = await cancel({}, { tef }, { documentpayment })
  expect(card.charged()).toBe(0)
  const [notice] = counter.getState().HelperDialog.dialogs
  // The notice was taken out of the state before it is hidden, so its button can still be called.
  // Once the operator has said that the card went back, the next arrival has nothing to ask.
  counter.dispatch(dialogHide())
  await notice?.buttons.find(({ text }) => text === 'Cartão já estornado')?.onClick?.()
  await counter.dispatch(checkTefOnArrival())
  expect(counter.getState().HelperDialog.dialogs).toEqual([])
})

test('the store may leave the cards of cancelled sales charged', async () => {
  const { card, tef, documentpayment } = await openCardTerminal(30)
  const { dispatch, getState } = await cancel(
    {},
    { tef: { ...tef, cancelPaymentOnCancelSale: false } },
    { documentpayment },
  )
  // The arrival check must stay silent too: a card left charged on purpose is no reversal that is
  // still owed.
  await dispatch(checkTefOnArrival())
  expect([card.charged(), getState().HelperDialog.dialogs]).toEqual([30, []])
})

test('what the TEF client asks while a card goes back can be read and answered', async () => {
  const { card, tef, documentpayment } = await openCardTerminal(30)
  card.next({ operation: 'reverse', prompt: 'Senha do supervisor' })
  // These fields turn the terminal's payments into ones made through SiTef, matching the model in
  // the settings below.
  const ofSiTef = { tefmodel: 'sitef', paymentmethod_type: 'credit-card', card_receipt_date: '01/02/2026' }
  const counter = await openTestSale({
    settings: { tef: { ...tef, model: 'sitef' }, printer: { active: false } },
    records: { document: [SALE], documentpayment: documentpayment.map(payment => ({ ...payment, ...ofSiTef })) },
  })
  // Not awaited yet: the cancellation stands still until the prompt is answered further down, and
  // waiting for it here would never end.
  const cancelling = counter.dispatch(cancelFinishedDocument(SALE, null))
  const readEntry = () => counter.getState().HelperValueGetter
  await expect.poll(() => readEntry().title).toBe('Senha do supervisor')
  // The loading screen must make way while the client asks, or the operator could neither read the
  // question nor type the answer.
  expect(counter.getState().HelperLoading.show).toBe(false)
  for (const digit of '1234') counter.dispatch(valueGetterType(digit))
  counter.dispatch(valueGetterConfirm())
  await cancelling
  expect(card.charged()).toBe(0)
})

test('a card stays charged with a sale that the tax office does not cancel', async () => {
  const { card, tef, documentpayment } = await openCardTerminal(30)
  const counter = await openTestSale({
    settings: { tef, fiscal: { active: true }, cashier: { active: false } },
    records: { document: [{ ...SALE, fiscal_status: 'authorized' }], documentpayment },
  })
  // The refusal comes before any card is touched. Were the card reversed first, the customer would
  // have his money back for a sale that stays valid.
  await counter.portal.script({ path: '/fiscal/cancel', status: 422, message: 'Prazo de cancelamento excedido.' })
  await counter.dispatch(cancelFinishedDocument(SALE, null))
  expect(await readResult(counter)).toMatchObject({
    document: { status: 'active' },
    failure: 'Prazo de cancelamento excedido.',
  })
  counter.dispatch(dialogHide())
  // Nothing was begun with the card, so the arrival finds no reversal to finish and the 30 stay
  // charged.
  await counter.dispatch(checkTefOnArrival())
  expect([card.charged(), counter.getState().HelperDialog.dialogs]).toEqual([30, []])
})

test('a sale whose cancellation was carried out unheard is cancelled again, and its card goes back once', async () => {
  const { card, tef, documentpayment } = await openCardTerminal(30)
  const counter = await openTestSale({
    settings: { tef, fiscal: { active: true }, cashier: { active: false } },
    records: { document: [{ ...SALE, fiscal_status: 'authorized' }], documentpayment },
  })
  // The Portal must know the document before it can cancel it; a row in the local database alone
  // does not tell it.
  await server.post('/fiscal/transmit', { document: { iddocument: 'D', model: '65' } })
  // The Portal cancels, but its answer is lost. Without an answer the sale stays active here and
  // its card keeps the 30; the second try then completes both.
  await counter.portal.script({ path: '/fiscal/cancel', lose: true })
  await counter.dispatch(cancelFinishedDocument(SALE, null))
  expect([(await db.document.get('D'))?.status, card.charged()]).toEqual(['active', 30])

  await counter.dispatch(cancelFinishedDocument(SALE, null))
  expect(await db.document.get('D')).toMatchObject({ status: 'cancelled', cancellation_key: expect.any(String) })
  // One reversal over both tries: the first ended before it reached the card.
  expect(card.operations().filter(({ operation }) => operation === 'reverse')).toHaveLength(1)
})

test('a return whose cancellation got no answer stands once its voucher has paid', async () => {
  const back = { ...SALE, operation: 'sale-return', return_type: 'exchange-voucher', fiscal_status: 'authorized' }
  const settings = { fiscal: { active: true }, cashier: { active: false } }
  const counter = await openTestSale({ settings, records: { document: [back as DocumentRecord] } })
  await counter.portal.script({ path: '/fiscal/cancel', status: 500 })
  await counter.dispatch(cancelFinishedDocument(back as DocumentRecord, null))
  // Closes the dialog of the first try, since `readResult` reads the first one in the queue and
  // would take the old text for the new.
  counter.dispatch(dialogHide())
  // Between the two tries the voucher pays 5 elsewhere. `back`, which is passed again, does not
  // show this, so the refusal proves that the stored record is looked at anew.
  await db.document.update('D', { exchange_voucher_used_value: 5 })
  await counter.dispatch(cancelFinishedDocument(back as DocumentRecord, null))
  expect(await readResult(counter)).toMatchObject({
    document: { status: 'active' },
    failure: expect.stringContaining('já foi utilizado em outra venda'),
  })
})

test('a sale whose goods came back is cancelled only when the operator insists', async () => {
  // The returns are tied to the sale by `fiscal_key_reference`, which equals the sale's key 'K',
  // and not by its id.
  const back = { ...SALE, operation: 'sale-return', fiscal_key_reference: 'K', total_document: 12 } as DocumentRecord
  const returns = ['R', 'S'].map(iddocument => ({ ...back, iddocument }))
  const undone = { ...back, iddocument: 'T', status: 'cancelled' } as DocumentRecord
  // R and S came back with 12 each, which makes the 24,00 of the message. T is cancelled and does
  // not count, or it would be 36,00.
  const counter = await cancel({ sale_key: 'K' }, {}, { document: [...returns, undone] })
  expect(counter).toMatchObject({
    document: { status: 'active' },
    failure: expect.stringMatching(/R\$.24,00 de volta/),
  })
  // The second button goes on with the cancellation. Its place in the list is relied on here, so a
  // changed order of buttons breaks this test.
  await counter.getState().HelperDialog.dialogs[0]?.buttons[1]?.onClick?.()
  expect((await readResult(counter)).document?.status).toBe('cancelled')
})

test('the receipt of its services cancels such a sale no sooner', async () => {
  // The return names only the goods, 'G'. The services, 'D', are connected with it through the
  // group 'g' alone, so the question must be asked for the companions of a document as well.
  const goods = { ...SALE, iddocument: 'G', document_group: 'g' }
  const back = { ...SALE, iddocument: 'R', operation: 'sale-return', returned_iddocument: 'G' } as DocumentRecord
  const { failure } = await cancel({ operation: 'service', document_group: 'g' }, {}, { document: [goods, back] })
  expect(failure).toMatch(/R\$.30,00 de volta/)
})

test('a sale that the Portal authorized is cancelled there first, and keeps key and protocol', async () => {
  const counter = await openTestSale({ settings: { fiscal: { active: true }, cashier: { active: false } } })
  await server.post('/fiscal/transmit', { document: { iddocument: 'D', model: '65' } })
  await db.document.add({ ...SALE, fiscal_status: 'authorized' })
  await counter.dispatch(cancelFinishedDocument(SALE, null))
  // The key of 44 digits and the protocol come from the Portal's answer and must be stored with
  // the cancelled document.
  expect(await db.document.get('D')).toMatchObject({
    status: 'cancelled',
    cancellation_key: expect.stringMatching(/^\d{44}$/),
    cancellation_protocol: expect.any(String),
  })
  const [call] = await counter.portal.calls('/fiscal/cancel')
  // The recorded fields of a call are texts, hence 'true' in quotes.
  expect(call?.fields).toMatchObject({ iddocument: 'D', allow_deferred: 'true' })
})

/**
 * Each case is run with the Portal switched off. Only the contingency with `synchronization` 0 can
 * be cancelled then; the other two must stay active, since the Portal has to cancel them first.
 */
const PORTAL_ANSWERS: { name: string; contingency: 0 | 1; synchronization: number; stays?: boolean }[] = [
  { name: 'a contingency that was never sent is cancelled without the Portal', contingency: 1, synchronization: 0 },
  { name: 'a contingency that was sent waits for the Portal', contingency: 1, synchronization: 2, stays: true },
  { name: 'an authorized sale waits for the Portal', contingency: 0, synchronization: 1, stays: true },
]
// `name` and `stays` are taken out, so `document` holds just the fields that go over the stored
// sale.
for (const { name, stays = false, ...document } of PORTAL_ANSWERS) {
  test(name, async () => {
    const counter = await openTestSale({ settings: { fiscal: { active: true }, cashier: { active: false } } })
    await counter.portal.close()
    await db.document.add({ ...SALE, ...document, fiscal_status: 'contingency' })
    // `SALE` is the same in all three cases while the stored rows differ, and so do the results:
    // the row in the database decides, not the object passed in.
    await counter.dispatch(cancelFinishedDocument(SALE, null))
    const { document: left, failure } = await readResult(counter)
    expect(left?.status).toBe(stays ? 'active' : 'cancelled')
    expect(failure).toBe(stays ? 'O Portal não respondeu. Verifique a internet e tente novamente.' : null)
  })
}

test('a cash return brings its money back into the drawer, in the same moment', async () => {
  // The payout of the return, 30 from cashier 'C'. Its description carries the number of
  // `CASH_RETURN`, and so does that of the movement that reverses it.
  const refund = {
    idcashiercontrolmovement: 'R',
    idcashiercontrol: 'C',
    operation: 'cash-refund',
    amount: 30,
    description: 'Devolução doc. #00300001',
    idpaymentmethod: 'cash',
  }
  const { document, audit } = await cancel(
    CASH_RETURN,
    { cashier: { active: true, activePortal: true } },
    { cashiercontrol: [OPEN_CASHIER], cashiercontrolmovement: [refund] },
  )
  // A return that is cancelled must leave nothing to spend, so its voucher counts as used up even
  // though it gave cash.
  expect(document).toMatchObject({ status: 'cancelled', exchange_voucher_used: 'S' })
  expect(audit).toMatchObject([['cancel-finished-return', { return_type: 'cash' }]])
  // The payout itself stays on record as a 'cash-refund'; the money comes back as a movement of
  // its own, a 'reinforcement', and there must be exactly one.
  const movements = await db.cashiercontrolmovement.where({ operation: 'reinforcement' }).toArray()
  expect(movements).toMatchObject([{ movetype: 'in', amount: 30, description: 'Estorno devolução doc. #00300001' }])
})

test('where each operator has a cashier of his own, the money goes back to where it came from', async () => {
  // Two cashiers are open, C of "ana" and E of "caio". The refund was paid from E, so a reversal
  // booked in C would leave both drawers with a wrong balance.
  const counter = await openTestSale({
    settings: { cashier: { active: true, activePortal: true, enableOperatorChange: true } },
    operator: { iduser: 'caio' },
    records: {
      document: [{ ...CASH_RETURN, iduser: 'caio' } as DocumentRecord],
      cashiercontrol: [OPEN_CASHIER, { idcashiercontrol: 'E', opened: hoursAgo(3), iduser: 'caio' }],
      cashiercontrolmovement: [
        {
          idcashiercontrolmovement: 'R',
          idcashiercontrol: 'E',
          operation: 'cash-refund',
          amount: 30,
          description: 'Devolução doc. #00300001',
        },
      ],
    },
  })
  await counter.dispatch(cancelFinishedDocument(CASH_RETURN as DocumentRecord, null))
  expect(await readResult(counter)).toMatchObject({ failure: null, document: { status: 'cancelled' } })
  const reversals = await db.cashiercontrolmovement.where({ operation: 'reinforcement' }).toArray()
  expect(reversals).toMatchObject([{ idcashiercontrol: 'E', amount: 30 }])
})

const VOUCHER_RETURN = { operation: 'sale-return', return_type: 'exchange-voucher' } as const
/**
 * A payment in sale 'E' made with the voucher of return 'D'. Whether it blocks the cancellation of
 * the return depends on the state of 'E'.
 */
const VOUCHER_PAYMENT = { iddocumentpayment: 'V', iddocument: 'E', iddocumentreturn: 'D', created: hoursAgo(0) }

test('a return can be cancelled again once the sale that its voucher paid is cancelled', async () => {
  // The payment row is still there, but its sale is cancelled and no longer counts. The return may
  // go, and its voucher is closed so that nobody spends it afterwards.
  const paidSale = { ...SALE, iddocument: 'E', status: 'cancelled' } as DocumentRecord
  const { document } = await cancel(VOUCHER_RETURN, {}, { document: [paidSale], documentpayment: [VOUCHER_PAYMENT] })
  expect(document).toMatchObject({ status: 'cancelled', exchange_voucher_used: 'S' })
})

test('a return whose voucher paid at another checkout stays as it is', async () => {
  const stored = { ...SALE, ...VOUCHER_RETURN } as DocumentRecord
  const counter = await openTestSale({ settings: { cashier: { active: false } }, records: { document: [stored] } })
  // Only the Portal knows of sale 'E' and the 5 it took. The local return shows an unused voucher,
  // so a check of this checkout's own records would let the cancellation through.
  await counter.portal.records('document', [
    { ...stored },
    {
      iddocument: 'E',
      operation: 'sale',
      status: 'active',
      documentpayment: [{ ...VOUCHER_PAYMENT, total_payment: 5 }],
    },
  ])
  await counter.dispatch(cancelFinishedDocument(stored, null))
  const { document, failure } = await readResult(counter)
  expect(document?.status).toBe('active')
  expect(failure).toMatch(/o vale-troca desta devolução já foi utilizado/)
})

const OTHER_SHIFT = /^Só é possível cancelar vendas realizadas após a última abertura/
/**
 * In the first case the sale is 9 hours old and lies in shift B, open from 12 to 8 hours ago. In
 * the second the only open cashier is not the seller's. The cash return has the general rule on
 * shifts switched off, and is still refused because no cashier is open to take the money.
 */
const REFUSALS: { name: string; document?: object; settings?: SettingsPatch; records?: Records; text: RegExp }[] = [
  {
    name: 'a sale of a cashier that was closed',
    document: { created: hoursAgo(9) },
    settings: { cashier: { active: true, activePortal: true } },
    records: { cashiercontrol: [OPEN_CASHIER, { idcashiercontrol: 'B', opened: hoursAgo(12), closed: hoursAgo(8) }] },
    text: OTHER_SHIFT,
  },
  {
    name: "another operator's sale, where each has a cashier of his own",
    document: { iduser: 'caio' },
    settings: { cashier: { active: true, activePortal: true, enableOperatorChange: true } },
    records: { cashiercontrol: [OPEN_CASHIER] },
    text: OTHER_SHIFT,
  },
  {
    name: 'a return whose voucher paid part of another sale',
    document: { ...VOUCHER_RETURN, exchange_voucher_used_value: 5 },
    text: /o vale-troca desta devolução já foi utilizado/,
  },
  {
    name: 'a cash return without its cashier',
    document: CASH_RETURN,
    settings: { cashier: { active: true, activePortal: true, blockCancelSaleOutsideOpenedCashier: false } },
    text: /^Só é possível cancelar uma devolução em dinheiro com o caixa/,
  },
  {
    name: 'a sale that the back office cancelled meanwhile',
    document: { status: 'cancelled' },
    text: /já foi cancelado/,
  },
]
for (const { name, document = {}, settings, records, text } of REFUSALS) {
  test(`${name} stays as it is`, async () => {
    const { failure, document: left, audit } = await cancel(document, settings, records)
    expect(failure).toMatch(text)
    // The status would not do as a check, since one of the cases starts out cancelled. The
    // `cancelled` field is absent from the stored records, so finding it would show that the
    // cancellation had written.
    expect(left).not.toHaveProperty('cancelled')
    // A refused attempt leaves no entry among the suspicious actions.
    expect(audit).toEqual([])
  })
}

test('goods and services of one sale are cancelled together, and its card goes back once', async () => {
  const group = { document_group: 'G', created: SALE.created }
  const service = { ...SALE, ...group, iddocument: 'S', operation: 'service' }
  // It has the same group but was created an hour earlier than the others. A shared
  // `document_group` alone therefore does not make a companion, and this one must stay active.
  const stranger = { ...SALE, ...group, iddocument: 'X', created: hoursAgo(2) }
  const { audit } = await cancel({ document_group: 'G' }, {}, { document: [service, stranger] })
  // One entry for both documents, which lists their ids, and not one for each.
  expect(audit).toEqual([
    ['cancel-finished-sale', { iddocument: 'D', iddocumentgroup: ['D', 'S'], iduserpermission: 'sup' }],
  ])
  // `bulkGet` answers in the order of the keys, so the statuses below belong to D, S and X.
  const left = await db.document.bulkGet(['D', 'S', 'X'])
  expect(left.map(document => document?.status)).toEqual(['cancelled', 'cancelled', 'active'])
  expect(left[0]?.cancelled).toBe(left[1]?.cancelled)
})

test('a deposit that had paid a part of a cancelled sale is not gone without a word', async () => {
  // The order with the deposit hangs on the goods, not on the document being cancelled, so the
  // notice must look through the whole group. The '<' in its code checks that the text is escaped
  // before it goes into the dialog's markup.
  const goods = {
    ...SALE,
    iddocument: 'G',
    document_group: 'g',
    id_customer_order: 'order',
    customer_order_code: '12<',
  }
  // Here `failure` holds a notice after a cancellation that succeeded, hence the name `told`.
  const { document, failure: told } = await cancel({ document_group: 'g' }, {}, { document: [goods as DocumentRecord] })
  expect(document?.status).toBe('cancelled')
  expect(told).toBe(
    'O sinal da encomenda <b>12&lt;</b> pagou uma parte desta venda.<br>Se ela não estiver de novo em "Encomendas com sinal", devolva-o ao cliente e lance a saída no caixa.',
  )
})

test('the customer at the counter keeps what was entered for him', async () => {
  const { dispatch, fill, sale } = await openTestSale({ settings: { cashier: { active: false } } })
  await db.document.add(SALE)
  // A sale is under way on screen, waiting for the answer whether the previous one is to be
  // cancelled.
  await fill({ productList: [makeLine()], saleStatus: is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION })
  await dispatch(cancelFinishedDocument(SALE, null))
  expect(await db.document.get('D')).toMatchObject({ status: 'cancelled' })
  // `[{}]` matches a list of exactly one line, whatever is in it. The status has to go back to
  // waiting for a product, or the open sale would be stuck in the question.
  expect(sale()).toMatchObject({ productList: [{}], saleStatus: is.STATUS_WAITING_PRODUCT })
})
