// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createAppStore } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { LoadingVeil } from './LoadingVeil'
import { setLoading } from './setLoading'

// Only a counter on the sale scene has the foot; changing either the sale model or the scene gives
// the veil its own button.
test.for([
  { name: 'a guest, who has no keys', saleModel: 'SALEMODEL_SELFCHECKOUT', scene: 'Sale', hasButton: true },
  { name: 'the counter, whose foot has the key', saleModel: 'SALEMODEL_TRADITIONAL', scene: 'Sale', hasButton: false },
  { name: 'the settings', saleModel: 'SALEMODEL_TRADITIONAL', scene: 'Settings', hasButton: true },
])('a card wait can be ended from $name', ({ saleModel, scene, hasButton }) => {
  // React warns about act calls unless this flag is set.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  // isSaleScene is given no state, so the path must be in place before the first render.
  history.replaceState(null, '', `/${scene}`)
  const store = createAppStore()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  // Unmounting takes the button out of the shared document; otherwise the next row's querySelector
  // could find it.
  onTestFinished(() => act(() => root.unmount()))
  const settings = store.getState().HelperSettings
  store.dispatch({ type: 'HELPER_SETTINGS', data: { ...settings, general: { ...settings.general, saleModel } } })
  store.dispatch(updateSaleReducer({ tefCancelableWaiting: true }))
  store.dispatch(setLoading(true))
  const end = vi.fn()
  act(() =>
    root.render(
      <Provider store={store}>
        <LoadingVeil onEndCardWait={end} />
      </Provider>,
    ),
  )
  // Without a button the click is skipped, which leaves the counter row at zero calls.
  document.querySelector('button')?.click()
  expect(end).toHaveBeenCalledTimes(hasButton ? 1 : 0)
  expect(document.querySelector('.over-footer') === null).toBe(hasButton)
})
