import { type ComponentPropsWithoutRef, type KeyboardEvent, type ReactNode, type Ref, useId } from 'react'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { applyValueGetterMask } from '@/core/valueGetter/applyValueGetterMask'
import { Field, type FieldProps } from './Field'
import { Icon } from './Icon'
import { useOnScreenKeyboard } from './useOnScreenKeyboard'

export interface TextFieldProps
  extends FieldProps,
    Pick<
      ComponentPropsWithoutRef<'input'>,
      'placeholder' | 'maxLength' | 'autoFocus' | 'readOnly' | 'inputMode' | 'autoComplete' | 'name' | 'aria-label'
    > {
  value: string | number | null | undefined
  onChange?: (value: string) => void
  type?: 'text' | 'date' | 'time'
  /** The characters are not shown. */
  secret?: boolean
  /** One mask or several, as the value entry has them; the value keeps its punctuation, its letters are capitals. */
  mask?: string | string[]
  /** More than one makes a text area. */
  rows?: number
  /** Offered while typing. */
  suggestions?: string[]
  icon?: string
  /** Drawn inside the field at its right. */
  after?: ReactNode
  size?: 'md' | 'lg'
  inputRef?: Ref<KeyboardField>
  onFocus?: () => void
  onBlur?: () => void
  onKeyDown?: (event: KeyboardEvent<KeyboardField>) => void
}

export function TextField(props: TextFieldProps) {
  const {
    label,
    note,
    error,
    disabled,
    className,
    value,
    onChange,
    type = 'text',
    secret = false,
    mask,
    rows = 1,
    suggestions,
    icon,
    after,
    size = 'md',
    inputRef,
    onFocus,
    onBlur,
    ...input
  } = props
  const listId = useId()
  const change = (text: string) =>
    onChange?.(mask ? applyValueGetterMask(text.replace(/[^\p{L}\d]/gu, '').toUpperCase(), mask) : text)
  const keyboard = useOnScreenKeyboard(change)

  const common = {
    ...input,
    disabled,
    value: value ?? '',
    className: `form-control ${size === 'lg' ? 'form-control-lg' : ''} ${error ? 'is-invalid' : ''}`,
    'aria-invalid': error ? true : undefined,
    onChange: (event: { target: KeyboardField }) => change(event.target.value),
    onFocus: (event: React.FocusEvent<KeyboardField>) => {
      if (!input.readOnly) keyboard.open(event)
      onFocus?.()
    },
    onBlur: () => {
      keyboard.close()
      onBlur?.()
    },
  }
  return (
    <Field {...{ label, note, error, className }}>
      {id => (
        <div className={`field-control ${icon ? 'with-icon' : ''}`}>
          {icon && <Icon name={icon} />}
          {rows > 1 ? (
            <textarea {...common} id={id} rows={rows} ref={inputRef as Ref<HTMLTextAreaElement>} />
          ) : (
            <input
              autoComplete="off"
              spellCheck={false}
              {...common}
              id={id}
              // A date is written in the language that its field has when it is made.
              lang="pt-BR"
              type={secret ? 'password' : type}
              list={suggestions?.length ? listId : undefined}
              ref={inputRef as Ref<HTMLInputElement>}
            />
          )}
          {after}
          {suggestions && suggestions.length > 0 && (
            <datalist id={listId}>
              {suggestions.map(text => (
                <option key={text} value={text} />
              ))}
            </datalist>
          )}
        </div>
      )}
    </Field>
  )
}
