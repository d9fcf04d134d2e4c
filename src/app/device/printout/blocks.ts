/*
 * Lays out the pieces that printouts share: the store header, an item line, the highlighted
 * numbers and rows with a label and a value. The functions keep no state; they measure text
 * against the columns of the builder they are given and return what it makes of it. Widths are
 * counted in characters, so text has to be in its printable form before it is measured.
 */
import { cleanPrinterText } from '@/device/print/cleanPrinterText'
import type { PrintBuilder } from '@/device/print/PrintBuilder'
import type { HelperSettings } from '@/type/HelperSettings'

type PrintoutSettings = Pick<HelperSettings, 'store' | 'printer'>

/**
 * With fewer columns than this left for the name, an item moves to two lines.
 */
const SHORTEST_NAME = 5

/** Who sold: opens every printout. */
export function buildStoreHeader(builder: PrintBuilder, { store, printer }: PrintoutSettings): string {
  const { columns } = builder
  const complement = store.addressComplement ? ` - ${store.addressComplement}` : ''
  const lines = [
    store.fancyName ?? '',
    `${store.address ?? ''}, ${store.addressNumber ?? ''}${complement}`,
    `${store.neighborhood ?? ''} - ${store.cityName ?? ''} - ${store.stateAbbreviation ?? ''}`,
  ]
  if (printer.printStoreCnpj && store.cnpj) {
    // The state registration shares the line with the CNPJ and is left out on paper under 42
    // columns.
    lines.push(`CNPJ ${store.cnpj}${columns >= 42 && store.ie ? ` IE ${store.ie}` : ''}`)
  }
  if (printer.printStorePhone && store.phone) lines.push(`${columns >= 32 ? 'Telefone' : 'Tel'}: ${store.phone}`)
  lines.push('-'.repeat(columns))
  return lines.map(line => builder.text(line, true, columns, 'center')).join('')
}

/**
 * The text "null" counts as no number, just like null, undefined and blanks. A number longer than
 * the width is kept whole: 1234567 at width 6 stays as it is.
 */
export function padDocumentNumber(value: unknown, width: number): string {
  const text = String(value ?? '').trim()
  return !text || text === 'null' ? 'sem numeração' : text.padStart(width, '0')
}

/** One item in one line, or in two when narrow paper or a code leaves no room for the name. */
export function buildItemLine(
  builder: PrintBuilder,
  sequential: string,
  productName: string,
  code: string,
  calculation: string,
): string {
  const { columns } = builder
  // Cleaned before it is measured: "½" takes three columns.
  const name = cleanPrinterText(productName)
  // The lower limit of zero matters: slice would take a negative length as counted from the end
  // and return part of the text.
  const cutTo = (text: string, length: number) => text.slice(0, Math.max(0, length)).padEnd(Math.max(0, length))
  // The 2 stands for the blanks around the name. On 48 columns, a number of 3 and figures of 30
  // leave 48 - 35 = 13.
  const room = columns - (sequential.length + calculation.length + 2)
  if (!code && room >= SHORTEST_NAME) return builder.text(`${sequential} ${cutTo(name, room)} ${calculation}`)

  const roomBesideCode = room - (code.length + 1)
  if (roomBesideCode >= SHORTEST_NAME)
    return builder.text(`${sequential} ${code} ${cutTo(name, roomBesideCode)} ${calculation}`)

  // On two lines the name gets the first one whole. The figures lose their leading blanks and are
  // never cut; the code gives way instead, down to nothing if need be.
  const figures = calculation.trim()
  const shownCode = code.slice(0, Math.max(0, columns - figures.length - 1))
  return [
    builder.text(cutTo(`${sequential} ${name}`, columns)),
    builder.text(`${shownCode} ${figures.padStart(columns - shownCode.length - 1)}`),
  ].join('')
}

/** White on black unless the store turned it off. */
export function isHighlightInverted({ printer }: Pick<HelperSettings, 'printer'>): boolean {
  return printer.highlightInvertedBackground !== false
}

export type HighlightPair = readonly [label: string, value: string]

/** A comanda, order or table number that is read from a distance. */
export function buildHighlightBlock(builder: PrintBuilder, pairs: readonly HighlightPair[], inverted = true): string {
  const { columns } = builder
  // Such a builder takes marker lines in place of formatted text: the label under 1, the value
  // under 2, with empty markers before, between and after the pairs.
  if (builder.drawsHighlightItself) {
    if (!inverted) return pairs.map(([label, value]) => builder.text(label) + builder.text(value)).join('')
    const marked = pairs.flatMap(([label, value]) => [`:hl:1:${label}`, `:hl:2:${value}`, ':hl:1:'])
    return [':hl:1:', ...marked].map(line => builder.text(line)).join('')
  }
  // A dark line without text, as a margin above and below. Without inversion it is an empty string
  // and adds no line.
  const frame = inverted ? builder.text('', false, columns, 'center', undefined, true) : ''
  const label = (text: string) => builder.text(text, true, columns, 'center', undefined, inverted)
  const value = (text: string) => builder.text(text, true, columns, 'center', 2, inverted)

  const sideBySide = pairs.length === 2 ? layOutSideBySide(pairs, columns, builder.letterWidth(2)) : null
  if (sideBySide) return [frame, label(sideBySide.labels), value(sideBySide.values), frame].join('')
  return [frame, ...pairs.map(pair => label(pair[0]) + value(pair[1]) + frame)].join('')
}

/** Both pairs on one line, or null when a text does not fit its half. */
function layOutSideBySide([first, second]: readonly HighlightPair[], columns: number, valueLetterWidth: number) {
  // Values are printed in larger letters, so their line holds fewer of them. With letters two
  // columns wide, 32 columns hold 16, and each value may have 8, while each label may have 16. An
  // odd column goes to the right half.
  const half = Math.floor(columns / 2)
  const valueColumns = Math.floor(columns / valueLetterWidth)
  const valueHalf = Math.floor(valueColumns / 2)
  const labels = centerInHalves(first[0], second[0], half, columns - half)
  const values = centerInHalves(first[1], second[1], valueHalf, valueColumns - valueHalf)
  return labels !== null && values !== null ? { labels, values } : null
}

function centerInHalves(left: string, right: string, leftWidth: number, rightWidth: number): string | null {
  if (left.length > leftWidth || right.length > rightWidth) return null
  // Padding at the right is needed too: it brings the left text to its full width, so that the
  // right one starts at the middle of the paper.
  const center = (text: string, width: number) =>
    text.padStart(text.length + Math.floor((width - text.length) / 2)).padEnd(width)
  return center(left, leftWidth) + center(right, rightWidth)
}

/** A label at the left and its value at the right, exactly as wide as the paper. */
export function spread(left: string, right: string, columns: number, minimumGap = 1): string {
  // Texts that leave less room than the minimum gap keep that gap, and the row becomes longer than
  // the paper.
  return left + ' '.repeat(Math.max(minimumGap, columns - left.length - right.length)) + right
}
