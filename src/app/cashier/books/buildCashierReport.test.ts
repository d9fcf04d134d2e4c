// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { buildCashierReport } from './buildCashierReport'

// Carla sells a product for 142.50 and a service for 23.75, paid with one card payment of 166.25.
// The report is expected to list two payments, so the single one is stored in two parts, and these
// must add up to 166.25 again, both in the payment details and for the seller.
test('with an alteration in the sale, payments and sellers add up to what was received', async () => {
  const { dispatch, fill, getState } = await openTestSale({
    settings: {
      general: { activeSellerControl: true, terminalNumber: 3 },
      serviceOrder: { active: true, posSale: true },
      cashier: { active: true, activePortal: true, printDetailedPaymentMethods: true },
      fiscal: { active: false },
      printer: { active: false },
    },
    records: {
      cashiercontrol: [{ idcashiercontrol: 'shift', opened: new Date(), created: new Date(), iduser: 'ana' }],
      paymentmethod: [{ idpaymentmethod: 'card', name: 'Credito', type: 'credit-card', active: 1 }],
      product: [
        { idproduct: 'jeans', name: 'Jeans', active: 1 },
        { idproduct: 'hem', name: 'Ajuste de barra', active: 1, item_kind: 'service' },
      ],
    },
  })
  const carla = { iduserseller: 'carla', userseller_name: 'Carla' }
  const card = { idpaymentmethod: 'card', name: 'Credito', type: 'credit-card', card_nsu: '4711', value: 166.25 }
  await fill({
    userSeller: { iduser: 'carla', name: 'Carla' },
    productList: [
      makeLine({ ...carla, idproduct: 'jeans', price: 142.5 }),
      makeLine({ ...carla, idproduct: 'hem', item_kind: 'service', price: 23.75 }),
    ],
    paymentList: [makePayment(card)],
  })
  // The report takes only the settings from the state, so the sale has to be stored before the
  // report can find it.
  expect(await dispatch(finalizeSale())).toBe(true)

  const report = (await buildCashierReport(getState(), 'shift', { reportText: true })).join('')
  expect(report).toMatch(/Total geral \(2 fin\.\): +R\$ 166,25/)
  // The pattern allows no colon between the heading and Carla, so hers must be the first row of
  // the section.
  expect(report).toMatch(/Total por vendedor[^:]+Carla: +R\$ 166,25/)
})

// Davi is stored first but Carla is expected first, because sellers are ordered by their total: 50
// before 30.
test('each seller has the payments of what he sold', async () => {
  const created = new Date()
  // The seller's name also serves as the id of the document and of the payment, which ties each
  // payment to one seller.
  const sell = (seller: string, total: number) => ({
    document: {
      ...{ iddocument: seller, created, status: 'active' as const, synchronization: 2 as const, operation: 'sale' },
      ...{ iduserseller: seller, userseller_name: seller, total_document: total, total_gross: total },
    },
    payment: {
      ...{ iddocumentpayment: seller, iddocument: seller, created, synchronization: 2 as const },
      ...{ idpaymentmethod: 'pix', paymentmethod_name: 'Pix', total_payment: total, total_received: total },
    },
  })
  const sales = [sell('Davi', 30), sell('Carla', 50)]
  // The shift opens at time zero, so both sales fall after its opening.
  const { getState } = await openTestSale({
    settings: { cashier: { active: true }, general: { activeSellerControl: true } },
    records: {
      cashiercontrol: [{ idcashiercontrol: 'shift', opened: new Date(0), created: new Date(0), iduser: 'ana' }],
      document: sales.map(({ document }) => document),
      documentpayment: sales.map(({ payment }) => payment),
    },
  })
  // Anything in angle brackets is removed, so that only white space is left between a name and its
  // amounts.
  const report = (await buildCashierReport(getState(), 'shift', { reportText: true })).join('').replace(/<.+?>/g, '')
  expect(report).toMatch(/Carla\s+Pix: +R\$ 50,00\s+Total: +R\$ 50,00\s+Davi\s+Pix: +R\$ 30,00\s+Total: +R\$ 30,00/)
})
