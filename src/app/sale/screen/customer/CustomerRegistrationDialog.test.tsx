// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, test, vi } from 'vitest'
import { createAppStore } from '@/core/store'
import { replaceSale } from '@/sale/state/updateSaleReducer'
import { STATUS_REVIEWING_CUSTOMER } from '@/type/sale'
import { CustomerRegistrationDialog } from './CustomerRegistrationDialog'

// Selected text would be replaced by the next key, so the test looks at the selection in the
// focused field. Start and end are both 11, the length of "Joana Alves": the caret stands behind
// the last letter and nothing is selected.
test('the first key adds to the name of a known customer instead of replacing it', () => {
  // React warns about act unless the environment declares that it supports it.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const store = createAppStore()
  const selectedCustomer = { idcustomer: 'joana', name: 'Joana Alves' }
  store.dispatch(replaceSale({ saleStatus: STATUS_REVIEWING_CUSTOMER, selectedCustomer }))
  // The container must hang in the document, or none of its fields could become the active
  // element.
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  act(() =>
    root.render(
      <Provider store={store}>
        <CustomerRegistrationDialog />
      </Provider>,
    ),
  )
  const { value, selectionStart, selectionEnd } = document.activeElement as HTMLInputElement
  expect([value, selectionStart, selectionEnd]).toEqual(['Joana Alves', 11, 11])
  act(() => root.unmount())
})
