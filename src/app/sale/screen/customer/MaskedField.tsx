import { useLayoutEffect, useRef } from 'react'
import { TextField, type TextFieldProps } from '@/core/kit/TextField'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'

interface MaskedFieldProps extends Omit<TextFieldProps, 'mask' | 'inputRef'> {
  format: (text: string) => string
}

/** A field that writes its own punctuation, and keeps the cursor in place when somebody corrects the middle. */
export function MaskedField({ format, onChange, ...props }: MaskedFieldProps) {
  const field = useRef<KeyboardField>(null)
  /** The letters and digits before the cursor, from a change until it is drawn. */
  const before = useRef<number | null>(null)
  useLayoutEffect(() => {
    const text = field.current?.value ?? ''
    if (before.current === null) return
    let cursor = 0
    while (cursor < text.length && normalizeAlphanumeric(text.slice(0, cursor)).length < before.current) cursor += 1
    field.current?.setSelectionRange(cursor, cursor)
    before.current = null
  })
  const change = (text: string) => {
    before.current = normalizeAlphanumeric(text.slice(0, field.current?.selectionStart ?? text.length)).length
    onChange?.(format(text))
  }
  return <TextField {...props} inputRef={field} onChange={change} />
}
