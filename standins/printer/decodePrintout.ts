import { decodeCodePage860 } from './codePage860'

/** What a person holds in the hand after a print job. */
export type Printout = {
  /** The printed lines; codes, cuts and drawer pulses stand in brackets where they come. */
  lines: string[]
  qrcodes: string[]
  barcodes: string[]
  /** The drawer outputs that got a pulse: 2 or 5. */
  pulses: number[]
  cuts: number
  /** Bytes that this printer has no command for, with their place. */
  unknown: string[]
}

const ESC = 0x1b
const GS = 0x1d
const LF = 0x0a

/** Commands that only change how the following text looks, and how many bytes follow them. */
const STYLE_COMMANDS: Record<number, Record<number, number>> = {
  // Character spacing, line spacing, initialize, emphasis, bold, font, country, alignment, code table.
  [ESC]: { 0: 0, 32: 1, 51: 1, 64: 0, 69: 1, 71: 1, 77: 1, 82: 1, 97: 1, 116: 1 },
  // Size, reverse, barcode height and width.
  [GS]: { 33: 1, 66: 1, 104: 1, 119: 1 },
}

/** Reads a print job as an ESC/POS printer does. */
export function decodePrintout(bytes: Uint8Array): Printout {
  const printout: Printout = { lines: [], qrcodes: [], barcodes: [], pulses: [], cuts: 0, unknown: [] }
  let line = ''
  let position = 0

  const mark = (text: string) => {
    if (line) printout.lines.push(line)
    printout.lines.push(`[${text}]`)
    line = ''
  }
  const read = (start: number, length: number) =>
    [...bytes.subarray(start, start + length)].map(byte => String.fromCharCode(byte)).join('')

  while (position < bytes.length) {
    const byte = bytes[position] ?? 0
    const command = bytes[position + 1] ?? 0
    const [first = 0, second = 0, third = 0] = bytes.subarray(position + 2)
    const styleLength = STYLE_COMMANDS[byte]?.[command]

    if (byte === LF) {
      printout.lines.push(line)
      line = ''
      position += 1
    } else if (styleLength !== undefined) {
      position += 2 + styleLength
    } else if (byte === ESC && command === 0x70) {
      printout.pulses.push(first === 0 ? 2 : 5)
      mark(`gaveta ${first === 0 ? 2 : 5}`)
      position += 5
    } else if (byte === GS && command === 0x56) {
      printout.cuts += 1
      mark('corte')
      // Only the forms from 0x41 on carry a feed.
      position += first >= 0x41 ? 4 : 3
    } else if (byte === GS && command === 0x6b) {
      const data = read(position + 4, second)
      printout.barcodes.push(data)
      mark(`código de barras ${data}`)
      position += 4 + second
    } else if (byte === GS && command === 0x28 && first === 0x6b) {
      const length = second + third * 256
      const isContent = bytes[position + 6] === 0x50
      if (isContent) {
        const content = read(position + 8, length - 3)
        printout.qrcodes.push(content)
        mark(`QR ${content}`)
      }
      position += 5 + length
    } else if (byte === ESC && command === 0x81) {
      // The Daruma dialect: the length counts the two bytes of size and correction.
      const length = first + second * 256
      const content = read(position + 6, length - 2)
      printout.qrcodes.push(content)
      mark(`QR ${content}`)
      position += 4 + length
    } else if (byte < 0x20 || byte === 0x7f) {
      printout.unknown.push(`${position}: ${byte.toString(16)} ${command.toString(16)}`)
      position += 1
    } else {
      line += decodeCodePage860(byte)
      position += 1
    }
  }
  if (line) printout.lines.push(line)
  return printout
}
