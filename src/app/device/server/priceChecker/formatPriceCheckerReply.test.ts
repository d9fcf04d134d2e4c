/*
 * Fixes what the display gets: how names break into lines, how wide the name field is for each
 * model, and which price text wins. The expected texts are written out in full, padding included.
 */
import { expect, test } from 'vitest'
import { formatPriceCheckerReply, wrapPriceCheckerName } from './formatPriceCheckerReply'

/**
 * The 30 letters fill one line with 20, and the remaining 10 still share theirs with "fim". In the
 * last case the cut after 17 characters leaves a trailing space, which goes before the dots.
 */
const NAMES = [
  { name: 'Pão  de #1|açúcar – já', lines: ['Pao de 1 acucar ja'] },
  { name: `um ${'A'.repeat(30)} fim`, lines: ['um', 'A'.repeat(20), `${'A'.repeat(10)} fim`] },
  { name: 'dezenove-letras-aqui e mais', lines: ['dezenove-letras-aqui', 'e mais'] },
  { name: 'Refrigerante Cola 2 L', maxLines: 1, lines: ['Refrigerante Cola...'] },
  { name: 'dezesseis-letras ab resto', maxLines: 1, lines: ['dezesseis-letras...'] },
]
test.each(NAMES)('the name "$name" on the display', ({ name, maxLines, lines }) => {
  expect(wrapPriceCheckerName(name, maxLines)).toEqual(lines)
})

test.each([
  ['tc300', 20],
  [' SC501|1.2', 20],
  ['tc506', 80],
  [null, 80],
])('the model %s has a name field of %i characters', (model, length) => {
  expect(formatPriceCheckerReply('', 1234.5, model)).toBe(`#${'PRODUTO'.padEnd(length)}|R$ 1.234,50`)
})

// A pizza price replaces the product's own: the 10 is ignored once the size has no flavour.
test.each([
  [0, null, 'SEM PRECO'],
  [10, { cents: null }, 'SEM SABOR'],
  [0, { cents: 3990 }, 'A PARTIR R$ 39,90'],
  [0, { cents: 1234567 }, 'A PARTIR R$ 12.345,6'],
])('the price %d with the pizza price %j reads "%s"', (price, pizzaPrice, text) => {
  expect(formatPriceCheckerReply('X', price, 'tc300', pizzaPrice).split('|')[1]).toBe(text)
})
