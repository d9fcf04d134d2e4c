// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import { readOpenCashierBalances } from './readCashierBalances'

/**
 * Months count from 0, so 11 is December. The shift opens at 8:00 and its sales are made at 10:00.
 */
const opened = new Date(2026, 11, 26, 8)
const later = new Date(2026, 11, 26, 10)
const CASH = { idpaymentmethod: 'cash' }

/**
 * The operation serves as the row's key too, so each one can occur once in the records; `movement`
 * does the same.
 */
const stated = (operation: string, amount: number) => ({
  idcashiercontrolpaymentmethod: operation,
  idcashiercontrol: 'C',
  operation,
  idpaymentmethod: 'cash',
  amount,
})
const movement = (operation: string, amount: number) => ({
  idcashiercontrolmovement: operation,
  idcashiercontrol: 'C',
  operation,
  idpaymentmethod: 'cash',
  amount,
})
const sale = (iddocument: string, fields: object) => ({
  iddocument,
  created: later,
  status: 'active',
  operation: 'sale',
  iduser: 'ana',
  ...fields,
})
/**
 * One payment per document, as it takes the document's id. The amount may be a number or text with
 * a decimal comma, and both have to be read.
 */
const paid = (iddocument: string, total_payment: number | string, created = later) => ({
  created,
  iddocumentpayment: iddocument,
  iddocument,
  idpaymentmethod: 'cash',
  total_payment,
})

/**
 * The payments differ in amount, so a wrong sum shows which one slipped in: 50 + 3 are the plain
 * sales, 7 the budget, and 5, 9, 11 and 13 must not count in any case.
 */
const RECORDS = {
  cashiercontrol: [{ idcashiercontrol: 'C', opened, iduser: 'ana', synchronization: 1 }],
  cashiercontrolpaymentmethod: [stated('open', 100), stated('close', 125)],
  cashiercontrolmovement: [movement('reinforcement', 20), movement('bleed', 30), movement('cash-refund', 10)],
  document: [
    sale('sold', {}),
    sale('cancelled', { status: 'cancelled' }),
    sale('budget', { operation: 'budget' }),
    sale('before', { created: new Date(Number(opened) - 1) }),
    sale('colleague', { iduser: 'caio' }),
    // A power cut before the sale had its number: it is still open, and may become one of the next shift.
    sale('interrupted', { synchronization: 0, document_group: 'G' }),
    sale('its services', {
      synchronization: 0,
      document_group: 'G',
      operation: 'service',
      document_number: '00300001',
    }),
  ],
  documentpayment: [
    paid('sold', '50,00'),
    paid('cancelled', 5),
    paid('budget', 7),
    // The payment of an earlier document, stamped a moment after it and so inside this shift.
    paid('before', 9, opened),
    paid('colleague', 3),
    paid('interrupted', 11),
    paid('its services', 13),
  ],
}

/**
 * 50 + 3 = 53 by default, 7 more with the budget merged in, and 50 once the 3 of the colleague is
 * left out.
 */
const CASES = [
  { name: 'sales of the shift count, budgets and cancelled ones do not', settings: {}, merge: false, sold: 53 },
  { name: 'a store may count budgets as sales', settings: {}, merge: true, sold: 60 },
  { name: 'each operator answers for his own sales', settings: { enableOperatorChange: true }, merge: false, sold: 50 },
]
for (const { name, settings, merge, sold } of CASES) {
  test(name, async () => {
    const cashier = { ...settings, mergeSaleAndBudget: merge }
    const { getState } = await openTestSale({ settings: { cashier }, records: RECORDS as never })
    const balance = (await readOpenCashierBalances(getState().HelperSettings))?.(CASH)
    // In the first case 100 + 53 + 20 - 30 - 10 = 133. The 125 stated at closing then gives a
    // difference of -8: negative means that money is short.
    const current = 100 + sold + 20 - 30 - 10
    expect(balance).toMatchObject({ open: 100, sale: sold, current, difference: 125 - current })
  })
}

// The result is null itself, not a function that returns zeros, which is why the cases above call
// it with `?.`.
test('without an open cashier there is no balance', async () => {
  const { getState } = await openTestSale()
  expect(await readOpenCashierBalances(getState().HelperSettings)).toBeNull()
})
