/*
 * Checks the layout helpers by comparing exact strings, blanks included, on paper of 48 and 32
 * columns. A builder made from a minimal printer setting is enough, since the helpers only return
 * text and send nothing to a device.
 */
import { expect, test } from 'vitest'
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { buildHighlightBlock, buildItemLine, padDocumentNumber } from './blocks'

const paper = (columns: number) => new PrintBuilder({ printer: { model: 'screen', columns } as never })

test('an item fills the paper exactly; a name gives way to the figures', () => {
  // These figures are 30 wide. With the number and two blanks, 48 columns leave 13 for the name,
  // so "500g" is cut off.
  const wide = '      2 UN X 12,50       25,00'
  expect(buildItemLine(paper(48), '001', 'Cafe Torrado 500g', '', wide)).toBe(`001 Cafe Torrado  ${wide}\n`)
  const narrow = '      2 UN X 12,50      25,00'
  expect(buildItemLine(paper(32), '001', 'Cafe Torrado 500g', '', narrow)).toBe(
    '001 Cafe Torrado 500g           \n         2 UN X 12,50      25,00\n',
  )
  // The figures take 23 of the 32 columns once trimmed, and one blank goes before them, so 8
  // digits of the code remain.
  expect(buildItemLine(paper(32), '001', 'Cafe Torrado 500g', '7891000000106', narrow)).toBe(
    '001 Cafe Torrado 500g           \n78910000 2 UN X 12,50      25,00\n',
  )
})

test('a document without a number says so', () => {
  expect([
    padDocumentNumber(123, 6),
    padDocumentNumber('', 6),
    padDocumentNumber('null', 6),
    padDocumentNumber(1234567, 6),
  ]).toEqual(['000123', 'sem numeração', 'sem numeração', '1234567'])
})

test('two short numbers stand side by side, longer ones under each other', () => {
  // Each printed line ends in a line break, so the pieces after splitting are one more than the
  // lines.
  const lines = (value: string) =>
    buildHighlightBlock(
      paper(32),
      [
        ['COMANDA', '12'],
        ['MESA', value],
      ],
      false,
    ).split('\n').length - 1
  expect(lines('7')).toBe(2)
  // Eighteen letters exceed the 16 columns of one half, even at normal size.
  expect(lines('Varanda do fundo 2')).toBe(4)
})

test('where all letters have one size, each number stands under the middle of its word', () => {
  const pairs = [
    ['COMANDA', '12'],
    ['MESA', '7'],
  ] as const
  const [words = '', numbers = ''] = buildHighlightBlock(paper(48), pairs, false).split('\n')
  const findMiddle = (line: string, text: string) => line.indexOf(text) + text.length / 2
  // Uneven padding is rounded down, which can move a text by half a column: over 24 columns
  // COMANDA has its middle at 11.5 and 12 at 12.
  for (const [word, number] of pairs)
    expect(Math.abs(findMiddle(words, word) - findMiddle(numbers, number))).toBeLessThan(1)
})

test('signs outside ASCII become plain ones, and only a thermal printer gets the bar of its code page', () => {
  expect(paper(48).text('Käse ½ Jalapeño N°1 Ades® 2×1 | 8h')).toBe('Kase 1/2 Jalapeno No1 Ades? 2x1 | 8h\n')
  expect(new PrintBuilder({ printer: { model: 'escpos', address: 'com1' } }).text('a|b')).toBe('a\xb3b\n')
  // The 32 columns plus the line break. Measured before cleaning, the name would count two columns
  // too few.
  expect(buildItemLine(paper(32), '001', 'Frango ½', '', '1 X 9,00')).toHaveLength(33)
})
