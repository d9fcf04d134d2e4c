// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import { sleep } from '@/helper/Function/sleep'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { openKeyboard } from '@/sale/input/keyboardFixture'
import type { DocumentProductRecord, DocumentRecord } from '@/type/database'
import * as is from '@/type/sale'
import { stubShell } from '../../../../../standins/shell/stubShell'

test('a printer that takes its time keeps nobody waiting at the questions after a sale', async () => {
  // Only setTimeout and clearTimeout are faked. They still move along with real time, so ordinary
  // waits end, and the test can jump ahead further down.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  const jobs: string[] = []
  // The printer's answer stays open until the test is over. A step that waited for it would never
  // reach the next status.
  const taken = new Promise(resolve => onTestFinished(() => resolve(undefined)))
  stubShell((name: string, data: { bytes: string }) => {
    if (name !== 'print_raw') return undefined
    jobs.push(data.bytes)
    return taken
  })
  const { fill, press, sale } = await openKeyboard({
    settings: { printer: { active: true, connection: 'network', address: '10.0.0.9' } },
  })
  await db.document.add({ iddocument: 'S', status: 'active', operation: 'sale', created: new Date() } as DocumentRecord)
  // The questions that follow the coupon question. Three presses of Enter are needed: two lead to
  // these, the third to the next sale.
  const questions: is.SaleStatus[] = [is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT, is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT]
  await fill({
    idDocument: 'S',
    productList: [makeLine()],
    saleStatus: is.STATUS_CONFIRMING_DOCUMENT_PRINT,
    finalizeStatusEvents: questions,
  })
  for (const next of [...questions, is.STATUS_WAITING_PRODUCT]) {
    void press('Enter')
    await expect.poll(() => sale().saleStatus).toBe(next)
  }
  expect(sale()).toMatchObject({ idDocument: null, productList: [] })
  // Ten seconds pass at once, so that work waiting on a timer behind the silent printer gets its
  // turn.
  await vi.advanceTimersByTimeAsync(10_000)
  // The titles are sorted: the test asks that all three papers come, not in which order.
  const readTitles = () => jobs.map(job => /VENDA|VIA DE RETIRADA|CUPOM DE TROCA/.exec(job)?.[0]).sort()
  await expect.poll(readTitles).toEqual(['CUPOM DE TROCA', 'VENDA', 'VIA DE RETIRADA'])
})

test("a customer gets all of his withdrawal tickets, and none lies among the next one's papers", async () => {
  const papers: unknown[] = []
  // Keeps only the quantity with its product, or the amount, of each printout, so that tickets and
  // voucher can be compared in one list.
  stubShell((name: string, { bytes }: { bytes: string }) => {
    if (name === 'print_raw') papers.push(/\d+ UN x \S+|R\$ [\d,]+/.exec(bytes)?.[0])
  })
  const network = { active: true, connection: 'network', address: '10.0.0.7' } as const
  const { fill, press, sale } = await openKeyboard({
    settings: { printer: { ...network, individualizeProductsOnWithdrawVia: true } },
  })
  await db.document.add({ iddocument: 'T', status: 'active', operation: 'sale', created: new Date() } as DocumentRecord)
  // One line with quantity 3 must give three tickets of 1 UN each, because the setting above
  // splits the products.
  const beers = { iddocumentproduct: 'T', iddocument: 'T', product_name: 'CERVEJA', unit: 'UN', quantity: 3 }
  await db.documentproduct.add(beers as DocumentProductRecord)
  await fill({ idDocument: 'T', productList: [makeLine()], saleStatus: is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT })
  void press('Enter')
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)

  // This is already the next customer's sale, and its voucher is asked for while the first one's
  // tickets may still be printing. It must come out after all three.
  const change = { allowPrintPaymentChange: true, paymentList: [makePayment({ received: 10.35, change: 0.35 })] }
  await fill({ productList: [makeLine()], saleStatus: is.STATUS_WAITING_PAYMENT_CHANGE, ...change })
  void press('Enter')
  await expect.poll(() => papers, { timeout: 5_000 }).toEqual([...Array(3).fill('1 UN x CERVEJA'), 'R$ 0,35'])
})

test('a sale that a restart brought back ends once, however slow the disk: the next one keeps its lines', async () => {
  const { fill, press, scan, lines } = await openKeyboard()
  await db.document.add({ iddocument: 'S', status: 'active', operation: 'sale', created: new Date() } as DocumentRecord)
  await fill({ idDocument: 'S', productList: [makeLine()], saleStatus: is.STATUS_WAITING_PAYMENT_CHANGE })
  // From here on the document table answers nobody else, so the end of the sale is stuck while the
  // next product is scanned. The table is released only after 600 ms, with both under way.
  const release = hold('document')
  void press('Enter')
  const scanned = scan('7891000000304')
  await sleep(600)
  release()
  await scanned
  await expect.poll(lines).toEqual(['1 x 10 ARROZ 5KG'])
  // A second ending that came late would clear the new line, so the lines are looked at once more
  // after a pause.
  await sleep(100)
  expect(lines()).toEqual(['1 x 10 ARROZ 5KG'])
})

/** Nobody else reads or writes this table until the answered function is called. */
function hold(table: string): () => void {
  // An open readwrite transaction of IndexedDB keeps all others off its table, but it completes by
  // itself as soon as no request is pending.
  const records = db.backendDB().transaction(table, 'readwrite').objectStore(table)
  let isHeld = true
  // Each count that succeeds asks for the next one, which keeps the transaction open. Once isHeld
  // is false no request follows, and the table comes free.
  const ask = () => {
    if (isHeld) records.count().onsuccess = ask
  }
  ask()
  return () => {
    isHeld = false
  }
}
