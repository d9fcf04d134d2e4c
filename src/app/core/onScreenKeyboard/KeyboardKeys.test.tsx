// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import KeyboardKeys from './KeyboardKeys'

test('a touch that waited for a command counts, though the one before it was lifted over a veil', () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const typed: string[] = []
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  const ignore = () => {}
  act(() =>
    root.render(
      <KeyboardKeys
        forEmail={false}
        onReady={ignore}
        onType={text => typed.push(text)}
        onDelete={ignore}
        onClose={ignore}
      />,
    ),
  )
  const send = (key: string, type: string) =>
    act(
      () =>
        void document.querySelector(`[data-skbtn="${key}"]`)?.dispatchEvent(new MouseEvent(type, { bubbles: true })),
    )
  send('0', 'pointerdown')
  send('1', 'click')
  expect(typed).toEqual(['0', '1'])
  act(() => root.unmount())
})
