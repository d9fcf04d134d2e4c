// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { updateKeyboardReducer } from '@/core/onScreenKeyboard/virtualKeyboard'
import { storage } from '@/core/storage'
import { type AppStore, type AppThunk, createAppStore } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { DialogHost } from './DialogHost'
import { forgetNotice, setNotices, showNotice } from './noticeQueue'

let store: AppStore
let stop: () => void

beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  vi.useFakeTimers()
  storage.setItem('loggedUser', '{"iduser":"ana"}')
  window.location.hash = '#/Home'
  store = createAppStore()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  act(() =>
    root.render(
      <Provider store={store}>
        <DialogHost />
      </Provider>,
    ),
  )
  stop = () => act(() => root.unmount())
})
afterEach(() => {
  stop()
  vi.useRealTimers()
  storage.removeItem('loggedUser')
})

const dispatch = (thunk: AppThunk<unknown>) => act(() => void store.dispatch(thunk))
const wait = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds))
const readDialog = () => document.querySelector('.modal-body')?.textContent ?? ''
const click = (text: string) =>
  act(() => [...document.querySelectorAll('button')].find(button => button.textContent?.includes(text))?.click())
const serve = (saleInitialized: boolean) => dispatch(updateSaleReducer({ saleInitialized }))

test('what nobody asked for waits until the counter has been free for two seconds', async () => {
  await serve(true)
  await dispatch(showNotice({ dialogId: 'drawer', text: 'Gaveta cheia' }))
  await wait(10_000)
  await serve(false)
  await wait(1500)
  window.dispatchEvent(new KeyboardEvent('keydown', { key: '1' }))
  await wait(1900)
  expect(readDialog()).toBe('')
  await wait(200)
  expect(readDialog()).toBe('Gaveta cheia')
})

test.each([
  {
    person: 'counts the drawer',
    begin: () => window.location.assign('#/CashierOpenClose'),
    end: () => window.location.assign('#/Home'),
  },
  {
    person: 'looks for a letter on the on-screen keyboard',
    begin: () => dispatch(updateKeyboardReducer({ visible: true })),
    end: () => dispatch(updateKeyboardReducer({ visible: false })),
  },
])('it waits for whoever $person', async ({ begin, end }) => {
  await begin()
  await dispatch(showNotice({ dialogId: 'order', text: 'Pedido novo' }))
  await wait(10_000)
  expect(readDialog()).toBe('')
  await end()
  await wait(2100)
  expect(readDialog()).toBe('Pedido novo')
})

test('one matter is told once, the urgent first, and only while it holds', async () => {
  const stillHolds = vi.fn(async () => false)
  for (const _sale of [1, 2, 3]) await dispatch(showNotice({ dialogId: 'drawer', text: 'Gaveta cheia' }))
  await dispatch(showNotice({ dialogId: 'printer', text: 'Impressora desligada', stillHolds }))
  await dispatch(setNotices('ifood', [{ dialogId: 'order', text: 'Pedido novo', isUrgent: true }]))
  const read: string[] = []
  for (let opened = 0; opened < 4; opened++) {
    await wait(2600)
    read.push(readDialog())
    click('Ok')
  }
  expect(read).toEqual(['Pedido novo', 'Gaveta cheia', '', ''])
  expect(stillHolds).toHaveBeenCalledTimes(1)
})

test('whoever touches past a notice reads the others before it comes back', async () => {
  await dispatch(showNotice({ dialogId: 'drawer', text: 'Gaveta cheia' }))
  await dispatch(showNotice({ dialogId: 'printer', text: 'Impressora desligada' }))
  const read: string[] = []
  for (let opened = 0; opened < 3; opened++) {
    await wait(2600)
    read.push(readDialog())
    act(() => void document.body.dispatchEvent(new Event('pointerdown', { bubbles: true })))
  }
  expect(read).toEqual(['Gaveta cheia', 'Impressora desligada', 'Gaveta cheia'])
})

test('a question leaves with its matter, and comes again only when its answer got no reply', async () => {
  const order = { dialogId: 'order', text: 'Pedido novo' }
  const say = (...open: (typeof order)[]) => dispatch(setNotices('ifood', open))
  await say(order)
  await wait(2600)
  expect(readDialog()).toBe('Pedido novo')
  click('Ok')
  await say(order)
  await wait(60_000)
  expect(readDialog()).toBe('')
  await dispatch(forgetNotice('order'))
  await say(order)
  await wait(2600)
  expect(readDialog()).toBe('Pedido novo')
  await say()
  expect(readDialog()).toBe('')
})

test('at the login stands only what anybody may read', async () => {
  storage.removeItem('loggedUser')
  await dispatch(showNotice({ dialogId: 'order', text: 'Rua das Flores, 12' }))
  await dispatch(showNotice({ dialogId: 'printer', text: 'Impressora desligada', isForAnybody: true }))
  await wait(2600)
  expect(readDialog()).toBe('Impressora desligada')
  click('Ok')
  await wait(60_000)
  expect(readDialog()).toBe('')
})
