// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createAppStore } from '@/core/store'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
import { STATUS_WAITING_PRODUCT_PRICE } from '@/type/sale'
import { InteractivePanel } from './InteractivePanel'

// Texts reach the band as markup and must come out as plain characters, by two ways: a product's
// name, escaped on its way, and the texts of a window, which are markup already.
test('both lines of the band show the marks of a name as characters', () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const store = createAppStore()
  const body = document.body.appendChild(document.createElement('div'))
  const root = createRoot(body)
  onTestFinished(() => act(() => root.unmount()))
  act(() =>
    root.render(
      <Provider store={store}>
        <InteractivePanel />
      </Provider>,
    ),
  )
  // Read anew at each call, since the second line exists only while there is a secondary text.
  const lines = () => [...body.querySelectorAll('.InteractivePanel > div')].map(({ textContent }) => textContent)

  const product = { name: 'Cabo <b> P&B' } as SceneSaleState['product']
  act(() => void store.dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT_PRICE, product })))
  expect(lines()[1]).toBe('Cabo <b> P&B')

  // The window has no value, so its title takes the first line and the extra text the second.
  // Capitals turn &amp; into &AMP;, which must still be read as one character.
  act(() => void store.dispatch(valueGetterShow({ title: 'Número', extraText: 'D&#39;Ávila &amp; Filhos' })))
  expect(lines()).toEqual(['NÚMERO', "D'ÁVILA & FILHOS"])
})
