// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { buildCashierReport } from '@/cashier/books/buildCashierReport'
import { getCashBalance } from '@/cashier/books/getCashBalance'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { saveSaleDocument } from '@/payment/finalize/saveSaleDocument'
import { makeLine, makePayment, openTestSale, type TestSaleOptions } from '@/sale/engine/openTestSale'
import { OPERATION_SALE, OPERATION_SALE_RETURN } from '@/type/sale'
import { stubShell } from '../../../../standins/shell/stubShell'
import { addCalculatorExtraValue, setCalculatorQuantity } from './cashCalculator'
import { changeCashierRow, loadCashierOpenClose, updateCashierOpenClose } from './cashierOpenClose'
import { saveCashierOpenClose } from './saveCashierOpenClose'

const HOUR_MS = 3_600_000
/**
 * Negative hours lie in the past, so inHours(-1) is one hour ago.
 */
const inHours = (hours: number) => new Date(Date.now() + hours * HOUR_MS)
const CASH = {
  idpaymentmethod: 'cash',
  name: 'Dinheiro',
  type: 'cash',
  active: 1,
  cashieropen: 1,
  cashierclose: 1,
  autofilloncashierclose: 1,
}

/**
 * Opens a test terminal with the cashier on, and fiscal and synchronization off. A table named in
 * `records` replaces the default one whole, so `paymentmethod: []` leaves the terminal without
 * CASH.
 */
async function openScene(records: TestSaleOptions['records'] = {}, cashier = {}) {
  const terminal = await openTestSale({
    settings: {
      cashier: { active: true, activePortal: true, ...cashier },
      fiscal: { active: false },
      synchronization: { active: false },
    },
    records: { paymentmethod: [CASH], product: [{ idproduct: 'rice', name: 'Arroz' }], ...records },
  })
  const { dispatch, getState, sale } = terminal
  // Stores the sale as it stands at the moment of the call, under a fresh document id, so `fill`
  // has to come first.
  const store = (operation: typeof OPERATION_SALE | typeof OPERATION_SALE_RETURN) =>
    dispatch(
      saveSaleDocument({
        sale: sale(),
        operation,
        iddocument: crypto.randomUUID(),
        replacesStored: false,
        isReturnWithNfe: false,
      }),
    )
  return {
    ...terminal,
    store,
    scene: () => getState().SceneCashierOpenClose,
    dialog: () => getState().HelperDialog.dialogs[0],
  }
}

test('a clock that is corrected during the shift loses no sale and takes none from the shift before', async () => {
  // The shift opens one hour ahead of the present clock, as if the clock had been set back since.
  // One stored sale lies before that opening and one after it; the sale made below is stamped
  // before the opening, yet belongs to the shift.
  const sold = { earlier: inHours(0.5), own: inHours(1.5) }
  const rows = Object.entries(sold).map(([iddocument, created]) => ({ iddocument, created }))
  const { dispatch, getState, fill, store, scene } = await openScene({
    cashiercontrol: [{ idcashiercontrol: 'C', opened: inHours(1), iduser: 'ana' }],
    document: rows.map(row => ({ ...row, operation: 'sale', status: 'active', total_document: 7 })),
    documentpayment: rows.map(row => ({
      ...row,
      iddocumentpayment: row.iddocument,
      idpaymentmethod: 'cash',
      total_payment: 7,
    })),
  })
  await fill({ productList: [makeLine()], paymentList: [makePayment()] })
  await store(OPERATION_SALE)
  await dispatch(loadCashierOpenClose())
  // 7 from the sale after the opening plus 10 from the one just stored. Counting the earlier sale
  // too would give 24.
  expect(scene().paymentMethodList[0].value).toBe(17)
  // Kept so that the same operator can be put back before the next opening; without a logged user
  // the save returns without writing.
  const operator = storage.getItem('loggedUser') ?? ''
  await dispatch(saveCashierOpenClose())
  expect((await buildCashierReport(getState(), 'C')).join('')).toMatch(
    /Qtde de vendas: +2\n[\s\S]*Diferenca: +R\$ 0,00/,
  )

  storage.setItem('loggedUser', operator)
  await dispatch(loadCashierOpenClose())
  dispatch(changeCashierRow(0, { value: 50 }))
  // Work on the closed shift goes on after its save, so the new opening waits until that record
  // has reached this state.
  await expect.poll(async () => (await db.cashiercontrol.get('C'))?.synchronization).toBe(2)
  await dispatch(saveCashierOpenClose())
  // The balance is the 50 counted at the new opening, with nothing carried over from the 17 of the
  // closed shift.
  expect(await getCashBalance()).toBe(50)
})

test('the cash of a return is booked by the write that stores the return', async () => {
  const { fill, store } = await openScene({ cashiercontrol: [{ idcashiercontrol: 'C', opened: inHours(-1) }] })
  await fill({ operation: OPERATION_SALE_RETURN, returnType: 'cash', productList: [makeLine()] })
  const { document } = await store(OPERATION_SALE_RETURN)
  // Read without polling: the movement has to be there as soon as the store call resolves.
  expect(await db.cashiercontrolmovement.toArray()).toMatchObject([
    { amount: 10, description: `Devolução doc. #${document.document_number}` },
  ])
})

test('the computer goes off only once the Portal has the closing', async () => {
  const { dispatch, portal, dialog } = await openScene(
    { cashiercontrol: [{ idcashiercontrol: 'C', created: inHours(-1), opened: inHours(-1) }] },
    { askShutdownAfterClose: true },
  )
  stubShell(async () => undefined)
  // The first two attempts to send the closing are refused, so it reaches the Portal only if it is
  // sent again.
  await portal.script({ path: '/synchronize/cashiercontrol', status: 400, times: 2 })
  await dispatch(loadCashierOpenClose())
  // Left without await, because the question about the computer comes up while the closing runs
  // and the test has to answer it first.
  const closing = dispatch(saveCashierOpenClose())
  await expect.poll(() => dialog()?.text).toBe('Deseja desligar o computador?')
  dialog().buttons?.[1].onClick?.()
  await closing
  expect(await portal.records('cashiercontrol')).toMatchObject([{ closed: expect.any(String) }])
})

test('the correction takes the last closing of today, and adds the row of a method that joined since', async () => {
  const today = new Date()
  // The cashiers differ in id and closing time alone, so nothing else can decide which one is
  // picked. The observation is filled because a correction with a blank one is refused.
  const cashier = (idcashiercontrol: string, closed: Date) => ({
    idcashiercontrol,
    opened: inHours(-30),
    closed,
    observation: 'Troco',
    ...{ iduser: 'bia', user_name: 'Bia' },
  })
  const { dispatch, scene, dialog } = await openScene({ cashiercontrol: [cashier('yesterday', inHours(-25))] })
  const load = () => {
    // The flag has to be set before loading, in the order openClosingCorrection uses; it makes the
    // load look for a closing to correct.
    dispatch(updateCashierOpenClose({ pendingCorrection: true }))
    return dispatch(loadCashierOpenClose())
  }
  await load()
  // The flag is taken back even when nothing is found, so a later load is an ordinary one.
  expect([dialog().title, scene().pendingCorrection]).toEqual(['Nada para corrigir', false])
  // The later closing has the id that sorts first, and they are one millisecond apart: picking the
  // last by id would give `b-early`.
  await db.table('cashiercontrol').bulkAdd([cashier('a-late', today), cashier('b-early', new Date(Number(today) - 1))])
  await load()
  await dispatch(saveCashierOpenClose())
  // No counted rows were stored for either closing, so the cash row is the added one, with 0
  // rather than null, which the save would refuse.
  expect(await db.cashiercontrolpaymentmethod.toArray()).toMatchObject([
    { idcashiercontrol: 'a-late', operation: 'close', amount: 0 },
  ])
})

test('a new terminal opens no cashier before it knows what to count', async () => {
  // The empty list overrides the default CASH, which leaves no row to count.
  const { dispatch, dialog } = await openScene({ paymentmethod: [] })
  await dispatch(loadCashierOpenClose())
  expect([dialog().title, location.hash]).toEqual(['Formas de pagamento não recebidas', '#/Home'])
  // The methods arrive after the operator has been sent back to the home screen, hence the
  // polling.
  await expect.poll(() => db.paymentmethod.count()).toBeGreaterThan(0)
})

test('a payment method that the store withdrew during the shift is counted if it was paid with', async () => {
  // Both vouchers are withdrawn, but only `meal` is paid with, so `food` shows that an unused one
  // stays out of the count.
  const voucher = (idpaymentmethod: string) => ({ ...CASH, idpaymentmethod, type: 'voucher', active: 0 })
  const { dispatch, fill, store, scene } = await openScene({
    paymentmethod: [CASH, voucher('meal'), voucher('food')],
    cashiercontrol: [{ idcashiercontrol: 'C', opened: inHours(-1), iduser: 'ana' }],
  })
  await fill({ productList: [makeLine()], paymentList: [makePayment({ idpaymentmethod: 'meal' })] })
  await store(OPERATION_SALE)
  await dispatch(loadCashierOpenClose())
  const readRows = () => scene().paymentMethodList.map(({ idpaymentmethod, value }) => [idpaymentmethod, value])
  expect(readRows()).toEqual([
    ['cash', 0],
    ['meal', 10],
  ])
  await dispatch(saveCashierOpenClose())
  dispatch(updateCashierOpenClose({ pendingCorrection: true }))
  await dispatch(loadCashierOpenClose())
  // The correction reads the stored closing and has to show the withdrawn method again with its
  // 10.
  expect(readRows()).toEqual([
    ['cash', 0],
    ['meal', 10],
  ])
})

test('the count refuses what would pass its limit, and keeps the note of one real apart from the coin', async () => {
  const { dispatch, scene } = await openScene()
  // Quantities are keyed by the value in cents: 4999 notes of 200 make 999,800, while 5000 would
  // make 1,000,000 and are refused, leaving the 4999 in place.
  dispatch(setCalculatorQuantity('banknote', 20_000, '4999'))
  dispatch(setCalculatorQuantity('banknote', 20_000, '5000'))
  // The letter is dropped, so this is 12 coins of one real, and the total becomes 999,812.
  dispatch(setCalculatorQuantity('coin', 100, '1a2'))
  // Zero is not added, 188 would bring the total to exactly 1,000,000 and is refused, and 187.99
  // fits with 999,999.99.
  for (const amount of [0, 188, 187.99]) dispatch(addCalculatorExtraValue(amount))
  const { banknoteQuantities, coinQuantities, extraValues } = scene()
  expect([banknoteQuantities, coinQuantities, extraValues]).toEqual([{ 20000: 4999 }, { 100: 12 }, [187.99]])
})
