import { expect, test } from 'vitest'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { STATUS_WAITING_SALE_DISCOUNT } from '@/type/sale'
import { getPaymentSummary } from './getPaymentSummary'

test('a percentage that is being typed is no sum in reais yet', async () => {
  const { fill, sale } = await openTestSale()
  await fill({ productList: [makeLine({ price: 50, total_discount: 2, unit_discount: 2 })] })
  await fill({ saleStatus: STATUS_WAITING_SALE_DISCOUNT, typeOfValueEntered: 'percent', totalDiscount: 20 })
  expect(getPaymentSummary(sale())).toContainEqual({ label: 'Total desconto', value: 2 })
})
