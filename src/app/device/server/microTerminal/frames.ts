import { removeAccents } from '@/helper/Function/text'

/** What the terminal tells a device; the device acknowledges each command with the next number. */
export const COMMAND = {
  start: 3,
  eraseCharacter: 33,
  clearDisplay: 39,
  moveCursor: 41,
  writeText: 51,
  writeCharacter: 53,
  clearLine: 55,
  enableSerialPort: 57,
  configureSerialPort: 65,
} as const

/** What a device sends on its own. */
export const KEY_PRESSED = 29
export const SCALE_DATA = 61

/** Command, 0, length of the data, 0. */
export const HEADER_LENGTH = 4
const LINE_LENGTH = 50
const SCALE_FRAME_END = /\0{6}[^\0]/

export function buildFrame(command: number, data: readonly number[] = []): string {
  return String.fromCharCode(...[command, 0, data.length, 0, ...data].map(value => value & 0xff))
}

/** The complete frames at the front of the received bytes, and what is left. */
export function takeFrames(received: string): { frames: string[]; rest: string } {
  const frames: string[] = []
  let rest = received
  for (let length = measureFrame(rest); length <= rest.length; length = measureFrame(rest)) {
    frames.push(rest.slice(0, length))
    rest = rest.slice(length)
  }
  return { frames, rest }
}

/** The length of the first frame; infinite while it can't be told. */
function measureFrame(bytes: string): number {
  if (bytes.length < HEADER_LENGTH) return Number.POSITIVE_INFINITY
  if (bytes.charCodeAt(0) !== SCALE_DATA) return HEADER_LENGTH + bytes.charCodeAt(2)
  // The length byte of a scale frame means nothing.
  const end = SCALE_FRAME_END.exec(bytes)
  return end ? end.index + end[0].length : Number.POSITIVE_INFINITY
}

/** The bytes that fill the display's two lines with this text. */
export function layOutText(text: string): number[] {
  const [first = '', second = '', ...further] = text.split('\n')
  const lines = [first.padEnd(LINE_LENGTH), second.padEnd(LINE_LENGTH), ...further]
  // Cut down to one byte, a letter beyond Latin-1 could turn into a control code.
  const shown = lines.map(line => line.replace(/[^\x20-\x7e\xa0-\xff]/g, replaceLetter))
  return Array.from(shown.join('\n'), letter => letter.charCodeAt(0))
}

function replaceLetter(letter: string): string {
  const plain = removeAccents(letter)
  return /^[\x20-\x7e]$/.test(plain) ? plain : ' '
}

export interface ScaleFrame {
  /** The six bytes that carry the weight. */
  response: string
  /** The characters of the response that can be part of a number. */
  validChars: string
  /** The number they make; NaN when they make none. */
  currentWeight: number
  kilograms: number
}

/** A scale that writes a decimal point sends kilograms, "2.000" too; any other sends grams. */
export function readScaleFrame(frame: string): ScaleFrame {
  const response = frame.slice(6, 12)
  const validChars = response.replace(/[^./\d]/g, '')
  const currentWeight = Number.parseFloat(validChars)
  const kilograms = validChars.includes('.') ? currentWeight : currentWeight / 1000
  return { response, validChars, currentWeight, kilograms }
}
