// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openTestSale, type TestSaleOptions } from '@/sale/engine/openTestSale'
import type { CashierControlMovementRecord } from '@/type/database'
import { decodePrintout } from '../../../../standins/printer/decodePrintout'
import { stubShell } from '../../../../standins/shell/stubShell'
import { buildCashRefund, buildCashRefundReversal, describeRefund, handOverCash } from './cashRefunds'

beforeEach(() => window.history.pushState(null, '', '/Sale'))

/**
 * It has no closing time, so it is the open cashier here, and its id and Caio's name turn up on
 * the movement and the receipt.
 */
const CASHIER = { idcashiercontrol: 'shift', opened: new Date(), created: new Date(), user_name: 'Caio' }
const CARD = { idpaymentmethod: 'card', active: 1, name: 'Crédito', type: 'credit', sequence: 1 }
const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', sequence: 2 }
/**
 * Inactive but first in sequence: a lookup that ignored the active flag would pick it, where the
 * tests expect 'cash' or, without that, null.
 */
const OLD_CASH = { ...CASH, idpaymentmethod: 'old', active: 0, sequence: 0 }

/**
 * Records given by a test replace whole tables, not single rows: passing paymentmethod alone keeps
 * the open cashier.
 */
async function openCounter({ settings, records }: TestSaleOptions = {}) {
  const counter = await openTestSale({
    settings: { cashier: { active: true, activePortal: true }, ...settings },
    records: { cashiercontrol: [CASHIER], paymentmethod: [OLD_CASH, CARD, CASH], ...records } as never,
  })
  // buildCashRefund only builds the record, so it is stored here, where a reversal later looks for
  // it. Null is handed on for the test to check.
  async function refundCash(amount: number, documentNumber: string | null) {
    const refund = { id: crypto.randomUUID(), amount, description: describeRefund(documentNumber) }
    const movement = await buildCashRefund(counter.getState(), refund)
    if (movement) await db.cashiercontrolmovement.add(movement)
    return movement
  }
  return { ...counter, refundCash }
}

const OBSTACLES = [
  { name: 'no cashier is open', records: { cashiercontrol: [{ ...CASHIER, closed: new Date() }] } },
  { name: 'the store takes no cash', records: { paymentmethod: [OLD_CASH, CARD] } },
]
for (const { name, records } of OBSTACLES) {
  test(`a refund is not booked while ${name}`, async () => {
    const { refundCash } = await openCounter({ records: records as never })
    expect(await refundCash(30, '00300001')).toBeNull()
  })
}

test('a refund opens the drawer and leaves a receipt', async () => {
  const jobs: string[] = []
  // Keeps the bytes of print jobs alone and answers undefined to whatever the shell is asked.
  const request = async (name: string, data: { bytes: string }) => void (name === 'print_raw' && jobs.push(data.bytes))
  stubShell(request)
  const printer = { active: true, model: 'escpos', connection: 'network', address: '10.0.0.9', columns: 48 } as const
  const { dispatch, refundCash } = await openCounter({
    settings: { cashier: { active: true, activePortal: true }, printer },
  })
  const refund = (await refundCash(30, '00300001')) as CashierControlMovementRecord
  await dispatch(handOverCash(refund))
  // Ana books the refund, yet it belongs to the shift in Caio's name, and the receipt names him as
  // the operator.
  expect(refund).toMatchObject({
    ...{ idcashiercontrol: 'shift', iduser: 'ana', user_name: 'Ana', idpaymentmethod: 'cash' },
    ...{ operation: 'cash-refund', movetype: 'out', amount: 30, description: 'Devolução doc. #00300001' },
  })
  await expect.poll(() => jobs).toHaveLength(2)
  // The drawer comes first because handOverCash waits for it before printing. Latin1 turns each
  // character of a job back into one byte.
  const [drawer, receipt] = jobs.map(job => decodePrintout(Buffer.from(job, 'latin1')))
  expect(drawer.lines).toEqual(['[gaveta 2]'])
  const text = receipt.lines.join('\n')
  for (const line of ['COMPROVANTE DE DEVOLUCAO EM DINHEIRO', /Operador: +Caio/, /Valor: +R\$ 30,00/]) {
    expect(text).toMatch(line)
  }
})

test('what was paid out for a return comes back once it is cancelled: the last such refund of this cashier', async () => {
  const { refundCash } = await openCounter()
  await refundCash(30, '00300001')
  await refundCash(12.5, null)
  // The refunds above have random ids, not the one that getRefundId derives from 'return', so the
  // match rests on operation, description and amount.
  const reverse = (document_number: string, total_document: number, idcashiercontrol = 'shift') =>
    buildCashRefundReversal({ iddocument: 'return', document_number, total_document }, { idcashiercontrol })
  expect(await reverse('00300001', 30)).toMatchObject({
    ...{ idcashiercontrol: 'shift', idpaymentmethod: 'cash', paymentmethod_name: 'Dinheiro', amount: 30 },
    ...{ operation: 'reinforcement', movetype: 'in', description: 'Estorno devolução doc. #00300001' },
  })
  // Each of these calls differs in one thing: the amount by a cent, the number and with it the
  // description, or the cashier.
  expect(await reverse('00300001', 29.99)).toBeNull()
  expect(await reverse('00300002', 30)).toBeNull()
  expect(await reverse('00300001', 30, 'yesterday')).toBeNull()
  // Still just the two refunds, as a reversal is built but not stored here. Sorted, because random
  // ids give no fixed order.
  const descriptions = (await db.cashiercontrolmovement.toArray()).map(movement => movement.description)
  expect(descriptions.sort()).toEqual(['Devolução doc. #00300001', 'Devolução em dinheiro'])
})
