/*
 * Watches a sale whose scale never answers, and follows it from the wait for the bags to the alarm
 * and the attendant's release.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { getTracker } from './getTracker'
import { watchSecurityBalance } from './watchSecurityBalance'

test('a dead scale calls an attendant, and what he lets pass is expected in the bags', async () => {
  const checkout = await openTestSale({ settings: { securityBalance: { port: '' } } })
  const { dispatch, getState, fill, sale } = checkout
  await fill({ productList: [makeLine({ securityweight: 350, securityweightcheck: 1 })] })
  await dispatch(updateSaleReducer({ saleInitialized: true }))
  // Timers are faked before the watch begins, because it starts timing the silence at once.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  onTestFinished(watchSecurityBalance(checkout))

  vi.advanceTimersByTime(15_000)
  expect(sale().saleStatus).toBe(is.STATUS_SECURITY_BALANCE_GRACE)
  // With the default pause of 2 s, silence counts after 2 + 20 = 22 s: not yet at 15 s, but past
  // at 30 s.
  vi.advanceTimersByTime(15_000)
  expect(sale().saleStatus).toBe(is.STATUS_SECURITY_BALANCE_MISMATCH)
  expect(getTracker(getState).release()).toMatchObject({ expectedWeight: 350, actualWeight: 0 })
  // The release accepts the missing 350 g without dropping them from what the bags should hold.
  expect(getTracker(getState).target).toBe(350)
})
