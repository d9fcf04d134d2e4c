// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createAppStore } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_SEARCHING_PRODUCT_CONSULTING } from '@/type/sale'
import { SearchProductList } from './SearchProductList'

test('nothing is denied before the search has answered, however long it takes', () => {
  vi.useFakeTimers()
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  )
  onTestFinished(() => void vi.useRealTimers())
  const store = createAppStore()
  store.dispatch(updateSaleReducer({ saleStatus: STATUS_SEARCHING_PRODUCT_CONSULTING }))
  const body = document.body.appendChild(document.createElement('div'))
  const root = createRoot(body)
  onTestFinished(() => act(() => root.unmount()))
  act(() =>
    root.render(
      <Provider store={store}>
        <SearchProductList />
      </Provider>,
    ),
  )
  act(() => void vi.advanceTimersByTime(5000))
  expect(body.textContent).toBe('')
  act(() => void store.dispatch(updateSaleReducer({ searchProductResult: [] })))
  expect(body.textContent).toBe('Nenhum produto foi encontrado na busca')
})
