// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { searchCustomers } from '@/payment/portal/searchCustomers'
import { openCounter } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import type { SettingsPatch } from '@/type/HelperSettings'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { chooseSearchedCustomer } from './chooseSearchedCustomer'
import { startDeliveryPresale } from './deliveryCustomer'

const [JOANA, PEDRO] = ['24815360294', '31674925034']

async function openSearch(settings?: SettingsPatch) {
  const counter = await openCounter({ settings })
  const find = async (cpfcnpj: string) => (await searchCustomers({ cpfcnpj }))[0] ?? {}
  return {
    ...counter,
    find,
    async choose(cpfcnpj: string) {
      await counter.fill({ lastSaleStatus: is.STATUS_WAITING_PRODUCT, saleStatus: is.STATUS_SEARCHING_CUSTOMER })
      await counter.dispatch(chooseSearchedCustomer(await find(cpfcnpj)))
      return counter.dialog()
    },
  }
}
const getBuyer = ({ customerName, customerId, customerCpfCnpj }: SceneSaleState) => [
  customerName,
  customerId,
  customerCpfCnpj,
]

test('the customer who was chosen stays with the next products', async () => {
  const { dispatch, choose, sale } = await openSearch()
  const question = await choose(JOANA)
  await question?.buttons?.at(-1)?.onClick?.()
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  for (const code of ['101', '103']) await dispatch(searchProductByCode(code))
  expect(sale().productList).toHaveLength(2)
  expect(getBuyer(sale())).toEqual(['Joana Alves', 'joana', '248.153.602-94'])
})

test('who is found by search is asked for his document like who types his CPF', async () => {
  const { choose, getState, sale } = await openSearch({ fiscal: { nfeForCpfMode: 'ask' } })
  const dialog = () => getState().HelperDialog.dialogs.at(-1)
  const question = await choose(JOANA)
  await question?.buttons?.at(-1)?.onClick?.()
  await expect.poll(() => dialog()?.title).toBe('Como emitir a nota desta venda?')
  await dialog()?.buttons?.at(-1)?.onClick?.()
  expect(sale().customerNfeRequested).toBe(true)
})

test('a delivery order is no other customer’s', async () => {
  const { dispatch, choose, find, sale } = await openSearch()
  await dispatch(startDeliveryPresale(await find(PEDRO)))
  const before = getBuyer(sale())
  expect(before).toEqual(['Pedro Rocha', 'pedro', '316.749.250-34'])
  expect(await choose(JOANA)).toMatchObject({
    title: 'Cliente não alterado',
    text: 'O pedido é de outro cliente. Inicie um novo pedido para trocar o cliente.',
  })
  expect(getBuyer(sale())).toEqual(before)
})
