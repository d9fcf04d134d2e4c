// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { findExchangeVoucher } from '@/payment/portal/findExchangeVoucher'
import { isFinalizingSale } from '@/payment/records/finalizingFlag'
import { cancelFinishedDocument } from '@/sale/engine/cancellation/cancelFinishedDocument'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { printDocumentOnFinalize } from '@/sale/engine/document/printDocumentOnFinalize'
import { sendReceiptByEmail } from '@/sale/engine/document/sendReceiptByEmail'
import { checkRestoredSaleDuplicates } from '@/sale/engine/guard/duplicateSale'
import { makeLine, makePayment, openTestSale, type TestSaleOptions } from '@/sale/engine/openTestSale'
import { restoreSavedSale } from '@/sale/screen/restoreSavedSale'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'
import type { DocumentRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import type { PreSale, SceneSaleState } from '@/type/SceneSale'
import {
  OPERATION_BUDGET,
  OPERATION_SALE_RETURN,
  STATUS_CONFIRMING_DOCUMENT_PRINT,
  STATUS_WAITING_CUSTOMER_EMAIL,
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_SCREEN_PRINTER,
} from '@/type/sale'
import type { Portal } from '../../../../standins/portal'
import { finalizeSale } from './finalizeSale'
import { finishSaleEarly, nextFinalizeStatusEvent } from './postSale'
import { readAhead } from './readAhead'

/**
 * Fiscal numbering starts at 1, which is why the first coupon in the tests below is number 1. The
 * printer is off, so no question about printing stands between payment and the next sale.
 */
const STORE: SettingsPatch = {
  store: { stateCode: '35', cnpj: '11.222.333/0001-81' },
  fiscal: { active: true, documentSeries65: 1, nextDocumentNumber65: 1 },
  printer: { active: false },
}
/** What is synchronized again and again until the Portal knows it. */
const PATIENCE_MS = 15_000
const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1 }

/**
 * The current scene is read from the address, and one test below moves to another scene, so the
 * path is put back to Sale before each test.
 */
const goTo = (scene: string) => window.history.pushState(null, '', `/${scene}`)
beforeEach(() => goTo('Sale'))

/** A counter with its Portal, and a sale of R$ 10,00 that is paid in cash. */
async function openPaidSale({ settings, records }: TestSaleOptions = {}) {
  // The fiscal section is merged field by field, so a test may change one fiscal setting and keep
  // the series and numbers of STORE. Other sections that a test passes, such as printer, replace
  // those of STORE whole, and so do lists of records.
  const counter = await openTestSale({
    settings: { ...STORE, ...settings, fiscal: { ...STORE.fiscal, ...settings?.fiscal } },
    records: {
      product: [{ idproduct: 'rice', name: 'Arroz', active: 1 }],
      paymentmethod: [CASH],
      ...records,
    },
  })
  // The default line costs 10, so 15 received with 5 in change pays it exactly. The change also
  // makes the sale stop on the change screen.
  await counter.fill({ productList: [makeLine()], paymentList: [makePayment({ received: 15, change: 5 })] })
  return counter
}

test('a paid sale becomes one numbered document, and its change is shown', async () => {
  const { dispatch, sale } = await openPaidSale()
  const onSuccess = vi.fn()
  expect(await dispatch(finalizeSale({ onSuccess }))).toBe(true)

  const [document, ...others] = await db.document.toArray()
  expect(others).toEqual([])
  expect(document).toMatchObject({
    document_number: 1,
    model: '65',
    contingency: 0,
    total_document: 10,
    total_change: 5,
  })
  expect(await db.documentproduct.toArray()).toMatchObject([{ sequential: 1, total_item: 10 }])
  // finalizeSale has already answered true while the change is still on display.
  await expect.poll(() => sale().saleStatus).toBe(STATUS_WAITING_PAYMENT_CHANGE)

  // The next customer is already being served: what the sale owes to others is still settled, once.
  expect(onSuccess).not.toHaveBeenCalled()
  // onSuccess is held back for as long as the change is shown. Finishing early empties the sale
  // and lets the callback run, exactly once.
  await dispatch(finishSaleEarly())
  expect(sale().productList).toEqual([])
  expect(onSuccess).toHaveBeenCalledTimes(1)
})

test('payments keep the order in which they were made', async () => {
  const { dispatch, fill } = await openPaidSale()
  const values = [1, 2, 3, 4]
  await fill({ paymentList: values.map(value => makePayment({ value })) })
  await dispatch(finalizeSale())
  // The four rows come from a single finalization, so their created values must themselves follow
  // the order of payment for this sorting to give 1, 2, 3, 4.
  const stored = await db.documentpayment.orderBy('created').toArray()
  expect(stored.map(({ total_payment }) => total_payment)).toEqual(values)
})

test('the tax office gets the items in the order of the coupon, at once or after a contingency', async () => {
  const { dispatch, portal, fill } = await openPaidSale()
  const quantities = [1, 2, 3, 4, 5, 6, 7, 8]
  const productList = quantities.map(quantity => makeLine({ quantity }))
  // The quantities 1 to 8 add up to 36, at 10 each, which makes 360.
  await fill({ productList, paymentList: [makePayment({ value: 360 })] })
  // Dropping the first transmission pushes the sale into contingency, so one sale exercises both
  // routes to the Portal.
  await portal.script({ path: '/fiscal/transmit', drop: true })
  await dispatch(finalizeSale())
  const [now] = await portal.calls('/fiscal/transmit')
  // The transmission carries the quantities as text, while the later upload carries numbers nested
  // in the document. That explains the two different expectations.
  expect(now?.fields.arr_documentproduct).toMatchObject(quantities.map(quantity => ({ quantity: String(quantity) })))
  // The upload starts beside the next sale and is not awaited by finalizeSale, hence the poll.
  await expect.poll(() => portal.calls('/synchronize/document')).toHaveLength(1)
  const [later] = await portal.calls('/synchronize/document')
  const documentproduct = quantities.map(quantity => ({ quantity }))
  expect(later?.fields.document).toMatchObject([{ documentproduct }])
})

test('two presses at once store one sale', async () => {
  const { dispatch } = await openPaidSale()
  const results = await Promise.all([dispatch(finalizeSale()), dispatch(finalizeSale())])
  // The second press finds the first still running and answers false instead of waiting for it.
  expect(results).toEqual([true, false])
  expect(await db.document.count()).toBe(1)
})

test('the Portal refuses: the sale goes out in contingency with the number and key it was sent with', async () => {
  const { dispatch, portal } = await openPaidSale()
  await portal.script({ path: '/fiscal/transmit', status: 500, message: 'fora do ar' })
  await dispatch(finalizeSale())
  const [call] = await portal.calls('/fiscal/transmit')
  const sent = call?.fields.document as Record<string, string>
  const [document] = await db.document.toArray()
  // The key is compared with the one in the recorded request. A new key or number for the
  // contingency could leave two fiscal documents for one sale if the first request had been
  // accepted after all.
  expect(document).toMatchObject({ contingency: 1, document_number: 1, sale_key: sent.sale_key, synchronization: 1 })
  // The advanced counter must be in storage and not merely in memory, or a restart would hand out
  // number 1 again.
  expect(storage.getItem('settings')).toContain('"nextDocumentNumber65":2')
})

test('a sale that gets no number leaves nothing behind, and is no success', async () => {
  // With no series for coupons and a Portal that refuses, neither side can give the sale a number.
  const { dispatch, portal, sale } = await openPaidSale({ settings: { fiscal: { documentSeries65: null } } })
  await portal.script({ path: '/fiscal/transmit', status: 500, message: 'fora do ar' })
  const onSuccess = vi.fn()
  const onError = vi.fn()
  expect(await dispatch(finalizeSale({ onSuccess, onError }))).toBe(false)

  expect([await db.document.count(), await db.documentproduct.count(), await db.documentpayment.count()]).toEqual([
    0, 0, 0,
  ])
  expect(onError).toHaveBeenCalledTimes(1)
  expect(onSuccess).not.toHaveBeenCalled()
  // Unlike a sale refused by the checks further below, this one is also taken off the screen.
  expect(sale().productList).toEqual([])
})

test('a sale that could not be stored has used up no fiscal number', async () => {
  const { dispatch } = await openPaidSale()
  // The payment rows fail once, while the sale is being stored. Both counts must then be 0, which
  // shows that the document and its number reservation are undone together with the failed rows.
  vi.spyOn(db.documentpayment, 'bulkAdd').mockRejectedValueOnce(new Error('sem espaço'))
  expect(await dispatch(finalizeSale())).toBe(false)
  expect([await db.document.count(), await db.fiscalreservation.count()]).toEqual([0, 0])
  // The same sale may be tried again, and it gets number 1 because the failed try consumed none.
  expect(await dispatch(finalizeSale())).toBe(true)
  expect(await db.document.toArray()).toMatchObject([{ document_number: 1 }])
})

test('a sale is on the disk with its rows and its number before the tax office hears of it', async () => {
  const { dispatch, portal } = await openPaidSale()
  // The delay opens a window in which the database can be inspected while the tax office has not
  // answered yet.
  await portal.script({ path: '/fiscal/transmit', delayMs: 300 })
  // Not awaited here, since the test has to look at the state in the middle of the run.
  const finishing = dispatch(finalizeSale())
  await expect.poll(() => portal.calls('/fiscal/transmit')).toHaveLength(1)
  const [document] = await db.document.toArray()
  // The document itself stays without a number until the answer arrives. Number 1 is held
  // meanwhile by the reservation, whose key is built from the document's id.
  expect(document).toMatchObject({ synchronization: 0, document_number: null })
  expect([await db.documentproduct.count(), await db.documentpayment.count()]).toEqual([1, 1])
  expect(await db.fiscalreservation.get(`document:${document?.iddocument}`)).toMatchObject({ document_number: 1 })
  // Waiting for the rest keeps the running sale from spilling into the next test.
  await finishing
})

test('what changes while the amount is typed still counts for the sale', async () => {
  const { dispatch, sale } = await openPaidSale()
  // The read-ahead happens before the records change, so whatever it keeps is stale by the time of
  // finalizing.
  await readAhead(sale())
  const { saleAttemptId: sale_attempt_id } = sale()
  const details = JSON.stringify({ sale_attempt_id })
  // The release is tied to the sale through the attempt id inside its details text, and must show
  // up in the document's suspicious_action_ids.
  await db.table('suspiciousaction').add({ idsuspiciousaction: 'release', created: new Date(), details })
  await db.product.update('rice', { ncm: '10063021' })
  await dispatch(finalizeSale())
  expect(await db.document.toArray()).toMatchObject([{ suspicious_action_ids: ['release'] }])
  expect(await db.documentproduct.toArray()).toMatchObject([{ ncm: '10063021' }])
})

test('a sale that was registered while the amount was typed is not registered again', async () => {
  const { dispatch, sale, getState } = await openPaidSale()
  await readAhead(sale())
  const { saleAttemptId: sale_attempt_id } = sale()
  const registered = { iddocument: 'registered', created: new Date(), operation: 'sale', document_number: 7 }
  // The document shares the attempt id and is both numbered and synchronized, so it counts as this
  // very sale. It is added after the read-ahead, which means that finalizeSale has to look into
  // the database again.
  await db.table('document').add({ ...registered, sale_attempt_id, synchronization: 1 })
  expect(await dispatch(finalizeSale())).toBe(false)
  expect(await db.document.count()).toBe(1)
  expect(getState().HelperDialog.dialogs.at(-1)?.title).toBe('Venda já registrada')
})

test('what a power cut left without a number gives its identity to the document that replaces it', async () => {
  const { dispatch, sale } = await openPaidSale()
  const { saleAttemptId } = sale()
  // Unsynchronized and without a number, this document counts as an unfinished try of the same
  // attempt, not as a registered sale like the one in the test above.
  const leftBehind = {
    iddocument: 'first-try',
    created: new Date(),
    status: 'active',
    operation: 'sale',
    sale_attempt_id: saleAttemptId,
    synchronization: 0,
  }
  await db.table('document').add(leftBehind)
  await db.table('documentpayment').add({ iddocumentpayment: 'old', iddocument: 'first-try', total_payment: 10 })
  await dispatch(finalizeSale())

  // The id of the first try is kept and there is still a single document. Its old payment row must
  // be gone, or the sale would appear to be paid twice.
  expect(await db.document.toArray()).toMatchObject([{ iddocument: 'first-try', document_number: 1 }])
  expect((await db.documentpayment.toArray()).map(payment => payment.iddocumentpayment)).not.toContain('old')
})

test('what was paid beyond the total goes back as change', async () => {
  const { dispatch, fill } = await openPaidSale()
  // 4 + 8.5 makes 12.5 for a total of 10, so 2.5 is too much. It is taken from the second payment,
  // which is stored as 6 with 2.5 in change, while the first stays as it was.
  await fill({ paymentList: [makePayment({ value: 4, received: 4 }), makePayment({ value: 8.5, received: 8.5 })] })
  await dispatch(finalizeSale())
  const payments = await db.documentpayment.toArray()
  expect(payments.map(row => [row.total_payment, row.total_change]).sort()).toEqual([
    [4, 0],
    [6, 2.5],
  ])
})

/**
 * The messages are compared as parts of the dialog's text. A reversed card appears twice because a
 * paid quotation must be refused for it just like an ordinary sale.
 */
const REFUSALS: { name: string; sale: Partial<SceneSaleState>; message: string }[] = [
  { name: 'nothing in it', sale: { productList: [] }, message: 'O total deve ser maior zero.' },
  { name: 'nothing paid', sale: { paymentList: [] }, message: 'Deve haver ao menos 1 pagamento.' },
  {
    name: 'something still due',
    sale: { paymentList: [makePayment({ value: 4 })] },
    message: 'Ainda existe valor restante a ser pago.',
  },
  {
    name: 'a card that was given back',
    sale: { paymentList: [makePayment({ name: 'Crédito', tef_reversal: 'done' })] },
    message: 'O pagamento em Crédito já foi estornado.',
  },
  {
    name: 'a card that was given back, taken as a paid quotation,',
    sale: { operation: OPERATION_BUDGET, paymentList: [makePayment({ name: 'Crédito', tef_reversal: 'done' })] },
    message: 'O pagamento em Crédito já foi estornado.',
  },
  {
    name: 'a product without a name',
    sale: { productList: [makeLine({ product_name: ' - ' })] },
    message: 'Há um produto sem nome válido',
  },
]
for (const { name, sale: fields, message } of REFUSALS) {
  test(`a sale with ${name} stays on screen, and the operator reads why`, async () => {
    // Budgets with payment are switched on because one of the cases bills a quotation that carries
    // a payment.
    const settings = { budget: { active: true, enablePayment: true } }
    const { dispatch, fill, getState, sale } = await openPaidSale({ settings })
    await fill(fields)
    expect(await dispatch(finalizeSale())).toBe(false)
    expect(getState().HelperDialog.dialogs[0]?.text).toContain(message)
    // loading has to be false again, otherwise the operator could not correct the sale that stays
    // on screen.
    expect(sale()).toMatchObject({ finalizeFailed: true, loading: false })
    expect(await db.document.count()).toBe(0)
  })
}

test('an order billed from its own scene asks nobody anything, and the next may follow at once', async () => {
  const { dispatch, fill, getState, sale } = await openPaidSale({
    settings: { printer: { active: true, askBeforePrinting: true } },
  })
  // Outside the Sale scene there is no operator at the counter, so even the askBeforePrinting set
  // above must not raise a question.
  goTo('IFoodManager')
  const told: string[] = []
  const bill = () =>
    finalizeSale({
      // The callback notes whether a finalization is still marked as running. It must be over by
      // then, so that whoever is told may bill the next order right away.
      onSuccess: ({ document_number }) => {
        told.push(`${document_number}, em curso: ${isFinalizingSale()}`)
      },
      onError: error => {
        told.push(error?.message ?? '')
      },
    })
  await dispatch(bill())
  await expect.poll(() => told).toEqual(['1, em curso: false'])
  expect(sale()).toMatchObject({ productList: [], saleStatus: STATUS_WAITING_PRODUCT })

  // The second order has a line but no payment. Its refusal reaches onError and opens no dialog,
  // in contrast to the same refusal in the Sale scene.
  await fill({ productList: [makeLine()] })
  await dispatch(bill())
  expect(told.slice(1)).toEqual(['Deve haver ao menos 1 pagamento.'])
  expect(getState().HelperDialog.dialogs).toEqual([])
})

test('a screen printer that is off shows nothing, and asks nothing', async () => {
  // The inactive printer outweighs both the screen model and the wish to be asked.
  const printer = { active: false, model: 'screen', askBeforePrinting: true } as const
  const { dispatch, fill, sale } = await openPaidSale({ settings: { printer } })
  // A payment without change replaces the default one, so the change screen does not hold the sale
  // and it goes straight on to the next.
  await fill({ paymentList: [makePayment()] })
  await dispatch(finalizeSale())
  expect(sale()).toMatchObject({ productList: [], saleStatus: STATUS_WAITING_PRODUCT })
})

test('what goes wrong after the sale is registered is no failure of the sale', async () => {
  const { dispatch, fill, getState, sale } = await openPaidSale()
  await fill({ preSaleListForPayment: [{ idpresale: 'table-12', identificator: '12' } as PreSale] })
  // Closing the pre-sale fails after the document is stored. The sale must still answer true and
  // go on to its change, with neither onError nor a dialog.
  vi.spyOn(db.presale, 'put').mockRejectedValueOnce(new Error('sem espaço'))
  const onError = vi.fn()
  expect(await dispatch(finalizeSale({ onError }))).toBe(true)
  expect(onError).not.toHaveBeenCalled()
  expect(getState().HelperDialog.dialogs).toEqual([])
  expect(sale().saleStatus).toBe(STATUS_WAITING_PAYMENT_CHANGE)
})

test('the coupon that was asked for on screen is still there when the next sale begins', async () => {
  const { dispatch, fill, sale } = await openPaidSale({
    settings: { printer: { active: true, model: 'screen', askBeforePrinting: true } },
  })
  // Without change to show, the question about printing is the first thing that follows the sale.
  await fill({ paymentList: [makePayment()] })
  await dispatch(finalizeSale())
  expect(sale().saleStatus).toBe(STATUS_CONFIRMING_DOCUMENT_PRINT)
  // Printing on a screen printer puts the coupon into the sale state, the same state that is reset
  // for the next customer.
  await dispatch(printDocumentOnFinalize(sale().idDocument ?? ''))
  await dispatch(nextFinalizeStatusEvent())
  // The product list is already empty while the coupon survives the reset, and the status tells
  // that the screen printer is still open.
  expect(sale()).toMatchObject({ productList: [], saleStatus: STATUS_WAITING_SCREEN_PRINTER })
  expect(sale().printerScreenContent).toContain('Produto rice')
  // Closing the screen printer is what finally removes the coupon.
  await dispatch(finishSaleEarly())
  expect(sale().printerScreenContent).toBeNull()
})

// The sale leaves exactly 10 in the drawer. A limit of 10 already warns and 10.01 does not, so the
// limit counts as reached when it is equalled.
test.each([
  { maxCashForBleed: 10, told: ['Atenção'] },
  { maxCashForBleed: 10.01, told: [] },
])(
  'a drawer with R$ 10,00 under a limit of $maxCashForBleed that blocks no sale: $told',
  async ({ told, ...limit }) => {
    const [opened, created] = [new Date(), new Date()]
    const { dispatch, fill, sale, getState } = await openPaidSale({
      settings: { cashier: { active: true, activePortal: true, ...limit } },
      records: {
        paymentmethod: [{ ...CASH, cashieropen: 1 }],
        cashiercontrol: [{ idcashiercontrol: 'shift', iduser: 'ana', opened, created }],
      },
    })
    await fill({ paymentList: [makePayment()] })
    await dispatch(finalizeSale())
    expect(getState().HelperDialog.dialogs.map(({ title }) => title)).toEqual(told)
    // The gate stays null because blockOnBleedLimit is not set: the operator is warned, yet may go
    // on selling.
    expect(sale().bleedGate).toBeNull()
  },
)

test.each([true, false])(
  'a full drawer takes no digit of the code that is typed over the change (blocks sales: %s)',
  async blockOnBleedLimit => {
    // The sale brings 10 into a drawer limited to 5, so the limit is exceeded whether or not it
    // blocks sales.
    const { dispatch, sale, getState } = await openPaidSale({
      settings: { cashier: { active: true, activePortal: true, blockOnBleedLimit, maxCashForBleed: 5 } },
      records: { paymentmethod: [{ ...CASH, cashieropen: 1 }], cashiercontrol: [OPEN_CASHIER] },
    })
    await dispatch(finalizeSale())
    expect(sale().saleStatus).toBe(STATUS_WAITING_PAYMENT_CHANGE)
    // Neither the change screen nor the step after it may raise a gate or a dialog, since either
    // would catch the digits being typed for the next product.
    await dispatch(finishSaleEarly())
    expect(sale()).toMatchObject({ saleStatus: STATUS_WAITING_PRODUCT, bleedGate: null })
    expect(getState().HelperDialog.dialogs).toEqual([])
  },
)

test('a receipt by e-mail is of the sale just paid, not of a coupon printed again before it', async () => {
  const { dispatch, fill, sale, portal } = await openPaidSale({
    settings: { printer: { active: true, askBeforePrinting: true } },
  })
  // This stands for a coupon printed before the sale. If it survived finalizing, the e-mail would
  // be built from it.
  const printerScreenDocument = { iddocument: 'earlier' } as DocumentRecord
  await fill({ paymentList: [makePayment()], printerScreenDocument, customerEmail: 'ana@exemplo.com.br' })
  await dispatch(finalizeSale())
  // The status is set by hand to reach the e-mail step directly, without going through the print
  // question.
  await fill({ saleStatus: STATUS_WAITING_CUSTOMER_EMAIL })
  await dispatch(sendReceiptByEmail())
  expect((await portal.calls('/send-email'))[0]?.fields.body).toContain('Produto rice')
  // Sending the receipt ends the sale, and the screen is cleared a little later, hence the poll.
  await expect.poll(() => sale().productList).toEqual([])
})

test('a voucher for bottles that was used in part leaves a receipt for the rest', async () => {
  const { dispatch, fill, sale } = await openPaidSale({ settings: { printer: { active: true, model: 'screen' } } })
  // Voucher 122 has 3 − 1 − 2 = 0 bottles left and gets no slip; voucher 123 has 3 − 1 = 2 left.
  const bottles = { idproduct: 'bottle', price: 1, quantity: 3, used: 1 }
  await fill({
    ignoreDocumentPrint: true,
    returnableProductList: [
      { ...bottles, sequential: 122, returned: 2 },
      { ...bottles, sequential: 123, productname: 'Garrafa' },
    ],
  })
  await dispatch(finalizeSale())
  // The s flag lets the pattern run across the line breaks of the slip. The voucher number is
  // expected padded to eight digits.
  await expect.poll(() => sale().printerScreenContent).toMatch(/Garrafa.*Quantidade: 2.*\*00000123\*/s)
})

/**
 * Reads the Portal's own fiscal records, which show whether a number was issued twice or
 * cancelled, something the local database cannot prove.
 */
const readFiscalStates = async (portal: Portal) =>
  (await portal.records('fiscal')).map(({ documentnumber, fiscalstatus }) => [documentnumber, fiscalstatus])

/**
 * Model 55 has a series and a counter of its own beside those of model 65. The always mode takes
 * effect for a sale with the buyer's CPF, which is why BUYER goes with it.
 */
const ALWAYS_NFE: SettingsPatch = { fiscal: { nfeForCpfMode: 'always', documentSeries55: 1, nextDocumentNumber55: 1 } }
const BUYER = { customerCpfCnpj: '529.982.247-25' }

test.each([
  { name: 'a coupon', settings: {}, buyer: {} },
  { name: 'an NF-e', settings: ALWAYS_NFE, buyer: BUYER },
])('$name that the tax office authorized unheard before a power cut is finished by the next start', async kind => {
  const { dispatch, fill, portal, sale } = await openPaidSale({ settings: kind.settings })
  await fill({ ...kind.buyer, saleStatus: STATUS_WAITING_PAYMENT_METHOD })
  // The copy is taken before finalizing, as it would lie in storage when the power goes.
  const lastSaved = JSON.stringify(sale())
  await dispatch(finalizeSale())
  const [stored] = await db.document.toArray()
  // Blanking these fields turns the stored document back into one whose answer never arrived,
  // while the Portal keeps the authorization it gave.
  const unanswered = { document_number: null, sale_key: null, sale_protocol: null, fiscal_status: null }
  await db.document.update(stored?.iddocument ?? '', { ...unanswered, synchronization: 0 })
  storage.setItem('lastSceneSaleState', lastSaved)
  // The restore is started but not awaited, so that the cancellation below comes while it may
  // still be at work.
  dispatch(restoreSavedSale())
  // Whoever cancels at once cancels the next sale.
  await dispatch(cancelOpenSale(null))
  // The restored sale is finished under its old id with number 1. The cancellation that followed
  // must not have touched it.
  expect(await db.document.toArray()).toMatchObject([{ iddocument: stored?.iddocument, document_number: 1 }])
  expect(await db.documentpayment.count()).toBe(1)
  // A single authorized record shows that the restart neither sent a second document nor voided
  // the first.
  expect(await readFiscalStates(portal)).toEqual([[1, 'authorized']])
})

test('a sale that fails after it was stored leaves nothing behind, and may be changed', async () => {
  const { dispatch, fill } = await openPaidSale()
  const billed = { iddocument: 'budget', created: new Date(), operation: 'budget', document_number: 3 }
  await db.table('document').add({ ...billed, status: 'active' })
  await fill({ budgetOringinId: 'budget' })
  // The first movement write succeeds and the second fails, so the error strikes when the sale is
  // already stored. Both replies are used up once, and the retry below writes for real.
  vi.spyOn(db.cashiercontrolmovement, 'bulkPut')
    .mockResolvedValueOnce('')
    .mockRejectedValueOnce(new Error('sem espaço'))
  expect(await dispatch(finalizeSale())).toBe(false)
  // The budget that the sale was made from is active again, so it can still be billed.
  expect(await db.document.toArray()).toMatchObject([{ operation: 'budget', status: 'active' }])

  // The changed sale totals 20. Finding one sale with that total shows that nothing of the first
  // try for 10 was kept or reused.
  await fill({ productList: [makeLine({ quantity: 2 })], paymentList: [makePayment({ value: 20 })] })
  expect(await dispatch(finalizeSale())).toBe(true)
  expect(await db.document.where({ operation: 'sale' }).toArray()).toMatchObject([{ total_document: 20 }])
})

/**
 * An earlier test refers to this constant too, which works because test bodies run after the whole
 * module has loaded.
 */
const OPEN_CASHIER = { idcashiercontrol: 'shift', opened: new Date(), created: new Date(), iduser: 'ana' }
test('what is given back under an NF-e that the tax office numbers anew is still found by its old number', async () => {
  const { dispatch, fill, portal } = await openPaidSale({
    settings: {
      cashier: { active: true, activePortal: true },
      fiscal: { nfeOnSaleReturnMode: 'always', documentSeries55: 1, nextDocumentNumber55: 500 },
      saleReturn: { active: true },
    },
    records: { paymentmethod: [CASH], cashiercontrol: [OPEN_CASHIER] },
  })
  await dispatch(finalizeSale())
  const [origin] = await db.document.toArray()
  await dispatch(finishSaleEarly())
  // Another checkout is further ahead, and the answer that tells so gets lost.
  await portal.records('fiscal', [{ fiscalmodel: '55', documentseries: 1, documentnumber: 700 }])
  // Both kinds of return are tried because they are traced differently later: the cash refund by
  // its drawer movement, the voucher by the number on the customer's paper.
  for (const returnType of ['cash', 'exchange-voucher']) {
    // The Portal handles the request but its answer is lost, so the checkout goes on with its own
    // numbers, 500 and 501.
    await portal.script({ path: '/fiscal/transmit', lose: true })
    const returnOriginDocument = origin as unknown as SceneSaleState['returnOriginDocument']
    const back = { operation: OPERATION_SALE_RETURN, returnType, returnOriginDocument, returnNfeRequested: true }
    await fill({ ...back, ...BUYER, productList: [makeLine()], paymentList: [] } as Partial<SceneSaleState>)
    await dispatch(finalizeSale())
    await dispatch(finishSaleEarly())
  }
  const readReturns = () => db.document.where({ operation: 'sale-return' }).sortBy('created')
  expect((await readReturns()).map(({ document_number }) => document_number)).toEqual([500, 501])
  // Synchronizing is repeated until the Portal's numbers arrive: it already knows 700, so the two
  // returns become 701 and 702.
  await vi.waitFor(async () => {
    await dispatch(synchronizeDocument())
    expect((await readReturns()).map(({ document_number }) => document_number)).toEqual([701, 702])
  }, PATIENCE_MS)

  const [refunded, voucher] = await readReturns()
  // The customer's paper still says 501, and that must lead to the document now numbered 702.
  expect(await dispatch(findExchangeVoucher('501'))).toMatchObject({ iddocument: voucher?.iddocument })
  await dispatch(cancelFinishedDocument(refunded as DocumentRecord, null))
  // The refund took 10 out and its cancellation puts 10 back, so the movement was found despite
  // the new number. The voucher adds no movement, since no cash left the drawer for it.
  const movements = await db.cashiercontrolmovement.orderBy('created').toArray()
  expect(movements.map(({ movetype, amount }) => [movetype, amount])).toEqual([
    ['out', 10],
    ['in', 10],
  ])
})

const WASH = makeLine({ idproduct: 'wash', item_kind: 'service' })

test.each<{ name: string; fields: Partial<SceneSaleState> }>([
  { name: 'services alone', fields: { productList: [WASH] } },
  { name: 'a budget', fields: { operation: OPERATION_BUDGET, paymentList: [] } },
])('$name that came back after a power cut, although stored, are not stored again', async ({ fields }) => {
  const { dispatch, fill, sale } = await openPaidSale({
    settings: { budget: { active: true }, serviceOrder: { active: true, posSale: true } },
    records: {
      product: [
        { idproduct: 'rice', name: 'Arroz', active: 1 },
        { idproduct: 'wash', name: 'Lavagem', active: 1, item_kind: 'service' },
      ],
    },
  })
  await fill(fields)
  // The snapshot keeps the attempt id, the trait by which a restored sale can be recognized as
  // stored.
  const lastSaved = sale()
  expect(await dispatch(finalizeSale())).toBe(true)
  // Filling the snapshot back in imitates the restart. It is done twice, because finalizing and
  // the duplicate check each have to recognize the sale on their own.
  await fill(lastSaved)
  expect(await dispatch(finalizeSale())).toBe(false)
  await fill(lastSaved)
  expect(await dispatch(checkRestoredSaleDuplicates())).toBe(true)
  expect(await db.document.count()).toBe(1)
})

test('a return that comes back after a power cut, although it was stored, is not paid out again', async () => {
  const { dispatch, fill, sale, getState } = await openPaidSale({
    settings: { cashier: { active: true, activePortal: true }, saleReturn: { active: true } },
    records: { paymentmethod: [CASH], cashiercontrol: [OPEN_CASHIER] },
  })
  await fill({ operation: OPERATION_SALE_RETURN, returnType: 'cash', paymentList: [] })
  const lastSaved = sale()
  expect(await dispatch(finalizeSale())).toBe(true)
  await fill(lastSaved)
  // The check answers true when it has found the sale among the stored ones; it then clears the
  // screen and tells the operator so.
  expect(await dispatch(checkRestoredSaleDuplicates())).toBe(true)
  expect(sale().productList).toEqual([])
  expect(getState().HelperDialog.dialogs.at(-1)?.text).toContain('já foi finalizada na devolução nº')
  // A single outgoing movement of 10 proves that the refund was not paid a second time.
  expect(await db.cashiercontrolmovement.toArray()).toMatchObject([{ movetype: 'out', amount: 10 }])
})

test('an NF-e issued while the line is down has its customer’s address, without which he is taxed as from here', async () => {
  const { dispatch, fill, portal } = await openPaidSale({ settings: ALWAYS_NFE })
  const selectedCustomer = { idcustomer: 'joana', name: 'Joana Alves', cpfcnpj: '52998224725', stateabbr: 'MG' }
  await fill({ ...BUYER, selectedCustomer })
  // The pattern covers every path, so lookups fail as well as the transmission, and the address
  // has to come from what the checkout already holds.
  await portal.script({ path: '/*', drop: true, times: 5 })
  await dispatch(finalizeSale())
  const [document] = await db.document.toArray()
  expect(document).toMatchObject({ model: '55', contingency: 1, customer_name: 'Joana Alves' })
  expect(document?.customer_address_data).toContain('MG')
})

test('without fiscal documents each sale still gets a number of its own, also when the old ones are gone', async () => {
  const { dispatch, fill } = await openPaidSale({
    settings: { fiscal: { active: false, nfeForCpfMode: 'always' }, general: { terminalNumber: 3 } },
  })
  // The buyer's CPF together with the always mode would ask for an NF-e, but with fiscal documents
  // off no model may be set.
  await fill({ customerCpfCnpj: '529.982.247-25' })
  await dispatch(finalizeSale())
  const [document] = await db.document.toArray()
  // The number starts with the terminal, 003 for terminal 3, followed by a five-digit counter.
  expect(document).toMatchObject({ document_number: '00300001', synchronization: 1 })
  // Its paper must not call itself an invoice.
  expect(document?.model).toBeUndefined()
  // With the stored documents gone, the next number still has to be 00300002, so the counter must
  // not depend on them.
  await db.document.clear()
  await dispatch(finishSaleEarly())
  await fill({ productList: [makeLine()], paymentList: [makePayment()] })
  await dispatch(finalizeSale())
  expect(await db.document.toArray()).toMatchObject([{ document_number: '00300002' }])
})

test('a new computer goes on behind the vouchers that the old one gave out', async () => {
  const { dispatch, fill, portal } = await openPaidSale({ settings: { general: { terminalNumber: 3 } } })
  const givenOut = ['00300001', '00300002', '00300003'].map(document_number => ({
    iddocument: document_number,
    operation: 'sale-return',
    document_number,
    total_document: 30,
  }))
  // The Portal knows three vouchers of terminal 3 that this computer's own database has never
  // seen.
  await portal.records('document', givenOut)
  const numbers = []
  // The first return can ask the Portal and continues at 4. The second is made with the line down
  // and must go on to 5 from what is known locally.
  for (const isOffline of [false, true]) {
    if (isOffline) await portal.script({ path: '/document/*', drop: true })
    await fill({
      operation: OPERATION_SALE_RETURN,
      returnType: 'exchange-voucher',
      productList: [makeLine()],
      paymentList: [],
    })
    await dispatch(finalizeSale())
    // The numbers are texts of equal length, so sorting them as text puts the highest last.
    numbers.push(
      (await db.document.toArray())
        .map(document => document.document_number)
        .sort()
        .at(-1),
    )
    await dispatch(finishSaleEarly())
  }
  expect(numbers).toEqual(['00300004', '00300005'])
})

test('two budgets never share a number, and need no payment', async () => {
  const taken = { iddocument: 'old', created: new Date(), operation: 'budget', document_number: 5, status: 'active' }
  // The counter points at 5, which a stored budget already uses. The new budget must skip to 6 and
  // leave the counter at 7.
  const { dispatch, fill, getState } = await openPaidSale({
    settings: { budget: { active: true, nextBudgetNumber: 5 } },
    records: { document: [taken as never] },
  })
  await fill({ operation: OPERATION_BUDGET, paymentList: [] })
  await dispatch(finalizeSale())
  expect((await db.document.toArray()).map(document => document.document_number).sort()).toEqual([5, 6])
  expect(getState().HelperSettings.budget.nextBudgetNumber).toBe(7)
})
