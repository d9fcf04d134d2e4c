// @vitest-environment jsdom
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FastMessageContainer } from '@/core/notice/FastMessageContainer'
import { storage } from '@/core/storage'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { INITIAL_SALE_STATE } from '@/type/SceneSale'
import { synchronizeFromShortcut } from './manualSynchronization'
import { hurry, openTestTerminal } from './openTestTerminal'
import { startAutomaticSynchronization } from './startAutomaticSynchronization'
import { synchronizeAll } from './synchronizeAll'

let terminal: Awaited<ReturnType<typeof openTestTerminal>>
beforeEach(async () => {
  terminal = await openTestTerminal()
})
afterEach(() => terminal.portal.close())

const setSaleOpen = (saleInitialized: boolean) =>
  terminal.dispatch({ type: 'SCENE_SALE', data: { ...INITIAL_SALE_STATE, saleInitialized } })
const pathsSince = async (start: number) => (await terminal.portal.calls()).slice(start).map(call => call.path)

test('a pass that gave way to a sale goes on with the step it did not run', async () => {
  const { portal, dispatch } = terminal
  await portal.script({ path: '/synchronize/promotion', delayMs: 200 })
  const pass = dispatch(synchronizeAll(false, false))
  await expect.poll(() => portal.calls('/synchronize/promotion')).toHaveLength(1)
  setSaleOpen(true)
  expect(await pass).toMatchObject({ completed: false, failed: 0 })
  const interruptedAt = (await portal.calls()).length

  setSaleOpen(false)
  expect(await dispatch(synchronizeAll(false, false))).toMatchObject({ completed: true, failed: 0 })
  const [first] = await pathsSince(interruptedAt)
  expect(first).toBe('/synchronize/category')
  expect(Number(storage.getItem('lastSignal'))).toBeGreaterThan(0)
})

test('a critical write holds a sequential pass back, a parallel one runs to its end', async () => {
  const { dispatch } = terminal
  await runCriticalWrite(async () => {
    expect(await dispatch(synchronizeAll(false, false))).toMatchObject({ completed: false })
    expect(await dispatch(synchronizeAll())).toMatchObject({ completed: true, failed: 0 })
  })
})

test('with nobody logged in and nothing waiting, the automatic loop contacts nobody', async () => {
  const { portal, dispatch, getState } = terminal
  const stop = startAutomaticSynchronization(dispatch, getState, 300)
  await new Promise(resolve => setTimeout(resolve, 300))
  stop()
  expect(await portal.calls('/synchronize/*')).toEqual([])
})

test('while a sale is open the automatic loop comes back every 15 seconds', async () => {
  const { dispatch, getState } = terminal
  setSaleOpen(true)
  const pauses = vi.spyOn(globalThis, 'setTimeout')
  const stop = startAutomaticSynchronization(dispatch, getState, 300)
  await expect.poll(() => pauses.mock.calls.map(([, pause]) => pause)).toContain(15_000)
  stop()
  pauses.mockRestore()
})

test('the shortcut tells the truth when the Portal is out of reach', async () => {
  const { portal, dispatch } = terminal
  const container = document.body.appendChild(document.createElement('div'))
  const root = createRoot(container)
  const store = { getState: terminal.getState, dispatch, subscribe: () => () => {} }
  root.render(
    <Provider store={store as never}>
      <FastMessageContainer />
    </Provider>,
  )
  await portal.script({ path: '/*', times: Number.POSITIVE_INFINITY, drop: true })
  const stopHurrying = hurry()
  await dispatch(synchronizeFromShortcut())
  stopHurrying()
  await expect
    .poll(() => document.body.textContent)
    .toContain('Não foi possível concluir a sincronização. Verifique a conexão.')
  expect(document.body.textContent).not.toContain('Sincronização concluída.')
  root.unmount()
})
