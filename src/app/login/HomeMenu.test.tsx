// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, test, vi } from 'vitest'
import { openKeyRoad } from '@/core/keyboard/keyRoad'
import { createAppStore } from '@/core/store'
import { HomeMenu } from './HomeMenu'

test('before the till has been read, nobody leaves', () => {
  // React's act expects this flag and warns without it.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const store = createAppStore()
  const { HelperSettings } = store.getState()
  // Operator change is allowed, so the exit tile is there in any case and only the unread till can
  // hold it back.
  const cashier = { ...HelperSettings.cashier, active: true, activePortal: true, enableOperatorChange: true }
  store.dispatch({ type: 'HELPER_SETTINGS', data: { ...HelperSettings, cashier } })
  const closeRoad = openKeyRoad(store, () => {})
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  act(() =>
    root.render(
      <Provider store={store}>
        <HomeMenu />
      </Provider>,
    ),
  )
  // Sent synchronously after the render, before the promises that read the cashier can settle:
  // isOpen is still null and the exit tile is disabled, so its key must open no dialog.
  act(() => void document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 's', keyCode: 83, bubbles: true })))
  expect(store.getState().HelperDialog.dialogs).toEqual([])
  act(() => root.unmount())
  closeRoad()
})
