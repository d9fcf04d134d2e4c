// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { searchCustomers } from '@/payment/portal/searchCustomers'
import { openCounter } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import * as is from '@/type/sale'
import { chooseSearchedCustomer } from './chooseSearchedCustomer'

test('the customer who was chosen stays with the next products', async () => {
  const { dispatch, fill, dialog, sale } = await openCounter()
  await fill({ lastSaleStatus: is.STATUS_WAITING_PRODUCT, saleStatus: is.STATUS_SEARCHING_CUSTOMER })
  const [joana] = await searchCustomers({ cpfcnpj: '24815360294' })
  await dispatch(chooseSearchedCustomer(joana))
  await dialog()?.buttons?.at(-1)?.onClick?.()
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  for (const code of ['101', '103']) await dispatch(searchProductByCode(code))
  expect(sale()).toMatchObject({
    productList: [{}, {}],
    customerName: 'Joana Alves',
    customerId: 'joana',
    customerCpfCnpj: '248.153.602-94',
  })
})
