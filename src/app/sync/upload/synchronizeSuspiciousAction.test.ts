// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestTerminal } from '@/sync/openTestTerminal'
import { runStep } from '@/sync/runStep'
import type { SuspiciousAction } from '@/type/database'
import { INITIAL_SALE_STATE } from '@/type/SceneSale'
import { suspiciousActionStep, synchronizeSuspiciousAction } from './synchronizeSuspiciousAction'

let terminal: Awaited<ReturnType<typeof openTestTerminal>>
beforeEach(async () => {
  terminal = await openTestTerminal()
})
afterEach(() => terminal.portal.close())

function action(idsuspiciousaction: string, fields: Partial<SuspiciousAction> = {}): SuspiciousAction {
  return {
    idsuspiciousaction,
    created: new Date(),
    actiontype: 'cancel-product',
    details: '{}',
    synchronization: 1,
    ...fields,
  }
}

/**
 * Two ways lead to the same upload: the background sender, which answers with an outcome, and a
 * regular pass, which also releases held actions first.
 */
const sendNow = () => terminal.dispatch(synchronizeSuspiciousAction())
const pass = () => terminal.dispatch(runStep(suspiciousActionStep(), false))

test('the background sender tells whether more waits', async () => {
  expect(await sendNow()).toBe('empty')
  // One more than the background batch of 50: the first run fills its batch and reports more, the
  // second sends the single record left.
  await terminal.db.suspiciousaction.bulkAdd(Array.from({ length: 51 }, (_, index) => action(String(index))))
  expect(await sendNow()).toBe('more')
  expect(await sendNow()).toBe('sent')
  expect(await terminal.portal.records('suspiciousaction')).toHaveLength(51)
})

test('the background sender and a pass never send the same batch twice at once', async () => {
  await terminal.db.suspiciousaction.add(action('a'))
  await terminal.portal.script({ path: '/synchronize/suspiciousaction', delayMs: 200 })
  // Not awaited on purpose: the pass must have raised the busy flag by the time the background
  // sender looks at it, while the delayed answer keeps it raised.
  const passing = pass()
  expect(await sendNow()).toBe('busy')
  await passing
  expect(await terminal.portal.calls('/synchronize/suspiciousaction')).toHaveLength(1)
})

test('a failure of the background sender is one attempt, without a word to the operator', async () => {
  await terminal.db.suspiciousaction.add(action('a'))
  // The request gets no answer. Exactly one call may be counted, since the background sender turns
  // the client's redundance off, and the action must stay waiting.
  await terminal.portal.script({ path: '/synchronize/suspiciousaction', drop: true })
  expect(await sendNow()).toBe('error')
  expect(await terminal.portal.calls('/synchronize/suspiciousaction')).toHaveLength(1)
  expect(await terminal.db.suspiciousaction.get('a')).toMatchObject({ synchronization: 1 })
})

test('a release of a label weight waits for its sale; one whose sale is over goes', async () => {
  const release = { actiontype: 'cashier-label-weight-release', synchronization: 0 }
  const before = (seconds: number) => new Date(Date.now() - seconds * 1_000)
  // Each record tests one condition against the limit of 60 seconds: the first is only 30 seconds
  // old, the second is old enough but belongs to the current sale, and the third meets both
  // conditions.
  await terminal.db.suspiciousaction.bulkAdd([
    action('just now', { ...release, created: before(30) }),
    action('of this sale', { ...release, created: before(120) }),
    action('of an ended sale', { ...release, created: before(120) }),
  ])
  const sale = { ...INITIAL_SALE_STATE, labelWeightReleaseActionIds: ['of this sale'] }
  // The current sale must be in the state before the pass starts, because the release step reads
  // its list of action ids from there.
  terminal.dispatch({ type: 'SCENE_SALE', data: sale })
  await pass()
  const sent = await terminal.db.suspiciousaction.where('synchronization').equals(2).primaryKeys()
  expect(sent).toEqual(['of an ended sale'])
})
