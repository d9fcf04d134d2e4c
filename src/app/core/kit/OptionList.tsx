/*
 * Draws the options that are not hidden as a column of buttons and moves the focus among them by
 * keyboard actions. The focused element itself is the cursor, so no index is stored and disabled
 * buttons are skipped.
 */
import { useRef } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button, type ButtonProps } from './Button'

export interface ListOption
  extends Pick<
    ButtonProps,
    'text' | 'icon' | 'color' | 'size' | 'align' | 'keyAction' | 'hotkey' | 'disabled' | 'badge'
  > {
  /**
   * Also the React key, so visible options need different texts.
   */
  text: string
  onClick: () => unknown
  hidden?: boolean
  separatorBefore?: boolean
}

interface OptionListProps {
  options: readonly ListOption[]
  dark?: boolean
  /** The key of `CANCEL` dismisses the list. */
  onCancel?: () => unknown
}

/** Large options under each other; the arrows go from one to the next. */
export function OptionList({ options, dark = false, onCancel }: OptionListProps) {
  const list = useRef<HTMLDivElement>(null)
  useKeys('overlay', (_event, { actions, overlay }) => {
    // Only a list inside the current overlay reacts. CANCEL comes before the button check, so a
    // list without enabled buttons can still be dismissed.
    if (!overlay?.contains(list.current)) return false
    if (actions.includes('CANCEL') && onCancel) {
      onCancel()
      return true
    }
    const step = actions.includes('MOVE_DOWN') ? 1 : actions.includes('MOVE_UP') ? -1 : 0
    const buttons = [...(list.current?.querySelectorAll<HTMLButtonElement>('button:enabled') ?? [])]
    if (!step || !buttons.length) return false
    const current = buttons.indexOf(document.activeElement as HTMLButtonElement)
    // Wraps at both ends: with 4 buttons, down from index 3 gives (3 + 1 + 4) % 4 = 0. Without
    // focus current is -1, so down gives 0, but up would give 2; hence the separate case for the
    // last button.
    const next = current < 0 && step < 0 ? buttons.length - 1 : (current + step + buttons.length) % buttons.length
    buttons[next]?.focus()
    return true
  })
  return (
    <div ref={list} className={`OptionList ${dark ? 'dark' : ''}`.trim()}>
      {options
        .filter(({ hidden }) => !hidden)
        .map(({ hidden, separatorBefore, ...option }) => (
          <Button
            key={option.text}
            color={dark ? 'gray' : 'light'}
            size="lg"
            {...option}
            className={separatorBefore ? 'separated' : ''}
          />
        ))}
    </div>
  )
}
