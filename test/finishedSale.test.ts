/** Taking back a sale that was finished: the cards, the tax office and the paper all hear of it. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DocumentRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const HAMPER = '7898000000501' // 50,00

let terminal: Terminal

// One terminal, card machine and Portal serve the three tests, so what a test leaves behind is
// still there for the next. `cancelPaymentOnCancelSale` ties the return of the card payment to the
// cancellation.
beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    card: true,
    settings: { tef: { cancelPaymentOnCancelSale: true } },
    records: {
      product: [{ reference: 'cesta', name: 'Cesta de Natal', price: 50, unit: 'UN' }],
      productcode: [{ reference: 'cesta-ean', idproduct: 'cesta', codetype: 'ean13', code: HAMPER }],
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

/**
 * Sorts by the creation time compared as text and takes the last row; an empty table gives
 * undefined.
 */
const readLastDocument = async () => {
  const documents = await terminal.rows<DocumentRecord>('document')
  return documents.sort((a, b) => String(a.created).localeCompare(String(b.created))).at(-1)
}

/** Amounts as they are typed, in cents; the last payment takes what remains. */
async function sell(method: string, ...amounts: string[]): Promise<void> {
  await terminal.scan(HAMPER)
  await terminal.reachLines(1)
  await terminal.action('FINISH_SALE')
  // The added empty entry is the closing payment. For '3000' on R$ 50,00 the loop runs twice:
  // 30,00 is typed, then Enter on an empty field takes the other 20,00. Without amounts it runs
  // once and pays the whole sale.
  for (const amount of [...amounts, '']) {
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
    await terminal.click(method)
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
    await terminal.type(amount)
    await terminal.press('Enter')
  }
  await terminal.reachLines(0)
}

/**
 * Expects the search to have found the sale already: the first Enter takes it, the second answers
 * the question. It does not wait for the outcome, because the callers go on to different ones.
 */
async function confirmCancellation(): Promise<void> {
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION')
  await terminal.see(/Deseja cancelar a venda/i)
  await terminal.press('Enter')
}

/**
 * Counts the reversals since `start` as a pair, those of 30 first and those of 20 second.
 */
const countReversals = (start: number) => {
  const reversals = terminal.card
    .operations()
    .slice(start)
    .filter(({ operation }) => operation === 'reverse')
  return [30, 20].map(amount => reversals.filter(({ request }) => request.value === amount).length)
}

test('two cards: the sale is cancelled, and the card that did not go back with it goes back after a restart', async () => {
  // The card's log also holds what happened before this test, so its length now marks where to
  // count from.
  const start = terminal.card.operations().length
  await sell('CRÉDITO', '3000')
  await terminal.action('CANCEL_SALE')
  // Enter takes what the search found, so the result has to be there first.
  await terminal.reach('SceneSale', ({ searchDocumentResult }) => searchDocumentResult.length === 1)
  // Sets the card's answers in order: the first reversal succeeds, the second fails with a
  // message. They must be in place before the cancellation is confirmed.
  terminal.card.next({ operation: 'reverse' })
  terminal.card.next({ operation: 'reverse', message: 'Sem resposta da rede' })
  await confirmCancellation()
  await terminal.see('o estorno do cartão (R$ 20,00')
  await terminal.screenshot('card-of-cancelled-sale.png')
  expect(await readLastDocument()).toMatchObject({ status: 'cancelled' })
  // The sale counts as cancelled although 20 of the 50 is still charged: 30 went back, 20 did not.
  expect(terminal.card.charged()).toBe(20)

  await terminal.press('Escape')
  // Nothing is closed in good order here, so the question after the start can come only from what
  // was already stored.
  await terminal.kill()
  await terminal.start()
  await terminal.see('Estorno do cartão não concluído')
  await terminal.press('Enter')
  await terminal.see('Cartão estornado com sucesso!')
  // The 30 went back once. The 20 was tried twice, the failure and the repeat after the restart.
  expect(countReversals(start)).toEqual([1, 2])
  expect(terminal.card.charged()).toBe(0)
  const document = await readLastDocument()
  expect(document).toMatchObject({ status: 'cancelled', cancellation_key: document?.sale_key })
  const actions = await terminal.rows<{ actiontype: string }>('suspiciousaction')
  expect(actions.map(({ actiontype }) => actiontype)).toEqual(['cancel-finished-sale'])

  // Gives undefined until a job with that exact line has been printed, which is why it is polled.
  const readNotice = async () =>
    (await terminal.printer.jobs())
      .map(({ lines }) => lines.map(line => line.trim()))
      .find(lines => lines.includes('CANCELAMENTO'))
  await expect.poll(readNotice).toEqual(expect.arrayContaining(['TOTAL R$ 50,00', document?.sale_key]))
  await expect.poll(async () => (await terminal.portal.records('document')).at(-1)?.status).toBe('cancelled')
})

test('a sale made while the line was down is cancelled before it is back, and the Portal hears of both', async () => {
  await terminal.page.setOfflineMode(true)
  await sell('DINHEIRO')
  expect(await readLastDocument()).toMatchObject({ contingency: 1 })
  await terminal.action('CANCEL_SALE')
  await terminal.reach('SceneSale', ({ searchDocumentResult }) => searchDocumentResult.length === 1)
  await confirmCancellation()
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  // With the line down the sale is cancelled without a cancellation key, where the first test got
  // one equal to the sale's key.
  expect(await readLastDocument()).toMatchObject({ status: 'cancelled', cancellation_key: null })

  await terminal.page.setOfflineMode(false)
  await terminal.synchronize()
  // Two sales have been made and cancelled on this terminal by now, and neither may be left
  // standing.
  await expect
    .poll(async () => (await terminal.portal.records('fiscal')).map(row => row.fiscalstatus))
    .toEqual(['cancelled', 'cancelled'])
})

test('the plug is pulled while the tax office cancels: after the start the question is asked again', async () => {
  const start = terminal.card.operations().length
  await sell('CRÉDITO')
  await terminal.action('CANCEL_SALE')
  await terminal.reach('SceneSale', ({ searchDocumentResult }) => searchDocumentResult.length === 1)
  // Ten seconds without an answer leave time to stop the terminal in the middle of the call.
  await terminal.portal.script({ path: '/fiscal/cancel', delayMs: 10_000 })
  const countCalls = async () => (await terminal.portal.calls('/fiscal/cancel')).length
  const before = await countCalls()
  await confirmCancellation()
  // The kill has to come after the request has arrived; earlier, there would be no cancellation
  // under way.
  await expect.poll(countCalls).toBe(before + 1)
  await terminal.kill()

  await terminal.start()
  await terminal.reachStatus('STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION')
  // The status changes only once the answer is in, so the sale is still active and the question
  // can be put again.
  expect(await readLastDocument()).toMatchObject({ status: 'active' })
  await terminal.press('Enter')
  await terminal.see('Venda cancelada com sucesso!')
  const document = await readLastDocument()
  expect(document).toMatchObject({ status: 'cancelled', cancellation_key: document?.sale_key })
  const operations = terminal.card.operations().slice(start)
  // The cancellation was confirmed twice, but the card may go back only once.
  expect(operations.filter(({ operation }) => operation === 'reverse')).toHaveLength(1)
  expect(terminal.card.charged()).toBe(0)
})
