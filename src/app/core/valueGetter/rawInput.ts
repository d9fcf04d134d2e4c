/**
 * Amounts typed key by key, kept as the text that was typed: cents fill up from the right, or, in comma mode,
 * the operator writes the comma. Digits are never calculated with, so none changes on the way.
 */

import { onlyNumbers } from '@/helper/Function/identifiers'
import { formatNumber, parseNumber, roundDecimals } from '@/helper/Function/numbers'

export interface RawInputOptions {
  decimals?: number
  useComma?: boolean
}

const MAX_DIGITS = 15

/** The raw entry with the digits added, or unchanged when there is no room for them. */
export function appendInputDigits(
  raw: string,
  digits: string,
  { decimals = 2, useComma = false }: RawInputOptions = {},
): string {
  let added = onlyNumbers(digits)
  const comma = raw.indexOf(',')
  if (comma >= 0) added = added.slice(0, Math.max(0, decimals - (raw.length - comma - 1)))
  if (!added) return raw
  const next = raw + added
  const isTooLong = next.replace(',', '').length > MAX_DIGITS
  const isTooLarge = parseInputValue(next, { decimals, useComma }).value >= 10 ** (8 - decimals)
  return isTooLong || isTooLarge ? raw : next
}

export function appendInputComma(raw: string, { useComma = false }: RawInputOptions = {}): string {
  if (!useComma || raw.includes(',')) return raw
  return `${raw || '0'},`
}

export function removeInputLastChar(raw: string): string {
  return raw.slice(0, -1)
}

/** The raw entry that shows a value; nothing for 0. */
export function formatInputValue(
  value: number | string | null,
  { decimals = 2, useComma = false }: RawInputOptions = {},
): string {
  const number = parseNumber(value) ?? 0
  if (!number) return ''
  return useComma
    ? formatNumber(number, decimals, ',', '')
    : String(Math.round(roundDecimals(number, decimals) * 10 ** decimals))
}

export function parseInputValue(
  raw: string,
  { decimals = 2, useComma = false }: RawInputOptions = {},
): { value: number; formatted: string } {
  const text = useComma ? raw.replace(',', '.') : shiftDecimals(onlyNumbers(raw), decimals)
  const value = Number(text) || 0
  return { value, formatted: formatNumber(value, decimals) }
}

/** Digits counted in units of the last decimal, as a number's text: "1234" is "12.34". */
export function shiftDecimals(digits: string, decimals: number): string {
  const significant = digits.replace(/^0+/, '').padStart(decimals + 1, '0')
  if (!decimals) return significant
  return `${significant.slice(0, -decimals)}.${significant.slice(-decimals)}`
}

/** The "," and the "." of the main keys, then those of a Brazilian keypad. */
export function isDecimalSeparatorKey(keyCode: number): boolean {
  return [188, 190, 110, 194].includes(keyCode)
}

/** Reads a number however it is punctuated: the last separator is the decimal one. */
export function parseTypedNumber(text: string): number {
  const kept = text.replace(/[^\d.,]/g, '')
  const last = Math.max(kept.lastIndexOf('.'), kept.lastIndexOf(','))
  const whole = last < 0 ? kept : kept.slice(0, last)
  const fraction = last < 0 ? '' : kept.slice(last + 1)
  return Number(`${whole.replace(/[.,]/g, '')}.${fraction}`) || 0
}
