import type { KeyboardEvent } from 'react'
import { markKeyUsed } from './keyRoad'

/** A field's `onKeyDown` that takes Enter and leaves every other key alone. */
export function onEnter(act: () => unknown) {
  return (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    markKeyUsed(event)
    event.stopPropagation()
    act()
  }
}
