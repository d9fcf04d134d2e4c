import { expect, onTestFinished, test, vi } from 'vitest'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { sleep } from '@/helper/Function/sleep'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { startScale } from '../../../../../../standins/scale'
import { startShell } from '../../../../../../standins/shell/startShell'
import { getTracker } from './getTracker'
import { watchSecurityBalance } from './watchSecurityBalance'

test('a dead scale calls an attendant, and what he lets pass is expected in the bags', async () => {
  const checkout = await openTestSale({ settings: { securityBalance: { port: '' } } })
  const { dispatch, getState, fill, sale } = checkout
  await fill({ productList: [makeLine({ securityweight: 350, securityweightcheck: 1 })] })
  await dispatch(updateSaleReducer({ saleInitialized: true }))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  onTestFinished(watchSecurityBalance(checkout))

  vi.advanceTimersByTime(15_000)
  expect(sale().saleStatus).toBe(is.STATUS_SECURITY_BALANCE_GRACE)
  vi.advanceTimersByTime(15_000)
  expect(sale().saleStatus).toBe(is.STATUS_SECURITY_BALANCE_MISMATCH)
  expect(getTracker(getState).release()).toMatchObject({ expectedWeight: 350, actualWeight: 0 })
  expect(getTracker(getState).target).toBe(350)
})

test('a corrected port counts for the guest who stands before the scale', async () => {
  const [shell, scale] = [startShell(), startScale()]
  onTestFinished(() => {
    shell.close()
    scale.close()
  })
  const checkout = await openTestSale({
    settings: { securityBalance: { port: '/dev/missing', checkIntervalSeconds: 0.2 } },
  })
  const { dispatch, fill, sale } = checkout
  await fill({ productList: [makeLine({ securityweight: 350, securityweightcheck: 1 })] })
  await dispatch(updateSaleReducer({ saleInitialized: true }))
  onTestFinished(watchSecurityBalance(checkout))
  scale.put(350)
  await sleep(1000)
  expect(sale().saleStatus).toBe(is.STATUS_SECURITY_BALANCE_GRACE)
  await dispatch(saveSettings({ securityBalance: { port: scale.path } }))
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
})
