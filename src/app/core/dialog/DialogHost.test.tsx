// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type DialogRequest, dialogRemove, dialogShow } from '@/core/slices/dialogQueue'
import { createAppStore } from '@/core/store'
import { DialogHost } from './DialogHost'
import { findButtonOfKey, findEscapeButton, getButtonKeyLabel } from './dialogKeys'

test('a button shows a name from outside as it is', () => {
  const names = ['1 - Pix < 50', '2 - <b>Vale</b> & cia']
  const buttons = show({ text: 'Selecione', buttons: names.map(text => ({ text })) })
  expect(buttons.map(readText)).toEqual(names)
})

test('the buttons stand in the order and the colours of the dialog', () => {
  const buttons = show({
    text: 'Gravar?',
    buttons: [
      { text: 'Confirmar', color: 'success', hotkey: 'enter' },
      { text: 'Voltar', color: 'danger', hotkey: 'escape' },
      { text: 'Mais' },
    ],
  })
  expect(buttons.map(readText)).toEqual(['Confirmar', 'Voltar', 'Mais'])
  expect(buttons.map(({ classList }) => classList[1])).toEqual(['btn-success', 'btn-danger', 'btn-primary'])
})

test('a digit is first the hotkey of a button, then its place', () => {
  const menu = [
    { text: '2 - Débito', hotkey: '2' },
    { text: '10 - Voucher', hotkey: '10' },
    { text: '6 - Pix', hotkey: '6' },
  ]
  const press = (key: string) => menu[findButtonOfKey(menu, key)]?.text
  expect(['1', '2', '3', '6', '7'].map(press)).toEqual(['2 - Débito', '2 - Débito', '6 - Pix', '6 - Pix', undefined])
  const answers = [
    { text: 'Voltar', hotkey: 'escape' },
    { text: 'E-mail', hotkey: 'F9' },
    { text: 'Imprimir', hotkey: 'enter' },
  ]
  expect(answers.map((_, index) => getButtonKeyLabel(answers, index))).toEqual(['1', 'F9', '3'])
  expect([answers, answers.slice(1), answers.slice(1, 2)].map(findEscapeButton)).toEqual([0, -1, 0])
  expect(['1', 'f9', '3'].map(key => findButtonOfKey(answers, key))).toEqual([0, 1, 2])
})

test('a notice that comes back starts at its default button again', () => {
  const order = {
    dialogId: 'order',
    buttons: [
      { text: 'Cancelar', hotkey: 'escape' },
      { text: 'Confirmar pedido', hotkey: 'enter' },
    ],
  }
  const readActive = () => readText(document.querySelector('button.active') as Element)
  const [cancel] = show(order)
  act(() => (cancel as HTMLButtonElement).focus())
  expect(readActive()).toBe('Cancelar')
  act(() => store.dispatch(dialogRemove('order')))
  act(() => store.dispatch(dialogShow(order)))
  expect(readActive()).toBe('Confirmar pedido')
})

let store: ReturnType<typeof createAppStore>
const readText = (button: Element) => button.querySelector('span')?.textContent

function show(dialog: DialogRequest): Element[] {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  store = createAppStore()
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
