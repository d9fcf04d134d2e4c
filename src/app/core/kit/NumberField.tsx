import { useState } from 'react'
import { parseNumber } from '@/helper/Function/numbers'
import { TextField, type TextFieldProps } from './TextField'

interface NumberFieldProps
  extends Omit<TextFieldProps, 'value' | 'onChange' | 'type' | 'secret' | 'format' | 'rows' | 'suggestions'> {
  value: number | string | null | undefined
  /** Hears a number at each change, "" when the field is empty. */
  onChange?: (value: number | '') => void
  /** No decimals. */
  whole?: boolean
  /** An entry outside the limits is marked and never changed: whoever saves it refuses it. */
  min?: number
  max?: number
}

/**
 * A number as people write it, with comma or point. While the operator types, the field shows what was typed; when he
 * leaves, it shows what is stored. It is no `type="number"`, which loses commas and changes with the mouse wheel.
 */
export function NumberField({ value, onChange, whole = false, min, max, onFocus, onBlur, ...field }: NumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null)
  const number = parseNumber(value)
  const isOutside = number !== null && ((min !== undefined && number < min) || (max !== undefined && number > max))

  const type = (text: string) => {
    const kept = keepNumber(text, whole)
    setTyped(kept)
    onChange?.(parseNumber(dropGrouping(kept)) ?? '')
  }
  return (
    <TextField
      {...field}
      inputMode={whole ? 'numeric' : 'decimal'}
      value={typed ?? toText(value)}
      error={field.error ?? (isOutside ? limitsText(min, max) : null)}
      onChange={type}
      onFocus={() => {
        setTyped(toText(value))
        onFocus?.()
      }}
      onBlur={() => {
        setTyped(null)
        onBlur?.()
      }}
    />
  )
}

const toText = (value: number | string | null | undefined) => String(value ?? '').replace('.', ',')

/** Digits, a leading minus, points, and one comma with nothing but digits after it. */
function keepNumber(text: string, whole: boolean): string {
  const sign = text.trimStart().startsWith('-') ? '-' : ''
  const digits = text.replace(whole ? /\D/g : /[^\d.,]/g, '')
  const comma = digits.indexOf(',')
  if (comma < 0) return sign + digits
  return sign + digits.slice(0, comma + 1) + digits.slice(comma + 1).replace(/\D/g, '')
}

/** "1.000" is a thousand and "1.500,00" fifteen hundred, but "2.5" and "0.500" are less than three. */
function dropGrouping(text: string): string {
  const isDecimal = /^-?\d*\.\d*$/.test(text) && !/^-?[1-9]\d{0,2}\.\d{3}$/.test(text)
  return isDecimal ? text : text.replaceAll('.', '')
}

function limitsText(min?: number, max?: number): string {
  if (min !== undefined && max !== undefined) return `Informe um número de ${min} a ${max}.`
  return min !== undefined ? `Informe um número a partir de ${min}.` : `Informe um número até ${max}.`
}
