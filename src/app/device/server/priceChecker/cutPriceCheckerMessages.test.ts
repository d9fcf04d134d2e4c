/*
 * Cuts one text in two at each possible position and checks that neither the cut, the leading text
 * nor the NULs show in the messages.
 */
import { expect, test } from 'vitest'
import { cutPriceCheckerMessages } from './cutPriceCheckerMessages'

test('the same messages come out wherever the text is cut', () => {
  const text = 'abc#tc506\0#7\x0089#live'
  for (let cut = 0; cut <= text.length; cut += 1) {
    const first = cutPriceCheckerMessages(null, text.slice(0, cut))
    const second = cutPriceCheckerMessages(first.open, text.slice(cut))
    expect([...first.messages, ...second.messages, second.open]).toEqual(['tc506', '789', 'live'])
  }
})
