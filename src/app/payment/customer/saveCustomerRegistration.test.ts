// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { searchCustomers } from '@/payment/portal/searchCustomers'
import { confirmCustomerCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import type { Customer } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { findCustomerFormFault, toCustomerTexts } from './customerForm'
import { createDeliveryCustomer, reviewDeliveryCustomer } from './deliveryCustomer'
import { saveCustomerRegistration } from './saveCustomerRegistration'

/**
 * The test Portal knows this CPF as Joana Alves, with the id 'joana'.
 */
const JOANA = '24815360294'
const COMPANY = { name: 'Sol', cpfcnpj: '44555666000181' }
/**
 * Passes the record through the form's own text conversion, so the tests save what the form would
 * hand over.
 */
const save = (customer: Customer) =>
  saveCustomerRegistration({ ...toCustomerTexts(customer), instorepickup: false, deliveryForecast: '' })

// The company's rows build on each other: without a state registration that is the fault, '00' is
// refused as invalid, and '123' gets through to the next lack, the CEP. A bare CPF is enough when
// no NF-e is wanted.
test.each([
  [{ cpfcnpj: JOANA }, false, /^$/],
  [{ cpfcnpj: JOANA, name: 'Joana' }, true, /CEP/],
  [COMPANY, false, /estadual<\/b> é obrigatório/],
  [{ ...COMPANY, rgie: '00' }, false, /inválida/],
  [{ ...COMPANY, rgie: '123' }, false, /CEP/],
])('what %j lacks, NF-e %s', (customer, isNfe, fault) => {
  // No fault becomes an empty text, which the first row's pattern expects.
  expect(findCustomerFormFault(toCustomerTexts(customer), isNfe) ?? '').toMatch(fault)
})

test('the buyer of R$ 10.000,00 is asked for again when another CPF is typed, and the document gets who was saved', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  await fill({ productList: [makeLine({ price: 10_000 })], customerCpfCnpj: '248.153.602-94' })
  await dispatch(goToPayment())
  expect(sale().selectedCustomer?.name).toBe('Joana Alves')
  // Back to the products, so that the number can be changed before the second way to the payment.
  await fill({ saleStatus: is.STATUS_WAITING_PRODUCT })
  await dispatch(confirmCustomerCpfCnpj('52998224725'))
  await dispatch(goToPayment())
  // The new number is not Joana's, so she is off the sale, and the form for a new record opens.
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_CREATING_CUSTOMER, selectedCustomer: null })
  // Saved under a third number, neither Joana's nor the one just typed: the document must follow
  // the saved record.
  await dispatch(save({ name: 'José', cpfcnpj: '12345678909' }))
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, customerCpfCnpj: '123.456.789-09' })
  // Joana's own record must not have been overwritten by the new customer's.
  expect(await searchCustomers({ cpfcnpj: JOANA })).toMatchObject([{ name: 'Joana Alves' }])
})

test('whoever is registered in the middle of a sale is its customer, also from R$ 10.000,00 on', async () => {
  const { dispatch, fill, sale } = await openTestSale()
  // The form is opened here without a reason, and the sale is expected back at the products after
  // saving.
  await fill({ productList: [makeLine({ price: 10_000 })], saleStatus: is.STATUS_CREATING_CUSTOMER })
  await dispatch(save({ name: 'Carlos Lima', cpfcnpj: '52998224725' }))
  const carlos = { customerCpfCnpj: '529.982.247-25', customerName: 'Carlos Lima', customerId: expect.any(String) }
  expect(sale()).toMatchObject({ ...carlos, saleStatus: is.STATUS_WAITING_PRODUCT })
  // The amount asks for an identified buyer, and the saved one must do: the registration may not
  // open a second time.
  await dispatch(goToPayment())
  expect(sale()).toMatchObject({ ...carlos, saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
})

test('a mistyped CPF reaches neither the Portal nor the coupon, which the tax office would refuse', async () => {
  const { dispatch, getState, fill, sale, portal } = await openTestSale()
  await fill({ productList: [makeLine()], saleStatus: is.STATUS_CREATING_CUSTOMER })
  // The same digits ending in 09 are accepted in a test above; the last one alone makes this
  // number invalid.
  await dispatch(save({ name: 'José', cpfcnpj: '12345678908' }))
  expect(getState().HelperDialog.dialogs).toMatchObject([{ text: 'O CPF informado não é válido' }])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_CREATING_CUSTOMER, customerCpfCnpj: null })
  expect(await portal.calls('/customer/create-or-update')).toEqual([])
})

test('a delivery to an unchanged address starts without writing the customer', async () => {
  const { dispatch, sale, portal } = await openTestSale()
  const [joana] = await searchCustomers({ cpfcnpj: JOANA })
  await dispatch(reviewDeliveryCustomer(joana))
  await dispatch(save(joana))
  expect(sale()).toMatchObject({
    preSaleType: 'delivery',
    selectedPreSale: {},
    selectedCustomer: { idcustomer: 'joana' },
  })
  // An empty expected object names no property to compare, so the presale's existence needs its
  // own check.
  expect(sale().selectedPreSale).not.toBeNull()
  expect(await portal.calls('/customer/create-or-update')).toEqual([])
})

test('an order that the Portal could not open leaves no sale that nobody could save', async () => {
  const { dispatch, getState, sale, portal } = await openTestSale()
  const [joana] = await searchCustomers({ cpfcnpj: JOANA })
  // Failing without end keeps a repeated attempt from getting through.
  await portal.script({ path: '/presale/insert', status: 503, times: Number.POSITIVE_INFINITY })
  await dispatch(reviewDeliveryCustomer(joana))
  await dispatch(save(joana))
  expect(getState().HelperDialog.dialogs).toMatchObject([{ title: 'Houve uma falha' }])
  expect(sale()).toMatchObject({ preSaleType: null, selectedCustomer: null, saleStatus: is.STATUS_WAITING_PRODUCT })
})

test('a corrected record replaces the old one', async () => {
  const { dispatch, fill } = await openTestSale()
  const [joana] = await searchCustomers({ cpfcnpj: JOANA })
  await fill({ saleStatus: is.STATUS_REVIEWING_CUSTOMER, selectedCustomer: joana })
  await dispatch(save({ ...joana, addressnumber: '13' }))
  // The array must match in length too, so this also shows that no second record was added.
  expect(await searchCustomers({ cpfcnpj: JOANA })).toMatchObject([{ idcustomer: 'joana', addressnumber: '13' }])
})

test('what was searched for begins the new record', async () => {
  const { dispatch, sale } = await openTestSale()
  // Eleven digits forming a CPF go to cpfcnpj, a phone number is formatted, and a name is trimmed.
  // '77' fits none of these and prefills nothing.
  for (const [text, prefill] of [
    [JOANA, { cpfcnpj: JOANA }],
    ['11 98888-7777', { phone: '(11) 98888-7777' }],
    [' Zé ', { name: 'Zé' }],
    ['77', {}],
  ] as const) {
    await dispatch(createDeliveryCustomer(text))
    // All rows run on one sale, and the exact comparison would show a field left over from the row
    // before.
    expect(sale().createCustomerPrefill).toEqual(prefill)
  }
})
