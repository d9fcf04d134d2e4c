import {
  type ComponentPropsWithoutRef,
  type FocusEvent,
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  useId,
} from 'react'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { Field, type FieldProps } from './Field'
import { Icon } from './Icon'
import { keepKeyboardOnScreen } from './keepKeyboardOnScreen'
import { useKeptCursor } from './useKeptCursor'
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
  /** Writes the punctuation of a telephone or a document, and drops what does not belong there. */
  format?: (text: string) => string
  /** More than one makes a text area. */
  rows?: number
  /** Offered while typing. */
  suggestions?: string[]
  icon?: string
  /** The field has the focus all day: only a touch opens the on-screen keyboard. */
  waitsForTouch?: boolean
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
    format,
    rows = 1,
    suggestions,
    icon,
    waitsForTouch = false,
    after,
    size = 'md',
    inputRef,
    onFocus,
    onBlur,
    ...input
  } = props
  const listId = useId()
  const keyboard = useOnScreenKeyboard()
  const keepCursor = useKeptCursor()
  const change = ({ target }: { target: KeyboardField }) => {
    if (format) keepCursor(target, format)
    onChange?.(format ? format(target.value) : target.value)
  }
  const isPicked = type !== 'text'

  const common = {
    ...input,
    disabled,
    value: value ?? '',
    className: `form-control ${size === 'lg' ? 'form-control-lg' : ''} ${error ? 'is-invalid' : ''}`,
    'aria-invalid': error ? true : undefined,
    onChange: change,
    onFocus: (event: FocusEvent<KeyboardField>) => {
      if (!input.readOnly && !isPicked && !waitsForTouch) keyboard.open(event)
      onFocus?.()
    },
    onMouseDown: isPicked ? keepKeyboardOnScreen : undefined,
    // The keyboard may have been closed while its field kept the focus.
    onClick: input.readOnly ? undefined : isPicked ? keyboard.openPicker : keyboard.open,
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
