// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { makeLine } from '@/sale/engine/openTestSale'
import { openKeyboard } from '@/sale/input/keyboardFixture'
import type { DocumentRecord } from '@/type/database'
import * as is from '@/type/sale'
import { stubShell } from '../../../../../standins/shell/stubShell'

test('a printer that takes its time keeps nobody waiting at the questions after a sale', async () => {
  const jobs: string[] = []
  stubShell((name: string, data: { bytes: string }) => {
    if (name !== 'print_raw') return undefined
    jobs.push(data.bytes)
    return new Promise(() => {})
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
  expect(jobs).toEqual([expect.stringContaining('VENDA')])
})
