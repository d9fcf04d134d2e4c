// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createAppStore } from '@/core/store'
import { ValueGetterKeypad } from './ValueGetterKeypad'
import { valueGetterRefuse, valueGetterShow } from './valueGetter'

test('a refusal under the field reads as it was written', () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const store = createAppStore()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  // Registered before the first render, so the tree is unmounted even when an expectation fails.
  onTestFinished(() => act(() => root.unmount()))
  const keypad = <ValueGetterKeypad />
  act(() => root.render(<Provider store={store}>{keypad}</Provider>))
  // The entry must be shown first, since the keypad draws nothing while it is not visible. `act`
  // applies the resulting render before the text is read.
  act(() => {
    store.dispatch(valueGetterShow({ title: 'Conta' }))
    // The entities must come out as plain quotation marks.
    store.dispatch(valueGetterRefuse('A conta &quot;12&quot; não existe.'))
  })
  expect(document.querySelector('[role=alert]')?.textContent).toBe('A conta "12" não existe.')
})
