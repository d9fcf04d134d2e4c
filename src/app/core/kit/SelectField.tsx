import { Field, type FieldProps } from './Field'
import { Icon } from './Icon'

type Stored = string | number | boolean | null

interface SelectFieldProps<Value extends Stored> extends FieldProps {
  value: Stored | undefined
  options: readonly { value: Value; label: string; disabled?: boolean }[]
  onChange?: (value: Value) => void
  loading?: boolean
  autoFocus?: boolean
}

const asText = (value: Stored | undefined) => String(value ?? '')

/**
 * One of several values, compared as text: 48 is "48", null is "". A stored value that is not on offer shows nothing,
 * so that picking the first option counts as a choice.
 */
export function SelectField<Value extends Stored>(props: SelectFieldProps<Value>) {
  const { label, note, error, disabled, className, value, options, onChange, loading = false, autoFocus } = props
  const selected = options.findIndex(option => asText(option.value) === asText(value))
  return (
    <Field {...{ label, note, error, className }}>
      {id => (
        <div className="field-control">
          <select
            id={id}
            className={`form-control form-select ${error ? 'is-invalid' : ''}`}
            disabled={disabled || loading}
            // biome-ignore lint/a11y/noAutofocus: a dialog's first field takes the typing at once
            autoFocus={autoFocus}
            value={selected}
            onChange={event => {
              const option = options[Number(event.target.value)]
              if (option) onChange?.(option.value)
            }}
          >
            {selected < 0 && <option value={-1} hidden />}
            {options.map((option, index) => (
              <option key={asText(option.value)} value={index} disabled={option.disabled}>
                {option.label}
              </option>
            ))}
          </select>
          {loading && <Icon name="spinner" spin />}
        </div>
      )}
    </Field>
  )
}
