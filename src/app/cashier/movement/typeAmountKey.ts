import type { KeyNote } from '@/core/keyboard/keyRoad'
import type { AppState } from '@/core/store'
import {
  appendInputComma,
  appendInputDigits,
  isDecimalSeparatorKey,
  parseInputValue,
  type RawInputOptions,
  removeInputLastChar,
} from '@/core/valueGetter/rawInput'
import { isDigitKeyCode, keyCodeToChar } from '@/helper/Function/keys'

/** What is typed for a payment method or a movement stays below this. */
const AMOUNT_LIMIT = 100_000

export type TypedKey = Pick<KeyNote, 'keyCode' | 'actions'>

export function getMoneyInput({ HelperSettings }: Pick<AppState, 'HelperSettings'>): RawInputOptions {
  return { decimals: 2, useComma: HelperSettings.general.useCommaForCents === true }
}

/** The typed text and its amount after a key; unchanged when the amount would reach the limit, null for other keys. */
export function typeAmountKey(
  typed: string,
  { keyCode, actions }: TypedKey,
  options: RawInputOptions,
  limit = AMOUNT_LIMIT,
): { raw: string; value: number } | null {
  let raw: string
  if (actions.includes('CLEAR')) raw = removeInputLastChar(typed)
  else if (options.useComma && isDecimalSeparatorKey(keyCode)) raw = appendInputComma(typed, options)
  else if (isDigitKeyCode(keyCode)) raw = appendInputDigits(typed, String(keyCodeToChar(keyCode)), options)
  else return null
  if (parseInputValue(raw, options).value >= limit) raw = typed
  return { raw, value: parseInputValue(raw, options).value }
}
