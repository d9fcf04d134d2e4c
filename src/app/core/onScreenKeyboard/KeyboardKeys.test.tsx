// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import KeyboardKeys from './KeyboardKeys'

// Each touch reads "kind key finger": "click 0 1" is a click on key 0 by pointer 1. In the last
// case key 0 never gets its click, yet its character is expected ahead of the 1.
test.each([
  { name: 'whole touches', touches: ['pointerdown 0 1', 'click 0 1', 'pointerdown 0 2', 'click 0 2'], typed: '00' },
  { name: 'one whose finger came down before the keys were there', touches: ['click 0 1'], typed: '0' },
  { name: 'one that waited, behind one that lost its click', touches: ['pointerdown 0 1', 'click 1'], typed: '01' },
])('each touch types once: $name', ({ touches, typed }) => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  let text = ''
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  const ignore = () => {}
  const type = (key: string) => {
    text += key
  }
  act(() =>
    root.render(
      <KeyboardKeys
        forEmail={false}
        onReady={ignore}
        onType={type}
        onDelete={ignore}
        onEnter={ignore}
        onClose={ignore}
      />,
    ),
  )
  for (const touch of touches) {
    const [kind = '', key, finger] = touch.split(' ')
    // A touch without a finger, such as "click 1", becomes a plain MouseEvent that carries no
    // pointerId.
    const event = finger
      ? new PointerEvent(kind, { bubbles: true, pointerId: Number(finger) })
      : new MouseEvent(kind, { bubbles: true })
    // The event has to bubble to reach React's listeners at the root. `void` drops the boolean of
    // dispatchEvent, so act gets a callback that returns nothing.
    act(() => void document.querySelector(`[data-skbtn="${key}"]`)?.dispatchEvent(event))
  }
  expect(text).toBe(typed)
  act(() => root.unmount())
})
