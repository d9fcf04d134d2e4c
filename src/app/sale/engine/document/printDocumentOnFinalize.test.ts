// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { sleep } from '@/helper/Function/sleep'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { hurry } from '@/sync/openTestTerminal'
import type { DocumentRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import {
  STATUS_CONFIRMING_DOCUMENT_PRINT,
  STATUS_WAITING_CUSTOMER_EMAIL,
  STATUS_WAITING_PAYMENT_CHANGE,
} from '@/type/sale'
import { stubShell } from '../../../../../standins/shell/stubShell'
import { printDocumentOnFinalize } from './printDocumentOnFinalize'
import { sendReceiptByEmail } from './sendReceiptByEmail'

const COUPON = 'MERCADO MODELO'
/**
 * Model 55 with a stored XML is what the DANFE test below needs; the contingency and cancelled
 * cases lack one of its conditions.
 */
const NFE = { model: '55', sale_key: '35', sale_xml: '<NFe><infNFe><ide/></infNFe></NFe>' }
const CARD = makePayment({ customer_print: 'VIA DO CLIENTE', store_print: 'VIA DA LOJA' })

/** A counter whose printer notes what each job is. */
async function openPrinter(document: Partial<DocumentRecord>, settings: SettingsPatch = {}, payment = {}) {
  const jobs: string[] = []
  // A page is noted by the first of the three texts that it holds, card receipts before the
  // coupon. One with none of them is noted in full, so that a failed comparison shows what was
  // printed.
  const request = async (name: string, data: { html: string }) => {
    if (name !== 'print_page') return
    jobs.push(['VIA DO CLIENTE', 'VIA DA LOJA', COUPON].find(text => data.html.includes(text)) ?? data.html)
  }
  stubShell(request)
  const iddocument = crypto.randomUUID()
  const stored = { iddocument, created: new Date(), status: 'active', operation: 'sale', total_document: 30 } as const
  // The printer of a case is merged over these defaults, so a case can change the copies alone.
  // The store's name is set last, because COUPON is how a job is recognised.
  const counter = await openTestSale({
    settings: {
      ...settings,
      store: { fancyName: COUPON },
      printer: { active: true, model: 'inkjet', address: 'HP', salePrintCopies: 2, ...settings.printer },
    },
    records: {
      document: [{ ...stored, document_number: 7, ...document }],
      documentpayment: [{ iddocumentpayment: 'p', iddocument, paymentmethod_name: 'Cartão', ...payment }],
    },
  })
  // The sale on screen holds the same card payment that print() passes on, so the tests can tell
  // which of the two the receipts come from once the sale is reset.
  await counter.fill({ idDocument: iddocument, paymentList: [CARD] })
  return { ...counter, jobs, iddocument, print: () => counter.dispatch(printDocumentOnFinalize(iddocument, [CARD])) }
}

/**
 * withReceipts(2) gives two coupons and then the customer's and the store's receipt, in the order
 * in which they leave the printer.
 */
const withReceipts = (coupons: number) => [...Array(coupons).fill(COUPON), 'VIA DO CLIENTE', 'VIA DA LOJA']
/**
 * Copies and prints multiply: the cash return has 2 prints of 2 copies with 2 receipts each, which
 * makes 8 jobs. The budget has 2 prints of 1 copy and, with receiptsToPrint empty, no receipts.
 */
const CASES: { name: string; document?: object; settings?: SettingsPatch; payment?: object; jobs: string[] }[] = [
  { name: 'a sale comes in the copies of the settings, then its card receipts', jobs: withReceipts(2) },
  {
    name: 'a cash return is printed once for the customer and once for the drawer, in all its copies',
    document: { operation: 'sale-return', return_type: 'cash' },
    jobs: [...withReceipts(2), ...withReceipts(2)],
  },
  {
    name: 'a sale on the covenant has copies of its own',
    settings: { covenant: { salePrintCopies: 3 }, tef: { receiptsToPrint: 'store' } },
    payment: { paymentmethod_type: 'covenant', idpaymentmethod: 'covenant' },
    jobs: [COUPON, COUPON, COUPON, 'VIA DA LOJA'],
  },
  {
    name: 'a budget has a number of prints',
    document: { operation: 'budget' },
    settings: { budget: { printViasNumber: 2 }, printer: { salePrintCopies: 1 }, tef: { receiptsToPrint: '' } },
    jobs: [COUPON, COUPON],
  },
]
for (const { name, document = {}, settings, payment, jobs: expected } of CASES) {
  test(name, async () => {
    const { print, jobs } = await openPrinter(document, settings, payment)
    await print()
    // Polled, so that a job which reaches the shell after print() has settled still counts.
    await expect.poll(() => jobs).toEqual(expected)
  })
}

test('finalization and question ask for one coupon, which keeps its card receipts when the next sale begins', async () => {
  const { print, jobs, dispatch } = await openPrinter({})
  const printing = print()
  // The second request falls within the ten seconds and is dropped. The reset empties the sale
  // while the first still prints, yet its receipts come out, since they were taken from the
  // argument.
  await Promise.all([print(), dispatch(resetSaleState())])
  await printing
  await expect.poll(() => jobs).toEqual(withReceipts(2))

  const now = performance.now()
  // 11 s later is past the 10 s in which a repeat is ignored, so the same document prints once
  // more, with its receipts. The clock stands still at that value until it is restored below.
  vi.spyOn(performance, 'now').mockReturnValue(now + 11_000)
  await print()
  await expect.poll(() => jobs).toEqual([...withReceipts(2), ...withReceipts(2)])
  vi.restoreAllMocks()
})

test('a change voucher that is still printing leaves the next sale alone', async () => {
  const { dispatch, fill, sale } = await openPrinter({})
  await fill({ saleStatus: STATUS_WAITING_PAYMENT_CHANGE, allowPrintPaymentChange: true })
  // Not awaited here: the reset and the first line of the next sale must happen while the voucher
  // is under way. What the command does when it ends may not remove that line.
  const printing = dispatch(handleSaleKeyPress({ keyAction: 'CONFIRM' }))
  await dispatch(resetSaleState())
  await fill({ productList: [makeLine()] })
  await printing
  expect(sale().productList).toHaveLength(1)
})

// The subject tells the two messages apart: this one is for the DANFE, while a coupon goes out as
// 'Cupom da compra'.
test('who asks for his NF-e by e-mail gets its DANFE', async () => {
  const { dispatch, fill, portal, iddocument } = await openPrinter(NFE, { fiscal: { printDanfe55: true } })
  await fill({ idDocument: iddocument, customerEmail: 'ana@exemplo.com.br' })
  await dispatch(sendReceiptByEmail())
  const mails = await portal.calls('/send-email')
  expect(mails.map(({ fields }) => fields.subject)).toEqual(['Sua nota fiscal eletrônica'])
})

test('a silent Portal holds the counter for 30 s over an e-mail, and the customer gets it once', async () => {
  const { dispatch, fill, portal, iddocument } = await openPrinter({})
  await fill({ saleStatus: STATUS_WAITING_CUSTOMER_EMAIL, idDocument: iddocument, customerEmail: 'ana@exemplo.com.br' })
  // No request to this path is ever answered, however often it is repeated. A second attempt would
  // show up as a second call, and the customer might then get the message twice.
  await portal.script({ path: '/send-email', times: Number.POSITIVE_INFINITY, until: new Promise(() => {}) })
  hurry()
  const isOver = dispatch(sendReceiptByEmail()).then(() => true)
  // The command has to give up by itself: if it still waits after 40 s, the sleep wins the race.
  expect(await Promise.race([isOver, sleep(40_000)])).toBe(true)
  expect(await portal.calls('/send-email')).toHaveLength(1)
})

test('what a customer is called cannot write into the message that brings his receipt', async () => {
  const { dispatch, fill, portal, iddocument } = await openPrinter({ customer_name: '<img src=x>' })
  await fill({ saleStatus: STATUS_CONFIRMING_DOCUMENT_PRINT, customerEmail: 'ana@exemplo.com.br' })
  await fill({ saleStatus: STATUS_WAITING_CUSTOMER_EMAIL, idDocument: iddocument })
  await dispatch(sendReceiptByEmail())
  const [call] = await portal.calls('/send-email')
  expect(call?.fields).toMatchObject({ recipient: 'ana@exemplo.com.br', subject: 'Cupom da compra' })
  // The message opens with a fixed greeting and its own markup. The customer's name may appear
  // further on, but with its angle brackets as entities, so that it is shown as text and not read
  // as an image tag.
  expect(call?.fields.body).toMatch(/^Olá!<br\/>Segue o cupom da sua compra:<br\/><br\/><div style="[^"]*#f4eeb1/)
  expect(call?.fields.body).toContain('&lt;img src=x&gt;')
})

// Both have model 55 and the DANFE switched on, so neither is enough by itself: the first has no
// XML, and the second has one but is no longer active.
test.each([
  ['issued in contingency has no XML', { contingency: 1 }],
  ['that was cancelled is worth nothing', { status: 'cancelled', sale_xml: '<infNFe/>' }],
] as const)('an NF-e %s, and is mailed as its coupon', async (_name, document) => {
  const { dispatch, fill, portal } = await openPrinter({ model: '55', ...document }, { fiscal: { printDanfe55: true } })
  // The document's id needs no filling in here, since openPrinter has already put it into the
  // sale.
  await fill({ saleStatus: STATUS_WAITING_CUSTOMER_EMAIL, customerEmail: 'ana@exemplo.com.br' })
  await dispatch(sendReceiptByEmail())
  expect(await portal.calls('/send-email')).toMatchObject([{ fields: { subject: 'Cupom da compra' } }])
})
