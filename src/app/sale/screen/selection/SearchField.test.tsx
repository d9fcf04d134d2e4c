// @vitest-environment jsdom
import { act, createRef } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { openCounter } from '@/sale/item/counterFixture'
import { enterPriceConsult } from '@/sale/item/priceConsult'
import { stubDevice } from '../../../../../standins/android/stubDevice'
import { SearchField } from './SearchField'

/** On an Android terminal. */
async function openField(device: Parameters<typeof stubDevice>[0] = {}) {
  // React expects this flag wherever act is used outside a test library that sets it.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const counter = await openCounter()
  stubDevice(device)
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  // Unmounting takes off the listeners the field's effects have set, so they do not hear the next
  // test.
  onTestFinished(() => act(() => root.unmount()))
  act(() =>
    root.render(
      <Provider store={counter.store}>
        <SearchField field={createRef()} isReady />
      </Provider>,
    ),
  )
  return counter
}

// One camera reading goes two ways, by the state of the sale: it sells the product, or in a price
// consult it only lists it.
test('the camera of an Android terminal sells what it reads, once the settings turn it on', async () => {
  const { store, lines, sale } = await openField({ captureBarcode: async () => '7891000000304' })
  // Looked up anew each time, because the button comes into the page only after the setting is
  // saved.
  const findCamera = () => document.querySelector<HTMLElement>('[title="Ler código com a câmera"]')
  expect(findCamera()).toBeNull()

  await act(() => store.dispatch(saveSettings({ general: { activeCameraBarcode: true } })))
  await act(async () => findCamera()?.click())
  // The click does not wait for the reading or the sale that follows it, so the lines are polled
  // until they match.
  await expect.poll(lines).toEqual(['1 x 10 ARROZ 5KG'])

  await act(() => store.dispatch(enterPriceConsult()))
  await act(async () => findCamera()?.click())
  // The result list is filled here, where the first reading added a line to the sale.
  await expect.poll(() => sale().searchProductResult.map(({ name }) => name)).toEqual(['ARROZ 5KG'])
})
