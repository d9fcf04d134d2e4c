// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { askConsumptionType } from '@/sale/engine/payment/askConsumptionType'
import { askPriorityType } from '@/sale/engine/payment/askPriorityType'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import type { SettingsPatch } from '@/type/HelperSettings'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { stubShell } from '../../../../standins/shell/stubShell'
import { openRestaurant } from './preSaleFixture'

/**
 * Opens a restaurant with the automatic 10 % and a network printer whose jobs land in `papers`.
 * `print` presses the reprint key and returns the sheet which that key press produced.
 */
async function openPrinting(presale: SettingsPatch['presale'] = {}) {
  const restaurant = await openRestaurant({
    settings: {
      general: { autoAplly10Percent: true, autoApply10PercentOnlyPreSale: true },
      presale,
      delivery: { active: true, feeActive: true },
      printer: { active: true, model: 'escpos', connection: 'network', address: '127.0.0.1' },
    },
    records: { category: [{ idcategory: 'lanches', active: 1, name: 'Lanches', idproductionplace: 'cozinha' }] },
  })
  const papers: string[] = []
  stubShell(async (channel, job: { bytes: string }) => {
    if (channel === 'print_raw') papers.push(job.bytes)
  })
  return {
    ...restaurant,
    async print() {
      // Remembers the count before the key press, since the job may reach the shell after the
      // dispatch has ended; the new sheet is then the one at this index.
      const known = papers.length
      await restaurant.dispatch(handleSaleKeyPress({ keyAction: 'REPRINT_SALE' }))
      await expect.poll(() => papers).toHaveLength(known + 1)
      return papers[known]
    },
    papers,
  }
}

test('the fee for the delivery is on the paper that the driver takes along', async () => {
  const { open, sale, fill, dispatch, print } = await openPrinting()
  await dispatch(updateSaleReducer({ preSaleType: 'delivery' }))
  await open('50')
  await fill({ productList: [makeLine({ price: 34 })] })
  await dispatch(goToPayment())
  await dispatch(applySaleSurcharge(8, 'value', true, true, { skipPermission: true, keepStatus: true }))
  // 34 for the goods and 8 for the delivery; the automatic 10 % is not added to this order.
  expect(sale().totalFinal).toBe(42)
  // The `s` flag lets `.` run across line ends, so the fee must stand somewhere above the total.
  expect(await print()).toMatch(/Taxa de entrega +8,00.*TOTAL +42,00/s)
})

test('a bill is printed after the questions that it leads to', async () => {
  const questions = { askConsumptionTypeOnSelfCheckout: true, askPriorityType: true }
  const { open, sale, fill, dispatch, dialog, papers } = await openPrinting(questions)
  await open('12')
  await fill({ productList: [...sale().productList, makeLine({ idcategory: 'lanches' })] })
  await dispatch(handleSaleKeyPress({ keyAction: 'REPRINT_SALE' }))
  // The print was requested before these questions. Each is answered with its first button, and
  // the sheet may not appear before the sale has reached the payment.
  for (const ask of [askConsumptionType, askPriorityType]) {
    await dispatch(ask())
    await dialog()?.buttons[0]?.onClick?.()
  }
  expect(sale().saleStatus).toBe(STATUS_WAITING_PAYMENT_METHOD)
  // Exactly one sheet: 19 + 10 = 29, and 2.90 for the service make 31.90.
  await expect.poll(() => papers).toEqual([expect.stringMatching(/TOTAL +31,90/)])
})

test('a bill is printed, however soon its comanda is put away', async () => {
  const { open, sale, dispatch, papers } = await openPrinting()
  await open('12')
  // Not awaited on purpose: the comanda is put away while its bill may still be on the way to the
  // printer.
  void dispatch(handleSaleKeyPress({ keyAction: 'REPRINT_SALE' }))
  await expect.poll(() => sale().saleStatus).toBe(STATUS_WAITING_PAYMENT_METHOD)
  await dispatch(handleSaleKeyPress({ keyAction: 'SAVE_PRESALE' }))
  await expect.poll(() => sale().selectedPreSale).toBeNull()
  // The sheet still shows the bill of the comanda that has left the screen: 19 + 1.90 = 20.90.
  await expect.poll(() => papers).toEqual([expect.stringMatching(/TOTAL +20,90/)])
})
