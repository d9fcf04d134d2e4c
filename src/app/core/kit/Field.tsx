import { type ReactNode, useId } from 'react'
import { keepKeyboardOnScreen } from './keepKeyboardOnScreen'
import { Text } from './Text'

export interface FieldProps {
  /** Markup. */
  label?: string
  /** A hint or a requirement; it belongs to the field, so that a search finds both. */
  note?: ReactNode
  error?: string | null
  disabled?: boolean
  className?: string
}

interface FieldFrameProps extends FieldProps {
  children: (id: string) => ReactNode
}

/** A control with its label above and its notes below. */
export function Field({ label, note, error, className = '', children }: FieldFrameProps) {
  const id = useId()
  return (
    <div className={`field ${className}`.trim()}>
      {label && (
        <label className="form-label" htmlFor={id} onMouseDown={keepKeyboardOnScreen}>
          <Text>{label}</Text>
        </label>
      )}
      {children(id)}
      {error && (
        <p className="invalid-feedback" role="alert">
          {error}
        </p>
      )}
      {note && <div className="note">{typeof note === 'string' ? <Text>{note}</Text> : note}</div>}
    </div>
  )
}
