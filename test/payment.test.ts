/** Cards, and what becomes of the money when a sale cannot be registered. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DocumentPaymentRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const COFFEE = '7896000110015' // 18,90
const SOLD = 'Venda finalizada com sucesso!'

/**
 * The tests share this terminal and run in order, so the card's total carries over: 18,90 after
 * the first sale, unchanged by the refused and the failed one, and 37,80 after the next that
 * succeeds.
 */
let terminal: Terminal

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    card: true,
    settings: {
      store: { pixKey: 'caixa@mercadomodelo.com.br' },
      tef: { usePixKeyWhenOffline: true },
      finance: { idpaymentmethodOfflinePix: 'pix' },
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

/**
 * Stops once the amount is accepted and does not wait for an outcome, since each caller expects
 * another: a finished sale, a refusal, an error or a Pix code.
 */
async function payByCard(): Promise<void> {
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click('CRÉDITO')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.press('Enter')
}

function setSlice(type: string, data: object): Promise<void> {
  return terminal.evaluate(
    action => {
      const { dispatch } = window as unknown as { dispatch: (action: object) => void }
      dispatch(action)
    },
    { type, data },
  )
}

/**
 * Both conditions together tell that the sale is over: the terminal asks for a product again and
 * no line of the old sale is left.
 */
async function startNextSale(): Promise<void> {
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.reachLines(0)
}

test('a card is charged once and confirmed after the sale is stored', async () => {
  await payByCard()
  await startNextSale()
  // The exact list proves both the order and the count: a second charge or a missing confirmation
  // would fail here.
  expect(terminal.card.operations().map(({ operation }) => operation)).toEqual(['charge', 'finalize'])
  expect(terminal.card.charged()).toBe(18.9)
  expect(terminal.card.held()).toEqual([])
  const countReceipts = async () =>
    (await terminal.printer.jobs()).flatMap(({ lines }) => lines.filter(line => line.startsWith('VIA DO'))).length
  // Printing may go on after the next sale has begun, hence the poll. Two receipts are expected
  // from the one payment.
  await expect.poll(countReceipts).toBe(2)
})

test('a refused card leaves the sale open for another method', async () => {
  // Has to be set before payByCard, whose last Enter already starts the charge.
  terminal.card.next({ message: 'SALDO INSUFICIENTE' })
  await payByCard()
  await terminal.see(/Transação negada pelo servidor SiTef/i)
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click('DINHEIRO')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.press('Enter')
  await startNextSale()
  // The second coffee was paid in cash, so the total is still that of the first test.
  expect(terminal.card.charged()).toBe(18.9)
})

test('a sale that gets no number leaves nothing behind: no charge, no record, no paid table', async () => {
  // The fiscal settings are kept whole, because only the series is emptied for the failure and all
  // of them are put back before the sale is tried again.
  const { fiscal } = await terminal.state('HelperSettings')
  await setSlice('HELPER_SETTINGS', { fiscal: { ...fiscal, documentSeries65: '' } })
  await setSlice('SCENE_SALE', { preSaleListForPayment: [{ idpresale: 'mesa-12', presaletype: 'table' }] })
  await terminal.portal.script({ path: '/fiscal/transmit', status: 500 })
  const before = await countRecords()
  await expect.poll(() => terminal.text()).not.toContain(SOLD) // of the sale before
  const printed = (await terminal.printer.jobs()).length

  await payByCard()
  await terminal.see('Venda não registrada')
  expect(await terminal.text()).not.toContain(SOLD)
  // The card was used in the failed sale too, so an unchanged total together with an empty list of
  // held charges shows that its money was given back.
  expect(terminal.card.charged()).toBe(18.9)
  expect(terminal.card.held()).toEqual([])
  expect(await countRecords()).toEqual(before)
  expect(await terminal.portal.calls('/presale/delete')).toEqual([])
  expect(await terminal.printer.jobs()).toHaveLength(printed)

  await terminal.click('Ok')
  await setSlice('HELPER_SETTINGS', { fiscal })
  await payByCard()
  await startNextSale()
  expect(await countRecords()).toEqual(before.map(count => count + 1))
  // Two coffees at 18,90. A line left over from the failed sale would have raised the second
  // charge.
  expect(terminal.card.charged()).toBe(37.8)
})

/**
 * The counts keep the order of the tables, so two results can be compared place by place; one more
 * sale of one product adds 1 to each.
 */
async function countRecords(): Promise<number[]> {
  const tables = ['document', 'documentproduct', 'documentpayment']
  return Promise.all(tables.map(async table => (await terminal.rows(table)).length))
}

test('without the network the shop shows its own Pix code, and records it when the cashier confirms', async () => {
  // Operations are counted rather than money, so that even an attempt without a charge would be
  // noticed at the end.
  const charges = terminal.card.operations().length
  await terminal.page.setOfflineMode(true)
  // The terminal needs a moment to notice. Paying before it does could still take the way of the
  // card.
  await terminal.reach('HelperDiagnostic', ({ statusInternet }) => !statusInternet)
  await payByCard()
  await terminal.see('Pagamento via PIX')
  await terminal.page.setOfflineMode(false)
  await terminal.reach('HelperDiagnostic', ({ statusInternet }) => Boolean(statusInternet))
  await terminal.click('Pagamento realizado')
  await startNextSale()
  const payments = await terminal.rows<DocumentPaymentRecord>('documentpayment')
  // Matching against a list of one also checks its length: the payment is recorded once, under the
  // method that the settings name for offline Pix.
  expect(payments.filter(({ idpaymentmethod }) => idpaymentmethod === 'pix')).toMatchObject([{ total_payment: 18.9 }])
  expect(terminal.card.operations()).toHaveLength(charges)
})
