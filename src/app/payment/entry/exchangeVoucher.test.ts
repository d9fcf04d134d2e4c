// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { buildDocumentPayment } from '@/payment/finalize/buildDocumentPayment'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { findExchangeVoucher } from '@/payment/portal/findExchangeVoucher'
import { cancelFinishedDocument } from '@/sale/engine/cancellation/cancelFinishedDocument'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleLocked } from '@/sale/engine/state/runSaleCommand'
import { synchronizeDocumentCancellation } from '@/sync/download/synchronizeDocumentCancellation'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'
import type { DocumentRecord, PaymentMethodRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import {
  OPERATION_SALE_RETURN,
  RETURNTYPE_CASH,
  STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER,
  STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT,
  STATUS_WAITING_PAYMENT_METHOD,
} from '@/type/sale'
import { decodePrintout } from '../../../../standins/printer/decodePrintout'
import { stubShell } from '../../../../standins/shell/stubShell'
import { cancelPayment } from './cancelPayment'
import {
  cancelExchangeVoucherRemainder,
  keepExchangeVoucherRemainder,
  payWithExchangeVoucher,
  refundExchangeVoucherRemainder,
} from './exchangeVoucher'
import { selectPaymentMethod } from './selectPaymentMethod'

/**
 * Plays through sales paid with an exchange voucher and checks both the state of the sale and what
 * is stored on the voucher. A test starts from `openVoucherSale`, which stores a return and leaves
 * the sale waiting for a voucher number; `pay` then enters the number and `begin` sets up the next
 * sale. The voucher record in `db` is shared by the sales of one test, so an earlier sale lowers
 * the balance a later one meets. Records and scripted answers at the Portal stand for what other
 * checkouts did.
 */
const EXCHANGE: PaymentMethodRecord = { idpaymentmethod: 'voucher', active: 1, name: 'Vale-troca', type: 'exchange' }
/**
 * Carries no used value, so its whole 100 can be spent unless a test overrides a field.
 */
const RETURN: Partial<DocumentRecord> = {
  iddocument: 'return',
  created: new Date(),
  operation: 'sale-return',
  status: 'active',
  document_number: '00100007',
  return_type: 'exchange-voucher',
  total_document: 100,
}

/** A sale that waits for the number of a voucher; the store gave back goods worth R$ 100,00. */
async function openVoucherSale(price: number, voucher: Partial<DocumentRecord> = {}, settings: SettingsPatch = {}) {
  // The passed settings are spread last, so a test can override even the switched-off cashier.
  const counter = await openTestSale({
    settings: { cashier: { active: false }, ...settings },
    records: {
      paymentmethod: [EXCHANGE],
      product: [{ idproduct: 'rice', active: 1, name: 'Arroz 5 kg', price }],
      document: [{ ...RETURN, ...voucher }],
    },
  })
  // Touches only the state of the sale, not the stored voucher: a second call meets whatever
  // balance the first sale left.
  const begin = () =>
    counter.fill({
      productList: [makeLine({ price })],
      paymentMethodList: [EXCHANGE],
      selectedPaymentMethodIndex: 0,
      saleStatus: STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT,
    })
  await begin()
  // The default number lacks the leading zeros of the stored 00100007, so each such payment also
  // shows that the short form is found.
  return { ...counter, begin, pay: (number = '100007') => counter.dispatch(payWithExchangeVoucher(number)) }
}

/**
 * A deleted voucher gives a pair of undefined instead of an exception, so the comparison itself
 * fails.
 */
const readVoucher = async () => {
  const { exchange_voucher_used_value: value, exchange_voucher_used: isUsed } = (await db.document.get('return')) ?? {}
  return [value, isUsed]
}
/**
 * Compared with `toEqual`, the pairs also fix how many payments were stored, not just their
 * values.
 */
const readPayments = async () =>
  (await db.documentpayment.toArray()).map(({ iddocumentreturn, total_payment }) => [iddocumentreturn, total_payment])

test('what a sale leaves of a voucher pays another one', async () => {
  const { dispatch, sale, begin, pay } = await openVoucherSale(60)
  // 60 of 100 would leave 40, so the sale stops for a decision and nothing is written to the
  // voucher yet.
  await pay()
  expect(sale()).toMatchObject({
    saleStatus: STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER,
    exchangeVoucherRemainder: { balance: 100, paymentValue: 60, remainder: 40 },
  })
  await dispatch(cancelExchangeVoucherRemainder())
  expect(sale()).toMatchObject({ saleStatus: STATUS_WAITING_PAYMENT_METHOD, paymentList: [] })

  await pay()
  // Sent together like a double touch: only one of them may find the remainder, or the voucher
  // would pay 60 twice.
  await Promise.all([dispatch(keepExchangeVoucherRemainder()), dispatch(keepExchangeVoucherRemainder())])
  expect(await readPayments()).toEqual([['return', 60]])
  // The flag stays null while 40 can still be spent.
  expect(await readVoucher()).toEqual([60, null])

  await begin()
  // This sale of 60 meets a balance of 40. The voucher pays all of it without a question, and the
  // used value goes from 60 to 100.
  await pay()
  expect(await readVoucher()).toEqual([100, 'S'])
})

test('until the voucher has paid, no key goes on with the sale', async () => {
  // At a price of 10 the first round leaves 90 on the voucher, so the second round has a remainder
  // to decide on, too.
  const { dispatch, getState, begin, pay } = await openVoucherSale(10)
  for (const decide of [keepExchangeVoucherRemainder, refundExchangeVoucherRemainder]) {
    await begin()
    await pay()
    // Not awaited, because the lock has to be there as soon as the dispatch returns, before any
    // stored write has finished.
    const paying = dispatch(decide())
    expect(isSaleLocked(getState)).toBe(true)
    // Lets the command end before the next round replaces the sale under it.
    await paying
  }
})

test('what is left is printed; nobody waits for a printer that does not answer', async () => {
  const jobs: string[] = []
  const request = async (name: string, data: { bytes: string }) => {
    if (name !== 'print_raw') return undefined
    jobs.push(data.bytes)
    // A promise that never settles plays the silent printer. If the command awaited the print job,
    // the test would hang at the keep step.
    return new Promise(() => {})
  }
  stubShell(request)
  const printer = { active: true, model: 'escpos', connection: 'network', address: '10.0.0.9', columns: 48 } as const
  // 2100.50 less 1060 leaves 1040.50; amounts above a thousand also show the thousands separator
  // on the receipt.
  const { dispatch, pay } = await openVoucherSale(1060, { total_document: 2100.5 }, { printer })
  await pay()
  await dispatch(keepExchangeVoucherRemainder())
  expect(await readPayments()).toEqual([['return', 1060]])
  // The job is a string with one character per byte, which latin1 turns back into the same bytes.
  const text = decodePrintout(Buffer.from(jobs[0], 'latin1')).lines.join('\n')
  // The remaining balance is matched across a line break: its label stands on one line and the
  // indented amount on the next.
  for (const line of [
    /^ +SALDO DO VALE-TROCA/m,
    /^Cupom de devolucao: 00100007/m,
    /^Valor do vale-troca: R\$ 2\.100,50/m,
    /^Utilizado nesta compra: R\$ 1\.060,00/m,
    /Saldo restante: *\n +R\$ 1\.040,50/,
    /^ +APRESENTE ESSE CUPOM PARA USAR O SALDO/m,
  ]) {
    expect(text).toMatch(line)
  }
})

test('a voucher that is worth less pays its part, once; taken back it is worth it again', async () => {
  // With 80 of 100 used, 20 is left for a sale of 150. That leaves no remainder to ask about, 130
  // still to pay and a used-up voucher.
  const { dispatch, sale, pay } = await openVoucherSale(150, { exchange_voucher_used_value: 80 })
  await pay()
  expect(sale().paymentList).toMatchObject([{ iddocumentreturn: 'return', value: 20 }])
  expect([sale().totalRemaining, ...(await readVoucher())]).toEqual([130, 100, 'S'])

  // The voucher is empty by now, but the check for the same sale comes before the one for the
  // balance, so the message names this sale.
  await pay()
  expect(sale().interactiveError).toBe('Vale-troca já utilizado nessa venda.')
  // Pressed twice it comes back once.
  dispatch(cancelPayment(0))
  dispatch(cancelPayment(0))
  // The cancellations were not awaited, so the state is polled until they have taken effect.
  await expect.poll(() => sale().saleStatus).toBe(STATUS_WAITING_PAYMENT_METHOD)
  await expect.poll(() => sale().paymentList).toEqual([])
  // 100 less the 20 given back is 80, and the flag is cleared. Giving it back twice would have
  // left 60.
  expect(await readVoucher()).toEqual([80, null])
})

test('what another checkout has taken from a voucher is gone here, too', async () => {
  // The local record knows of no use. Only the Portal's sale, which took 70, can bring the payment
  // down to 30.
  const { portal, sale, pay } = await openVoucherSale(60)
  const payment = { iddocumentreturn: 'return', total_payment: 70 }
  await portal.records('document', [
    RETURN,
    { iddocument: 'other', operation: 'sale', status: 'active', documentpayment: [payment] },
  ])
  await pay()
  expect(sale().paymentList).toMatchObject([{ value: 30 }])
})

test('what another checkout gives back to a voucher is there again here, too', async () => {
  // The price of 30 is just what the other checkout's 70 leaves, so the first payment uses the
  // voucher up without a question.
  const { portal, sale, begin, pay } = await openVoucherSale(30)
  const payment = { iddocumentreturn: 'return', total_payment: 70 }
  const other = { iddocument: 'other', operation: 'sale', status: 'active', documentpayment: [payment] }
  await portal.records('document', [RETURN, other])
  await pay()
  // The cancellation frees the 70 of the other sale, while the 30 paid here stays used: hence a
  // balance of 70 in the next sale.
  await portal.records('documentcancellation', [{ iddocument: 'other' }])
  await begin()
  await pay()
  expect(sale()).toMatchObject({ exchangeVoucherRemainder: { balance: 70, paymentValue: 30 } })
})

test("another checkout's voucher pays once, also before the Portal hears of the sale", async () => {
  const { dispatch, portal, sale, begin, pay } = await openVoucherSale(60)
  await portal.records('document', [RETURN])
  // Uploads are dropped for the whole test, so the Portal goes on reporting the voucher as unused.
  await portal.script({ path: '/synchronize/document', times: Number.POSITIVE_INFINITY, drop: true })
  // Without the local record the voucher has to be looked up at the Portal, like one issued by
  // another checkout.
  await db.document.delete('return')
  await pay()
  await dispatch(keepExchangeVoucherRemainder())
  await begin()
  await pay()
  // The Portal would still grant 100. The 60 stored here but not uploaded has to be subtracted,
  // which leaves 40.
  expect(sale().paymentList).toMatchObject([{ value: 40 }])
})

test("another checkout's voucher is worth less while it pays a part of an open comanda", async () => {
  const { dispatch, portal } = await openVoucherSale(60)
  await portal.records('document', [RETURN])
  await db.document.delete('return')
  const payments = [makePayment({ iddocumentreturn: 'return', value: 70 })]
  // The comanda is no sale yet, so its payment stands only in the presale table and has to be
  // counted from there.
  await db.table('presale').add({ idpresale: 'comanda-12', paymentList: payments })
  expect(await dispatch(findExchangeVoucher('100007'))).toMatchObject({ exchange_voucher_used_value: 70 })
})

test('a voucher is worth again what a cancelled sale had taken from it', async () => {
  const { dispatch, portal, pay } = await openVoucherSale(60, {}, { saleReturn: { enableCashReturn: true } })
  await portal.records('document', [{ ...RETURN, documentproduct: [{}] }])
  await pay()
  // The sale takes 60 and the other 40 is paid out, so the voucher counts as fully used before the
  // cancellation.
  await dispatch(refundExchangeVoucherRemainder())
  const [document] = await db.document.where({ operation: 'sale' }).toArray()
  // Gives back only the 60 that the sale had taken; the 40 handed out stays used.
  await dispatch(cancelFinishedDocument(document, null))
  // The rest went out in cash.
  expect(await readVoucher()).toEqual([40, null])
  // Forces the next lookups to the Portal, which has to arrive at the same 40.
  await db.document.delete('return')
  const readAtPortal = async () => {
    // Each poll uploads first, since the Portal can count neither the sale nor its cancellation
    // before it has them.
    await dispatch(synchronizeDocument())
    return (await dispatch(findExchangeVoucher('100007')))?.exchange_voucher_used_value
  }
  await expect.poll(readAtPortal).toBe(40)
})

test('a voucher is worth again what the back office cancelled', async () => {
  const { dispatch, portal, pay } = await openVoucherSale(60)
  await pay()
  await dispatch(keepExchangeVoucherRemainder())
  expect(await readVoucher()).toEqual([60, null])
  // The sale got its id when it was finished, so the cancellation has to read it from the
  // database.
  const [{ iddocument }] = await db.document.where({ operation: 'sale' }).toArray()
  await portal.records('documentcancellation', [{ iddocument }])
  // Asked for everything, the Portal names the same one again.
  for (let pass = 0; pass < 2; pass += 1) await dispatch(synchronizeDocumentCancellation(true))
  // The first pass gives back the 60; the second must recognise the sale as already cancelled and
  // leave the used value at 0.
  expect(await readVoucher()).toEqual([0, null])
})

test('a budget that was billed in vain keeps the voucher that paid it', async () => {
  const { dispatch, fill } = await openVoucherSale(60, { exchange_voucher_used_value: 60 })
  // `iddocument` ties the payment to the stored budget, which outlives the open sale.
  const paid = makePayment({ iddocument: 'budget', iddocumentreturn: 'return', value: 60 })
  await fill({ paymentList: [paid], budgetOringinId: 'budget' })
  // Dropping the open sale must not release the 60, because the budget still counts as paid with
  // it.
  await dispatch(cancelOpenSale(null))
  expect((await readVoucher())[0]).toBe(60)
})

test('a budget that is cancelled gives a voucher no second time what it had back already', async () => {
  // The order matters: the payment is taken back, the voucher is spent elsewhere, and only then is
  // the budget cancelled.
  const { dispatch, fill, sale } = await openVoucherSale(60, { exchange_voucher_used_value: 60 })
  const budget = { iddocument: 'budget', operation: 'budget', status: 'active', created: new Date() } as DocumentRecord
  await db.document.add(budget)
  const paid = makePayment({ iddocument: 'budget', iddocumentreturn: 'return', value: 60 })
  const stored = buildDocumentPayment(paid, 'budget')
  await db.documentpayment.add(stored)
  // The open payment carries the id of the stored one, so that cancelling it can be matched to the
  // budget's own record.
  await fill({ paymentList: [{ ...paid, iddocumentpayment: stored.iddocumentpayment }], budgetOringinId: 'budget' })
  dispatch(cancelPayment(0))
  // Waits for the payment to be gone; otherwise the sale would be cancelled while it is still
  // being taken back.
  await expect.poll(() => sale().paymentList).toEqual([])
  await dispatch(cancelOpenSale(null))
  // It has paid something else since.
  await db.document.update('return', { exchange_voucher_used_value: 100, exchange_voucher_used: 'S' })
  await dispatch(cancelFinishedDocument(budget, null))
  // Another release of 60 would bring the used value down to 40 and let money already spent be
  // spent again.
  expect([(await db.document.get('budget'))?.status, ...(await readVoucher())]).toEqual(['cancelled', 100, 'S'])
})

test('a paid sale that could not be finished is finished with the voucher method still highlighted', async () => {
  const { dispatch, fill } = await openVoucherSale(60)
  // The payment covers the whole price, so nothing remains to be paid although the voucher method
  // is still selected.
  await fill({ paymentList: [makePayment({ value: 60 })], saleStatus: STATUS_WAITING_PAYMENT_METHOD })
  // With nothing left to pay, the key has to finish the sale rather than ask for another voucher
  // number.
  await dispatch(selectPaymentMethod())
  expect(await db.document.where({ operation: 'sale' }).count()).toBe(1)
})

test('a rest that is paid out in cash leaves nothing on the voucher', async () => {
  const { dispatch, pay } = await openVoucherSale(60, {}, { saleReturn: { enableCashReturn: true } })
  await pay()
  await dispatch(refundExchangeVoucherRemainder())
  // The payment shows only the 60 the goods cost; the 40 in cash appears in the voucher's used
  // value, not as a payment.
  expect(await readPayments()).toEqual([['return', 60]])
  expect(await readVoucher()).toEqual([100, 'S'])
})

/**
 * The last two cases share a message: either the flag or a used value that reaches the total is
 * enough to make a voucher worthless.
 */
const REFUSALS: [voucher: Partial<DocumentRecord>, message: string][] = [
  [{ operation: 'sale' }, 'Documento não encontrado.'],
  [{ status: 'cancelled' }, 'Vale-troca inválido: a devolução foi cancelada.'],
  [{ exchange_voucher_used: 'S' }, 'Vale-troca já utilizado em outra venda.'],
  [{ exchange_voucher_used_value: 100 }, 'Vale-troca já utilizado em outra venda.'],
]
test('a voucher that is worth nothing pays nothing, and says why', async () => {
  for (const [voucher, message] of REFUSALS) {
    // Opens a new sale for each case, so no message or voucher is carried over from the one
    // before.
    const { sale, pay } = await openVoucherSale(60, voucher)
    await pay()
    expect(sale()).toMatchObject({
      interactiveError: message,
      saleStatus: STATUS_WAITING_PAYMENT_METHOD,
      paymentList: [],
    })
  }
})

test('what a return gave back in cash is no voucher, too', async () => {
  const { dispatch, fill, begin, pay, sale } = await openVoucherSale(60)
  // Turns the same sale into a return paid out in cash, so finishing it stores a return document
  // with its own number.
  await fill({ operation: OPERATION_SALE_RETURN, returnType: RETURNTYPE_CASH, paymentList: [] })
  expect(await dispatch(finalizeSale())).toBe(true)
  const refund = await db.document
    .toArray()
    .then(rows => rows.find(({ return_type }) => return_type === RETURNTYPE_CASH))
  // Clears the finished return before a new sale is set up.
  await dispatch(resetSaleState())
  await begin()
  // The number can be found, so the refusal has to come from the balance: the money has already
  // left in cash.
  await pay(String(refund?.document_number))
  expect(sale()).toMatchObject({ interactiveError: 'Vale-troca já utilizado em outra venda.', paymentList: [] })
})

// Two malformed answers: plain text where a document belongs, and a document whose total is a word
// instead of a number.
test.each([{ document: 'texto' }, { document: { iddocument: 'elsewhere', total_document: 'cem' } }])(
  'the Portal’s $document is no voucher, and pays nothing',
  async body => {
    const { portal, sale, pay } = await openVoucherSale(60)
    await portal.script({ path: '/document/search-exchange-voucher', times: 1, body })
    // No local voucher has this number, so the scripted answer of the Portal is used.
    await pay('555')
    expect(sale()).toMatchObject({
      saleStatus: STATUS_WAITING_PAYMENT_METHOD,
      interactiveError: 'Houve uma falha ao receber os dados do servidor.',
      exchangeVoucherRemainder: null,
      paymentList: [],
    })
  },
)

test('a customer with another checkout’s voucher does not wait for a silent Portal', async () => {
  const { portal, sale, pay } = await openVoucherSale(60)
  // The Portal accepts every request but never answers, since the promise it waits for does not
  // settle.
  await portal.script({ path: '*', times: Number.POSITIVE_INFINITY, until: new Promise(() => {}) })
  // Must end by itself through a time limit in the lookup; the longer timeout of this test leaves
  // room for that wait.
  await pay('555')
  expect(sale()).toMatchObject({
    saleStatus: STATUS_WAITING_PAYMENT_METHOD,
    interactiveError: 'O Portal não respondeu. Verifique a internet e tente novamente.',
  })
}, 15_000)
