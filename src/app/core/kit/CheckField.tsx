/*
 * Draws a checkbox inside its label, with an optional note below. The state stays with the caller:
 * a click only reports the wanted value through onChange, and the tick changes once checked comes
 * back changed.
 */
import type { ReactNode } from 'react'
import { keepKeyboardOnScreen } from './keepKeyboardOnScreen'
import { Text } from './Text'

interface CheckFieldProps {
  /**
   * Null and undefined show as unticked, since the box compares with true.
   */
  checked: boolean | null | undefined
  onChange?: (checked: boolean) => void
  /** Markup. */
  label: string
  note?: ReactNode
  disabled?: boolean
  className?: string
}

/** Yes or no; the whole line is the target. */
export function CheckField({ checked, onChange, label, note, disabled, className = '' }: CheckFieldProps) {
  return (
    <div className={`field ${className}`.trim()}>
      <label className="form-check" onMouseDown={keepKeyboardOnScreen}>
        <input
          className="form-check-input"
          type="checkbox"
          checked={checked === true}
          disabled={disabled}
          onChange={event => onChange?.(event.target.checked)}
        />
        <Text>{label}</Text>
      </label>
      {note && <div className="note">{typeof note === 'string' ? <Text>{note}</Text> : note}</div>}
    </div>
  )
}
