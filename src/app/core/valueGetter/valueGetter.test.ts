/*
 * Plays the operator against a fresh store: keys go through the entry's thunks, and each case
 * compares the text on display with the value handed to onConfirm. The table covers single entries
 * typed from start to end; the tests after it cover what outlives a clearing or a confirmation,
 * pasted text and a closed entry. The last two call the raw input helpers directly, without a
 * store.
 */
import fc from 'fast-check'
import { beforeEach, expect, test } from 'vitest'
import { type AppStore, createAppStore } from '@/core/store'
import { appendInputDigits, parseTypedNumber } from './rawInput'
import {
  getValueGetterDisplayValue,
  updateValueGetterReducer,
  type ValueGetterRequest,
  valueGetterBackspace,
  valueGetterComma,
  valueGetterConfirm,
  valueGetterHide,
  valueGetterSetFreeText,
  valueGetterShow,
  valueGetterType,
} from './valueGetter'

let store: AppStore
beforeEach(() => {
  store = createAppStore()
})

/**
 * The setting alone is not enough: the entry also needs decimals, no mask, no free text and no
 * submultipleInput before a comma counts.
 */
const turnOnCommaMode = () => {
  const { general } = store.getState().HelperSettings
  store.dispatch({ type: 'HELPER_SETTINGS', data: { general: { ...general, useCommaForCents: true } } })
}

/** Types like the operator ("<" is Backspace) and answers what he reads and what is handed over. */
function enter(request: ValueGetterRequest, keys: string) {
  let handedOver: unknown
  const onConfirm = (value: unknown) => {
    handedOver = value
  }
  // autoClose stands before the request so that a case can switch it off; onConfirm stands after
  // it so that the answer always lands here.
  store.dispatch(valueGetterShow({ autoClose: true, ...request, onConfirm } as ValueGetterRequest))
  // Commas are sent in either mode, and outside comma mode the thunk drops them: "12,5" with three
  // decimals leaves the digits 125, so 0.125.
  for (const key of keys) {
    if (key === '<') store.dispatch(valueGetterBackspace())
    else if (key === ',') store.dispatch(valueGetterComma())
    else store.dispatch(valueGetterType(key))
  }
  const shown = getValueGetterDisplayValue(store.getState().HelperValueGetter)
  store.dispatch(valueGetterConfirm())
  return [shown, handedOver]
}

/**
 * The order matters, as the first mask that keeps every character wins: eleven digits fit the
 * first, the twelfth would be lost there and moves the entry to the second.
 */
const CPF_CNPJ = ['999.999.999-99', 'AA.AAA.AAA/AAAA-99']
/**
 * Each result pairs the display text with the value handed over. Without comma mode the limit of
 * 14 characters includes the stored dot, so thirteen digits fit as 11111111111.11 and the next is
 * refused. In comma mode with two decimals the value must stay below 10 ** 6, so the seventh 9 is
 * refused and 999999 remains.
 */
const CASES: { name: string; request: ValueGetterRequest; keys: string; comma?: boolean; result: [string, unknown] }[] =
  [
    { name: 'cents fill up from the right', request: { decimal: 2 }, keys: '1234', result: ['12,34', 12.34] },
    { name: 'Backspace drops the last cent', request: { decimal: 2 }, keys: '70<1234', result: ['712,34', 712.34] },
    { name: 'thousands are grouped', request: { decimal: 2 }, keys: '123456789', result: ['1.234.567,89', 1234567.89] },
    {
      name: 'the 15th character is refused',
      request: { decimal: 2 },
      keys: '11111111111119',
      result: ['11.111.111.111,11', 11111111111.11],
    },
    {
      name: 'a shown value is replaced by the first key',
      request: { value: 1, mask: '99' },
      keys: '12',
      result: ['12', '12'],
    },
    {
      name: 'a given amount is continued by Backspace',
      request: { value: 12.3, decimal: 2 },
      keys: '<',
      result: ['1,23', 1.23],
    },
    { name: 'an empty number is 0', request: {}, keys: '', result: ['', 0] },
    { name: 'an empty code stays empty', request: { mask: '999' }, keys: '', result: ['', ''] },
    { name: 'letters are no digits', request: {}, keys: '1a2', result: ['12', 12] },
    {
      name: 'eleven digits are a CPF',
      request: { mask: CPF_CNPJ },
      keys: '12345678901',
      result: ['123.456.789-01', '12345678901'],
    },
    {
      name: 'the twelfth makes a CNPJ',
      request: { mask: CPF_CNPJ },
      keys: '123456789012',
      result: ['12.345.678/9012', '123456789012'],
    },
    {
      name: 'a CNPJ may have letters',
      request: { mask: CPF_CNPJ },
      keys: '12ABC34501DE3599',
      result: ['12.ABC.345/01DE-35', '12ABC34501DE35'],
    },
    {
      name: 'zeros in front of a code stay',
      request: { mask: '9'.repeat(14) },
      keys: '0123',
      result: ['0123', '0123'],
    },
    {
      name: 'a password shows stars',
      request: { password: true, mask: '9999' },
      keys: '0123',
      result: ['****', '0123'],
    },
    {
      name: 'free text is written in capitals',
      request: { freeText: true },
      keys: 'nsu 1',
      result: ['NSU 1', 'NSU 1'],
    },
    {
      name: 'comma mode takes two decimals',
      request: { decimal: 2 },
      comma: true,
      keys: '12,555',
      result: ['12,55', 12.55],
    },
    {
      name: 'comma mode: one decimal is tenths',
      request: { decimal: 2 },
      comma: true,
      keys: '12,5',
      result: ['12,50', 12.5],
    },
    { name: 'comma mode: a comma first', request: { decimal: 2 }, comma: true, keys: ',5', result: ['0,50', 0.5] },
    {
      name: 'comma mode stops below a million',
      request: { decimal: 2 },
      comma: true,
      keys: '9999999',
      result: ['999.999,00', 999999],
    },
    {
      name: 'digits alone are grams, also in comma mode',
      request: { decimal: 3, submultipleInput: true },
      comma: true,
      keys: '1234',
      result: ['1,234', 1.234],
    },
    {
      name: 'a comma counts in comma mode only',
      request: { decimal: 3 },
      keys: '12,5',
      result: ['0,125', 0.125],
    },
  ]
for (const { name, request, keys, comma, result } of CASES) {
  test(name, () => {
    // Has to come before the entry opens, since showing it and typing each key both read the
    // setting.
    if (comma) turnOnCommaMode()
    expect(enter(request, keys)).toEqual(result)
  })
}

// For 1234 the store holds 12.34, and Backspace leaves the digits 123, so 1.23. All runs share one
// store; each valueGetterShow replaces the entry before it.
test('Backspace takes exactly the last cent, whatever the amount', () => {
  fc.assert(
    fc.property(fc.integer({ min: 10, max: 99_999_999 }), cents => {
      expect(enter({ decimal: 2 }, `${cents}<`)[1]).toBe(Math.floor(cents / 10) / 100)
    }),
  )
})

test('a cleared amount starts anew', () => {
  turnOnCommaMode()
  enter({ decimal: 2, autoClose: false }, '12,5')
  // Only the value is cleared, and rawInput still holds "12,5". The next key must ignore that
  // remainder, or the 3 would be added to it.
  store.dispatch(updateValueGetterReducer({ value: '' }))
  store.dispatch(valueGetterType('3'))
  expect(store.getState().HelperValueGetter.value).toBe('3.00')
})

test('a refused value stays until it is cleared', () => {
  store.dispatch(valueGetterShow({ decimal: 2 }))
  for (const digit of '2000') store.dispatch(valueGetterType(digit))
  store.dispatch(valueGetterConfirm())
  // Confirming does not empty the value, so the key continues 20.00: the digits 2000 and 5 become
  // 200.05.
  store.dispatch(valueGetterType('5'))
  expect(store.getState().HelperValueGetter.value).toBe('200.05')
})

test('a pasted text loses what cannot be printed and what is too long', () => {
  store.dispatch(valueGetterShow({ freeText: true, freeTextMaxLength: 5 }))
  // Control characters go before the cut, so they use up none of the five places.
  store.dispatch(valueGetterSetFreeText('a\tb\ncdefg'))
  expect(store.getState().HelperValueGetter.value).toBe('ABCDE')
})

test('Enter on a closed entry does nothing', () => {
  const heard: unknown[] = []
  store.dispatch(valueGetterShow({ onConfirm: value => heard.push(value) }))
  store.dispatch(valueGetterHide())
  store.dispatch(valueGetterConfirm())
  expect(heard).toEqual([])
})

test('typed amounts are read however they are punctuated', () => {
  // The last separator splits off the decimals and the others are dropped; "abc" leaves a lone
  // dot, which is no number and falls back to 0.
  const read = ['1.234,56', '1,234.56', 'R$ 12', ',5', 'abc'].map(parseTypedNumber)
  expect(read).toEqual([1234.56, 1234.56, 12, 0.5, 0])
})

test('digits are refused once the decimals are complete or the amount too large', () => {
  expect(appendInputDigits('12,55', '5', { useComma: true })).toBe('12,55')
  // One more 9 would make 9999999.99, beyond the limit of 10 ** 6 for two decimals.
  expect(appendInputDigits('99999999', '9')).toBe('99999999')
  expect(appendInputDigits('12', 'x')).toBe('12')
})
