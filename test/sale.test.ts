/** One sale from its first line to its document: cents, what the Portal hears, benefits, a power cut. */

import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DocumentPaymentRecord, DocumentProductRecord, DocumentRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const BEANS = '555' // 1,99 a kg
const JUICE = '7896000990013' // 3,50
const JUG = '7896000990020' // 33,33
const BOWL = '7896000990037' // 33,34
const CRANE = '7896000990044' // 100.000,00
const CODES: [string, string][] = [
  ['ean13', JUICE],
  ['ean13', JUG],
  ['ean13', BOWL],
  ['ean13', CRANE],
  ['plu', BEANS],
]
const PRICES = [3.5, 33.33, 33.34, 100_000, 1.99]

type Row = Record<string, unknown>
const isCancellation = ({ event_type }: Row) => event_type === 'sale_cancelled'

let terminal: Terminal
const sale = () => terminal.state('SceneSale')

/** By hand: the same product may follow at once. */
async function enter(...entries: [quantity: string, code: string][]): Promise<void> {
  for (const [quantity, code] of entries) {
    const { productList } = await sale()
    await terminal.type(quantity)
    await terminal.press('NumpadMultiply')
    await terminal.type(code)
    await terminal.press('Enter')
    await terminal.reachLines(productList.length + 1)
  }
}

async function pay(method: string, cents: string): Promise<void> {
  await terminal.click(method)
  await terminal.reach('SceneSale', ({ saleStatus }) => saleStatus !== 'STATUS_WAITING_PAYMENT_METHOD')
  if ((await sale()).saleStatus === 'STATUS_SHOWING_PROMOTION_SUMARY') await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.type(cents)
  await terminal.press('Enter')
}

async function seeChange(money: string): Promise<void> {
  await terminal.see('CONFIRME O TROCO')
  await terminal.see(money)
}

async function startNextSale(): Promise<void> {
  await terminal.press('Escape')
  await terminal.reach('SceneSale', state => state.saleStatus === 'STATUS_WAITING_PRODUCT' && !state.productList.length)
}

beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    number: 3,
    settings: { general: { enableLiveSaleEvents: true, accumulateProductQuantity: false } },
    records: {
      product: CODES.map(([, code], index) => ({
        reference: `p${code}`,
        name: `PRODUTO ${code}`,
        price: PRICES[index],
        ...(code === BEANS ? { unit: 'KG', fractional_sale: 1 } : { unit: 'UN' }),
      })),
      productcode: CODES.map(([codetype, code]) => ({ reference: `c${code}`, idproduct: `p${code}`, codetype, code })),
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

test('lines are rounded one by one, and the Portal hears of each and of the end', async () => {
  await enter(['0,505', BEANS], ['0,505', BEANS], ['2', JUICE])
  await terminal.action('FINISH_SALE')
  await pay('DINHEIRO', '2000')
  await seeChange('R$ 11,00')

  const [document, ...others] = await terminal.rows<DocumentRecord>('document')
  expect(others).toEqual([])
  expect(document).toMatchObject({
    total_document: 9,
    total_received: 20,
    total_change: 11,
    total_quantity: 4,
    document_number: 1,
  })
  expect(document?.sale_key?.slice(22, 43)).toBe('001000000001100000900')
  const lines = await terminal.rows<DocumentProductRecord>('documentproduct')
  expect(lines.map(line => line.total_item).sort()).toEqual([1, 1, 7])

  const heard = () => terminal.portal.records('saleliveevent')
  await expect
    .poll(async () => (await heard()).map(event => event.event_type))
    .toEqual(['item_added', 'item_added', 'item_added', 'sale_finished'])
  expect((await heard()).at(-1)).toMatchObject({ sale_total: '9', document_number: '1' })
  await startNextSale()
})

test('the discount of a method covers what is paid with it, to the cent', async () => {
  await enter(['1', JUG], ['1', JUG], ['1', BOWL])
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await pay('PIX', '4000')
  await terminal.reach('SceneSale', ({ paymentList }) => paymentList.length === 1)
  expect(await sale()).toMatchObject({ totalFinal: 95.56, totalRemaining: 55.56 })

  // Back to the items and to the payment again: nothing is given twice.
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  expect((await sale()).totalRemaining).toBe(55.56)
  await pay('DINHEIRO', '6000')
  await seeChange('R$ 4,44')

  const document = (await terminal.rows<DocumentRecord>('document')).find(
    ({ document_number }) => document_number === 2,
  )
  expect(document?.total_document).toBe(95.56)
  const isOfSale = (row: { iddocument?: string | null }) => row.iddocument === document?.iddocument
  const lines = (await terminal.rows<DocumentProductRecord>('documentproduct')).filter(isOfSale)
  expect(lines.map(line => line.total_promotion)).toEqual([1.48, 1.48, 1.48])
  const payments = (await terminal.rows<DocumentPaymentRecord>('documentpayment')).filter(isOfSale)
  expect(payments.map(row => [row.total_payment, row.total_received, row.total_change]).sort()).toEqual([
    [40, 40, 0],
    [55.56, 60, 4.44],
  ])
  await startNextSale()
})

test('a discount and the cancellation of its sale reach the store within seconds, tied together', async () => {
  await terminal.scan('7891000000106')
  await terminal.reachLines(1)
  await terminal.action('PRODUCT_DISCOUNT')
  await terminal.scan('7891000000106')
  await terminal.see(/informe o valor do desconto/i)
  await terminal.type('100')
  await terminal.press('Enter')
  await terminal.see('3,50')
  await terminal.action('CANCEL_OPEN_SALE')
  await terminal.see(/deseja cancelar a venda atual/i)
  await terminal.press('Enter')

  const readUploads = async (table: string) =>
    (await terminal.portal.calls(`/synchronize/${table}`)).flatMap(({ fields }) => fields[table] as Row[])
  const readActions = () => readUploads('suspiciousaction')
  await expect
    .poll(async () => (await readActions()).map(({ actiontype }) => actiontype), { timeout: 10_000 })
    .toEqual(['apply-discount-item', 'cancel-unfinished-sale'])
  const attempts = (await readActions()).map(({ details }) => JSON.parse(String(details)).sale_attempt_id)
  expect(attempts).toEqual([expect.stringMatching(/^[0-9a-f-]{36}$/), attempts[0]])
  await expect
    .poll(async () => (await readUploads('saleliveevent')).filter(isCancellation), { timeout: 10_000 })
    .toMatchObject([{ sale_attempt_id: attempts[0] }])
})

test('a sale above R$ 200.000,00 stays with its items', async () => {
  await enter(['1', CRANE], ['1', CRANE], ['1', JUICE])
  await terminal.action('FINISH_SALE')
  await terminal.see(/Total não pode ser maior que R\$ 200.000,00/i)
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  expect((await sale()).productList).toHaveLength(3)

  await terminal.action('CANCEL_OPEN_SALE')
  await terminal.press('Enter')
  await terminal.reachLines(0)
})

test('a power cut loses no line', async () => {
  await enter(['2', JUICE], ['0,500', BEANS])
  const before = await sale()
  // A customer's glance later: what was shown is on the disk.
  await terminal.evaluate(() => window.shell?.request('flush_storage_data', undefined))
  await terminal.kill()
  await terminal.start()
  await terminal.reachLines(2)
  const { productList, totalFinal, saleAttemptId } = await sale()
  expect(productList).toEqual(before.productList)
  expect({ totalFinal, saleAttemptId }).toEqual({ totalFinal: 8, saleAttemptId: before.saleAttemptId })
})
