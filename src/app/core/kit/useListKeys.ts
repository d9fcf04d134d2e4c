import { useLayoutEffect, useRef } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'

interface WalkedList {
  length: number
  /** The place of the marked row. */
  selected: number
  select: (index: number) => unknown
  /** What Enter does with the marked row, unless a button or a field has the focus. */
  onConfirm?: (index: number) => unknown
}

/**
 * Up and down walk through a dialog's list. The answered ref goes on the element that holds the list; the row that it
 * shows as active or selected stays in view.
 */
export function useListKeys<Holder extends HTMLElement = HTMLDivElement>(walked: WalkedList) {
  const { length, selected, select, onConfirm } = walked
  const list = useRef<Holder>(null)
  useKeys('overlay', (_event, { actions, overlay }) => {
    if (!overlay?.contains(list.current)) return false
    const step = Number(actions.includes('MOVE_DOWN')) - Number(actions.includes('MOVE_UP'))
    if (step) {
      // A list that can take the focus does: from here on Enter and the digits mean the row.
      list.current?.focus({ preventScroll: true })
      select(Math.max(0, Math.min(length - 1, selected + step)))
    } else if (onConfirm && actions.includes('CONFIRM') && !overlay.querySelector('button:focus, input:focus')) {
      onConfirm(selected)
    } else return false
    return true
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row that was walked to comes into view
  useLayoutEffect(() => {
    list.current?.querySelector('.active, [aria-selected=true]')?.scrollIntoView({ block: 'nearest' })
  }, [selected])
  return list
}
