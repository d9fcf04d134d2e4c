import type { RefObject } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'

/** The arrows walk through a dialog's list, and Enter takes the marked row, unless a button has the focus. */
export function useListKeys(list: RefObject<HTMLElement | null>, move: (step: number) => unknown, take: () => unknown) {
  useKeys('overlay', (_event, { actions, overlay }) => {
    if (!overlay?.contains(list.current)) return false
    const step = Number(actions.includes('MOVE_DOWN')) - Number(actions.includes('MOVE_UP'))
    if (step) {
      // From here on Enter and the digits mean the row.
      list.current?.focus({ preventScroll: true })
      move(step)
    } else if (actions.includes('CONFIRM') && !overlay.querySelector('button:focus, input:focus')) {
      take()
    } else return false
    return true
  })
}
