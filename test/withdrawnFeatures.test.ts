/** The back office gives and takes features away while something is being sold. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

const COFFEE = '7896000110015' // 18,90

/**
 * Both tests use this one terminal in order: the second begins with the features already withdrawn
 * and the first test's sales stored.
 */
let terminal: Terminal

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    // Charges and reverses each card by itself.
    card: 'elgin',
    settings: {
      cashier: { active: false, blockCancelSaleOutsideOpenedCashier: true },
      covenant: { active: true },
      presale: { active: true },
      general: { activeSellerControl: true },
      budget: { active: true },
    },
  })
}, 180_000)
// When opening fails there is no terminal yet, and the `?.` keeps a second error from joining the
// first.
afterAll(() => terminal?.close())

/** Each with a box that only makes sense with it, and that nobody can untick any more. */
const WITHDRAWN = {
  covenant: { active: false, enableOnSelfCheckout: true },
  presale: { active: false, keepOnlyPreSaleWorking: true, askUserSeller: true },
  general: { activeSellerControl: false, userSellerIsRequired: true },
  budget: { active: false, startOperation: 'budget' },
}

/**
 * Takes the amount as digits of cents: '100' is 1,00. Left empty, nothing is typed and Enter
 * accepts the whole remainder, which ends the sale.
 */
async function pay(method: string, cents = ''): Promise<void> {
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click(method)
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.type(cents)
  await terminal.press('Enter')
}

test('with one feature after the other taken away, selling, paying and cancelling go on', async () => {
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')

  let payments = 0
  // Each round withdraws one section in the middle of the payment, then pays 1,00 by card. After
  // four rounds 4,00 of the 18,90 is paid, and cash covers the other 14,90.
  for (const [section, settings] of Object.entries(WITHDRAWN)) {
    await terminal.portal.settings({ [section]: settings })
    await terminal.synchronize()
    await pay('CRÉDITO', '100')
    payments += 1
    // Waits until the payment is listed, so that the next settings never arrive while a card is
    // still being charged.
    await terminal.reach('SceneSale', sale => sale.paymentList.length === payments)
  }
  await pay('DINHEIRO')
  await terminal.reachLines(0)
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  // The amount charged equals the number of payments only because each card pays exactly 1,00;
  // cash does not count here.
  expect(terminal.card.charged()).toBe(payments)

  await terminal.action('CANCEL_SALE')
  await terminal.reach('SceneSale', ({ searchDocumentResult }) => searchDocumentResult.length === 1)
  // The first Enter picks the only sale found, the second confirms its cancellation.
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION')
  await terminal.press('Enter')
  await terminal.see('Venda cancelada com sucesso!')
  expect(terminal.card.charged()).toBe(0)

  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  await pay('DINHEIRO')
  await terminal.reachLines(0)
  expect((await terminal.rows('document')).map(({ operation }) => operation)).toEqual(['sale', 'sale'])
})

test('a half-paid sale is undone when the terminal becomes a price checker', async () => {
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  // 5,00 of 18,90 leaves 13,90 open, so the sale cannot finish by itself.
  await pay('CRÉDITO', '500')
  await terminal.reach('SceneSale', sale => sale.paymentList.length === 1)
  expect(terminal.card.charged()).toBe(5)

  await terminal.portal.settings({ general: { saleModel: 'SALEMODEL_PRICECHECKER' } })
  await terminal.synchronize()
  await terminal.reachStatus('STATUS_WAITING_CONSULT_PRICE')
  // Polled, since the card may be reversed a moment after the new status shows.
  await expect.poll(() => terminal.card.charged()).toBe(0)
  await terminal.reachLines(0)
  const audits = await terminal.rows<{ actiontype: string }>('suspiciousaction')
  expect(audits.map(({ actiontype }) => actiontype)).toContain('cancel-unfinished-sale')
  await terminal.scan(COFFEE)
  await terminal.see('18,90')
})
