// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestTerminal } from './openTestTerminal'
import { runDiagnosticCheck } from './runDiagnosticCheck'

let terminal: Awaited<ReturnType<typeof openTestTerminal>>
beforeEach(async () => {
  terminal = await openTestTerminal({ settings: { synchronization: { productSynchronizedAt: '2025-03-10 14:05:09' } } })
})
afterEach(() => terminal.portal.close())

test('the terminal tells the Portal how it is, every two minutes at most', async () => {
  const { portal, dispatch, getState } = terminal
  await portal.clock(-200)
  dispatch(runDiagnosticCheck())
  await expect.poll(() => getState().HelperDiagnostic).toMatchObject({ statusServer: true, statusTef: false })
  await expect.poll(() => portal.calls('/device/diagnostic')).toHaveLength(1)

  // The answers have taught the clock by now that it is more than three minutes ahead.
  dispatch(runDiagnosticCheck())
  expect(getState().HelperDiagnostic).toMatchObject({ statusClock: false, clockOffsetSeconds: expect.any(Number) })
  const now = performance.now() + 121_000
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now)
  dispatch(runDiagnosticCheck())
  await expect.poll(() => portal.calls('/device/diagnostic')).toHaveLength(2)
  clock.mockRestore()
  const [, { fields }] = await portal.calls('/device/diagnostic')
  expect(fields.diagnostic).toMatchObject({ clockcorrection: '1', productsynchronizedat: '2025-03-10 14:05:09' })
  expect(fields.diagnostic).not.toHaveProperty('tef')
})
