// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { confirmCustomerCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { isMinor } from './verifyAlcoholicSaleCustomer'

// Months count from 0 in `Date`, so 6 is July. 2008 + 18 gives 15 July 2026: one minute before
// that midnight he is a minor, at midnight no longer. The last birthday is not in the expected
// format and so counts as unreadable, though the child would be six.
test.each([
  ['2008-07-15', new Date(2026, 6, 14, 23, 59), true],
  ['2008-07-15 00:00:00', new Date(2026, 6, 15), false],
  ['15/07/2020', new Date(2026, 6, 15), false],
])('born on %s, on %s a minor: %s', (birthday, now, expected) => {
  expect(isMinor({ birthday }, now)).toBe(expected)
})

// No title means that the sale must reach payment. The last case repeats the number that passes in
// the first, so only the failed search can explain its dialog.
test.each([
  { cpf: '248.153.602-94', title: undefined },
  { cpf: '862.057.413-26', title: 'Venda não permitida' },
  { cpf: '123.456.789-09', title: 'Cliente não cadastrado' },
  { cpf: '248.153.602-94', isDown: true, title: 'Não foi possível consultar o cadastro' },
])('beer for $cpf: $title', async ({ cpf, isDown, title }) => {
  const { dispatch, fill, sale, getState, portal } = await openTestSale({
    settings: { general: { requireRegisteredCustomerOnAlcoholic: true } },
  })
  if (isDown) await portal.script({ path: '/customer/search', times: 1, status: 500 })
  await fill({ productList: [makeLine({ alcoholic: 1 })], customerCpfCnpj: cpf })
  await dispatch(goToPayment())
  const [dialog] = getState().HelperDialog.dialogs
  expect([dialog?.title, sale().saleStatus === STATUS_WAITING_PAYMENT_METHOD]).toEqual([title, !title])
  if (!dialog) return
  // The first button of each of these dialogs forgets the customer. Its promise is not handed
  // back, hence the polling.
  dialog.buttons?.[0].onClick?.()
  await expect.poll(() => sale().customerCpfCnpj).toBeNull()
})

test('a guest who names a minor at the payment is led back to his cart', async () => {
  const general = { requireRegisteredCustomerOnAlcoholic: true, saleModel: SALEMODEL_SELFCHECKOUT } as const
  const { dispatch, fill, sale, getState } = await openTestSale({ settings: { general } })
  await fill({ productList: [makeLine({ alcoholic: 1 })], customerCpfCnpj: '248.153.602-94' })
  await dispatch(goToPayment())
  // The sale is already at the payment here, which is why the guest's status must go back to the
  // items.
  await dispatch(confirmCustomerCpfCnpj('86205741326'))
  const [dialog] = getState().HelperDialog.dialogs
  expect(dialog?.title).toBe('Venda não permitida')
  dialog?.buttons?.[0].onClick?.()
  await expect.poll(sale).toMatchObject({ customerCpfCnpj: null, saleStatus: STATUS_WAITING_PRODUCT })
})
