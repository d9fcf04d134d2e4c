import { expect, test } from 'vitest'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import { CashierSlip } from './CashierSlip'

const NARROW = { ...DEFAULT_SETTINGS, printer: { ...DEFAULT_SETTINGS.printer, model: 'inkjet', columns: 32 } } as const

test('on narrow paper nothing is broken inside a word', () => {
  const slip = new CashierSlip(NARROW, 'Comprovante de sangria')
    .row('Descricao', 'Deposito no banco da esquina, levado pela Maria das Dores')
    .money('Devoluções em dinheiro', 1234.56)
  const lines = slip.finish().join('').split('\n')
  expect(lines.filter(line => line.length > 32)).toEqual([])
  expect(lines.map(line => line.trim())).toEqual(
    expect.arrayContaining([
      'Descricao:',
      'Deposito no banco da esquina,',
      'levado pela Maria das Dores',
      'Devolucoes em dinhei R$ 1.234,56',
      expect.stringMatching(/^Impresso em \d\d\/\d\d\/\d{4} as \d\d:\d\d$/),
    ]),
  )
})
