import { useState } from 'react'
import { TextField, type TextFieldProps } from '@/core/kit/TextField'

/** A secret can be read while it is typed from its beginning. One that is stored never shows, nor does a part of it. */
export function SecretField({ onChange, ...field }: TextFieldProps) {
  const [isBeingTyped, setBeingTyped] = useState(false)
  const type = (text: string) => {
    if (!field.value || text.length <= 1) setBeingTyped(true)
    onChange?.(text)
  }
  return <TextField {...field} secret={!isBeingTyped} onChange={type} onBlur={() => setBeingTyped(false)} />
}
