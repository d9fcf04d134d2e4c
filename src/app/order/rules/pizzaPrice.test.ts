/*
 * Checks through buildPizzaSnapshot alone how flavours, rule and options make the price of one
 * pizza, and when there is no snapshot at all.
 */
import { expect, test } from 'vitest'
import type { PizzaOption } from '@/type/pizza'
import { buildPizzaSnapshot } from './pizzaPrice'

const size = { idproduct: 'grande', name: 'GRANDE', maxflavors: 3 }
const flavorsAt = (cents: number[]) =>
  cents.map((price_cents, index) => ({ idpizzaflavor: `f${index}`, name: `Sabor ${index}`, note: '', price_cents }))

// 3000 and 3501 have the mean 3250.5, which goes up to 3251; an unknown rule counts as the
// average, so 3001 / 3 gives 1000. The last three rows give no snapshot: a flavour without a
// price, four flavours where the size takes three, and no flavour.
test.each([
  { cents: [3000, 3501], rule: 'average', price: 3251 },
  { cents: [1000, 1000, 1001], rule: 'unknown', price: 1000 },
  { cents: [4200, 4550, 4995], rule: 'highest', price: 4995 },
  { cents: [3000, 0], rule: 'highest', price: undefined },
  { cents: [1, 1, 1, 1], rule: 'average', price: undefined },
  { cents: [], rule: 'average', price: undefined },
])('flavours of $cents cost $price by the rule $rule', ({ cents, rule, price }) => {
  expect(buildPizzaSnapshot({ size, flavors: flavorsAt(cents), options: [], rule })?.unit_cents).toBe(price)
})

test('options count by their quantity, and notes are cleaned and cut', () => {
  const options = [
    { price_cents: 500, quantity: 2 },
    { price_cents: 300, quantity: 0 },
  ] as PizzaOption[]
  const flavors = flavorsAt([3000]).map(flavor => ({ ...flavor, note: ` sem  ${'a'.repeat(70)}` }))
  // 3000 and two options of 500 make 4000.
  expect(buildPizzaSnapshot({ size, flavors, options, rule: 'average', note: ' ' })).toMatchObject({
    unit_cents: 4000,
    options: [options[0]],
    flavors: [{ fraction: '1/1', note: `sem ${'a'.repeat(56)}` }],
    note: null,
  })
})
