// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { storage } from '@/core/storage'
import { concatPrintContent } from '@/device/print/PrintBuilder'
import { buildDocumentPrintout } from '@/device/printout/printDocument'
import { db } from '@/helper/Database/database'
import { openTestTerminal } from '@/sync/openTestTerminal'
import { getCashBalance } from './getCashBalance'
import { checkOpenCashierInCloud, restoreOpenCashierFromCloud } from './openCashierInCloud'

/**
 * The times carry no zone, and the tests expect them to be read as UTC. The markup in the name
 * lets a test see that the question escapes it.
 */
const SHIFT = { idcashiercontrol: 'turno-1', iduser: 'ana', user_name: 'Ana <b>', opened: '2026-03-02 11:00:00' }

/**
 * A sale as the Portal may answer it, with texts for its time and its numbers. The payment has no
 * created of its own, so it takes that of the document.
 */
const saleOf = (number: number) => ({
  iddocument: `venda-${number}`,
  created: '2026-03-02 12:30:00',
  operation: 'sale',
  status: 'active',
  document_number: String(number),
  total_document: '10.50',
  documentproduct: [{ iddocumentproduct: `linha-${number}`, quantity: '1', total_item: '10.50' }],
  documentpayment: [{ idpaymentmethod: 'dinheiro', total_payment: '10.50' }],
})

/**
 * Opens a terminal whose Portal holds one open cashier with an opening amount of 100.00. The
 * argument sets how many sales answerPages can hand out.
 */
async function openTerminalWithShift(sales: number) {
  const terminal = await openTestTerminal()
  const { portal } = terminal
  onTestFinished(() => portal.close())
  await portal.records('cashiercontrol', [
    {
      ...SHIFT,
      cashiercontrolpaymentmethod: [
        { idcashiercontrolpaymentmethod: 'a1', idpaymentmethod: 'dinheiro', operation: 'open', amount: '100.00' },
      ],
    },
  ])
  const documents = Array.from({ length: sales }, (_, index) => saleOf(index + 1))
  // Each pair is a slice of the sales and becomes one scripted answer. The total stays 120
  // whatever the slices hold, so a test can let the Portal promise more than it delivers.
  const answerPages = async (pages: number[][]) => {
    for (const [start, end] of pages) {
      const document = documents.slice(start, end)
      const body = { cashiercontrol: { idcashiercontrol: SHIFT.idcashiercontrol }, total: 120, document }
      await portal.script({ path: '/synchronize/cashiercontrol/opened/document', body })
    }
  }
  /** Answers the question that opens, and tells what was shown. */
  const answer = async (restoring: Promise<boolean>, button: 'Voltar' | 'Confirmar') => {
    // The restore waits for a button, so it has to be passed in as a running promise; awaiting it
    // before the click would never end.
    await expect.poll(() => terminal.getState().HelperDialog.dialogs.length).toBe(1)
    const [question] = terminal.getState().HelperDialog.dialogs
    question?.buttons?.find(({ text }) => text === button)?.onClick?.()
    const restored = await restoring
    // Read after the restore has settled, so the last dialog is the one that tells its result.
    return { restored, question: question?.text, outcome: terminal.getState().HelperDialog.dialogs.at(-1)?.text }
  }
  return { ...terminal, answerPages, answer }
}

test('a shift of 120 sales comes back in three pages, beside those that are here', async () => {
  const { dispatch, answerPages, answer } = await openTerminalWithShift(120)
  // These 30 sales are stored without payments. The run reports 120 processed but writes only the
  // 90 missing ones, which is why 90 payments are expected beside 120 documents.
  await db.document.bulkAdd(
    Array.from({ length: 30 }, (_, index) => ({ iddocument: `venda-${index + 1}`, created: new Date() }) as never),
  )
  await answerPages([
    [0, 50],
    [50, 100],
    [100, 120],
  ])
  const { restored, question, outcome } = await answer(dispatch(restoreOpenCashierFromCloud()), 'Confirmar')
  expect(restored).toBe(true)
  expect(question).toContain('<b>Ana &lt;b&gt;</b>')
  expect(outcome).toBe('O caixa aberto foi restaurado com 120 venda(s) do turno.')
  expect([await db.document.count(), await db.documentpayment.count()]).toEqual([120, 90])
  expect(await db.document.get('venda-120')).toMatchObject({
    created: new Date('2026-03-02T12:30:00Z'),
    total_document: 10.5,
    synchronization: 2,
  })
  // The restored cashier is open and marked as sent, like its sales.
  expect(await db.cashiercontrol.toArray()).toMatchObject([
    { idcashiercontrol: 'turno-1', opened: new Date('2026-03-02T11:00:00Z'), closed: null, synchronization: 2 },
  ])
  expect(await db.cashiercontrolpaymentmethod.toArray()).toMatchObject([{ amount: 100, idcashiercontrol: 'turno-1' }])
})

test('a restore that stops on the way keeps its sales and opens no cashier', async () => {
  const { dispatch, answerPages, answer } = await openTerminalWithShift(100)
  // The third page is empty although 120 sales were announced: it ends the loop as a short page,
  // and 100 processed against 120 expected makes the run throw.
  await answerPages([
    [0, 50],
    [50, 100],
    [100, 100],
  ])
  const { restored, outcome } = await answer(dispatch(restoreOpenCashierFromCloud()), 'Confirmar')
  expect(restored).toBe(false)
  expect(outcome).toContain('Foram recuperadas 100 de 120 vendas do turno. Tente restaurar novamente.')
  // Both full pages were stored before the error, while the cashier is written only after the last
  // page and so does not exist.
  expect([await db.document.count(), await db.cashiercontrol.count()]).toEqual([100, 0])
})

test('a declined cashier is not offered again by itself', async () => {
  const { dispatch, getState, answer } = await openTerminalWithShift(0)
  expect((await answer(dispatch(restoreOpenCashierFromCloud()), 'Voltar')).restored).toBe(false)
  expect(storage.getItem('declinedCashierRestore')).toBe('turno-1')
  const shown = getState().HelperDialog.dialogs.length
  // Nobody answers a dialog here: the run has to end by itself, because the stored id matches the
  // cashier in the cloud.
  expect(await dispatch(restoreOpenCashierFromCloud())).toBe(false)
  expect(getState().HelperDialog.dialogs).toHaveLength(shown)

  // The same id is now stored here with a closing time, while the Portal still reports the cashier
  // as open.
  await db.cashiercontrol.add({ ...SHIFT, created: new Date(), opened: new Date(), closed: new Date() } as never)
  expect((await dispatch(checkOpenCashierInCloud())).status).toBe('closed-locally')
})

test('the coupon of a sale that came back as texts still says what was taken off', async () => {
  const { dispatch, getState, portal, answer, change } = await openTerminalWithShift(0)
  await change({ printer: { printProductDiscount: true } })
  // A discount of 2.00 and a promotion of 1.00 have to show as 3,00 on the coupon, which needs
  // them restored as numbers: joined as texts they would give no sum.
  const line = { ...saleOf(1).documentproduct[0], total_discount: '2.00', total_promotion: '1.00' }
  const document = [{ ...saleOf(1), documentproduct: [line], documentpayment: [] }]
  // This answer names no cashier, which the check for a changed cashier lets through.
  await portal.script({ path: '/synchronize/cashiercontrol/opened/document', body: { total: 1, document } })
  await answer(dispatch(restoreOpenCashierFromCloud()), 'Confirmar')
  const printout = await buildDocumentPrintout(getState(), 'venda-1')
  expect(concatPrintContent(printout ?? '')).toMatch(/Desconto +- 3,00/)
})

test('two checks at a time share one answer; nonsense is no answer', async () => {
  const { dispatch, portal } = await openTerminalWithShift(0)
  const check = async () => (await dispatch(checkOpenCashierInCloud())).status
  // The second check starts while the first still waits, with the same request data, and so takes
  // over its promise.
  expect(await Promise.all([check(), check()])).toEqual(['pending', 'pending'])
  // A body that cannot be read must end as unavailable and not as none, since none would say that
  // there is nothing to restore.
  for (const body of [
    { time: null },
    { cashiercontrol: 'x' },
    { cashiercontrol: { ...SHIFT, cashiercontrolmovement: 1 } },
  ]) {
    await portal.script({ path: '/synchronize/cashiercontrol/opened', body })
    expect(await check()).toBe('unavailable')
  }
})

test('a document without fiscal key keeps the text of its number, and a total may be a text', async () => {
  const { dispatch, portal, answer } = await openTerminalWithShift(0)
  // One document for each way to number: a fiscal key and a budget give numbers, while the return
  // without a key is padded to eight characters.
  const document = [
    { ...saleOf(1), sale_key: '35' },
    { ...saleOf(2), operation: 'budget' },
    { ...saleOf(3), operation: 'sale-return', document_number: 300_001 },
  ]
  // The total is a text and one more than the documents sent. The run therefore fails with 3 of 4,
  // yet the three sales stay stored and can be looked at.
  await portal.script({ path: '/synchronize/cashiercontrol/opened/document', body: { total: '4', document } })
  expect((await answer(dispatch(restoreOpenCashierFromCloud()), 'Confirmar')).outcome).toContain('3 de 4 vendas')
  expect((await db.document.toArray()).map(row => row.document_number)).toEqual([1, 2, '00300001'])
})

test('a new computer with the same terminal number gets the shift back as it was uploaded', async () => {
  const { dispatch, portal, change, answer } = await openTerminalWithShift(0)
  // Shared by the shift and its sales, so that they all come from the old computer and not from
  // the terminal of the test.
  const uploaded = { iddevice: 'old-computer', created: '2026-03-02T12:30:00.000Z' }
  const bleed = {
    idcashiercontrolmovement: 'm1',
    idpaymentmethod: 'dinheiro',
    operation: 'bleed',
    movetype: 'out',
    amount: 30,
  }
  // Ties the old computer to terminal number 3. Asking as number 4 finds no cashier, asking as
  // number 3 finds this one.
  await portal.records('device', [{ iddevice: 'old-computer', number: 3 }])
  await portal.records('cashiercontrol', [
    {
      ...SHIFT,
      ...uploaded,
      opened: '2026-03-02T11:00:00.000Z',
      cashiercontrolmovement: [bleed],
      // A sale of the shift before, dated later because the clock was ahead.
      earlierDocuments: ['venda-2'],
    },
  ])
  await portal.records('document', [
    { ...saleOf(1), ...uploaded },
    { ...saleOf(2), ...uploaded },
  ])
  await db.paymentmethod.add({ idpaymentmethod: 'dinheiro', name: 'Dinheiro', type: 'cash', active: 1, cashieropen: 1 })
  // A closed cashier is already here. It must not count as the terminal's own open cashier, or the
  // restore would stop before its question.
  const yesterday = new Date('2026-03-01T11:00:00Z')
  const closed = { created: yesterday, opened: yesterday, closed: yesterday, synchronization: 2 }
  await db.cashiercontrol.add({ ...closed, idcashiercontrol: 'yesterday' })
  await change({ general: { terminalNumber: 4 } })
  expect((await dispatch(checkOpenCashierInCloud())).status).toBe('none')
  await change({ general: { terminalNumber: 3 } })
  expect((await answer(dispatch(restoreOpenCashierFromCloud()), 'Confirmar')).restored).toBe(true)
  // The opening of 100 plus one sale of 10.50 less the bleed of 30 gives 80.50. The second sale is
  // listed in earlierDocuments and must not add another 10.50.
  expect(await getCashBalance()).toBe(100 + 10.5 - 30)
})

test('a Portal that numbers its records gets the same cash back in the drawer', async () => {
  const { dispatch, portal, change, answer } = await openTerminalWithShift(0)
  // The ids are numbers here. The method of the opening must still match the payment method stored
  // below, or its 100 would be missing from the drawer.
  const opening = { idcashiercontrolpaymentmethod: 'a1', idpaymentmethod: 5, operation: 'open', amount: 100 }
  const cashiercontrol = { ...SHIFT, iduser: 7, cashiercontrolpaymentmethod: [opening] }
  await portal.script({ path: '/synchronize/cashiercontrol/opened', body: { cashiercontrol } })
  // Access by table name goes without the record type, so a numeric id is accepted.
  await db.table('paymentmethod').add({ idpaymentmethod: 5, name: 'Dinheiro', type: 'cash', active: 1, cashieropen: 1 })
  await change({ cashier: { enableOperatorChange: true } })
  // With operator change on, a check without a logged operator ends as unavailable before the
  // Portal is asked.
  storage.setItem('loggedUser', JSON.stringify({ iduser: 7 }))
  expect((await answer(dispatch(restoreOpenCashierFromCloud()), 'Confirmar')).restored).toBe(true)
  expect(await getCashBalance()).toBe(100)
})
