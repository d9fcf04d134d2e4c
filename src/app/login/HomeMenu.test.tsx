// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, test, vi } from 'vitest'
import { openKeyRoad } from '@/core/keyboard/keyRoad'
import { createAppStore } from '@/core/store'
import { HomeMenu } from './HomeMenu'

test.each([
  [true, 'Efetuar logout'],
  [false, undefined],
])(
  'before the till has been read, the operator leaves where another may take over: %s',
  (enableOperatorChange, title) => {
    vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
    const store = createAppStore()
    const { HelperSettings } = store.getState()
    const cashier = { ...HelperSettings.cashier, active: true, activePortal: true, enableOperatorChange }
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
    act(() => void document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 's', keyCode: 83, bubbles: true })))
    expect(store.getState().HelperDialog.dialogs[0]?.title).toBe(title)
    act(() => root.unmount())
    closeRoad()
  },
)
