import { expect, onTestFinished, test } from 'vitest'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { startScale } from '../../../../../../standins/scale'
import { startShell } from '../../../../../../standins/shell/startShell'
import { runFinalCheck } from './runFinalCheck'

test.each([
  [0, is.STATUS_SECURITY_BALANCE_MISMATCH],
  [350, is.STATUS_WAITING_PAYMENT_METHOD],
])('a final check that a restart brings back weighs the whole cart: %i g', async (grams, status) => {
  // The check weighs only inside the desktop shell; elsewhere it would go straight to payment and
  // the 0 g case would fail.
  const [shell, bags] = [startShell(), startScale()]
  onTestFinished(() => {
    shell.close()
    bags.close()
  })
  const { dispatch, fill, sale } = await openTestSale({ settings: { securityBalance: { port: bags.path } } })
  // Nothing has followed this cart yet, so the check must do so itself to arrive at a target above
  // 0.
  await fill({ productList: [makeLine({ securityweight: 350, securityweightcheck: 1 })] })
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_SECURITY_BALANCE_VERIFYING }))
  bags.put(grams)
  await dispatch(runFinalCheck(new AbortController().signal))
  expect(sale().saleStatus).toBe(status)
})
