// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import { askToReprintDocument } from '@/sale/input/statusKeys/commonCommands'
import type { SettingsPatch } from '@/type/HelperSettings'
import { STATUS_SEARCHING_DOCUMENT_REPRINT, STATUS_WAITING_PRODUCT } from '@/type/sale'

/**
 * The shared base of the cases: an inactive thermal printer. The cases after the first spread it
 * and change one field each.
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
    // The status shows the outcome: a refused request leaves the sale waiting for a product. The
    // screen case keeps active at false and still expects the search, so that model has to be
    // enough by itself.
    dispatch(askToReprintDocument())
    expect(sale().saleStatus).toBe(asks ? STATUS_SEARCHING_DOCUMENT_REPRINT : STATUS_WAITING_PRODUCT)
  })
}
