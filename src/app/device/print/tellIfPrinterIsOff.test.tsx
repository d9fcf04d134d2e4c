// @vitest-environment jsdom
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, test } from 'vitest'
import { FastMessageContainer } from '@/core/notice/FastMessageContainer'
import { createAppStore } from '@/core/store'
import { reprintDocument } from '@/sale/engine/document/reprintDocument'
import { openTestSale } from '@/sale/engine/openTestSale'
import { askToReprintDocument } from '@/sale/input/statusKeys/commonCommands'
import type { DocumentRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import { STATUS_SEARCHING_DOCUMENT_REPRINT, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { stubShell } from '../../../../standins/shell/stubShell'

/**
 * No case may change this object: the others spread it into a new one, and the last test uses it
 * again as it is.
 */
const OFF = { active: false, model: 'escpos' } as const
const CASES: { name: string; settings: SettingsPatch; asks: boolean }[] = [
  { name: 'looks for none where there is no printer', settings: { printer: OFF }, asks: false },
  { name: 'lists the sales where there is one', settings: { printer: { ...OFF, active: true } }, asks: true },
  { name: 'lists them for a coupon on screen', settings: { printer: { ...OFF, model: 'screen' } }, asks: true },
]
for (const { name, settings, asks } of CASES) {
  test(`whoever wants a sale printed again: ${name}`, async () => {
    const { dispatch, sale } = await openTestSale({ settings })
    dispatch(askToReprintDocument())
    // Only the status is compared here; the words shown on a refusal are checked in the test
    // below.
    expect(sale().saleStatus).toBe(asks ? STATUS_SEARCHING_DOCUMENT_REPRINT : STATUS_WAITING_PRODUCT)
  })
}

test('a coupon among the sheets of a shop that prints nothing else is refused in words', async () => {
  // The shell answers every call with undefined, so nothing in this test depends on a device.
  stubShell(async () => undefined)
  const coupon = { iddocument: 'coupon', created: new Date(), operation: 'sale', status: 'active', model: '65' }
  const { dispatch } = await openTestSale({
    settings: { printer: OFF, fiscal: { printDanfe55: true } },
    records: { document: [coupon as DocumentRecord] },
  })
  // The container gets a store of its own, not the one of the sale. The message still arrives,
  // because tellIfPrinterIsOff calls showFastMessage directly and not through dispatch.
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    <Provider store={createAppStore()}>
      <FastMessageContainer />
    </Provider>,
  )
  // React renders a root asynchronously, so the test waits for the container to be in the page
  // before it provokes the message that has to appear there.
  await expect.poll(() => document.querySelector('.Toastify')).not.toBeNull()
  await dispatch(reprintDocument(coupon as DocumentRecord))
  await expect.poll(() => document.body.textContent).toContain('A impressora está desativada neste caixa.')
})
