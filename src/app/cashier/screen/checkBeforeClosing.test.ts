// @vitest-environment jsdom
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { openTestTerminal } from '@/sync/openTestTerminal'
import { checkBeforeCashierClose } from './checkBeforeClosing'

// The tests read the navigation from the hash, so one test's last scene must not be the next one's
// start.
beforeEach(() => {
  location.hash = '#/Home'
})

/** A shift with sales that wait for the Portal. */
async function openShift(unsentSales = 0) {
  const terminal = await openTestTerminal()
  const { db, dispatch, getState, portal } = terminal
  onTestFinished(() => portal.close())
  // The shift and its sales share one moment, so the sales fall within the shift.
  const created = new Date()
  await db.table('cashiercontrol').add({ idcashiercontrol: 'C', opened: created })
  const sale = { created, status: 'active', operation: 'sale', synchronization: 1, total_document: 10, model: '65' }
  // Gives sale-0, sale-1 and so on, or no sale at all by default; the document numbers start at 1.
  const ids = Array.from({ length: unsentSales }, (_, index) => `sale-${index}`)
  await db
    .table('document')
    .bulkAdd(ids.map((iddocument, index) => ({ ...sale, iddocument, document_series: 1, document_number: index + 1 })))
  await db.table('documentproduct').bulkAdd(ids.map(id => ({ iddocumentproduct: id, iddocument: id })))
  // Waits until exactly one dialog is there, then hides it before running the button. The button
  // may raise the next question, and hiding afterwards would take that one away.
  const answer = async (text: string) => {
    await expect.poll(() => getState().HelperDialog.dialogs).toHaveLength(1)
    const [question] = getState().HelperDialog.dialogs
    dispatch(dialogHide())
    await question?.buttons.find(button => button.text === text)?.onClick?.()
    return question
  }
  return { ...terminal, answer }
}

test('sales that one upload does not get through are asked about, until none is left', async () => {
  const { dispatch, answer, portal } = await openShift(12)
  await dispatch(checkBeforeCashierClose())
  // Of 12 sales the first upload takes 10, so the question speaks of 2. Trying again runs the
  // whole check anew, which sends those 2 and goes on to the count.
  expect(await answer('Tentar enviar de novo')).toMatchObject({ text: expect.stringMatching(/^2 venda\(s\)/) })
  await expect.poll(() => location.hash).toBe('#/CashierOpenClose')
  expect(await portal.records('document')).toHaveLength(12)
})

test('whoever closes all the same is led to the count', async () => {
  const { dispatch, answer, portal } = await openShift(3)
  // The refused upload leaves the 3 sales unsent, so the check ends in a question and the hash is
  // still Home.
  await portal.script({ path: '/synchronize/document', status: 500 })
  await dispatch(checkBeforeCashierClose())
  expect(location.hash).toBe('#/Home')
  await answer('Fechar assim mesmo')
  expect(location.hash).toBe('#/CashierOpenClose')
})

test('of the marketplaces only the first one with orders that have no sale is asked about', async () => {
  const { db, dispatch, answer, change } = await openShift(1)
  // Both marketplaces have one open order, yet `answer` accepts only a single dialog, so a second
  // question would fail the test.
  await change({ ifood: { active: true }, food99: { active: true } })
  await db.table('ifoodorder').add({ idifoodorder: 'I', created: new Date(), status: 'PLACED' })
  await db.table('food99order').add({ idfood99order: 'F', created: new Date(), status: 'PENDING' })
  await dispatch(checkBeforeCashierClose())
  expect(await answer('Fechar assim mesmo')).toMatchObject({ title: 'Pedidos do iFood sem venda' })
  expect(location.hash).toBe('#/CashierOpenClose')
  // Closing all the same changed nothing about the orders, so a second check asks again, and this
  // time the other button is tried.
  await dispatch(checkBeforeCashierClose())
  await answer('Ver pedidos')
  expect(location.hash).toBe('#/IFoodManager')
})
