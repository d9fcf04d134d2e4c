/*
 * Checks the translation of stack places with a hand-made map, so that nothing is fetched.
 */
import { TraceMap } from '@jridgewell/trace-mapping'
import { expect, test } from 'vitest'
import { resolveStack } from './resolveStack'

test('places in a built script become places in the source; without a map they stay', async () => {
  const map = new TraceMap({
    version: 3,
    names: [],
    sources: ['../../../src/app/sale/pay.ts'],
    mappings: [[], [[40, 0, 11, 2]]],
  })
  const stack = 'at G0 (http://t/assets/index-B1.js:2:41)\nat x (http://t/assets/other.js:1:1)'
  expect(await resolveStack(stack, async script => (script.includes('index') ? map : null))).toBe(
    'at G0 (src/app/sale/pay.ts:12:3)\nat x (http://t/assets/other.js:1:1)',
  )
})
