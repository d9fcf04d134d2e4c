// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import { reserveWithdrawalNumber } from './reserveWithdrawalNumber'

const path = '/withdrawal/password/reserve'

// A range holds 20 numbers, so 'a' and 'b', asking at once, share one request and sale 21 needs a
// second. 'b' asked again keeps its 2. Months count from 0: five past midnight on 3 March begins a
// third range at 1.
test('numbers run on through the ranges, stay with their document, and begin anew on the next local day', async () => {
  const { portal } = await openTestSale()
  const evening = new Date(2026, 2, 2, 23, 30)
  const numbers = await Promise.all(['a', 'b'].map(id => reserveWithdrawalNumber(id, evening)))
  for (let sale = 3; sale <= 21; sale += 1) numbers.push(await reserveWithdrawalNumber(`sale-${sale}`, evening))
  expect(numbers).toEqual(Array.from({ length: 21 }, (_, index) => index + 1))
  expect(await reserveWithdrawalNumber('b', evening)).toBe(2)
  expect(await reserveWithdrawalNumber('c', new Date(2026, 2, 3, 0, 5))).toBe(1)
  expect((await portal.calls(path)).map(({ fields }) => fields.localdate)).toEqual([
    '2026-03-02',
    '2026-03-02',
    '2026-03-03',
  ])
})

// The first answer outlasts the limit of 3000 ms, the second begins at 0, which no range may.
// Neither stores a range, so the pending key stays and 'c' asks with it too.
test('a sale waits neither for silence nor takes nonsense, and the next one asks under the same key', async () => {
  const { portal } = await openTestSale()
  await portal.script({ path, times: 1, delayMs: 60_000 })
  expect(await reserveWithdrawalNumber('a')).toBeNull()
  await portal.script({ path, times: 1, body: { firstNumber: 0, lastNumber: 19 } })
  expect(await reserveWithdrawalNumber('b')).toBeNull()
  expect(await reserveWithdrawalNumber('c')).toBe(1)
  expect(new Set((await portal.calls(path)).map(({ fields }) => fields.idempotency_key)).size).toBe(1)
}, 20_000)
