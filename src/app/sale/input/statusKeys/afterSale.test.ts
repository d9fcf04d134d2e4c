// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { sleep } from '@/helper/Function/sleep'
import { printInTurn } from '@/payment/finalize/postSale'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { openKeyboard } from '@/sale/input/keyboardFixture'
import type { DocumentRecord } from '@/type/database'
import * as is from '@/type/sale'
import { stubShell } from '../../../../../standins/shell/stubShell'

test('a printer that takes its time keeps nobody waiting at the questions after a sale', async () => {
  const jobs: string[] = []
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
  await expect.poll(() => jobs).toEqual([expect.stringContaining('VENDA')])
})

test('the coupon comes out before the ticket that was asked for after it, however slow the disk', async () => {
  const jobs: string[] = []
  stubShell((name: string, data: { bytes: string }) => void (name === 'print_raw' && jobs.push(data.bytes)))
  const { fill, press, sale } = await openKeyboard({
    settings: { printer: { active: true, connection: 'network', address: '10.0.0.8' } },
  })
  await db.document.add({ iddocument: 'C', status: 'active', operation: 'sale', created: new Date() } as DocumentRecord)
  await fill({
    idDocument: 'C',
    productList: [makeLine()],
    saleStatus: is.STATUS_CONFIRMING_DOCUMENT_PRINT,
    finalizeStatusEvents: [is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT],
  })
  // Only the coupon tells how the sale was paid.
  const release = hold('documentpayment')
  for (const next of [is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT, is.STATUS_WAITING_PRODUCT]) {
    void press('Enter')
    await expect.poll(() => sale().saleStatus).toBe(next)
  }
  await sleep(300)
  release()
  const readTitles = () => jobs.map(job => /VIA DE RETIRADA|VENDA/.exec(job)?.[0])
  await expect.poll(readTitles).toEqual(['VENDA', 'VIA DE RETIRADA'])
})

test('a coupon that waited for a ticket brings the receipts of its own cards, though the next sale has begun', async () => {
  const jobs: string[] = []
  stubShell((name: string, data: { bytes: string }) => void (name === 'print_raw' && jobs.push(data.bytes)))
  const { dispatch, fill, press, sale } = await openKeyboard({
    settings: { printer: { active: true, connection: 'network', address: '10.0.0.7' } },
  })
  await db.document.add({ iddocument: 'K', status: 'active', operation: 'sale', created: new Date() } as DocumentRecord)
  let endTicket = () => {}
  const ticket = new Promise<void>(resolve => {
    endTicket = resolve
  })
  void dispatch(printInTurn(() => ticket))
  await fill({
    idDocument: 'K',
    productList: [makeLine()],
    paymentList: [makePayment({ customer_print: 'CARTAO 1' })],
    saleStatus: is.STATUS_CONFIRMING_DOCUMENT_PRINT,
  })
  void press('Enter')
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  await fill({ paymentList: [makePayment({ customer_print: 'CARTAO 2' })] })
  endTicket()
  await expect.poll(() => jobs.map(job => /VENDA|CARTAO ./.exec(job)?.[0])).toEqual(['VENDA', 'CARTAO 1'])
})

test("a customer's tickets come out before the next one's coupon", async () => {
  const { dispatch } = await openKeyboard()
  const printed: string[] = []
  const print = (paper: string, drawnMs: number) =>
    dispatch(printInTurn(() => sleep(drawnMs).then(() => printed.push(paper))))
  void print('ticket', 50)
  await dispatch(resetSaleState())
  await print('next coupon', 0)
  expect(printed).toEqual(['ticket', 'next coupon'])
})

test('a sale that a restart brought back ends once, however slow the disk: the next one keeps its lines', async () => {
  const { fill, press, scan, lines } = await openKeyboard()
  await db.document.add({ iddocument: 'S', status: 'active', operation: 'sale', created: new Date() } as DocumentRecord)
  await fill({ idDocument: 'S', productList: [makeLine()], saleStatus: is.STATUS_WAITING_PAYMENT_CHANGE })
  const release = hold('document')
  void press('Enter')
  const scanned = scan('7891000000304')
  await sleep(600)
  release()
  await scanned
  await expect.poll(lines).toEqual(['1 x 10 ARROZ 5KG'])
  await sleep(100)
  expect(lines()).toEqual(['1 x 10 ARROZ 5KG'])
})

/** Nobody else reads or writes this table until the answered function is called. */
function hold(table: string): () => void {
  const records = db.backendDB().transaction(table, 'readwrite').objectStore(table)
  let isHeld = true
  const ask = () => {
    if (isHeld) records.count().onsuccess = ask
  }
  ask()
  return () => {
    isHeld = false
  }
}
