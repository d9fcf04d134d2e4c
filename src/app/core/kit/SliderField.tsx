/*
 * Draws a range input with its formatted value beside it. During a move the position lives in
 * local state and onMove hears each change; letting go clears that state and passes the last
 * position to onRelease. From then on the value prop is shown again, so the caller has to store
 * the new one for it to stay.
 */
import { useState } from 'react'
import { Field, type FieldProps } from './Field'

interface SliderFieldProps extends FieldProps {
  value: number
  min?: number
  max?: number
  step?: number
  /** How the value reads beside the slider. */
  format?: (value: number) => string
  /** At every step of the way. */
  onMove?: (value: number) => void
  /** Once, where the slider was let go. */
  onRelease?: (value: number) => void
}

export function SliderField(props: SliderFieldProps) {
  const {
    label,
    note,
    error,
    disabled,
    className,
    value,
    min = 0,
    max = 100,
    step = 1,
    format = String,
    onMove,
    onRelease,
  } = props
  const [moved, setMoved] = useState<number | null>(null)
  // A move to 0 still counts, because ?? falls back only on null.
  const shown = moved ?? value
  const release = () => {
    // Pointer up, key up and blur can all follow one move; the first clears moved, so the later
    // ones report nothing.
    if (moved === null) return
    setMoved(null)
    onRelease?.(moved)
  }
  return (
    <Field {...{ label, note, error, className }}>
      {id => (
        <div className="field-control slider">
          <input
            id={id}
            type="range"
            {...{ min, max, step, disabled }}
            value={shown}
            onChange={event => {
              setMoved(Number(event.target.value))
              onMove?.(Number(event.target.value))
            }}
            onPointerUp={release}
            // The finger scrolls what the slider stands on.
            onPointerCancel={() => setMoved(null)}
            onKeyUp={release}
            onBlur={release}
          />
          <output htmlFor={id}>{format(shown)}</output>
        </div>
      )}
    </Field>
  )
}
