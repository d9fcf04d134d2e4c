/*
 * Checks that the JSON readers answer bad input with a fallback instead of throwing, and that the
 * XML writer gives one result for its different input forms.
 */
import { expect, test } from 'vitest'
import { normalizeJsonObject, parseJson, parseJsonObject, safeStringify } from './json'
import { jsonToXml } from './jsonToXml'

test('unreadable text gives the fallback', () => {
  expect([parseJson('{"a":1}'), parseJson('{a}'), parseJson('', []), parseJson(null)]).toEqual([
    { a: 1 },
    null,
    [],
    null,
  ])
})

// The root counts as seen too, so `self` is cut. `again` is no cycle, yet it is cut as well
// because `child` was written before.
test('an object met twice is written once', () => {
  const child = { a: 1 }
  const loop: Record<string, unknown> = { child, again: child }
  loop.self = loop
  expect(safeStringify(loop)).toBe('{"child":{"a":1},"again":"[Circular]","self":"[Circular]"}')
})

test('an object is found under layers of JSON text', () => {
  const wrap = (value: unknown, layers: number): unknown =>
    layers === 0 ? value : wrap(JSON.stringify(value), layers - 1)
  // Ten layers are the limit: after ten readings the eleventh layer is still text, so the result
  // is null.
  expect(parseJsonObject(wrap({ a: 1 }, 10))).toEqual({ a: 1 })
  expect(normalizeJsonObject(wrap({ a: 1 }, 2))).toBe('{"a":1}')
  expect([wrap({ a: 1 }, 11), '{}', '[]', '[1]', 'x', null, 5].map(parseJsonObject)).toEqual(Array(7).fill(null))
})

// The same document in its three forms: node list, full and compact. Only the last needs the flag,
// and null content gives the self-closing `<c/>`.
test.each([
  [
    [
      {
        name: 'a',
        children: [
          { name: 'b', children: '1 & 2' },
          { name: 'c', children: null },
        ],
      },
    ],
    false,
  ],
  [{ elements: [{ name: 'a', elements: [{ name: 'b', elements: [{ text: '1 & 2' }] }, { name: 'c' }] }] }, false],
  [{ a: { b: { _text: '1 & 2' }, c: null } }, true],
])('%j is written as XML', (data, compact) => {
  expect(jsonToXml(data, compact)).toBe('<a><b>1 &amp; 2</b><c/></a>')
})
