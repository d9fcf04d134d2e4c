// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { dialogShow } from '@/core/slices/dialogQueue'
import { createAppStore } from '@/core/store'
import { DialogHost } from './DialogHost'

test('a button shows a name from outside as it is', () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const store = createAppStore()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => act(() => root.unmount()))
  const names = ['1 - Pix < 50', '2 - <b>Vale</b> & cia']
  store.dispatch(dialogShow({ text: 'Selecione', buttons: names.map(text => ({ text })) }))
  act(() =>
    root.render(
      <Provider store={store}>
        <DialogHost />
      </Provider>,
    ),
  )
  const shown = [...document.querySelectorAll('button')].map(button => button.querySelector('span')?.textContent)
  expect(shown).toEqual(names)
})
