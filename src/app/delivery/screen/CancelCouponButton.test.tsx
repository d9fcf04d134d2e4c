// @vitest-environment jsdom
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test } from 'vitest'
import { storage } from '@/core/storage'
import { generateDocument } from '@/delivery/billing/generateDocument'
import { openTestMarketplace } from '@/delivery/openTestMarketplace'
import { db } from '@/helper/Database/database'
import { sleep } from '@/helper/Function/sleep'
import { makeLine } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { CancelCouponButton } from './CancelCouponButton'

const SAVED_SALE = 'lastSceneSaleState'

// Two orders get a coupon one after the other and the button is tried on the first, so a search
// without the coupon's number would find the second one's instead.
test("the coupon of a cancelled order is found before later ones, and not over a customer's sale on the disk", async () => {
  const { dispatch, receive, fill, sale, store } = await openTestMarketplace()
  const orders = [await receive('4712'), await receive('4712')]
  for (const { row } of orders) expect(await dispatch(generateDocument(row))).toBeNull()
  await fill({ productList: [makeLine()], saleInitialized: true })
  // The saved sale is taken before the reset and put back after it. That leaves no open sale in
  // the store while the disk still holds one, as after a start.
  const left = storage.getItem(SAVED_SALE) ?? ''
  await dispatch(resetSaleState())
  storage.setItem(SAVED_SALE, left)

  const row = await db.food99order.get(orders[0]?.id ?? '')
  if (!row) throw new Error('The order is gone.')
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  root.render(
    <Provider store={store}>
      <CancelCouponButton row={{ ...row, status: 'CANCELLED' }} />
    </Provider>,
  )
  await expect.poll(() => document.querySelector('button')).toBeTruthy()
  document.querySelector('button')?.click()
  // This click must change nothing, so there is no new state to poll for; the pause gives the
  // handler time to do harm before the disk is compared.
  await sleep(300)
  expect(storage.getItem(SAVED_SALE)).toBe(left)

  // With neither an open sale nor a saved one, the same button gets past its guard.
  await dispatch(resetSaleState({ saleStatus: 'STATUS_WAITING_PRODUCT' }))
  storage.removeItem(SAVED_SALE)
  document.querySelector('button')?.click()
  await expect.poll(() => sale().searchDocumentResult[0]?.iddocument).toBe(row.iddocument)
})
