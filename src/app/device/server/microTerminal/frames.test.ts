/*
 * Checks the frame format on plain strings with one character per byte: cutting a stream into
 * frames, building a command, laying out text and reading a weight.
 */
import { expect, test } from 'vitest'
import { toHex } from '@/device/toHex'
import { buildFrame, COMMAND, layOutText, readScaleFrame, takeFrames } from './frames'

/**
 * The text must be six characters long, since readScaleFrame takes bytes 6 to 11.
 */
const scaleFrame = (text: string) => `\x3d\0\x0e\0\0\0${text}\0\0\0\0\0\0\x01`

test('the same frames come out wherever the bytes are cut', () => {
  const frames = ['\x28\0\0\0', '\x1d\0\x01\0=', scaleFrame('2.000 '), '\x63\0\x03\0abc']
  const bytes = frames.join('')
  for (let cut = 0; cut <= bytes.length; cut += 1) {
    const first = takeFrames(bytes.slice(0, cut))
    const second = takeFrames(first.rest + bytes.slice(cut))
    expect([...first.frames, ...second.frames, second.rest]).toEqual([...frames, ''])
  }
})

test('every number is one byte', () => {
  // 19200 is hex 4b00, of which the low byte 00 is left.
  expect(toHex(buildFrame(COMMAND.configureSerialPort, [19_200, 8, 0, 1, 0]))).toBe('41 00 05 00 00 08 00 01 00')
})

test('a text fills both lines, and none of its letters becomes a control code', () => {
  // Seven characters are padded with 43 spaces to 50; the second line is blank.
  const shown = String.fromCharCode(...layOutText('Não\u010d\u2013\x1b!'))
  expect(shown).toMatch(/^Não[c ] {2}! {43}\n {50}$/)
})

test.each([
  ['2.000 ', 2],
  ['00.505', 0.505],
  [' 2000g', 2],
  ['IIIIII', Number.NaN],
])('the scale text "%s" is %d kg', (text, kilograms) => {
  expect(readScaleFrame(scaleFrame(text)).kilograms).toBe(kilograms)
})
