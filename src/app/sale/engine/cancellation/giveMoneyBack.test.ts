// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import type { DocumentPaymentRecord, DocumentRecord, PaymentMethodRecord } from '@/type/database'
import { decodePrintout } from '../../../../../standins/printer/decodePrintout'
import { stubShell } from '../../../../../standins/shell/stubShell'
import { cancelFinishedDocument } from './cancelFinishedDocument'
import { cancelOpenSale } from './cancelOpenSale'

beforeEach(() => window.history.pushState(null, '', '/Sale'))

const CASH: PaymentMethodRecord = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash' }
const PIX: PaymentMethodRecord = { idpaymentmethod: 'pix', active: 1, name: 'Pix', type: 'pix' }
const ACCOUNT: PaymentMethodRecord = { idpaymentmethod: 'account', active: 1, name: 'Convênio', type: 'covenant' }

async function openCounter(records: object = {}) {
  const jobs: string[] = []
  stubShell(async (name, data) => void (name === 'print_raw' && jobs.push((data as { bytes: string }).bytes)))
  const printer = { active: true, model: 'escpos', connection: 'network', address: '10.0.0.9', columns: 48 } as const
  const counter = await openTestSale({
    settings: { cashier: { active: false }, printer },
    records: { paymentmethod: [CASH, PIX, ACCOUNT], ...records },
  })
  const countPulses = () =>
    jobs.filter(job => decodePrintout(Buffer.from(job, 'latin1')).lines.join() === '[gaveta 2]').length
  return { ...counter, countPulses, notices: () => counter.getState().HelperDialog.dialogs.map(({ text }) => text) }
}

const pay = ({ idpaymentmethod, name, type }: PaymentMethodRecord, value: number) =>
  makePayment({ idpaymentmethod, name: name ?? '', type: type ?? '', value })

test.for([
  {
    payments: [pay(PIX, 15), pay(CASH, 12), pay(CASH, 8)],
    text: /15,00<\/b> \(Pix\)<br><b>.*20,00<\/b> \(Din/,
    pulses: 1,
  },
  { payments: [pay(PIX, 15), pay(ACCOUNT, 5)], text: /^<b>R\$.15,00<\/b> \(Pix\)$/, pulses: 0 },
  { payments: [pay(ACCOUNT, 5), { ...pay(PIX, 5), tefmodel: 'sitef' }], text: null, pulses: 0 },
])('of an open sale the customer gets back $text', async ({ payments, text, pulses }) => {
  const { dispatch, fill, notices, countPulses } = await openCounter()
  await fill({ productList: [makeLine({ price: 100 })], paymentList: payments })
  await dispatch(cancelOpenSale(null))
  expect(notices()).toEqual(text ? [expect.stringMatching(text)] : [])
  await vi.waitFor(() => expect(countPulses()).toBe(pulses))
})

test("a cancelled sale gives its order's deposit back in cash, on the cashier's books", async () => {
  const document = { iddocument: 'D', created: new Date(), status: 'active', operation: 'sale', document_number: 7 }
  const payment = { iddocumentpayment: 'P', iddocument: 'D', id_customer_order: '302', paymentmethod_name: 'Sinal' }
  const { dispatch, notices } = await openCounter({
    document: [document as DocumentRecord],
    documentpayment: [
      { ...payment, paymentmethod_type: 'customer-order', total_payment: 400 } as DocumentPaymentRecord,
    ],
    cashiercontrol: [{ idcashiercontrol: 'C', opened: new Date(0), created: new Date(0) }],
  })
  await dispatch(
    saveSettings({ cashier: { active: true, activePortal: true, blockCancelSaleOutsideOpenedCashier: false } }),
  )
  await dispatch(cancelFinishedDocument(document as DocumentRecord, null))
  expect(notices()).toEqual([expect.stringContaining('400,00</b> em dinheiro')])
  expect(await db.cashiercontrolmovement.toArray()).toMatchObject([{ operation: 'cash-refund', amount: 400 }])
})

test('a cancelled cash sale opens the drawer', async () => {
  const document = { iddocument: 'D', created: new Date(), status: 'active', operation: 'sale', total_document: 30 }
  const payment = { iddocumentpayment: 'P', iddocument: 'D', idpaymentmethod: 'cash', paymentmethod_name: 'Dinheiro' }
  const { dispatch, notices, countPulses } = await openCounter({
    document: [document as DocumentRecord],
    documentpayment: [{ ...payment, paymentmethod_type: 'cash', total_payment: 30 } as DocumentPaymentRecord],
  })
  await dispatch(cancelFinishedDocument(document as DocumentRecord, null))
  await vi.waitFor(() => expect(countPulses()).toBe(1))
  expect(notices()).toEqual([expect.stringContaining('30,00</b> (Dinheiro)')])
})
