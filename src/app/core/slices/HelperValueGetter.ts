import { defineSlice } from '../defineSlice'

export interface ValueGetterRequest {
  visible: boolean
  title: string
  value: string
  rawInput: string
  pristine: boolean
  decimal: number
  money: boolean
  percent: boolean
  mask: string | string[] | null
  freeText: boolean
  freeTextMaxLength: number
  password: boolean
  submultipleInput: boolean
  autoClose: boolean
  extraText: string | null
  extraTextColor: string | null
  onConfirm: (value: never, displayValue: string) => unknown
  onCancel: (value: never, displayValue: string) => unknown
  onClickSymbol: () => unknown
}

export const VALUE_GETTER_DEFAULTS: ValueGetterRequest = {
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
