/*
 * Pins down how numbers are read, rounded and written, above all the cases where separators are
 * ambiguous or binary fractions fall just short of a half.
 */
import { expect, test } from 'vitest'
import { formatNumber, isNumeric, parseNumber, parsePositiveNumber, roundDecimals } from './numbers'

// A single dot is a decimal separator, so "1.234" is little more than one. In "1.234.567" no comma
// comes later, the dots stay and nothing numeric results.
test.each([
  ['1.234.567,89', 1234567.89],
  ['1,234,567.89', 1234567.89],
  ['1,234.5', 1234.5],
  ['1.234', 1.234],
  ['12,5', 12.5],
  ['-0,5', -0.5],
  [' 7 ', 7],
  [0, 0],
  ['1.234.567', null],
  ['1,2,3', null],
  ['abc', null],
  ['', null],
  [' ', null],
  [null, null],
  [undefined, null],
  [Number.NaN, null],
  [Number.POSITIVE_INFINITY, null],
])('%j reads as %j', (text, number) => {
  expect(parseNumber(text)).toBe(number)
})

test('limits that are not set read as none', () => {
  expect(['', null, 0, '0', '-1', '15'].map(parsePositiveNumber)).toEqual([null, null, null, null, null, 15])
})

// 1.005 * 100 is 100.49999999999999 in binary and rounds to 100, hence 1. `toBe` tells -0 from 0,
// so -0.4 must give a plain 0.
test.each([
  [1.005, 2, 1],
  [1.255, 2, 1.25],
  [2.5, 0, 3],
  [-2.5, 0, -2],
  [-0.4, 0, 0],
  [1234.5678, 3, 1234.568],
  [null, 2, 0],
])('%j rounded to %i decimals is %j', (value, decimals, rounded) => {
  expect(roundDecimals(value, decimals)).toBe(rounded)
})

test.each([
  ['1.234,567', 2, '1.234,57'],
  [1.005, 2, '1,00'],
  [8.325, 2, '8,32'],
  [999.995, 2, '1.000,00'],
  [-123, 2, '-123,00'],
  [-1234, 2, '-1.234,00'],
  [-0.004, 2, '0,00'],
  [-2.5, 0, '-2'],
  [1234567.891, 3, '1.234.567,891'],
  [0.1 + 0.2, 2, '0,30'],
  [5, -2, '5,00'],
  [null, 2, '0,00'],
  ['abc', 2, '0,00'],
])('%j with %i decimals is written %s', (value, decimals, text) => {
  expect(formatNumber(value, decimals)).toBe(text)
})

// With no decimal separator the digits simply join: "1234" and "50".
test('other separators, or none', () => {
  expect(formatNumber(1234567.8, 2, '.', '')).toBe('1234567.80')
  expect(formatNumber(1234.5, 2, '', '')).toBe('123450')
})

test('a blank converts to a number, an empty text does not', () => {
  expect([5, '5.5', ' ', '', null, undefined, '5,5'].map(isNumeric)).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
    false,
  ])
})
