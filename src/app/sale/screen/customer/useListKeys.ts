import { useLayoutEffect, useRef, useState } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'

/** Up, down and confirm for a dialog's list. `list` goes on the element that holds it; its `.active` entry stays in view. */
export function useListKeys(length: number, onConfirm: (index: number) => unknown) {
  const list = useRef<HTMLDivElement>(null)
  const [wanted, select] = useState(0)
  const selected = Math.max(0, Math.min(wanted, length - 1))

  useKeys('overlay', (_event, { actions, overlay }) => {
    if (!overlay?.contains(list.current)) return false
    const isOnButton = document.activeElement instanceof HTMLButtonElement && overlay.contains(document.activeElement)
    if (actions.includes('MOVE_UP')) select(Math.max(0, selected - 1))
    else if (actions.includes('MOVE_DOWN')) select(Math.min(length - 1, selected + 1))
    else if (actions.includes('CONFIRM') && !isOnButton) onConfirm(selected)
    else return false
    return true
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: the entry that was walked to comes into view
  useLayoutEffect(() => {
    list.current?.querySelector('.active')?.scrollIntoView({ block: 'nearest' })
  }, [selected])

  return { list, selected, select }
}
