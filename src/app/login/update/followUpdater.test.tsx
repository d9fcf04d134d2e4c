// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { afterEach, expect, test, vi } from 'vitest'
import { appHistory } from '@/core/history'
import { checkUpdates } from '@/core/scene/checkUpdates'
import { createAppStore } from '@/core/store'
import { UpdaterNotice } from '@/login/UpdaterNotice'
import * as is from '@/type/sale'
import { checkWindowsUpdate } from './checkWindowsUpdate'
import { followUpdater, type UpdateNotice } from './followUpdater'

afterEach(() => vi.unstubAllGlobals())

/**
 * Starts the updater's listener on a fake shell. `tell` plays a shell event, `screen` holds the
 * notice as a component's state would, and `store` lets a test act as the operator.
 */
function follow() {
  const shell = new EventTarget()
  vi.stubGlobal('shell', {
    send: () => {},
    on: (name: string, listener: (data: unknown) => void) => {
      // Listeners expect the bare data, so the event's detail is unwrapped. The wrapper is kept in
      // a constant because removal needs the same function.
      const hear = (event: Event) => listener((event as CustomEvent).detail)
      shell.addEventListener(name, hear)
      return () => shell.removeEventListener(name, hear)
    },
  })
  const store = createAppStore()
  const screen = { notice: null as UpdateNotice | null }
  store.dispatch(
    followUpdater(change => {
      // The change gets the present notice, as a React state setter would give it; progress and
      // errors depend on that value.
      screen.notice = change(screen.notice)
    }),
  )
  // Events are dispatched synchronously, so a test can look at the notice on the next line.
  const tell = (name: string, detail: object = {}) => shell.dispatchEvent(new CustomEvent(name, { detail }))
  return { store, screen, tell }
}

test('the notice follows the download; it opens once, and again when the operator asks', () => {
  const { store, screen, tell } = follow()
  tell('update_available')
  // A percentage of 140 is cut to 100. The progress only alters a notice that is already open.
  tell('download_progress', { totalFormated: '31', percentProgress: '140' })
  expect(screen.notice).toEqual({ text: 'Baixando nova atualização. (31MB)', percent: 100, isReady: false })
  tell('update_downloaded', { version: '9.9.9' })
  expect(screen.notice).toMatchObject({ percent: null, isReady: true })

  // Stands for the operator closing the notice. Both steps have been told by now, so the same
  // events must not open it again.
  screen.notice = null
  tell('update_available')
  tell('update_downloaded', { version: '9.9.9' })
  expect(screen.notice).toBeNull()

  // The request disables the update button, and while it is disabled the steps may open the notice
  // once more.
  store.dispatch(checkUpdates(true))
  tell('update_available')
  tell('update_downloaded', { version: '9.9.9' })
  expect(screen.notice).toMatchObject({ isReady: true })
})

test('a failed download closes its notice and frees the button', () => {
  const { store, screen, tell } = follow()
  store.dispatch(checkUpdates(true))
  tell('update_available')
  // The notice was only announcing a download, so the error removes it; one that was ready would
  // have stayed.
  tell('update_error', { error: { message: 'A assinatura não confere.' } })
  expect(screen.notice).toBeNull()
  expect(store.getState().HelperUpdaterWindows.updateButtonDisabled).toBe(false)
})

test('a check answers with the first outcome, or with its time-out', async () => {
  const { tell } = follow()
  // The promise registers its listeners at once, so the event on the next line is heard even
  // before anything is awaited.
  const check = checkWindowsUpdate()
  tell('update_downloaded', { version: '9.9.9' })
  expect(await check).toEqual({ ok: true, status: 'baixado', version: '9.9.9' })
  // The fake shell ignores what is sent, so with a limit of 1 ms only the clock can answer.
  expect(await checkWindowsUpdate(1)).toEqual({ ok: false, reason: 'timeout' })
})

test('no guest restarts the checkout that he pays at: its staff reads of a new version outside the sale', () => {
  // Tells React that updates are wrapped in `act`, which it otherwise warns about.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const { store, tell } = follow()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  act(() =>
    root.render(
      <Provider store={store}>
        <UpdaterNotice />
      </Provider>,
    ),
  )
  act(() => void tell('update_downloaded', { version: '9.9.9' }))
  // Changes the sale model and the route together, keeping the other general settings, and then
  // looks for the restart button's text on the page.
  const isOffered = (saleModel: is.SaleModel, route: string) => {
    const { general } = store.getState().HelperSettings
    act(() => {
      store.dispatch({ type: 'HELPER_SETTINGS', data: { general: { ...general, saleModel } } })
      appHistory.push(route)
    })
    return document.body.textContent.includes('Reiniciar agora')
  }
  // The same ready version is hidden only where both conditions meet: self-checkout and the sale
  // route. Changing either one brings the offer back.
  expect(isOffered(is.SALEMODEL_SELFCHECKOUT, '/Sale')).toBe(false)
  expect(isOffered(is.SALEMODEL_SELFCHECKOUT, '/Home')).toBe(true)
  expect(isOffered(is.SALEMODEL_TRADITIONAL, '/Sale')).toBe(true)
  act(() => root.unmount())
})
