import { defineSlice } from '@/core/defineSlice'
import type { ThemeColor } from '@/type/namedColors'

/** What the value entry is asked for and what has been typed so far. */
export interface ValueGetterState {
  visible: boolean
  title: string
  /** "12.50" for numbers, the typed characters without punctuation for masks, capitals for free text. */
  value: string
  /** The typed text of a decimal entry in comma mode, such as "12,5". */
  rawInput: string
  /** Nothing typed yet: the next character replaces the shown value. */
  pristine: boolean
  decimal: number
  money: boolean
  percent: boolean
  /** "0" and "9" stand for a digit, "A" for a letter or a digit; of a list the first mask that keeps all is used. */
  mask: string | string[] | null
  freeText: boolean
  freeTextMaxLength: number
  password: boolean
  /** Typed in a submultiple of the unit (grams for a product sold by the kilogram). */
  submultipleInput: boolean
  /** Closes before the callback; otherwise the callback closes. */
  autoClose: boolean
  /** Comes up by itself on the way to the payment, and ends what was typed ahead. */
  interrupts: boolean
  extraText: string | null
  extraTextColor: ThemeColor | null
  onConfirm(value: number | string, displayValue: string): unknown
  onCancel(value: number | string, displayValue: string): unknown
  onClickSymbol(): unknown
}

export const VALUE_GETTER_DEFAULTS: ValueGetterState = {
  visible: false,
  title: 'Informe o valor',
  value: '',
  rawInput: '',
  pristine: true,
  decimal: 0,
  money: false,
  percent: false,
  mask: null,
  freeText: false,
  freeTextMaxLength: 64,
  password: false,
  submultipleInput: false,
  autoClose: false,
  interrupts: false,
  extraText: null,
  extraTextColor: null,
  onConfirm: () => {},
  onCancel: () => {},
  onClickSymbol: () => {},
}

export const HelperValueGetter = defineSlice('HELPER_VALUEGETTER', VALUE_GETTER_DEFAULTS, (state, data) => ({
  ...state,
  ...data,
  pristine: data.pristine === true,
}))
