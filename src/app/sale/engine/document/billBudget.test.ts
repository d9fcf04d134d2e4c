// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database'
import { finalizeSale } from '@/payment'
import type { DocumentRecord } from '@/type/database'
import { openTestSale } from '../openTestSale'
import { billBudget } from './billBudget'

const BUDGET = {
  iddocument: 'budget',
  created: new Date(),
  status: 'active',
  operation: 'budget',
  document_number: 7,
} as DocumentRecord
const CARD = { tefmodel: 'elgin', card_nsu: '000123', card_authorization_code: 'A1', type: 'credit-card' }

async function openBudgetPaidByCard() {
  const counter = await openTestSale({
    settings: { fiscal: { active: false }, printer: { active: false } },
    records: {
      document: [BUDGET],
      documentproduct: [
        {
          iddocumentproduct: '1',
          iddocument: 'budget',
          sequential: 1,
          idproduct: 'rice',
          product_name: 'Arroz',
          price: 10,
          quantity: 2,
        },
      ],
      documentpayment: [
        {
          iddocumentpayment: '1',
          iddocument: 'budget',
          created: new Date(),
          idpaymentmethod: 'credit',
          paymentmethod_name: 'Crédito',
          paymentmethod_type: 'credit-card',
          total_payment: 20,
          total_received: 20,
          total_change: 0,
          ...CARD,
        },
      ],
      product: [{ idproduct: 'rice', name: 'Arroz', active: 1 }],
    },
  })
  window.history.pushState(null, '', '/Sale')
  return counter
}

test('a budget paid by card becomes a sale with that payment, and is closed', async () => {
  const { dispatch } = await openBudgetPaidByCard()
  await dispatch(billBudget(BUDGET))
  expect(await dispatch(finalizeSale())).toBe(true)
  const documents = await db.document.toArray()
  expect(documents.map(({ operation, status }) => `${operation} ${status}`).sort()).toEqual([
    'budget cancelled',
    'sale active',
  ])
  const iddocument = documents.find(({ operation }) => operation === 'sale')?.iddocument ?? ''
  expect(await db.documentpayment.where({ iddocument }).toArray()).toMatchObject([
    { paymentmethod_name: 'Crédito', paymentmethod_type: 'credit-card', total_payment: 20, card_nsu: '000123' },
  ])
})

test('pressed twice, or chosen again, a budget is billed once', async () => {
  const { dispatch, sale } = await openBudgetPaidByCard()
  await Promise.all([dispatch(billBudget(BUDGET)), dispatch(billBudget(BUDGET))])
  await dispatch(billBudget(BUDGET))
  expect(sale()).toMatchObject({ totalFinal: 20, totalReceived: 20 })
  expect(sale().interactiveError).toContain('já efetiva um orçamento')
})
