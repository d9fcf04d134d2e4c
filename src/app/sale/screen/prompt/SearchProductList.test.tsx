// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createAppStore } from '@/core/store'
import { db } from '@/helper/Database/database'
import { openCounter } from '@/sale/item/counterFixture'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_SEARCHING_PRODUCT, STATUS_SEARCHING_PRODUCT_CONSULTING } from '@/type/sale'
import { SearchProductList } from './SearchProductList'

// Index 0 is marked and the other row is touched. The touch must move the mark before it confirms,
// or the marked product would be sold.
test('a touch sells the row under the finger, and not the marked one', async () => {
  // Rendering here runs outside act, and the polls below wait for it.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false)
  // jsdom has no ResizeObserver, so an idle one stands in.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  )
  const { store, fill, lines } = await openCounter()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  root.render(
    <Provider store={store}>
      <SearchProductList />
    </Provider>,
  )
  const found = await db.product.bulkGet(['suco', 'lata'])
  // bulkGet keeps the order of the keys and gives undefined for a missing one, which flatMap
  // drops. The rest take an empty code to have the shape of a found product.
  const searchProductResult = found.flatMap(product => (product ? { ...product, code: '' } : []))
  await fill({ saleStatus: STATUS_SEARCHING_PRODUCT, searchProductResult, searchProductSelectedIndex: 0 })
  const findRow = () => [...document.querySelectorAll('li')].find(row => row.textContent.includes('REFRIGERANTE LATA'))
  await expect.poll(findRow).toBeTruthy()
  // Makes sure that the touched row is not the marked one, without which the test would prove
  // nothing.
  expect(findRow()?.className).not.toContain('active')
  findRow()?.click()
  // The sale is made asynchronously, so the lines are polled until the touched product stands
  // there alone.
  await expect.poll(lines).toEqual(['1 x 4.5 REFRIGERANTE LATA'])
})

// An empty result means two things: no answer yet, where the screen stays bare, and an answer
// without products, where the text appears.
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
  // Without this the fake clock would outlive the test.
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
  // This array is as empty as the one before but a new one, and that alone marks it as an answer.
  act(() => void store.dispatch(updateSaleReducer({ searchProductResult: [] })))
  expect(body.textContent).toBe('Nenhum produto foi encontrado na busca')
})
