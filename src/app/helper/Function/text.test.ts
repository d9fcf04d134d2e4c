/*
 * Pins the text helpers down with worked cases. Each test feeds fixed inputs to pure functions and
 * compares the whole result, so the tests need no setup and no order.
 */
import { expect, test } from 'vitest'
import { escapeHtml, isMasculineWord, removeAccents, sanitizeText, sanitizeUtf8, splitByLength, trimText } from './text'

test('accents go letter by letter, so that a text keeps its length', () => {
  // ß becomes a single B to keep the length, ŷ has no plain letter in the table and stays.
  expect(['Ação', 'Straße', 'ÑandÚ', 'pão 🍞 ŷ', '', null].map(removeAccents)).toEqual([
    'Acao',
    'StraBe',
    'NandU',
    'pao 🍞 ŷ',
    '',
    null,
  ])
})

test('printers and fiscal fields get plain letters', () => {
  expect(sanitizeText(' Pão   de\nqueijo  1ª nº 2 ')).toBe('Pao de queijo 1a no 2')
  expect(sanitizeText(' Pão  quente', false, false)).toBe(' Pao  quente')
  // Blanks are collapsed before symbols turn into blanks, so " & " ends as three blanks and ")" as
  // one at the end.
  expect(sanitizeText('Pão & Cia. (1ª)', true)).toBe('Pao   Cia   1a ')
})

test('half an emoji is left out, a whole one stays', () => {
  expect(sanitizeUtf8('ok \ud83c fim \udf5e 🍞')).toBe('ok  fim  🍞')
})

test('nothing of a text from outside acts as markup', () => {
  expect(escapeHtml(`<b title="x">O'Neil & Cia</b>`)).toBe(
    '&lt;b title=&quot;x&quot;&gt;O&#39;Neil &amp; Cia&lt;/b&gt;',
  )
  expect([escapeHtml(null), escapeHtml(0)]).toEqual(['', '0'])
})

// "NOTA FISCAL DE" has exactly 14 characters and still fits.
test.each([
  ['abcdefg\nhi', 3, ['abc', 'def', 'g', 'hi']],
  ['NOTA FISCAL DE CONSUMIDOR', 14, ['NOTA FISCAL DE', 'CONSUMIDOR']],
  ['  - R$ 4,00  no produto', 12, ['  - R$ 4,00', 'no produto']],
  ['no produto   ', 10, ['no produto']],
  ['', 3, null],
])('%j in lines of %i', (text, length, lines) => expect(splitByLength(text, length)).toEqual(lines))

test('one blank goes at each end', () => {
  // A lone "-" is used up as the leading piece, so nothing is left to trim at the end.
  expect([trimText('  a  '), trimText('--a-', '-'), trimText('-', '-')]).toEqual([' a ', '-a', ''])
})

test('"a comanda", but "o pedido"', () => {
  const articles = ['comanda', 'pedido', 'Mesa azul', 'pré-venda', 'COMANDA', '', null].map(isMasculineWord)
  // Only the first word counts, and only a lower-case final "a" makes it feminine.
  expect(articles).toEqual([false, true, false, false, true, true, true])
})
