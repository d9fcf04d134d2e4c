/** The day of an operator who knows each way by heart, and goes it without a look at the screen. */

import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal

describe.each(['SALEMODEL_TRADITIONAL', 'SALEMODEL_CATEGORIZED'])('%s', saleModel => {
  beforeAll(async () => {
    terminal = await openTerminal({ saleModel })
  }, 120_000)
  afterAll(() => terminal?.close())

  // typeOn waits for no answer to a key, so at 0 ms the whole sale is sent ahead of the screen,
  // and no key may be lost or land in the wrong question.
  test.each([0, 30, 100, 200])('a sale with all its questions, and the next customer, %i ms a key', async pace => {
    const before = (await terminal.rows('document')).length
    await terminal.hands.typeOn('F9 24815360294 Enter 103 Enter F1 F5 500 Enter sup Tab 9999 Enter', pace)
    // 2000 is 20,00 received for a total of 5, which leaves 15 in change. The 101 already belongs
    // to the next customer.
    await terminal.hands.typeOn('Enter 2000 Enter Enter 101 Enter', pace)
    // The 4.5 of the next sale shows that the last key has been handled; the tables are read after
    // that.
    await terminal.reach('SceneSale', ({ totalFinal }) => totalFinal === 4.5)
    const documents = await terminal.rows<DocumentRecord>('document')
    const payments = await terminal.rows<DocumentPaymentRecord>('documentpayment')
    expect(documents).toHaveLength(before + 1)
    for (const document of documents) {
      expect(document).toMatchObject({ total_document: 5, customer_cpf_cnpj: '248.153.602-94' })
    }
    for (const payment of payments) {
      expect(payment).toMatchObject({ total_payment: 5, total_received: 20, total_change: 15 })
    }
    // Drops the sale that the 101 opened, so the next pace starts from an empty one.
    await terminal.evaluate(() => (window as unknown as { resetSaleState: () => Promise<void> }).resetSaleState())
  })
})
