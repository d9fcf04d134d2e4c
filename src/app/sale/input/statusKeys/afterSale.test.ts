// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { sleep } from '@/helper/Function/sleep'
import { makeLine } from '@/sale/engine/openTestSale'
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
  const readTitles = () => jobs.map(job => /VENDA|VIA DE RETIRADA|CUPOM DE TROCA/.exec(job)?.[0]).sort()
  await expect.poll(readTitles).toEqual(['CUPOM DE TROCA', 'VENDA', 'VIA DE RETIRADA'])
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
