import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { splitByLength } from '@/helper/Function/text'
import type { HelperSettings } from '@/type/HelperSettings'
import { cleanPrinterText } from './cleanPrinterText'

/** Commands and text in one; each character is a byte, each line ends in a line feed. */
export type PrintContent = string | PrintPiece[]
type PrintPiece = string | string[]

export type TextAlignment = 'left' | 'center' | 'right'
export type DrawerPin = 2 | 5

export const DOTS_PER_LINE = 24
const DEFAULT_LINE_SPACING = 2
const DARUMA = 'escdaruma'
/** The vertical bar of a thermal printer's code page; anywhere else this character reads "³". */
const CODE_PAGE_BAR = '\xb3'

/** Targets that take plain text with marker lines; all others understand the commands. */
const PLAIN_DIALECTS = ['inkjet', 'screen', 'email', 'gpos', 'gs300', DARUMA, 'm10', 'm11', 'sk210', 'sunmi', 'clover']

/** Begin the lines in which a driver draws a code by itself. */
export const QRCODE_MARKER = ':qrcode:'
export const BARCODE_MARKER = ':barcode:'

export const BARCODE_CODE39 = 69
const BARCODE_EAN13 = 67
const BARCODE_EAN8 = 68
export const BARCODE_ITF = 70
const BARCODE_CODE128 = 73
const LONGEST_CODE128 = 20
const LONGEST_DARUMA_QRCODE = 400

const byte = (value: number) => String.fromCharCode(value)
const clamp = (value: number, lowest: number, highest: number) => Math.min(highest, Math.max(lowest, value))
const bytes = (...values: number[]) => String.fromCharCode(...values)
/** A number that must fit in one byte of a command. */
const dots = (value: number) => clamp(Math.round(value) || 0, 0, 255)

type PrinterSettings = Readonly<Partial<HelperSettings['printer']>>

interface BuilderOptions {
  /** The text of a report shown in the Reports scene: no commands, bold as marks. */
  reportText?: boolean
  /** Another model than the configured one ("screen", "email"). */
  model?: string
}

/** The model "escpos" on a port, network or system printer takes commands; a built-in printer is told by its address. */
export function getDialectKey({ model, address }: PrinterSettings): string {
  return String((model === 'escpos' ? address : model) ?? '')
}

/** Builds the pieces of one printout in the language of its printer. */
export class PrintBuilder {
  readonly columns: number
  private readonly printer: PrinterSettings
  private readonly dialect: string
  private readonly reportText: boolean
  private forced = false

  constructor(
    settings: { readonly printer?: PrinterSettings | null } = getLocalSettings(),
    { reportText = false, model }: BuilderOptions = {},
  ) {
    this.printer = settings.printer ?? {}
    this.dialect = model ?? getDialectKey(this.printer)
    this.reportText = reportText
    this.columns = Number(this.printer.columns) || 48
  }

  createWithEscPos(): boolean {
    return this.forced || (!this.reportText && !PLAIN_DIALECTS.includes(this.dialect))
  }

  /** The driver of this printer draws highlighted blocks from marker lines. */
  get drawsHighlightItself(): boolean {
    return this.dialect === 'sk210'
  }

  createWithHtml(): boolean {
    return this.reportText && !this.forced
  }

  /** Runs with commands on, whatever the dialect: the closing block of a printout is always commands. */
  withCommands(build: () => string): string {
    this.forced = true
    try {
      return build()
    } finally {
      this.forced = false
    }
  }

  reset(): string {
    if (!this.createWithEscPos()) return ''
    const font = this.columns > 48 ? 1 : 0
    return [
      '\x1b\x00',
      '\x1b\x20\x00',
      `\x1b\x4d${byte(font)}`,
      this.fontSize(0),
      '\x1b\x74\x03',
      '\x1b\x52\x0c',
      this.reverse(false),
      this.bold(false),
      '\x1b\x61\x00',
      this.lineSpacing(),
    ].join('')
  }

  /** A printed line; a text longer than the paper takes several. */
  text(
    value: unknown,
    bold = false,
    width?: number,
    alignment: TextAlignment = 'left',
    size?: number,
    reverse = false,
  ): string {
    const countLetters = (columns: number) => Math.floor(columns / (size ? this.letterWidth(size) : 1))
    const lines = splitByLength(cleanPrinterText(value), countLetters(this.columns)) ?? ['']
    return lines
      .map(line => padText(line.replaceAll('|', this.verticalBar()), countLetters(width ?? 0), alignment))
      .flatMap(line => [
        size ? this.fontSize(size) : '',
        reverse ? this.reverse(true) : '',
        bold ? this.emphasize(line) : line,
        reverse ? this.reverse(false) : '',
        size ? this.fontSize(0) : '',
        '\n',
      ])
      .join('')
  }

  /** How many columns a letter of this size takes: one where all have the same. */
  letterWidth(size: number): number {
    return this.createWithEscPos() ? Math.max(1, size) : 1
  }

  /** A line in the middle of the paper. */
  centered(value: unknown, bold = false): string {
    return this.text(value, bold, this.columns, 'center')
  }

  line(): string {
    return this.text('-'.repeat(this.columns))
  }

  bold(on: boolean): string {
    return this.createWithEscPos() ? `\x1b\x47${byte(on ? 1 : 0)}` : ''
  }

  reverse(on: boolean): string {
    return this.createWithEscPos() ? `\x1d\x42${byte(on ? 1 : 0)}` : ''
  }

  fontSize(size = 1): string {
    return this.createWithEscPos() ? `\x1d\x21${byte(0x11 * (clamp(Math.floor(size), 1, 8) - 1))}` : ''
  }

  /** Feeds lines, halves included, in dots where the printer counts them. */
  feed(lines = 1): string {
    if (!(lines > 0)) return ''
    if (!this.createWithEscPos() || this.dialect === DARUMA) return '\n'.repeat(Math.floor(lines))
    const total = Math.round(DOTS_PER_LINE * lines)
    const wholeLines = Math.floor(total / DOTS_PER_LINE)
    const rest = total % DOTS_PER_LINE
    if (!total) return ''
    return [
      wholeLines ? this.lineSpacing(DOTS_PER_LINE) + '\n'.repeat(wholeLines) : '',
      rest ? `${this.lineSpacing(rest)}\n` : '',
      this.lineSpacing(),
    ].join('')
  }

  cut(extraDots = 0): string {
    if (!this.createWithEscPos()) return ''
    return this.dialect === DARUMA ? '\x1d\x56\x01' : `\x1d\x56\x42${byte(dots(extraDots))}`
  }

  drawer(pins: readonly DrawerPin[] = [2]): string {
    if (this.dialect === DARUMA) return '\x1b\x40\x1b\x70\x00\x32\x32'
    if (!this.createWithEscPos()) return ''
    return [pins.includes(2) ? '\x1b\x70\x00\x32\x32' : '', pins.includes(5) ? '\x1b\x70\x01\x32\x32' : ''].join('')
  }

  barcode(data: string, height = 50, moduleWidth = 1, symbology = chooseSymbology(data.length)): string {
    if (!this.createWithEscPos()) return `${BARCODE_MARKER}${data}\n`
    return [
      `\x1d\x68${byte(dots(height))}`,
      `\x1d\x77${byte(moduleWidth)}`,
      '\x1b\x61\x01',
      `\x1d\x6b${byte(symbology)}${byte(data.length)}${data}`,
      '\x1b\x61\x00',
    ].join('')
  }

  qrcode(content: string, moduleSize = 5): string {
    if (!this.createWithEscPos()) return `${QRCODE_MARKER}${content}\n`
    const stored = content.length + 3
    return [
      '\x1b\x61\x01',
      bytes(0x1d, 0x28, 0x6b, 0x04, 0x00, 0x31, 0x41, 0x32, 0x00),
      bytes(0x1d, 0x28, 0x6b, 0x03, 0x00, 0x31, 0x43, moduleSize),
      bytes(0x1d, 0x28, 0x6b, 0x03, 0x00, 0x31, 0x45, 0x30),
      bytes(0x1d, 0x28, 0x6b, stored % 256, Math.floor(stored / 256), 0x31, 0x50, 0x30) + content,
      bytes(0x1d, 0x28, 0x6b, 0x03, 0x00, 0x31, 0x51, 0x30),
      '\x1b\x61\x00',
    ].join('')
  }

  qrcodeDaruma(content: string): string {
    if (content.length > LONGEST_DARUMA_QRCODE) return ''
    const length = content.length + 2
    return bytes(0x1b, 0x81, length % 256, Math.floor(length / 256), 4, 0x30) + content
  }

  private lineSpacing(value: unknown = this.printer.lineSpacing): string {
    const spacing =
      value === null || value === '' || !Number.isFinite(Number(value)) ? DEFAULT_LINE_SPACING : Number(value)
    return `\x1b\x33${byte(dots(spacing))}`
  }

  private verticalBar(): string {
    return this.createWithEscPos() || this.dialect === DARUMA ? CODE_PAGE_BAR : '|'
  }

  private emphasize(text: string): string {
    if (this.createWithEscPos()) return this.bold(true) + text + this.bold(false)
    return this.createWithHtml() ? `<b>${text}</b>` : text
  }
}

/** Joins the pieces of a printout in order. */
export function concatPrintContent(content: PrintContent): string {
  return typeof content === 'string'
    ? content
    : content.map(piece => (typeof piece === 'string' ? piece : piece.join(''))).join('')
}

/** An odd blank of a centred text stands on its right. */
function padText(text: string, width: number, alignment: TextAlignment): string {
  const missing = Math.max(0, width - text.length)
  switch (alignment) {
    case 'center':
      return ' '.repeat(Math.floor(missing / 2)) + text + ' '.repeat(Math.ceil(missing / 2))
    case 'right':
      return ' '.repeat(missing) + text
    default:
      return text + ' '.repeat(missing)
  }
}

function chooseSymbology(length: number): number {
  if (length === 7 || length === 8) return BARCODE_EAN8
  if (length === 12 || length === 13) return BARCODE_EAN13
  return length <= LONGEST_CODE128 ? BARCODE_CODE128 : BARCODE_ITF
}
