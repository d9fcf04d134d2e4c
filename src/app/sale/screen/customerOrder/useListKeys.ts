import type { RefObject } from 'react'
import { actUnlessScanned } from '@/core/keyboard/actUnlessScanned'
import { useKeys } from '@/core/keyboard/useKeys'

/** The arrows walk through a dialog's list, and Enter takes the marked row, unless a button has the focus. */
export function useListKeys(list: RefObject<HTMLElement | null>, move: (step: number) => unknown, take: () => unknown) {
  useKeys('overlay', (event, note) => {
    const { actions, overlay } = note
    if (!overlay?.contains(list.current)) return false
    const step = Number(actions.includes('MOVE_DOWN')) - Number(actions.includes('MOVE_UP'))
    if (step) {
      // From here on Enter and the digits mean the row.
      list.current?.focus({ preventScroll: true })
      move(step)
    } else if (actions.includes('CONFIRM') && !overlay.querySelector('button:focus, input:focus')) {
      actUnlessScanned(event, note, take)
    } else return false
    return true
  })
}
