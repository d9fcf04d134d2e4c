/*
 * Feeds raw text, as a scale may have sent it so far, to parseScaleWeight and checks both the
 * weight and whether the text is used up. A table covers whole frames of each kind, and a second
 * test cuts frames short at every length.
 */
import { expect, test } from 'vitest'
import { parseScaleWeight } from './parseScaleWeight'

/**
 * Weights stay in the scale's own measure, so 1250 is not turned into 1.25. In '123.456' the prt4
 * pattern takes at most two digits before the point, which leaves 23.456.
 */
const CASES = [
  { name: 'kilograms between STX and CR', text: '\x0200.500\r', weight: 0.5 },
  { name: 'grams, after the end of an earlier frame', text: '50\r\x0201250\r', weight: 1250 },
  { name: 'the newest of two frames', text: '\x0200.500\r\x0200.750kg\r\x0200', weight: 0.75 },
  { name: 'a weight before three blanks', text: '\x03\x0201.200   3990', weight: 1.2 },
  { name: 'a weight between two frame borders', text: '\x0200100\x03\x0200200\x03\x02', weight: 200 },
  { name: 'an empty plate', text: '\x0200.000\r', weight: 0, isSpent: true },
  { name: 'an unstable plate', text: '\x03\x02IIIII\x03\x02', weight: null, isSpent: true },
  { name: 'a plate below zero', text: '\x03\x02NNNNN\x03\x02', weight: null, isSpent: true },
  { name: 'a negative number', text: '\x02-0.020\r', weight: null },
  { name: 'a word that only JavaScript takes for a number', text: '\x02Infinity\r', weight: null },
  { name: 'a frame broken by a line feed', text: '\x0201\n250\r', weight: null },
  { name: 'prt4: the last weight above zero', protocol: 'prt4', text: 'P 1,250 T 0,000', weight: 1.25, isSpent: true },
  { name: 'prt4: an empty plate', protocol: 'prt4', text: '0,000', weight: 0, isSpent: true },
  { name: 'prt4: two digits before the point', protocol: 'prt4', text: '123.456', weight: 23.456, isSpent: true },
]
for (const { name, text, protocol = 'continuous', weight, isSpent = false } of CASES) {
  test(name, () => expect(parseScaleWeight(text, protocol)).toEqual({ weight, isSpent }))
}

test.each([
  ['continuous', '\x0212.345\r'],
  ['continuous', '\x03\x0212.345   '],
  ['demand', '\x03\x0212.345\x03\x02'],
  ['prt4', '12,345'],
])('no beginning of a %s frame is taken for a weight: %j', (protocol, frame) => {
  // Bytes arrive piece by piece, so a reader may see any beginning of a frame. Taking '12.3' from
  // an unfinished 12.345 would give a wrong weight.
  for (let cut = 0; cut < frame.length; cut += 1) {
    expect(parseScaleWeight(frame.slice(0, cut), protocol)).toEqual({ weight: null, isSpent: false })
  }
  expect(parseScaleWeight(frame, protocol).weight).toBe(12.345)
})
