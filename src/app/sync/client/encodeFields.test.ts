/*
 * Checks encodeForm against the qs library: a fixed record of awkward values and then generated
 * ones go through both encoders, and the two texts must be equal. Where qs would leave a value
 * out, a filter first turns it into the null that encodeForm sends.
 */
import fc from 'fast-check'
import { stringify } from 'qs'
import { expect, test } from 'vitest'
import { encodeForm } from './encodeFields'

/** What a widespread encoder makes of the same fields; it has no text for an emptied list or for a date that is none. */
const encodeElsewhere = (fields: object) =>
  stringify(fields, {
    filter: (_name, value) => {
      // An empty list becomes null, so that qs writes "lists[0]=" with encoded brackets, instead
      // of nothing.
      const hasText = Array.isArray(value)
        ? value.length > 0
        : !(value instanceof Date && Number.isNaN(value.getTime()))
      return hasText ? value : null
    },
  })

/**
 * The twelve lines reach two-digit indexes, and the keys 10 and 2 come out as 2, 10, because
 * JavaScript lists integer keys in ascending order.
 */
const FIELDS = {
  iddevice: 'caixa-demo',
  document: JSON.stringify([{ iddocument: 'd1', note: 'Pão & café = 10% + "dose"\n' }]),
  total: 12.5,
  tiny: 1e-7,
  notANumber: Number.NaN,
  isPaid: true,
  isOpen: false,
  none: null,
  absent: undefined,
  blank: '',
  zero: 0,
  at: new Date('2024-02-29T23:59:59.999Z'),
  notADate: new Date(Number.NaN),
  signs: '~!*\'()-._ +&=%#?/\\[]{}<>|^`"\t\r\n\0',
  words: 'ÀÇÕ ñ € 中 👩‍🍳',
  cutInsideAnEmoji: 'Maria 👩'.slice(0, -1),
  'a name [with] brackets & ção': 'x',
  lists: [[], [1, [2, { three: [3] }]], null, undefined, '', [null]],
  records: { empty: {}, deep: { emptied: [], 10: 'ten', 2: 'two', none: null, absent: undefined, at: new Date(0) } },
  lines: Array.from({ length: 12 }, (_, index) => ({ idproduct: `p${index}`, quantity: index / 4, additions: [] })),
}

test('a form is written as others write it, character by character', () => {
  expect(encodeForm(FIELDS)).toBe(encodeElsewhere(FIELDS))
  expect(encodeForm({})).toBe('')
  const anything = fc.dictionary(
    fc.string({ unit: 'binary' }),
    fc.anything({
      withDate: true,
      withSparseArray: true,
      values: [fc.string({ unit: 'binary' }), fc.double(), fc.boolean()],
    }),
  )
  // A failing case is shrunk by fast-check to a small one before it is reported.
  const compare = fc.property(anything, fields => {
    expect(encodeForm(fields)).toBe(encodeElsewhere(fields))
  })
  fc.assert(compare, { numRuns: 2_000 })
})
