/*
 * Checks that a printer is matched by its whole name, whatever the case, and that a partial name
 * throws.
 */
import { expect, test } from 'vitest'
import { findSystemPrinter } from './findSystemPrinter'

test('a printer is found in any case of its letters, and by its whole name only', () => {
  const printers = [{ name: 'Jato A4 (cópia)' }, { name: 'Jato A4' }]
  expect(findSystemPrinter('jato a4', printers)).toBe('Jato A4')
  expect(() => findSystemPrinter('Jato', printers)).toThrow('A impressora "Jato" não foi encontrada')
})
