/*
 * Plays timed digits through `typeLineNumber`, each result going into the next call, and checks
 * the number left at the end.
 */
import { expect, test } from 'vitest'
import { typeLineNumber } from './typeLineNumber'

/** Digits with the milliseconds at which they come, in a list of 12 lines. */
const CASES = [
  { name: 'digits in one breath are one number', keys: { 0: '1', 1200: '2' }, line: 12 },
  { name: 'a number that no line has begins anew with its last digit', keys: { 0: '2', 300: '5' }, line: 5 },
  { name: 'after a pause a new number begins', keys: { 0: '1', 1300: '2' }, line: 2 },
  { name: 'the pause counts from the last digit', keys: { 0: '0', 1000: '1', 2000: '1' }, line: 11 },
]
for (const { name, keys, line } of CASES) {
  test(name, () => {
    // Integer keys come out in ascending order, so the digits run by time. In the last case "0",
    // "01", "011" reads as 11.
    const typed = Object.entries(keys).reduce((soFar, [at, digit]) => typeLineNumber(soFar, digit, Number(at), 12), {
      text: '',
      at: 0,
    })
    expect(Number(typed.text)).toBe(line)
  })
}
