/*
 * Runs compareComanda over a table of small comandas written as text and checks which rows it
 * attributes to others. Each case gives the three states base, here and there; added and removed
 * default to empty, so a case without them expects that others did nothing. The same notation is
 * read for input and expectation.
 */
import { expect, test } from 'vitest'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import { compareComanda } from './compareComanda'

/** "2 cans, 1 rice, R$ 5 Ana": a line or a payment is known by its last word. */
function read(text: string) {
  // Splitting an empty string yields one empty row, which the filter drops, so "" stands for a
  // comanda without lines and payments.
  const rows = text.split(', ').filter(Boolean)
  const isPayment = (row: string) => row.startsWith('R$')
  const lines = rows.filter(row => !isPayment(row)).map(row => row.split(' '))
  // The slice drops the currency sign: "R$ 5 Ana" becomes the value 5 with the identity Ana.
  const payments = rows.filter(isPayment).map(row => row.split(' ').slice(1))
  return {
    lines: lines.map(([quantity, internal_uuid]) => ({ internal_uuid, quantity: Number(quantity) }) as SaleProduct),
    payments: payments.map(([value, id]) => ({ idcashierpayment: id, value: Number(value) }) as SalePayment),
  }
}

/** The comanda as last agreed, as the open sale has it, as the Portal has it now, and what others have done. */
type Case = { name: string } & Record<'base' | 'here' | 'there', string> & { added?: string; removed?: string }
/**
 * Others added what there has beyond base, less what here has beyond base; removals work the other
 * way round. With 3 cans in base, 2 here and 1 there, 2 are gone at the Portal and 1 was taken out
 * here, so 1 removal belongs to others. After a lost answer, here and there hold the same tea, and
 * the difference is nothing.
 */
const CASES: Case[] = [
  { name: 'nothing', base: '2 cans, R$ 5 Ana', here: '2 cans, R$ 5 Ana', there: '2 cans, R$ 5 Ana' },
  { name: 'one more in an old line', base: '2 cans', here: '2 cans', there: '3 cans', added: '1 cans' },
  {
    name: 'the same beer in a line of its own',
    base: '1 beer',
    here: '1 beer',
    there: '1 beer, 1 beer2',
    added: '1 beer2',
  },
  {
    name: 'a beer while the cashier enters one, too',
    ...{ base: '', here: '1 beer', there: '1 beer2', added: '1 beer2' },
  },
  {
    name: 'what only the cashier has entered or taken out',
    base: '2 cans, 1 rice',
    here: '1 cans, 1 tea',
    there: '2 cans, 1 rice',
  },
  {
    name: 'what a save of this checkout told, whose answer was lost',
    ...{ base: '2 cans, 1 rice', here: '1 cans, 1 tea, R$ 5 Ana', there: '1 cans, 1 tea, R$ 5 Ana' },
  },
  {
    name: 'a part of the cheese is taken out',
    ...{ base: '0.5 cheese', here: '0.5 cheese', there: '0.3 cheese', removed: '0.2 cheese' },
  },
  {
    name: 'a waiter takes out what the cashier has taken out as well, and one more',
    ...{ base: '3 cans', here: '2 cans', there: '1 cans', removed: '1 cans' },
  },
  {
    name: 'an equal part is paid at another checkout',
    ...{ base: 'R$ 5 Ana', here: 'R$ 5 Ana, R$ 5 Bia', there: 'R$ 5 Ana, R$ 5 Caio', added: 'R$ 5 Caio' },
  },
  {
    name: 'another checkout bills it, with what was paid here, and leaves a late beer in it',
    ...{ base: '2 cans, R$ 5 Ana', here: '2 cans, R$ 5 Ana', there: '1 beer' },
    ...{ added: '1 beer', removed: '2 cans, R$ 5 Ana' },
  },
  {
    name: 'a late juice, while what the sale entered never reached the Portal',
    ...{ base: '2 cans', here: '2 cans, 1 tea', there: '2 cans, 1 juice', added: '1 juice' },
  },
]
test.each(CASES)('done by others: $name', ({ base, here, there, added = '', removed = '' }) => {
  const { lines, payments } = compareComanda(read(base), read(here), read(there))
  // toMatchObject looks only at the fields that read has set, so the zeroed adjustments of a
  // partly taken line do not disturb. The arrays must still agree in length, so an unexpected row
  // fails the case.
  expect({ lines: lines.added, payments: payments.added }).toMatchObject(read(added))
  expect({ lines: lines.removed, payments: payments.removed }).toMatchObject(read(removed))
})
