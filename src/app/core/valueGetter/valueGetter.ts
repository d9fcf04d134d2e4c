/** The one entry for a number, an amount, a code under a mask, a password or a line of text. */

import { HelperValueGetter, VALUE_GETTER_DEFAULTS, type ValueGetterState } from '@/core/slices/HelperValueGetter'
import type { AppState, AppThunk } from '@/core/store'
import { onlyNumbers, removeMask } from '@/helper/Function/identifiers'
import { formatNumber, isNumeric } from '@/helper/Function/numbers'
import { applyValueGetterMask } from './applyValueGetterMask'
import {
  appendInputComma,
  appendInputDigits,
  formatInputValue,
  parseInputValue,
  parseTypedNumber,
  type RawInputOptions,
  removeInputLastChar,
  shiftDecimals,
} from './rawInput'

type Callback<Value> = (value: Value, displayValue: string) => unknown
interface Callbacks<Value> {
  onConfirm?: Callback<Value>
  onCancel?: Callback<Value>
}
type Fields = Partial<
  Omit<ValueGetterState, 'visible' | 'pristine' | 'rawInput' | 'value' | 'mask' | 'freeText' | 'onConfirm' | 'onCancel'>
> & { value?: number | string | null }

/** Masked entries and free text hand over the typed text, all others a number. */
export type ValueGetterRequest =
  | (Fields & Callbacks<number> & { mask?: null; freeText?: false })
  | (Fields & Callbacks<string> & { mask: string | string[]; freeText?: false })
  | (Fields & Callbacks<string> & { mask?: null; freeText: true })

const MAX_LENGTH = 14

export const updateValueGetterReducer = (fields: Partial<ValueGetterState>): AppThunk =>
  HelperValueGetter.updateReducer(fields)

/** Opens the entry; one that is open is replaced. */
export function valueGetterShow(request: ValueGetterRequest): AppThunk {
  return (dispatch, getState) => {
    const getter = { ...VALUE_GETTER_DEFAULTS, ...request, visible: true, pristine: true } as ValueGetterState
    const value = request.value ?? ''
    const isNumber = !getter.mask && !getter.freeText
    getter.value = isNumber && Number(value) ? formatNumber(value, getter.decimal, '.', '') : String(value)
    getter.rawInput = isNumber && getter.decimal > 0 ? formatInputValue(value, inputOptions(getter, getState())) : ''
    dispatch(updateValueGetterReducer(getter))
  }
}

export function valueGetterHide(): AppThunk {
  return updateValueGetterReducer({ visible: false })
}

export interface OpenEntry {
  isOpen: () => boolean
  close: () => void
}

/** The entry that is open now. While its answer is looked up, the next question may open another, which `close` leaves. */
export function watchEntry(): AppThunk<OpenEntry> {
  return (dispatch, getState) => {
    const { onConfirm } = getState().HelperValueGetter
    const isOpen = () => getState().HelperValueGetter.visible && getState().HelperValueGetter.onConfirm === onConfirm
    return { isOpen, close: () => isOpen() && dispatch(valueGetterHide()) }
  }
}

/** Types one character, as the kind of entry allows. */
export function valueGetterType(character: string): AppThunk {
  return (dispatch, getState) => {
    const getter = getState().HelperValueGetter
    const value = getter.pristine ? '' : getter.value

    if (getter.freeText) {
      const isPrintable = [...character].length === 1 && removeControls(character) !== ''
      if (!isPrintable || value.length >= getter.freeTextMaxLength) return
      dispatch(updateValueGetterReducer({ value: (value + character).toUpperCase() }))
      return
    }
    if (getter.mask) {
      const next = value + character
      const isTaken = applyValueGetterMask(next, getter.mask).length > applyValueGetterMask(value, getter.mask).length
      if (isTaken && next.length <= MAX_LENGTH) dispatch(updateValueGetterReducer({ value: next }))
      return
    }
    if (!/^\d$/.test(character)) return
    if (isCommaMode(getter, getState())) {
      dispatch(typeRawInput(appendInputDigits(rawInputOf(getter), character, inputOptions(getter, getState()))))
      return
    }
    const next = getter.decimal > 0 ? shiftDecimals(onlyNumbers(value) + character, getter.decimal) : value + character
    if (next.length <= MAX_LENGTH) dispatch(updateValueGetterReducer({ value: next }))
  }
}

export function valueGetterBackspace(): AppThunk {
  return (dispatch, getState) => {
    const getter = getState().HelperValueGetter
    if (!getter.value) return
    if (isCommaMode(getter, getState())) {
      const rawInput = getter.rawInput || formatInputValue(getter.value, inputOptions(getter, getState()))
      dispatch(typeRawInput(removeInputLastChar(rawInput)))
    } else if (isDecimal(getter)) {
      const value = shiftDecimals(onlyNumbers(getter.value).slice(0, -1), getter.decimal)
      dispatch(updateValueGetterReducer({ value }))
    } else {
      dispatch(updateValueGetterReducer({ value: getter.value.slice(0, -1) }))
    }
  }
}

/** The decimal comma, where the operator writes it himself. */
export function valueGetterComma(): AppThunk {
  return (dispatch, getState) => {
    const getter = getState().HelperValueGetter
    if (!isCommaMode(getter, getState())) return
    dispatch(typeRawInput(appendInputComma(rawInputOf(getter), { useComma: true })))
  }
}

/** Takes a whole amount, however it is punctuated; only in comma mode. */
export function valueGetterPaste(text: string): AppThunk {
  return (dispatch, getState) => {
    const getter = getState().HelperValueGetter
    if (!isCommaMode(getter, getState())) return
    const options = inputOptions(getter, getState())
    // Through the digits' own door, so that the limits of typing hold here too.
    const [whole = '', fraction = ''] = formatInputValue(parseTypedNumber(text), options).split(',')
    const pasted = appendInputDigits('', whole, options)
    dispatch(typeRawInput(pasted && fraction ? `${pasted},${fraction}` : pasted))
  }
}

/** Takes the whole text of the field. */
export function valueGetterSetFreeText(text: string): AppThunk {
  return (dispatch, getState) => {
    const { freeText, freeTextMaxLength } = getState().HelperValueGetter
    if (!freeText) return
    const value = removeControls(text).slice(0, freeTextMaxLength).toUpperCase()
    dispatch(updateValueGetterReducer({ value }))
  }
}

export function valueGetterConfirm(): AppThunk {
  return endEntry('onConfirm')
}

export function valueGetterCancel(): AppThunk {
  return endEntry('onCancel')
}

function endEntry(ending: 'onConfirm' | 'onCancel'): AppThunk {
  return (dispatch, getState) => {
    const getter = getState().HelperValueGetter
    if (!getter.visible) return
    const displayValue = getValueGetterDisplayValue(getter)
    if (getter.autoClose) dispatch(valueGetterHide())
    getter[ending](enteredValue(getter), displayValue)
  }
}

function enteredValue({ value, mask, freeText, decimal }: ValueGetterState): number | string {
  if (mask || freeText) return value
  const number = isNumeric(value) ? Number(value) : 0
  return decimal > 0 ? number : Math.trunc(number)
}

/** What the operator reads in the field. */
export function getValueGetterDisplayValue(getter: ValueGetterState): string {
  const { value, mask, freeText, decimal, password } = getter
  let text = value
  if (mask) text = applyValueGetterMask(value, mask)
  else if (!freeText && decimal > 0) text = formatNumber(value, decimal)
  return password ? '*'.repeat(text.length) : text
}

/** Whether digits alone are whole units, and the decimal comma is typed. */
export function isCommaMode(getter: ValueGetterState, { HelperSettings }: Pick<AppState, 'HelperSettings'>): boolean {
  return isDecimal(getter) && Boolean(HelperSettings.general?.useCommaForCents) && !getter.submultipleInput
}

function isDecimal(getter: ValueGetterState): boolean {
  return getter.decimal > 0 && !getter.mask && !getter.freeText
}

function inputOptions(getter: ValueGetterState, state: AppState): RawInputOptions {
  return { decimals: getter.decimal, useComma: isCommaMode(getter, state) }
}

function typeRawInput(rawInput: string): AppThunk {
  return (dispatch, getState) => {
    const getter = getState().HelperValueGetter
    const { value } = parseInputValue(rawInput, inputOptions(getter, getState()))
    dispatch(updateValueGetterReducer({ rawInput, value: formatNumber(value, getter.decimal, '.', '') }))
  }
}

/** What the next key continues: nothing either once the value was cleared. */
const rawInputOf = (getter: ValueGetterState) => (getter.pristine || !getter.value ? '' : getter.rawInput)

function removeControls(text: string): string {
  return text.replace(/\p{Cc}/gu, '')
}

/** The characters of a pasted text that an entry other than free text or comma mode can take, one by one. */
export function typeablePaste(text: string): string[] {
  return [...removeMask(text).toUpperCase()]
}
