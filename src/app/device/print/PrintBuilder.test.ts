/*
 * Pins down what PrintBuilder emits, byte for byte where the printer takes commands and as
 * readable text where it does not. The builders below are shared by the tests, which works because
 * a builder keeps no output, and withCommands resets the one flag it changes. Three tables turn
 * each row into a test of its own: command bytes, printed lines and port names. Two single tests
 * cover the length limit of a Daruma QR code and the paper fed around a cut.
 */
import { expect, test } from 'vitest'
import { PrintBuilder } from './PrintBuilder'
import { buildCutCommand } from './printContent'
import { isPrinterPort } from './printOnDesktop'

/**
 * A port as address is no plain dialect, so this printer gets commands; the builders below change
 * one or two settings to reach the other branches.
 */
const printer = { model: 'escpos', address: 'com1', columns: 48, lineSpacing: 2 } as const
const commands = new PrintBuilder({ printer })
/**
 * A built-in printer is told by its address: "gpos" gives plain text, where each letter takes one
 * column whatever its size.
 */
const plain = new PrintBuilder({ printer: { ...printer, address: 'gpos' } })
const narrow = new PrintBuilder({ printer: { ...printer, address: 'gpos', columns: 32 } })
/**
 * This dialect counts as plain, yet has drawer and cut commands of its own; the cut appears only
 * inside withCommands.
 */
const daruma = new PrintBuilder({ printer: { ...printer, model: 'escdaruma' } })
const hex = (text: string) =>
  Array.from(text, character => character.charCodeAt(0).toString(16).padStart(2, '0')).join(' ')

/**
 * The pieces are built while the file loads, so an exception in one fails the whole file. Slices
 * pick out the bytes in question: 300 characters plus 3 make 303 = 1 × 256 + 47, hence 2f 01 in
 * the QR code's header. Size 9 is held to 8 and gives 7 × 0x11 = 0x77.
 */
const BYTES = [
  {
    name: 'a printout begins at a known state',
    piece: commands.reset(),
    bytes: '1b 00 1b 20 00 1b 4d 00 1d 21 00 1b 74 03 1b 52 0c 1d 42 00 1b 47 00 1b 61 00 1b 33 02',
  },
  {
    name: 'sizes 0 and 1 are the same, 9 is held to 8',
    piece: commands.fontSize(0) + commands.fontSize(9),
    bytes: '1d 21 00 1d 21 77',
  },
  { name: 'a line is fed in dots, and the spacing comes back', piece: commands.feed(1), bytes: '1b 33 18 0a 1b 33 02' },
  { name: 'half a line is fed in dots too', piece: commands.feed(0.5), bytes: '1b 33 0c 0a 1b 33 02' },
  { name: 'nothing is fed for less than nothing', piece: commands.feed(-1) + commands.feed(0), bytes: '' },
  {
    name: 'the first drawer opens before the second',
    piece: commands.drawer([5, 2]),
    bytes: '1b 70 00 32 32 1b 70 01 32 32',
  },
  {
    name: 'the other dialect opens its drawer in its own way',
    piece: daruma.drawer([5]),
    bytes: '1b 40 1b 70 00 32 32',
  },
  {
    name: 'eight digits are an EAN-8',
    piece: commands.barcode('12345670'),
    bytes: '1d 68 32 1d 77 01 1b 61 01 1d 6b 44 08 31 32 33 34 35 36 37 30 1b 61 00',
  },
  {
    name: 'half a key goes as pairs of digits',
    piece: commands.barcode('0'.repeat(22)).slice(9, 13),
    bytes: '1d 6b 46 16',
  },
  {
    name: 'a QR code is stored with its length, then printed',
    piece: commands.qrcode('AB'),
    bytes: [
      '1b 61 01 1d 28 6b 04 00 31 41 32 00 1d 28 6b 03 00 31 43 05 1d 28 6b 03 00 31 45 30',
      '1d 28 6b 05 00 31 50 30 41 42 1d 28 6b 03 00 31 51 30 1b 61 00',
    ].join(' '),
  },
  {
    name: 'a QR code of more than 253 characters has its length in two bytes',
    piece: commands.qrcode('x'.repeat(300)).slice(28, 33),
    bytes: '1d 28 6b 2f 01',
  },
  {
    name: 'large, bold and white on black end with their line',
    piece: commands.text('A', true, 4, 'center', 2, true),
    bytes: '1d 21 11 1d 42 01 1b 47 01 41 20 1b 47 00 1d 42 00 1d 21 00 0a',
  },
  {
    name: 'wide paper takes the narrow letters',
    piece: new PrintBuilder({ printer: { ...printer, columns: 56 } }).reset().slice(5, 8),
    bytes: '1b 4d 01',
  },
  {
    name: 'the other dialect cuts in its own way',
    piece: daruma.withCommands(() => daruma.cut(24) + daruma.feed(2)),
    bytes: '1d 56 01 0a 0a',
  },
]
for (const { name, piece, bytes } of BYTES) test(name, () => expect(hex(piece)).toBe(bytes))

/**
 * Widths are checked by their blanks: "ab" centred in 5 leaves 3, of which 1 goes left and 2
 * right. The 34 letters of the fiscal text exceed 32 columns, so it breaks between words and each
 * part is centred separately.
 */
const LINES = [
  {
    name: 'a report on screen marks what is bold',
    text: new PrintBuilder({ printer }, { reportText: true }).text('Total', true),
    printed: '<b>Total</b>\n',
  },
  { name: 'an accent written apart from its letter goes with it', text: plain.text('Pa\u0303o'), printed: 'Pao\n' },
  { name: 'nothing prints an empty line, 0 prints itself', text: plain.text(null) + plain.text(0), printed: '\n0\n' },
  {
    name: 'an odd blank stands at the right of a centred text',
    text: plain.text('ab', false, 5, 'center'),
    printed: ' ab  \n',
  },
  {
    name: 'a large text takes the whole width where letters have one size',
    text: plain.text('ab', false, 10, 'right', 2),
    printed: '        ab\n',
  },
  {
    name: 'a text longer than the paper goes on below, unbroken words and all',
    text: narrow.text('Dados fiscais sujeitos a alteracao', false, 32, 'center'),
    printed: '    Dados fiscais sujeitos a    \n           alteracao            \n',
  },
  { name: 'a text longer than the paper is not cut', text: plain.text('abcdef', false, 3), printed: 'abcdef\n' },
  {
    name: 'accents and line breaks are made plain',
    text: plain.text('Pão\nda Ação nº 1'),
    printed: 'Pao da Acao no 1\n',
  },
  {
    name: 'typographic characters never reach the printer as commands',
    text: plain.text('Pastel “quente” – já… ě\u001b 日'),
    printed: 'Pastel "quente" - ja... e ?\n',
  },
  {
    name: 'a code becomes a marker line for a driver that draws it',
    text: plain.qrcode('x') + plain.barcode('1'),
    printed: ':qrcode:x\n:barcode:1\n',
  },
]
for (const { name, text, printed } of LINES) test(name, () => expect(text).toBe(printed))

test('a QR code too long for the printer is left out instead of cut', () => {
  expect(daruma.qrcodeDaruma('x'.repeat(401))).toBe('')
  // The stored length counts two more bytes than the content: 402 = 1 × 256 + 146, written low
  // byte first as 92 01.
  expect(hex(daruma.qrcodeDaruma('x'.repeat(400)).slice(0, 6))).toBe('1b 81 92 01 04 30')
})

test('paper beyond one cut command is fed before it', () => {
  const cut = (maginBeforeCut: number, maginAfterCut: number) =>
    hex(buildCutCommand({ ...printer, maginBeforeCut, maginAfterCut } as never))
  // One line is 24 dots, 0x18: the margin before travels inside the cut command, the margin after
  // is fed behind it.
  expect(cut(1, 1)).toBe('1d 56 42 18 1b 33 18 0a 1b 33 02')
  // 12 lines are 288 dots, but the command's byte holds 255. The other 33 are fed first, as one
  // line of 24 and one of 9.
  expect(cut(12, 0)).toBe('1b 33 18 0a 1b 33 09 0a 1b 33 02 1d 56 42 ff')
})

/**
 * Ports, shares and numbered COM devices pass in either slash style and with accents; a disk, a
 * file path or a name with a shell command appended must not.
 */
const PORTS = [
  { name: 'com3', allowed: true },
  { name: 'LPT1', allowed: true },
  { name: '//CAIXA-2/Epson TM$', allowed: true },
  { name: '\\\\BALCÃO-1\\Impressão', allowed: true },
  { name: '\\\\.\\COM12', allowed: true },
  { name: '\\\\.\\PhysicalDrive0', allowed: false },
  { name: 'com1 & del', allowed: false },
  { name: 'C:\\loja\\venda.txt', allowed: false },
]
for (const { name, allowed } of PORTS) {
  test(`"${name}" is ${allowed ? 'a printer port' : 'refused'}`, () => expect(isPrinterPort(name)).toBe(allowed))
}
