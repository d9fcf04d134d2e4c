/*
 * Prints two money rows on paper of 32 columns and checks that the value stays whole while the
 * label is padded or cut.
 */
import { expect, test } from 'vitest'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import { CashierSlip } from './CashierSlip'

const NARROW = { ...DEFAULT_SETTINGS, printer: { ...DEFAULT_SETTINGS.printer, model: 'inkjet', columns: 32 } } as const

test('a row is as wide as the paper, and its label gives way', () => {
  const lines = new CashierSlip(NARROW, 'Parcial de caixa')
    .money('Vendas', 5)
    .money('Devoluções em dinheiro', 1234.56)
    .finish()
    .join('')
    .split('\n')
  // "R$ 1.234,56" takes 11 columns, which leaves 20 for the label and one space.
  expect(lines).toEqual(
    expect.arrayContaining(['Vendas:                  R$ 5,00', 'Devolucoes em dinhei R$ 1.234,56']),
  )
  expect(lines.filter(line => line.length > 32)).toEqual([])
})
