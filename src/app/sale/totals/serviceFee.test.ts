// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openCounter } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SaleChange } from '@/type/SceneSale'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'
import { applyAutomaticServiceFee } from './serviceFee'

// Every row starts from the same sale of 10.00, so the fee is 1 or nothing. A row that expects 0
// sets just one reason for it.
test.each<{ name: string; settings?: Partial<HelperSettings['general']>; sale: SaleChange; fee: number }>([
  { name: 'once', sale: {}, fee: 1 },
  { name: 'at a self-checkout, too', settings: { saleModel: SALEMODEL_SELFCHECKOUT }, sale: {}, fee: 1 },
  { name: 'not after it was waived', sale: { surchargeWaived: true }, fee: 0 },
  { name: "not to a marketplace's order", sale: { ifoodOrder: { idifoodorder: 'order' } }, fee: 0 },
  { name: 'not where only comandas carry it', settings: { autoApply10PercentOnlyPreSale: true }, sale: {}, fee: 0 },
])('the service fee is added $name', async ({ settings, sale: fields, fee }) => {
  // The row's settings are spread last and lie over the switched-on fee.
  const { dispatch, sale } = await openCounter({ settings: { general: { autoAplly10Percent: true, ...settings } } })
  await dispatch(searchProductByCode('103'))
  // The fields must be in the state before the fee is asked for, because the thunk reads them from
  // there.
  dispatch(updateSaleReducer(fields))
  await dispatch(applyAutomaticServiceFee())
  // The second call finds a surcharge of 1 on the sale and returns early, which is what "once"
  // rests on.
  await dispatch(applyAutomaticServiceFee())
  expect(sale()).toMatchObject({ totalServiceFee: fee, totalFinal: 10 + fee, saleStatus: 'STATUS_WAITING_PRODUCT' })
})
