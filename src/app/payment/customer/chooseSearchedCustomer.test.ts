// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { searchCustomers } from '@/payment/portal/searchCustomers'
import { openCounter } from '@/sale/item/counterFixture'
import { searchProductByCode } from '@/sale/item/searchProductByCode'
import * as is from '@/type/sale'
import { chooseSearchedCustomer } from './chooseSearchedCustomer'

test('the customer who was chosen stays with the next products', async () => {
  const { dispatch, fill, dialog, sale } = await openCounter()
  // lastSaleStatus is the step to which the sale returns once the search has its customer.
  await fill({ lastSaleStatus: is.STATUS_WAITING_PRODUCT, saleStatus: is.STATUS_SEARCHING_CUSTOMER })
  const [joana] = await searchCustomers({ cpfcnpj: '24815360294' })
  await dispatch(chooseSearchedCustomer(joana))
  await dialog()?.buttons?.at(-1)?.onClick?.()
  // The status is polled because the click may settle before the whole command is through; the
  // codes must not be entered while the search is still open.
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  for (const code of ['101', '103']) await dispatch(searchProductByCode(code))
  expect(sale()).toMatchObject({
    productList: [{}, {}],
    customerName: 'Joana Alves',
    customerId: 'joana',
    customerCpfCnpj: '248.153.602-94',
  })
})

test('a company that is found by its name gets the NF-e that it wants, not a coupon', async () => {
  const { dispatch, fill, getState, sale } = await openCounter({ settings: { fiscal: { nfeForCnpjMode: 'ask' } } })
  await fill({ lastSaleStatus: is.STATUS_WAITING_PRODUCT, saleStatus: is.STATUS_SEARCHING_CUSTOMER })
  const [bakery] = await searchCustomers({ name: 'padaria' })
  await dispatch(chooseSearchedCustomer(bakery))
  const answer = async (text: string) => {
    // The buttons are gathered from the dialogs queued at the moment of the call, so the same
    // helper answers the first and the second question.
    const buttons = getState().HelperDialog.dialogs.flatMap(dialog => dialog.buttons ?? [])
    await buttons.find(button => button.text === text)?.onClick?.()
  }
  await answer('Confirmar')
  // The second question must be there before it is answered: with no matching button, the optional
  // call would quietly do nothing.
  await expect.poll(() => getState().HelperDialog.dialogs.at(-1)?.title).toBe('Como emitir a nota desta venda?')
  await answer('NF-e (A4)')
  expect(sale()).toMatchObject({ customerId: 'padaria-sol', customerCnpjModel: '55' })
})

test('who has no CPF buys on account and pays his bills all the same', async () => {
  const { dispatch, fill, dialog, sale, portal } = await openCounter({ settings: { covenant: { active: true } } })
  // Without a cpfcnpj, the reference '1007' is what the search hands on as his identification.
  const neighbour = { idcustomer: 'zeca', reference: '1007', name: 'Zeca', covenantactive: true, covenantlimit: 500 }
  await portal.records('customer', [neighbour])
  // The question is filled first and the search second, so that the question is the status before
  // the search; from it chooseSearchedCustomer picks the confirmation to run.
  const choose = async (question: is.SaleStatus) => {
    await fill({ saleStatus: question })
    await fill({ saleStatus: is.STATUS_SEARCHING_CUSTOMER })
    const [found] = await searchCustomers({ name: 'zeca' })
    await dispatch(chooseSearchedCustomer(found))
  }
  await choose(is.STATUS_WAITING_COVENANT_CPFCNPJ)
  expect(dialog()?.text).toContain('no convênio de:<br><b>Zeca')
  await choose(is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT)
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_CUSTOMER_PAYING_BILL,
    customerBillPaymentData: { idcustomer: 'zeca' },
  })
})
