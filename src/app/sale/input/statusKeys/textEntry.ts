/** Typing into the operator's input line: text, documents and numbers. */

import type { AppThunk } from '@/core/store'
import {
  appendInputComma,
  appendInputDigits,
  isDecimalSeparatorKey,
  parseInputValue,
  removeInputLastChar,
} from '@/core/valueGetter/rawInput'
import { formatCpfCnpj } from '@/helper/Function/identifiers'
import { formatNumber } from '@/helper/Function/numbers'
import type { KeyPress, KeyRule } from '@/sale/input/keyPress'
import { lineFields, setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'

const CPFCNPJ_LENGTH = 14

/** What counts is the character: with Shift most digit keys type something else, or nothing. */
export function isDigit({ character }: KeyPress): boolean {
  return /^\d$/.test(character)
}

export function isLetterOrDigit({ character }: KeyPress): boolean {
  return /^[a-z\d]$/i.test(character)
}

export function isPrintable({ character }: KeyPress): boolean {
  return character.length === 1 && character >= ' ' && character !== '\u007f'
}

/** Takes the last character off the line. */
export function clearRule(): KeyRule {
  return { key: 'CLEAR', act: ({ line }) => (line ? setInteractiveHuman(line.slice(0, -1)) : undefined) }
}

/** Adds what the key types, as long as the line has room. */
export function typeRule(
  accepts: (press: KeyPress) => boolean,
  { maxLength = Number.POSITIVE_INFINITY, upperCase = false, asWritten = false } = {},
): KeyRule {
  return {
    key: accepts,
    act: ({ line, character, written }) => {
      if (line.length >= maxLength) return undefined
      return setInteractiveHuman(line + (asWritten ? written : upperCase ? character.toUpperCase() : character))
    },
  }
}

/** Takes the last character of a CPF or CNPJ and masks the rest again. */
export function clearCpfCnpjRule(): KeyRule {
  return { key: 'CLEAR', act: ({ line }) => (line ? writeCpfCnpj(line.slice(0, -1)) : undefined) }
}

export function typeCpfCnpjRule(): KeyRule {
  return {
    key: isLetterOrDigit,
    act: ({ line, character }) =>
      line.length < CPFCNPJ_LENGTH ? writeCpfCnpj(line + character.toUpperCase()) : undefined,
  }
}

function writeCpfCnpj(text: string) {
  return setInteractiveHuman(text, formatCpfCnpj(text))
}

/** An amount, a quantity or a weight. Until Enter it is a text on the line, and changes nothing in the sale. */
export interface NumberEntry {
  /** What stands before the number on the line. */
  prefix?: (press: KeyPress) => string
  decimals?: (press: KeyPress) => number
  /** Off where the settings' decimal comma is never typed. */
  typesComma?: (press: KeyPress) => boolean
  /** What stands there before anything is typed. */
  getCurrent?: (press: KeyPress) => number
  /** An emptied entry shows its prefix and 0,00 instead of the prompt. */
  keepsPrefix?: boolean
}

/** The prefix of a discount or a surcharge, which is typed in reais or per cent. */
export function withUnit(word: string): (press: KeyPress) => string {
  return ({ sale }) => `${word} ${sale.typeOfValueEntered === 'percent' ? '%' : 'R$'} `
}

/** A price, a quantity or an amount: Enter puts it into that field of the sale. */
export interface FieldEntry extends NumberEntry {
  field: 'productPrice' | 'productTotalValue' | 'productQuantity' | 'paymentValue'
}

export function clearNumberRule(entry: NumberEntry): KeyRule {
  return {
    key: 'CLEAR',
    act: press => writeNumber(entry, press, removeInputLastChar(press.line), true),
  }
}

/** The digits, and the decimal separator where it is typed. */
export function typeNumberRules(entry: NumberEntry): KeyRule[] {
  return [
    {
      key: ({ keyCode }) => keyCode !== null && isDecimalSeparatorKey(keyCode),
      when: press => numberOptions(entry, press).useComma,
      act: press => writeNumber(entry, press, appendInputComma(press.line, { useComma: true })),
    },
    {
      key: isDigit,
      act: press =>
        writeNumber(entry, press, appendInputDigits(press.line, press.character, numberOptions(entry, press))),
    },
  ]
}

/** The field takes what was typed, for `confirm` to judge. */
export function confirmNumberRule(entry: FieldEntry, confirm: () => AppThunk<unknown>): KeyRule {
  return {
    key: 'CONFIRM',
    act: press => dispatch => {
      if (press.line) dispatch(updateSaleReducer({ [entry.field]: readTypedNumber(entry, press) }))
      return dispatch(confirm())
    },
  }
}

/** Null while nothing is typed, and no number stands there in another unit. */
export function readTypedNumber(entry: NumberEntry, press: KeyPress): number | null {
  if (press.line) return parseInputValue(press.line, numberOptions(entry, press)).value
  return (press.sale.interactiveHumanOut && entry.getCurrent?.(press)) || null
}

function writeNumber(entry: NumberEntry, press: KeyPress, raw: string, isCleared = false) {
  const { value, formatted } = parseInputValue(raw, numberOptions(entry, press))
  if (isCleared && !entry.keepsPrefix && value === 0) return setInteractiveHuman('')
  return setInteractiveHuman(raw || '0', `${entry.prefix?.(press) ?? ''}${formatted}`)
}

function numberOptions(entry: NumberEntry, press: KeyPress) {
  const decimals = entry.decimals?.(press) ?? 2
  const typesComma = entry.typesComma?.(press) ?? true
  return { decimals, useComma: decimals > 0 && typesComma && press.settings.general.useCommaForCents }
}

/** Reads the number that stands there in the other unit: 5 reais become 5 per cent. Digits begin anew. */
export function toggleUnitRule(entry: NumberEntry): KeyRule {
  return {
    key: 'TOGGLE_VALUE_PERCENT',
    act: press => {
      const typeOfValueEntered = press.sale.typeOfValueEntered === 'percent' ? 'value' : 'percent'
      // The value entry of the touch models shows the unit by itself.
      if (press.state.HelperValueGetter.visible) return updateSaleReducer({ typeOfValueEntered })
      const value = readTypedNumber(entry, press) ?? entry.getCurrent?.(press) ?? 0
      const prefix = entry.prefix?.({ ...press, sale: { ...press.sale, typeOfValueEntered } })
      return updateSaleReducer({ typeOfValueEntered, ...lineFields(press.line, `${prefix}${formatNumber(value)}`) })
    },
  }
}

/** Moves a selection by one within a list; nothing happens at its ends. */
export function listRules(
  field: 'searchProductSelectedIndex' | 'searchDocumentSelectedIndex' | 'selectedPaymentCancellationIndex',
  list: (sale: SceneSaleState) => readonly unknown[],
): KeyRule[] {
  const move = (step: number) => (press: KeyPress) => {
    const index = (press.sale[field] ?? 0) + step
    return list(press.sale)[index] === undefined ? undefined : updateSaleReducer({ [field]: index })
  }
  return [
    { key: 'MOVE_DOWN', act: move(1) },
    { key: 'MOVE_UP', act: move(-1) },
  ]
}
