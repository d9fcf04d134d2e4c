// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { sleep } from '@/helper/Function/sleep'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleCommandRunning } from '@/sale/engine/state/runSaleCommand'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { prepareSavedSale, restoreSavedSale } from './restoreSavedSale'

const NO_BUDGET = { ...DEFAULT_SETTINGS.budget, active: false }
const BUDGET = { ...DEFAULT_SETTINGS.budget, active: true }

test('a restored sale waits for nobody who is gone', () => {
  const CASES = [
    [is.STATUS_WAITING_PAYMENT_PROCESSING, is.STATUS_WAITING_PAYMENT_METHOD],
    [is.STATUS_VERIFYING_COVENANT_CPFCNPJ, is.STATUS_WAITING_PAYMENT_METHOD],
    [is.STATUS_WAITING_PAYMENT_VALUE, is.STATUS_WAITING_PAYMENT_VALUE],
    [is.STATUS_CANCELLING_PRODUCT, is.STATUS_CANCELLING_PRODUCT],
    ['STATUS_OF_ANOTHER_VERSION' as is.SaleStatus, is.STATUS_WAITING_PRODUCT],
  ] as const
  for (const [saleStatus, expected] of CASES) {
    const saved = { saleStatus, loading: true, tefCancelableWaiting: true, showingDocumentFinder: true }
    expect(prepareSavedSale(saved, { budget: NO_BUDGET })).toMatchObject({
      saleStatus: expected,
      loading: false,
      tefCancelableWaiting: false,
      showingDocumentFinder: false,
    })
  }
})

test('a sale that an older version stored is still the same one', () => {
  const saved = { verantisSessionKey: 'b5f1', productList: [makeLine()] }
  expect(prepareSavedSale(saved, { budget: NO_BUDGET })).toMatchObject({ saleKey: 'b5f1' })
  expect(prepareSavedSale(saved, { budget: NO_BUDGET })).not.toHaveProperty('verantisSessionKey')
})

test('a restored sale with lines stays what it was; an empty one begins as the shop begins', () => {
  const [budget, sale, giveBack] = [is.OPERATION_BUDGET, is.OPERATION_SALE, is.OPERATION_SALE_RETURN] as const
  const CASES = [
    { saved: { operation: budget, productList: [makeLine()] }, settings: BUDGET, operation: budget },
    { saved: { operation: budget, productList: [makeLine()] }, settings: NO_BUDGET, operation: sale },
    { saved: { operation: sale }, settings: { ...BUDGET, keepOnlyBudgetWorking: true }, operation: budget },
    { saved: { operation: giveBack }, settings: { ...BUDGET, keepOnlyBudgetWorking: true }, operation: giveBack },
  ]
  for (const { saved, settings, operation } of CASES) {
    expect(prepareSavedSale(saved, { budget: settings }).operation).toBe(operation)
  }
})

test.each([is.STATUS_WAITING_CONSULT_PRICE, is.STATUS_WAITING_PRESALE_IDENTIFICATOR])(
  'a terminal that began with %s sells once its settings say so',
  async first => {
    const { dispatch, sale } = await openTestSale()
    storage.setItem('lastSceneSaleState', JSON.stringify({ saleStatus: first, initialSaleStatus: first }))
    dispatch(restoreSavedSale())
    await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
    expect(sale().initialSaleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  },
)

test('a shop that sells on comandas only begins with their question, unless the power took an open bill', async () => {
  const { dispatch, sale } = await openTestSale({
    settings: { presale: { active: true, keepOnlyPreSaleWorking: true } },
  })
  const saveLines = (count: number) => {
    const productList = Array.from({ length: count }, () => makeLine())
    storage.setItem('lastSceneSaleState', JSON.stringify({ saleStatus: is.STATUS_WAITING_PRODUCT, productList }))
  }
  saveLines(2)
  dispatch(restoreSavedSale())
  await expect.poll(() => [sale().saleStatus, sale().totalFinal]).toEqual([is.STATUS_WAITING_PRODUCT, 20])
  saveLines(0)
  dispatch(restoreSavedSale())
  await expect.poll(() => [sale().saleStatus, sale().totalFinal]).toEqual([is.STATUS_WAITING_PRESALE_IDENTIFICATOR, 0])
})

const OWN = makePayment({ value: 5 })
test.each([
  { saleModel: is.SALEMODEL_PRICECHECKER, payment: OWN, isUndone: true },
  { saleModel: is.SALEMODEL_PRICECHECKER, payment: null, isUndone: true },
  { saleModel: is.SALEMODEL_PRESALECOLLECTOR, payment: OWN, isUndone: true },
  {
    saleModel: is.SALEMODEL_PRESALECOLLECTOR,
    payment: { ...OWN, from_presale: true },
    isComanda: true,
    isUndone: false,
  },
  { saleModel: is.SALEMODEL_CATEGORIZED, payment: OWN, isUndone: false },
] as const)('an open sale under $saleModel is undone and recorded: $isUndone', async testCase => {
  const { saleModel, payment, isUndone } = testCase
  const { dispatch, sale, getState } = await openTestSale({ settings: { general: { saleModel } } })
  const saved = {
    saleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
    productList: [makeLine()],
    paymentList: payment ? [payment] : [],
    selectedPreSale: 'isComanda' in testCase ? { idpresale: 'c' } : null,
  }
  storage.setItem('lastSceneSaleState', JSON.stringify({ ...saved, totalRemaining: 5 }))
  dispatch(restoreSavedSale())
  const isKept = saleModel === is.SALEMODEL_CATEGORIZED
  await expect.poll(() => isSaleCommandRunning(getState)).toBe(false)
  await expect.poll(() => sale().productList).toHaveLength(isKept ? 1 : 0)
  const records = (await db.suspiciousaction.toArray()).map(({ actiontype }) => actiontype)
  expect(records.includes('cancel-unfinished-sale')).toBe(isUndone)
  // Once it is a counter again, it begins with a product.
  if (!isKept) expect(sale().initialSaleStatus).toBe(sale().saleStatus)
})

test.each([
  { name: 'left alone', edit: (text: string) => text, records: [] },
  { name: 'made cheaper', edit: (text: string) => text.replace('"price":10', '"price":0.5'), records: ['changed'] },
  { name: 'left without its seal', edit: (text: string) => text.replace(/,"seal":"\w+"/, ''), records: ['changed'] },
  { name: 'taken away', edit: () => null, records: ['missing'] },
  { name: 'replaced by an older, empty one', edit: () => '{"productList":[]}', records: ['missing'] },
])('a sale that was $name while the program was closed leaves $records', async ({ edit, records }) => {
  const { dispatch, fill } = await openTestSale()
  await fill({ productList: [makeLine({ price: 10, product_name: 'Pão "de queijo" ç' }), makeLine({ price: 14.5 })] })
  const [saved, attempt] = ['lastSceneSaleState', 'saleAttempt'].map(key => storage.getItem(key) ?? '')
  expect(saved).toContain('"price":10')

  // The next start knows the sale from the disk alone.
  await dispatch(resetSaleState())
  storage.setItem('saleAttempt', attempt)
  const edited = edit(saved)
  if (edited === null) storage.removeItem('lastSceneSaleState')
  else storage.setItem('lastSceneSaleState', edited)
  dispatch(restoreSavedSale())
  const listRecords = async () => (await db.suspiciousaction.toArray()).map(({ actiontype }) => actiontype)
  await expect.poll(listRecords).toEqual(records.map(fault => `saved-sale-${fault}`))
  dispatch(restoreSavedSale())
  await sleep(50)
  expect(await listRecords()).toHaveLength(records.length)
})
