/*
 * Checks how key codes turn into commands and into characters, using the default settings as well
 * as small hand-made ones.
 */
import { expect, test } from 'vitest'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import { getHotkeyActions, keyCodeToChar } from './keys'

// Codes match whether key or setting holds them as number or text, and the settings may come bare
// or inside `HelperSettings`.
test('the commands of a key come in the order of the settings', () => {
  const expected = ['TOGGLE_WEIGHT_SOURCE', 'APPLY_SURCHARGE', 'PRODUCT_SURCHARGE', 'TEN_PERCENT_SURCHARGE']
  expect(getHotkeyActions(117, DEFAULT_SETTINGS)).toEqual(expected)
  expect(getHotkeyActions('117', { HelperSettings: DEFAULT_SETTINGS })).toEqual(expected)
  expect(getHotkeyActions(112, { hotkey: { FINISH_SALE: '112', CANCEL: null } })).toEqual(['FINISH_SALE'])
  expect([getHotkeyActions(null, DEFAULT_SETTINGS), getHotkeyActions(117, {})]).toEqual([[], []])
})

// The two empty answers differ, and `toBe` keeps them apart: undefined for 188 with shift, false
// for 13 or a code given as text.
test.each([
  [97, false, '1'],
  [65, false, 'a'],
  [65, true, 'A'],
  [50, true, '@'],
  [56, true, '*'],
  [123, false, 'F12'],
  [188, false, ','],
  [188, true, undefined],
  [13, false, false],
  ['65', false, false],
])('key %j with shift %s types %j', (keyCode, shift, character) => {
  expect(keyCodeToChar(keyCode, shift)).toBe(character)
})
