// @vitest-environment jsdom

import { expect, test } from 'vitest'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { openCheckout } from './checkoutFixture'

/** A touch counter that sells on comandas only: a keypad asks for each guest's card. */
const COMANDAS: SettingsPatch = {
  general: { saleModel: is.SALEMODEL_CATEGORIZED },
  presale: { active: true, keepOnlyPreSaleWorking: true },
}

// The amount paid exceeds the bill, so the sale stands at its change when card 615 is read. The
// scan must then select comanda 615 itself, and not leave the paid one in place.
test("the next guest's card, read over the change, opens no bill of somebody else's", async () => {
  const { operate, scan, sale } = await openCheckout(COMANDAS)
  await operate('12 Enter FINISH_SALE #cash 5000 Enter')
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_CHANGE)
  await scan('615')
  await expect.poll(() => sale().selectedPreSale?.identificator).toBe('615')
})

// The failure is scripted for a single call, so the second scan of the same card gets through.
// Checking the total of 19 as well as the number proves that the guest's items came along, where
// an empty comanda would pass on the number alone.
test('a card that the Portal failed to open is read again, and what its guest drank is paid', async () => {
  const { operate, scan, sale, portal, dialog } = await openCheckout(COMANDAS)
  await portal.script({ path: '/presale/insert', status: 500, times: 1 })
  await scan('12')
  // The error dialog has to be there before Enter is pressed, or the key would have nothing to
  // close.
  await expect.poll(dialog).toBeDefined()
  await operate('Enter')
  await scan('12')
  await expect.poll(sale).toMatchObject({ selectedPreSale: { identificator: '12' }, totalFinal: 19 })
})

// The gate is set with 900 in the drawer against a limit of 800. F7 must still reach the cashier
// movement, and leaving it with Escape must bring the keypad back for the next comanda.
test('a drawer that is full behind the last guest can be emptied, and then the next one gives his card', async () => {
  const { operate, fill, sale, getState } = await openCheckout(COMANDAS)
  await fill({ bleedGate: { cashAmount: 900, limit: 800 } })
  await operate('F7')
  expect(sale().saleStatus).toBe(is.STATUS_MOVING_CASHIER)
  await operate('Escape')
  await expect.poll(() => getState().HelperValueGetter).toMatchObject({ visible: true, title: 'Informe a comanda' })
})

// This shop does not work on comandas alone, so they are opened by command. Number 7 opens, then
// the product list of 12 fails once, and the header must go on naming 7. The expected text has no
// space because textContent joins neighbouring elements directly.
test("over his own bill nobody reads the number of a friend's card that did not open", async () => {
  const { operate, portal } = await openCheckout({ presale: { active: true } })
  await operate('START_PRESALE 7 Enter')
  await portal.script({ path: '/presale/product/list', status: 500, times: 1 })
  await operate('START_PRESALE 12 Enter Enter Escape')
  expect(document.querySelector('.SumaryPanelHeader')?.textContent).toContain('comanda7')
})
