// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type DialogRequest, dialogShow } from '@/core/slices/dialogQueue'
import { createAppStore } from '@/core/store'
import { DialogHost } from './DialogHost'

test('a button shows a name from outside as it is', () => {
  const names = ['1 - Pix < 50', '2 - <b>Vale</b> & cia']
  const buttons = show({ text: 'Selecione', buttons: names.map(text => ({ text })) })
  expect(buttons.map(readText)).toEqual(names)
})

test('back stands left in paper colour and on right in green, however the dialog was written', () => {
  const buttons = show({
    text: 'Gravar?',
    buttons: [
      { text: 'Confirmar', hotkey: 'enter' },
      { text: 'Voltar', hotkey: 'escape' },
      { text: 'Excluir', color: 'danger' },
    ],
  })
  expect(buttons.map(readText)).toEqual(['Voltar', 'Excluir', 'Confirmar'])
  expect(buttons.map(({ classList }) => classList[1])).toEqual(['btn-light', 'btn-danger', 'btn-success'])
  expect(buttons.map(({ classList }) => classList.contains('active'))).toEqual([false, false, true])
})

const readText = (button: Element) => button.querySelector('span')?.textContent

function show(dialog: DialogRequest): Element[] {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const store = createAppStore()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => act(() => root.unmount()))
  store.dispatch(dialogShow(dialog))
  act(() =>
    root.render(
      <Provider store={store}>
        <DialogHost />
      </Provider>,
    ),
  )
  return [...document.querySelectorAll('button')]
}
