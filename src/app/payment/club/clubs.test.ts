// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { startRecord } from '@/core/shell'
import { HelperMercafacil } from '@/core/slices/HelperMercafacil'
import { storage } from '@/core/storage'
import { valueGetterConfirm, valueGetterShow, valueGetterType } from '@/core/valueGetter/valueGetter'
import { db } from '@/helper/Database/database'
import { deleteDocumentWithLines } from '@/helper/Database/deleteDocumentWithLines'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { sleep } from '@/helper/Function/sleep'
import { insertPreSale } from '@/order/presale/insertPreSale'
import { chooseSearchedCustomer } from '@/payment/customer/chooseSearchedCustomer'
import { confirmFidelityCpfCnpj } from '@/payment/customer/fidelityCpfCnpj'
import { grantMercafacilBenefit, preApplyMercafacil } from '@/payment/customer/mercafacilBenefit'
import { setVerantisIdentifier, skipVerantisIdentifier } from '@/payment/customer/verantisIdentifier'
import { confirmPaymentValue } from '@/payment/entry/confirmPaymentValue'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { searchCustomers } from '@/payment/portal/searchCustomers'
import { applyWholesalePrices } from '@/payment/pricing/wholesalePrices'
import { confirmCustomerCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { billBudget } from '@/sale/engine/document/billBudget'
import { putPreSaleAway } from '@/sale/engine/document/savePreSaleAndReset'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleCommandRunning } from '@/sale/engine/state/runSaleCommand'
import { restoreSavedSale } from '@/sale/screen/restoreSavedSale'
import { synchronizeVerantisCancellation } from '@/sync/upload/synchronizeVerantisCancellation'
import type { DocumentRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { DEMO_CRESCEVENDAS, DEMO_MERCAFACIL } from '../../../../standins/portal/outside/clubs'
import { startMercafacilTransaction } from './mercafacil/mercafacilTransaction'
import { retryMercafacilPendings } from './mercafacil/retryMercafacilPendings'
import { buildVerantisRequest } from './verantis/verantisRequest'

const CPF = '52998224725'
const MEMBER = '248.153.602-94'
const SHOPS = `/relay/${DEMO_CRESCEVENDAS.serverUrl}/admin/api/v2/shops`
const TRANSACTION = `/relay/${DEMO_MERCAFACIL.serverUrl}/v2.2/transaction`
const until = (check: () => unknown) => vi.waitFor(check, 15_000)

async function openCounter(settings: SettingsPatch) {
  window.history.pushState(null, '', '/Sale')
  const counter = await openTestSale({
    settings: {
      store: { stateCode: '35', cnpj: '11.222.333/0001-81' },
      fiscal: { active: true, documentSeries65: 1, nextDocumentNumber65: 1 },
      printer: { active: false },
      ...settings,
    },
    records: {
      product: ['rice', 'p1', 'p2'].map(idproduct => ({ idproduct, name: idproduct, active: 1 })),
      paymentmethod: [
        { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1 },
        { idpaymentmethod: '7', active: 1, name: 'Clube', type: 'other' },
      ],
    },
  })
  startRecord.relayAddress = `${counter.portal.url}/relay`
  return {
    ...counter,
    bodies: async (path: string) => (await counter.portal.calls(path)).map(call => call.fields.body),
    async pay() {
      await counter.fill({ paymentList: [makePayment({ value: counter.sale().totalFinal })] })
      await counter.dispatch(finalizeSale())
    },
  }
}

test('CresceVendas gives its discounts at the third try, and hears of the purchase', async () => {
  const { portal, dispatch, getState, fill, sale, bodies, pay } = await openCounter({
    crescevendas: { active: true, ...DEMO_CRESCEVENDAS },
  })
  const products = [0.5, 1.5].map(discount_value => ({ code: 7896000110015, discount_value, quantity: 1 }))
  await portal.script({ path: SHOPS, drop: true })
  await portal.script({ path: SHOPS, status: 401 })
  await portal.script({ path: SHOPS, body: { response: { discounts: { products, subtotal: 1 } } } })
  const productList = [
    makeLine({ idproduct: 'p1', price: 18.9, product_ean: '7896000110015', product_plu: '9' }),
    makeLine({ idproduct: 'p2', price: 9.49, quantity: 2, product_ean: '2000045005006', product_plu: '45' }),
  ]
  await fill({ productList, customerCpfCnpjPromotion: CPF, customerCpfCnpjPromotionAsked: true })
  const way = dispatch(goToPayment())
  for (const reason of ['O clube não respondeu', 'Verifique as credenciais']) {
    await until(() => expect(getState().HelperDialog.dialogs.at(-1)?.text).toContain(reason))
    getState().HelperDialog.dialogs.at(-1)?.buttons[1]?.onClick?.()
  }
  await way
  expect(sale().totalFinal).toBe(34.88)
  expect(sale().promotionSumary[is.PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]).toEqual([
    'Clube de promoções: desconto de R$ 0,50 no produto "Produto p1".',
    'Clube de promoções: desconto de R$ 1,50 no produto "Produto p1".',
    'Clube de promoções: desconto de R$ 1,00 no total da venda.',
  ])
  await pay()
  await until(async () => expect(await bodies(SHOPS)).toHaveLength(4))
  expect((await bodies(SHOPS))[3]).toMatchObject({
    registration: CPF,
    payment: { total: 34.88, paymethods: [{ paymethod: 1, value: 34.88, splits: null, bin: null }] },
    discounts: [
      { code: 7896000110015, quantity: 1 },
      { code: 7896000110015, quantity: 1 },
      { code: '0', quantity: 1 },
    ],
    items: [
      { code: '7896000110015', total_value: 16.9 },
      { code: '45', total_value: 18.98 },
    ],
  })
})

test('CresceVendas: a further discount on the sale lies on top of what the club gave, and so does one on the budget', async () => {
  const { portal, dispatch, fill, sale } = await openCounter({
    crescevendas: { active: true, ...DEMO_CRESCEVENDAS },
    budget: { active: true },
  })
  const discounts = { products: [{ code: '9', discount_value: 0.5, quantity: 1 }], subtotal: 1 }
  await portal.script({ path: SHOPS, times: 2, body: { response: { discounts } } })
  const productList = [makeLine({ product_plu: '9', idproduct: 'p1' }), makeLine({ idproduct: 'p2' })]
  await fill({ productList, customerCpfCnpjPromotion: CPF, customerCpfCnpjPromotionAsked: true })
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(18.5)
  for (const value of [0.1, 0.2]) {
    await dispatch(applySaleDiscount(value))
    expect(sale().totalFinal).toBe(18.5 - value)
  }
  await fill({ operation: is.OPERATION_BUDGET })
  await dispatch(finalizeSale())
  const [budget] = await db.document.toArray()

  await dispatch(resetSaleState())
  await dispatch(billBudget(budget as DocumentRecord))
  await fill({ customerCpfCnpjPromotion: CPF, customerCpfCnpjPromotionAsked: true })
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(18.3)
  await dispatch(applySaleDiscount(0.1))
  expect(sale().totalFinal).toBe(18.4)
})

test('CresceVendas: a power cut while the club is asked costs neither its discount nor the wholesale price', async () => {
  const { portal, dispatch, fill, sale, bodies } = await openCounter({
    crescevendas: { active: true, ...DEMO_CRESCEVENDAS },
  })
  let answer = () => {}
  const until = new Promise<void>(resolve => {
    answer = resolve
  })
  await portal.script({ path: SHOPS, until })
  await portal.script({ path: SHOPS, body: { response: { discounts: { products: [], subtotal: 1 } } } })
  const saleStatus = is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT
  const productList = [makeLine({ quantity: 3, wholesale_price: 8, wholesale_quantity: 3 })]
  await fill({ productList, saleStatus, customerCpfCnpjPromotion: CPF, customerCpfCnpjPromotionAsked: true })
  const way = dispatch(goToPayment())
  await expect.poll(() => bodies(SHOPS)).toHaveLength(1)
  const disk = storage.keys().map(key => [key, storage.getItem(key) ?? ''] as const)

  await dispatch(resetSaleState())
  answer()
  await way
  for (const [key, text] of disk) storage.setItem(key, text)
  dispatch(restoreSavedSale())
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(23)
})

test('CresceVendas: cashback spent in parts must fit the balance as a whole', async () => {
  const { dispatch, fill, sale, bodies } = await openCounter({
    crescevendas: { active: true, ...DEMO_CRESCEVENDAS, idpaymentmethodCashback: 7 },
  })
  const customer = { customerCpfCnpj: CPF, customerCpfCnpjPromotion: CPF, customerCpfCnpjPromotionAsked: true }
  await fill({ productList: [makeLine({ price: 100, product_plu: '9' })], ...customer })
  await dispatch(goToPayment())
  for (const paymentValue of [15, 15]) {
    await dispatch(selectPaymentMethod(sale().paymentMethodList.findIndex(method => method.idpaymentmethod === '7')))
    await fill({ paymentValue })
    await dispatch(confirmPaymentValue())
  }
  expect(await bodies(`${SHOPS}/check_balance`)).toEqual([15, 30].map(balance => ({ registration: CPF, balance })))
  expect(sale()).toMatchObject({ totalReceived: 15, interactiveError: 'Saldo insuficiente' })
})

const MERCAFACIL = { mercafacil: { active: true, ...DEMO_MERCAFACIL, idpaymentmethodCashback: 7 } }

test('Mercafacil: a benefit waits for the methods, is given once, and goes with the way back', async () => {
  const { portal, dispatch, getState, fill, sale, bodies } = await openCounter(MERCAFACIL)
  const items = [{ discount_value: 0.5 }, { discount_value: '1' }]
  const body = { loyalty: true, items, payment_discount: { discount_value: 3 }, printer_lines: [{}] }
  let answer = () => {}
  const isAnswered = new Promise<void>(resolve => {
    answer = resolve
  })
  await portal.script({ path: `${TRANSACTION}/apply`, body, until: isAnswered })
  await fill({ productList: [makeLine({ price: 4.5 }), makeLine({ cancelled: true }), makeLine({ price: 18.9 })] })
  await dispatch(startMercafacilTransaction())
  const way = dispatch(goToPayment())
  await until(async () => expect(await bodies(`${TRANSACTION}/apply`)).toHaveLength(1))
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_VALUE })
  answer()
  await until(() => expect(getState().HelperMercafacil.mercafacil?.printerLines).toHaveLength(1))
  await way
  await dispatch(grantMercafacilBenefit())
  expect(sale().totalFinal).toBe(23.4)

  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  await dispatch(grantMercafacilBenefit())
  await dispatch(goToPayment())
  await dispatch(grantMercafacilBenefit())
  expect(sale().productList.map(line => line.total_promotion)).toEqual([0.5, 0, 1])
  expect(sale()).toMatchObject({ totalFinal: 21.9, totalRemaining: 18.9 })
  await dispatch(backToProductsFromPayment())
  expect(sale()).toMatchObject({ totalFinal: 23.4, paymentList: [] })
  expect(await bodies(`${TRANSACTION}/pre-apply`)).toHaveLength(1)
})

test.each([
  { club: 'CresceVendas', settings: { crescevendas: { active: true, ...DEMO_CRESCEVENDAS } } },
  { club: 'Mercafacil', settings: MERCAFACIL },
  { club: 'Verantis', settings: { verantis: { active: true } } },
])('$club gives its discount once on a comanda that is paid in parts', async ({ club, settings }) => {
  const { portal, dispatch, getState, fill, sale } = await openCounter({ presale: { active: true }, ...settings })
  const discounts = { products: [{ code: '9', discount_value: 2, quantity: 1 }], subtotal: 1 }
  await portal.script({ path: SHOPS, times: 3, body: { response: { discounts } } })
  const benefit = { loyalty: true, items: [{ discount_value: 3 }], payment_discount: { discount_value: 5 } }
  await portal.script({ path: `${TRANSACTION}/apply`, times: 3, body: benefit })
  const verantis = { verantis_transaction_id: 't', key: 'k', items: [{ line: '1', discount_total: '3.00' }] }
  await portal.script({ path: '/verantis/validate', times: 3, body: verantis })

  const due: number[] = []
  for (const isFirst of [true, false, false]) {
    await fill({ preSaleIdentificator: '12' })
    await dispatch(insertPreSale())
    if (isFirst) await fill({ productList: [makeLine({ price: 100, product_plu: '9', idpresale: 'comanda-12' })] })
    const isAsked = club === 'Verantis'
    await fill({ customerCpfCnpjPromotion: CPF, customerCpfCnpjPromotionAsked: true })
    if (isAsked) await fill({ verantisIdentifier: CPF })
    if (club === 'Mercafacil') await dispatch(startMercafacilTransaction())
    await dispatch(goToPayment())
    if (club === 'Mercafacil') {
      await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
      await until(() => expect(sale().customerFidelity).toBe(true))
      await until(() => expect(isSaleCommandRunning(getState)).toBe(false))
    }
    due.push(sale().totalRemaining)
    const payment = makePayment({ value: 10, idpresale: 'comanda-12' })
    await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, paymentList: [...sale().paymentList, payment] })
    await dispatch(putPreSaleAway())
  }
  const cashback = club === 'Mercafacil' ? 5 : 0
  expect(due).toEqual([97 - cashback, 87 - cashback, 77 - cashback])
  // Opened again it owes all that no money has paid: what the club gave goes with its transaction.
  await fill({ preSaleIdentificator: '12' })
  await dispatch(insertPreSale())
  expect(sale().totalRemaining).toBe(70)
})

test('Mercafacil: a late start is cancelled, a failed confirmation repeated with the next sale', async () => {
  const { portal, dispatch, getState, fill, bodies, pay } = await openCounter(MERCAFACIL)
  const late = dispatch(startMercafacilTransaction())
  await dispatch(resetSaleState())
  await late
  expect(getState().HelperMercafacil.mercafacil).toBeNull()
  expect(await bodies(`${TRANSACTION}/cancel`)).toHaveLength(1)

  await portal.script({ path: `${TRANSACTION}/confirm`, status: 500 })
  await fill({ productList: [makeLine()] })
  await dispatch(startMercafacilTransaction())
  const transactionId = getState().HelperMercafacil.mercafacil?.transactionId
  await pay()
  const pendings = () => JSON.parse(storage.getItem('mercafacil-pendings') ?? 'null')
  await until(() => expect(pendings()).toEqual([{ transactionId, method: 'confirmTransaction' }]))
  await dispatch(resetSaleState())
  await dispatch(startMercafacilTransaction())
  await until(() => expect(pendings()).toEqual([]))
  expect(await bodies(`${TRANSACTION}/cancel`)).toHaveLength(1)
})

test('Mercafacil: a question waits for the operator, and the benefit follows its answer', async () => {
  const { portal, dispatch, getState, fill, sale, bodies } = await openCounter(MERCAFACIL)
  const responses = [
    { button: 'Cancelar', tag: 'no' },
    { button: 'OK', tag: 'yes' },
  ]
  const message = { text: 'CPF do clube', input: true, input_field_identifier: 'document_no', responses }
  await portal.script({ path: `${TRANSACTION}/pre-apply`, body: { should_display_message: true, message } })
  await fill({ productList: [makeLine()] })
  await dispatch(startMercafacilTransaction())
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_PROCESSING })
  dispatch(valueGetterShow({ title: 'Código de segurança', autoClose: true }))
  dispatch(preApplyMercafacil())
  await until(async () => expect(await bodies(`${TRANSACTION}/pre-apply`)).toHaveLength(1))
  await sleep(500) // the answer has come, and been looked at
  expect(getState().HelperValueGetter.title).toBe('Código de segurança')

  dispatch(valueGetterConfirm())
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  await until(() => expect(getState().HelperValueGetter).toMatchObject({ visible: true, title: 'CPF do clube' }))
  for (const digit of '123456797') dispatch(valueGetterType(digit))
  dispatch(valueGetterConfirm())
  await until(async () => expect(await bodies(`${TRANSACTION}/apply`)).toHaveLength(1))
  expect(await bodies(`${TRANSACTION}/message`)).toMatchObject([{ tag: 'yes', input_value: '00123456797' }])
  expect(sale().customerCpfCnpjPromotion).toBe('001.234.567-97')
})

test('Mercafacil: a waiting cancellation is dropped when its sale was stored after all', async () => {
  const { portal, dispatch, bodies } = await openCounter(MERCAFACIL)
  const sold = { iddocument: 'd', created: new Date(), operation: 'sale', mercafaciltransactionid: 'sold' }
  await db.table('document').add(sold)
  const pendings = ['sold', 'left', ''].map(transactionId => ({ transactionId, method: 'cancelTransaction' }))
  storage.setItem('mercafacil-pendings', JSON.stringify(pendings))
  await portal.script({ path: `${TRANSACTION}/cancel`, text: 'OK' })
  await dispatch(retryMercafacilPendings())
  expect(await bodies(`${TRANSACTION}/cancel`)).toEqual([{ transaction_id: 'left' }])
  expect(storage.getItem('mercafacil-pendings')).toBe('[]')
})

test('Mercafacil: after a restart a sale with a discount of the club is back at its goods, and pays without it', async () => {
  const { portal, dispatch, fill, sale } = await openCounter(MERCAFACIL)
  const benefit = { items: [{ discount_value: 2 }], payment_discount: { discount_value: 3 } }
  await portal.script({ path: `${TRANSACTION}/apply`, body: { loyalty: true, ...benefit } })
  await fill({ productList: [makeLine()] })
  await dispatch(startMercafacilTransaction())
  await dispatch(goToPayment())
  await until(() => expect(sale().totalRemaining).toBe(5))

  dispatch(HelperMercafacil.updateReducer({ mercafacil: null }))
  dispatch(restoreSavedSale())
  await until(() =>
    expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, totalFinal: 10, paymentList: [] }),
  )
})

const BUDGETS = { budget: { active: true, enablePayment: true } }

async function payAndBillBudget({ dispatch, pay }: Awaited<ReturnType<typeof openCounter>>) {
  await pay()
  await dispatch(resetSaleState())
  const [budget] = await db.document.toArray()
  if (budget) await dispatch(billBudget(budget))
}

test('CresceVendas: a billed budget gets only the discounts that it was not quoted with', async () => {
  const counter = await openCounter({ ...BUDGETS, crescevendas: { active: true, ...DEMO_CRESCEVENDAS } })
  const { portal, dispatch, fill, sale } = counter
  const answer = (...codes: string[]) => {
    const products = codes.map(code => ({ code, discount_value: 2, quantity: 1 }))
    return portal.script({ path: SHOPS, body: { response: { discounts: { products, subtotal: 1 } } } })
  }
  const customer = { customerCpfCnpjPromotion: CPF, customerCpfCnpjPromotionAsked: true }
  await answer('9')
  await fill({ operation: is.OPERATION_BUDGET, productList: [makeLine({ product_plu: '9' })], ...customer })
  await dispatch(goToPayment())
  await payAndBillBudget(counter)
  expect(sale().totalFinal).toBe(7)

  await answer('9', '45')
  await fill({ productList: [...sale().productList, makeLine({ idproduct: 'p2', product_plu: '45' })], ...customer })
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(15)
})

test.each([
  { name: 'on the sale', quoted: { absolute: { discount_value: 2 } }, due: 18 },
  { name: 'on the lines', quoted: { items: [{ discount_value: 2 }, { discount_value: 1 }] }, due: 17 },
])('Mercafacil: a billed budget does not get its discount $name again', async ({ quoted, due }) => {
  const counter = await openCounter({ ...BUDGETS, ...MERCAFACIL })
  const { portal, dispatch, fill, sale } = counter
  const askClub = async () => {
    await portal.script({ path: `${TRANSACTION}/apply`, body: { loyalty: true, ...quoted } })
    await dispatch(startMercafacilTransaction())
    await dispatch(goToPayment())
    await until(() => expect(sale().customerFidelity).toBe(true))
  }
  await fill({ operation: is.OPERATION_BUDGET, productList: [makeLine()] })
  await askClub()
  await payAndBillBudget(counter)
  expect(sale().totalFinal).toBe(8)

  await fill({ productList: [...sale().productList, makeLine({ idproduct: 'p2' })] })
  await askClub()
  expect(sale().totalFinal).toBe(due)
})

const CART = [
  makeLine({ idproduct: 'p1', price: 4.5, quantity: 2 }),
  makeLine({ idproduct: 'p2', price: 39.9, quantity: 0.5 }),
]
const VERANTIS = { verantis: { active: true } }
const readRecord = async () => (await db.verantistransaction.orderBy('updated').last()) ?? null

test('Verantis: the fingerprints of a known request', () => {
  expect(buildVerantisRequest('529.982.247-25', CART)).toMatchObject({
    cartFingerprint: 'fdfb5371b623b21606b5c9d1055c36e0',
    requestFingerprint: '285fa625786b7b9b395b61668fc2d385',
  })
})

test('Verantis: a benefit holds for its cart only, and goes back to the club', async () => {
  const { portal, dispatch, fill, sale } = await openCounter(VERANTIS)
  const items = [
    { line: 1, discount_total: '1.00' },
    { line: '2', discount_total: '1.95', cashback: '0.35' },
  ]
  await portal.script({ path: '/verantis/validate', body: { verantis_transaction_id: 'V-1', items } })
  const texts = () => sale().promotionSumary[is.PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]
  await fill({ productList: CART })
  await dispatch(goToPayment())
  await dispatch(setVerantisIdentifier('529.982.247-25'))
  expect([sale().totalFinal, texts().length]).toEqual([26, 3])

  await dispatch(backToProductsFromPayment())
  await fill({ productList: [...sale().productList, makeLine()] })
  await dispatch(goToPayment())
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION)
  await dispatch(skipVerantisIdentifier())
  expect([sale().saleStatus, sale().totalFinal, texts()]).toEqual([is.STATUS_WAITING_PAYMENT_METHOD, 38.95, []])
  expect(await readRecord()).toMatchObject({ state: 'abandoned', operation: 'cancel', synchronization: 1 })
  await dispatch(synchronizeVerantisCancellation())
  expect(await readRecord()).toMatchObject({ synchronization: 2 })
  expect((await portal.calls('/synchronize/verantis'))[0]?.fields.verantis).toEqual([
    { verantis_transaction_id: 'V-1' },
  ])
})

test('Verantis: a changed cart is sent at the prices that its quantities earn now', async () => {
  const { dispatch, fill, sale } = await openCounter(VERANTIS)
  const productList = [1, 2].map(quantity => makeLine({ quantity, wholesale_price: 8, wholesale_quantity: 3 }))
  await fill({ productList, customerCpfCnpjPromotionAsked: true })
  await dispatch(applyWholesalePrices())
  await dispatch(setVerantisIdentifier(MEMBER))
  expect(sale().totalFinal).toBe(22.8)
  await dispatch(backToProductsFromPayment())
  await fill({ productList: sale().productList.map(line => ({ ...line, cancelled: line.quantity === 2 })) })
  await dispatch(goToPayment())
  await dispatch(setVerantisIdentifier(MEMBER))
  expect(sale().totalFinal).toBe(9.5)
})

test('Verantis: a billed budget gets only the discounts that it was not quoted with', async () => {
  const counter = await openCounter({ ...BUDGETS, ...VERANTIS })
  const { portal, dispatch, fill, sale } = counter
  const items = [1, 2].map(line => ({ line, discount_total: '2.00' }))
  await portal.script({ path: '/verantis/validate', times: 2, body: { verantis_transaction_id: 'V-1', items } })
  const identify = async () => {
    await dispatch(goToPayment())
    await dispatch(setVerantisIdentifier(MEMBER))
  }
  await fill({ productList: [makeLine()] })
  await identify()
  await fill({ operation: is.OPERATION_BUDGET })
  await payAndBillBudget(counter)
  await fill({ productList: [...sale().productList, makeLine({ idproduct: 'p2' })] })
  await identify()
  expect(sale().productList.map(line => line.total_promotion)).toEqual([2, 2])
})

test('Verantis: a refusal gets a new key; a stored sale holds the benefit until it is deleted', async () => {
  const { portal, dispatch, fill, sale, pay } = await openCounter(VERANTIS)
  await portal.script({ path: '/verantis/validate', status: 409 })
  await fill({ productList: CART, customerCpfCnpjPromotionAsked: true })
  expect(await dispatch(setVerantisIdentifier(MEMBER))).toBe(false)
  expect(sale().interactiveError).toContain('já foi utilizada com outro carrinho')
  expect(await dispatch(setVerantisIdentifier(MEMBER))).toBe(true)
  const calls = await portal.calls('/verantis/validate')
  expect(new Set(calls.map(call => call.headers['idempotency-key'])).size).toBe(2)

  await pay()
  const { iddocument = '', verantis_transaction_id } = (await db.document.toArray())[0] ?? {}
  expect(await readRecord()).toMatchObject({
    state: 'linked',
    iddocument,
    portalTransactionId: verantis_transaction_id,
  })
  await deleteDocumentWithLines(iddocument)
  expect(await readRecord()).toMatchObject({ state: 'validated', iddocument: null })
})

test('Verantis: a sale that could not be stored keeps its benefit for the next try', async () => {
  const { portal, dispatch, fill, pay } = await openCounter(VERANTIS)
  await fill({ productList: CART, customerCpfCnpjPromotionAsked: true })
  await dispatch(setVerantisIdentifier(MEMBER))
  vi.spyOn(db.documentpayment, 'bulkAdd').mockRejectedValueOnce(new Error('sem espaço'))
  await pay()
  expect(await readRecord()).toMatchObject({ state: 'abandoned' })
  await dispatch(finalizeSale())
  expect(await readRecord()).toMatchObject({ state: 'linked' })
  await dispatch(synchronizeVerantisCancellation())
  expect(await portal.calls('/synchronize/verantis')).toEqual([])
})

test('Verantis: an answer for a sale that has ended is cancelled, and the next sale stays as it is', async () => {
  const { portal, dispatch, fill, sale } = await openCounter(VERANTIS)
  await portal.script({ path: '/verantis/validate', delayMs: 1500 })
  await fill({ productList: CART, customerCpfCnpjPromotionAsked: true })
  const asked = dispatch(setVerantisIdentifier(MEMBER))
  await until(() => expect(sale().verantisTransaction).not.toBeNull())
  await dispatch(resetSaleState())
  await asked
  expect(sale().productList).toEqual([])
  expect(await readRecord()).toMatchObject({ state: 'abandoned', operation: 'cancel', synchronization: 1 })
})

function addMemberPromotion() {
  const rules = {
    conditions: JSON.stringify([{ rule: 'customer', way: 'fidelity_participant' }]),
    results: JSON.stringify([{ rule: 'document_discount', way: 'value', inputs: { value: 1 } }]),
  }
  return db.promotion.add({ idpromotion: 'p', name: 'Fiel', status: 'active', ...rules })
}

test('a promotion for members leaves with the member who was named at the payment', async () => {
  const { dispatch, fill, sale } = await openCounter({ fidelity: { active: true } })
  await addMemberPromotion()
  await fill({ productList: [makeLine()] })
  await dispatch(goToPayment())
  const totals: number[] = []
  // A guest is asked over the payment.
  for (const number of [MEMBER, CPF, MEMBER]) {
    await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
    await dispatch(confirmCustomerCpfCnpj(onlyNumbers(number)))
    totals.push(sale().totalFinal)
  }
  expect(totals).toEqual([9, 10, 9])
})

test("a second customer does not get the first one's VIP prices, even when the Portal fails", async () => {
  const { portal, dispatch, getState, fill, sale } = await openCounter({ vip: { active: true } })
  await fill({ productList: [makeLine({ vip_promotions: '[{"id":"a","mode":"price","value":8}]' })] })
  await dispatch(confirmFidelityCpfCnpj(MEMBER))
  expect(sale().totalFinal).toBe(8)
  expect(getState().HelperDialog.dialogs).toMatchObject([{ title: 'Cliente VIP', text: 'Cliente VIP: Joana Alves.' }])
  await portal.script({ path: '/customer/vip', body: { vip: 'talvez' } })
  await dispatch(confirmFidelityCpfCnpj(CPF))
  expect(sale()).toMatchObject({ totalFinal: 10, interactiveError: 'Houve uma falha ao consultar o cliente' })
})

type Counter = Awaited<ReturnType<typeof openCounter>>
const typeNumber =
  (saleStatus: is.SaleStatus) =>
  async ({ dispatch, fill }: Counter, number: string) => {
    await fill({ saleStatus, nextSaleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
    await dispatch(confirmCustomerCpfCnpj(number))
  }
async function findByName({ dispatch, fill, getState }: Counter, cpfcnpj: string) {
  await fill({ saleStatus: is.STATUS_SEARCHING_CUSTOMER })
  await dispatch(chooseSearchedCustomer((await searchCustomers({ cpfcnpj }))[0]))
  getState().HelperDialog.dialogs.at(-1)?.buttons?.at(-1)?.onClick?.()
  await until(() => expect(getState().SceneSale.customerName).toBe('Joana Alves'))
  await until(() => expect(isSaleCommandRunning(getState)).toBe(false))
}
test.each([
  ['that arrives on the way back to the payment', typeNumber(is.STATUS_WAITING_CUSTOMER_CPFCNPJ)],
  ['that a guest gets over the payment', typeNumber(is.STATUS_WAITING_PAYMENT_METHOD)],
  ['of a customer who is looked up at the payment', findByName],
])('a VIP price %s takes the place of the promotion on its line', async (_name, identify) => {
  const counter = await openCounter({ vip: { active: true } })
  const { dispatch, fill, sale } = counter
  const conditions = [{ rule: 'product_quantity', way: 'any_product', inputs: { operator: '>=', value: '1' } }]
  const results = [{ rule: 'product_condition_discount', way: 'value', inputs: { value: 1, quantity: 0 } }]
  const rules = { conditions: JSON.stringify(conditions), results: JSON.stringify(results) }
  await db.promotion.add({ idpromotion: 'p', name: 'p', status: 'active', ...rules })
  const vip_promotions = '[{"id":"a","mode":"price","value":8}]'
  await fill({ productList: [makeLine({ vip_promotions }), makeLine({ idproduct: 'p2' })] })
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(18)
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  await dispatch(confirmCustomerCpfCnpj(CPF))
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_SHOWING_PROMOTION_SUMARY, totalFinal: 18 })
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  await identify(counter, '24815360294')
  expect(sale().productList.map(line => line.total_promotion)).toEqual([2, 1])
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_SHOWING_PROMOTION_SUMARY, totalFinal: 17 })

  // The next customer gets the promotion on both lines again.
  await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ })
  await dispatch(confirmCustomerCpfCnpj(CPF))
  expect(sale().productList.map(line => line.total_promotion)).toEqual([1, 1])
})
