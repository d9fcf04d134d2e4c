/*
 * Checks the maximum, the minimum and the removal of complements in a choice. Groups are read from
 * JSON as a product record holds them, with limits as numbers or strings, and choices grow step by
 * step from an empty object.
 */
import { expect, test } from 'vitest'
import { countChosen, describeMissingComplements, readComplementGroups, stepComplement } from './complementGroups'

function readGroup(fields: object) {
  // Both names also exist on the prototype of plain objects, so a lookup that ignored ownership
  // would find entries nobody chose.
  const complements = [{ name: 'Bacon', price: '4' }, { name: 'constructor' }]
  return readComplementGroups({ complementgroups: JSON.stringify([{ name: '__proto__', complements, ...fields }]) })[0]
}

test.each([
  { maxselection: '2', total: 2 },
  { maxselection: 0, total: 4 },
])(
  'a maximum of $maxselection lets $total in, over all complements, whatever their names',
  ({ maxselection, total }) => {
    const group = readGroup({ maxselection })
    // With a maximum of 2, the first two steps fill the group and the last two return the choice
    // unchanged. A maximum of 0 means no limit, so all 4 count.
    const choice = [0, 1, 1, 0].reduce(
      (chosen, index) => stepComplement(chosen, group, group.complements[index], 1),
      {},
    )
    expect(countChosen(choice, group)).toBe(total)
  },
)

test('what is taken out again leaves nothing in the choice', () => {
  const group = readGroup({})
  // The second -1 would lead to a quantity of -1 and is ignored.
  const steps = [1, -1, -1] as const
  const choice = steps.reduce((chosen, step) => stepComplement(chosen, group, group.complements[0], step), {})
  expect(Object.keys(choice)).toEqual([])
})

// A required group lifts a minimum of 0 to 1, while "2" stays 2. The unreadable "x" counts as 0,
// so an empty choice is complete.
test.each([
  { fields: { grouprequired: 1, minselection: 0 }, missing: 'Selecione ao menos 1 complemento para Molho.' },
  { fields: { grouprequired: 1, minselection: '2' }, missing: 'Selecione ao menos 2 complementos para Molho.' },
  { fields: { minselection: 'x' }, missing: null },
])('an empty choice under $fields', ({ fields, missing }) => {
  expect(describeMissingComplements({}, [readGroup({ name: 'Molho', ...fields })])).toBe(missing)
})
