// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { typeReadCode } from './typeReadCode'

// Both cases of a letter take the code of the capital. The "-" gets 0, as its character code 45 is
// the keyCode of Insert.
test('a code of the built-in scanner presses the keys of its characters and no others', () => {
  const pressed: [string, number][] = []
  const hear = ({ key, keyCode }: KeyboardEvent) => pressed.push([key, keyCode])
  document.addEventListener('keydown', hear)
  typeReadCode({ code: 'pA7-' })
  // Without a code not even Enter is pressed.
  typeReadCode({})
  document.removeEventListener('keydown', hear)
  expect(pressed).toEqual([
    ['p', 80],
    ['A', 65],
    ['7', 55],
    ['-', 0],
    ['Enter', 13],
  ])
})
