/*
 * Feeds `watchScans` single keys and checks what it reports at the Enter. A reader keeps its burst
 * between calls, so each test makes its own.
 */
import { expect, test } from 'vitest'
import { watchScans } from './watchScans'

test.each([
  { name: 'Caps Lock off', typed: 'V' },
  { name: 'Caps Lock on, which turns the letter of a Shift key around', typed: 'v' },
])('a label with a capital letter is read as it is printed: $name', ({ typed }) => {
  const readScan = watchScans()
  const press = (key: string, shiftKey = false) =>
    readScan({ key, shiftKey, timeStamp: 0 } as KeyboardEvent, key === 'Enter')
  // With Shift held the letter is stored as a capital, whichever case arrives.
  press(typed, true)
  press('1')
  press('2')
  expect(press('Enter').scannedCode).toBe('V12')
})

test("a part's number is read with its hyphen, as it can be typed", () => {
  const readScan = watchScans()
  const press = (key: string, shiftKey = false) =>
    readScan({ key, shiftKey, timeStamp: 0 } as KeyboardEvent, key === 'Enter')
  for (const key of 'CN-HG53') press(key, /[A-Z]/.test(key))
  expect(press('Enter').scannedCode).toBe('CN-HG53')
})

test("the next customer's product, which waited while a question was answered with 1, is read without that 1", () => {
  const readScan = watchScans()
  const press = (key: string, timeStamp: number) => readScan({ key, timeStamp } as KeyboardEvent, key === 'Enter')
  // The later keys carry 1000, older than 5000, so their gap counts as infinite: the 7 starts a
  // new burst, and the 1 is not taken for a hand typing just before.
  press('1', 5000)
  for (const digit of '7891000000106') press(digit, 1000)
  expect(press('Enter', 1000)).toMatchObject({ scannedCode: '7891000000106', scannedProduct: '7891000000106' })
})
