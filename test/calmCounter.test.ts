/** Hands that know their way go on while the terminal works. */

import { afterEach, expect, test } from 'vitest'
import { Fingers } from './operator/Fingers'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal
afterEach(() => terminal?.close())

// The first sale is touched by name while the places are noted, the second blindly at those
// places, the third by keyboard.
test('the question whether to print stops neither a key nor a finger that knows its way', async () => {
  terminal = await openTerminal({ operator: 'sup', settings: { printer: { askBeforePrinting: true } } })
  const fingers = new Fingers(() => terminal)
  const places = []
  await terminal.hands.typeOn('101 Enter', 150)
  for (const name of [
    'Finalizar venda',
    'Aplicar desconto',
    '1',
    '0',
    '0',
    'Confirmar',
    'DÉBITO',
    'Confirmar',
    'Não',
  ]) {
    // The place is noted before the touch, because the touch may change the screen.
    places.push(await fingers.find(name))
    await fingers.touch(name)
  }
  await terminal.reachLines(0)
  await terminal.hands.typeOn('3*101 Enter', 150)
  await terminal.reachLines(1)
  // Touches follow each other every 120 ms while the Portal needs 300 ms, so they arrive during
  // its work.
  await terminal.portal.script({ path: '/*', times: Number.POSITIVE_INFINITY, delayMs: 300 })
  await fingers.touchByHeart(places, 120)
  await terminal.reachLines(0)
  await terminal.portal.settings({ general: { saleModel: 'SALEMODEL_TRADITIONAL' } })
  await terminal.synchronize()
  // Escape answers the question whether to print, as "Não" did before.
  await terminal.hands.typeOn('3*101 Enter F1 Enter Enter Escape', 150)
  await terminal.reachLines(0)
  const paid = (await terminal.rows('documentpayment')).map(payment => [payment.idpaymentmethod, payment.total_payment])
  // Cans cost 4,50. One less a discount of 1,00 is 3,50, three less the same are 12,50, and three
  // in cash without it 13,50. Sorting makes the order of the rows irrelevant.
  expect(paid.map(String).sort()).toEqual(['debito,12.5', 'debito,3.5', 'dinheiro,13.5'])
}, 120_000)

test('whoever touches again, while a comanda is slow to be saved, opens no other one', async () => {
  terminal = await openTerminal({ settings: { presale: { active: true } } })
  const fingers = new Fingers(() => terminal)
  for (const name of ['Iniciar ou carregar pedido', '3', '2', 'Confirmar']) await fingers.touch(name)
  await terminal.hands.typeOn('101 Enter', 150)
  await terminal.reachLines(1)
  await terminal.portal.script({ path: '/presale/*', times: 3, delayMs: 1500 })
  const save = await fingers.find('Salvar dados da comanda')
  // The save takes 1500 ms, so the second touch, 800 ms after the first, hits the button while the
  // first is still at work.
  await fingers.touchByHeart([save, save], 800)
  await terminal.reachLines(0)
  await terminal.hands.typeOn('107 Enter', 150)
  await terminal.reachLines(1)
  // A product entered afterwards must land in a plain sale, with no comanda opened by the second
  // touch.
  expect((await terminal.state('SceneSale')).selectedPreSale).toBeNull()
}, 120_000)

test('a long touch that waits for the last sale asks the quantity, too', async () => {
  terminal = await openTerminal()
  const fingers = new Fingers(() => terminal)
  const drinks = await fingers.find('Bebidas')
  await fingers.touch('Bebidas')
  const juice = await fingers.find('SUCO')
  // Holding for 700 ms asks for the quantity instead of adding one unit.
  await terminal.hands.touch(juice, 700)
  await terminal.see('Quantidade do produto')
  const keypad = [await fingers.find('7'), await fingers.find('Confirmar')]
  await fingers.touchByHeart(keypad)
  await terminal.reachLines(1)
  // Delays the end of the paid sale, so the touches below come while it is still being
  // transmitted.
  await terminal.portal.script({ path: '/fiscal/transmit', delayMs: 1500 })
  for (const text of ['Finalizar', 'Dinheiro', 'Confirmar']) await fingers.touch(text)
  await fingers.touchByHeart([drinks])
  await terminal.hands.touch(juice, 700)
  await fingers.touchByHeart(keypad)
  await terminal.reach('SceneSale', ({ productList: [line] }) => line?.quantity === 7)
  // One line with quantity 7 shows that the long touch was neither lost nor added to the sale
  // before.
  expect((await terminal.state('SceneSale')).productList).toHaveLength(1)
}, 120_000)
