// @vitest-environment jsdom
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { sumBy, sumOf } from '@/helper/Function/lists'
import { getDocumentGroupTefPayments } from '@/payment/records/documentGroup'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { toCents } from '@/sale/totals/splitCents'
import type { SalePayment } from '@/type/SalePayment'
import { checkDocumentAddsUp } from './checkDocumentAddsUp'
import { finalizeSale } from './finalizeSale'
import { reconcileItemTotals } from './reconcileItemTotals'
import type { DocumentWithRows } from './splitByKind'
import { splitPaymentsByKind } from './splitPaymentsByKind'

/**
 * Nothing is tendered beyond the value, so the tables below test only how values divide; change
 * has a test of its own further down.
 */
const pay = (value: number, indivisible = false) => ({ value, received: value, change: 0, indivisible })

// In the first row goods take 35 of 50, so the payments give 35 × 30 / 50 = 21 and 35 × 20 / 50 =
// 14. In the third the voucher's 25 fits the goods' 35 less 5, which leaves 5 for the other
// payment. In the last, 15 is more than the goods' 10, so the voucher moves to the services.
test.each([
  { name: 'in proportion', payments: [pay(30), pay(20)], totals: [35, 15], products: [21, 14] },
  {
    name: 'odd cents to the earlier',
    payments: [pay(0.01), pay(0.01), pay(0.01)],
    totals: [0.02, 0.01],
    products: [0.01, 0.01, 0],
  },
  { name: 'a voucher whole', payments: [pay(25), pay(25, true)], totals: [30, 20], products: [5, 25] },
  { name: 'a voucher to the services', payments: [pay(15, true), pay(15)], totals: [10, 20], products: [0, 10] },
])('payments are divided: $name', ({ payments, totals: [goods, services], products }) => {
  // A payment that pays no goods has a null product half, which the table writes as 0.
  expect(splitPaymentsByKind(payments, goods, services).map(({ product }) => product?.value ?? 0)).toEqual(products)
})

test('the halves add up to their payments and to their documents', () => {
  // Six payments of 2,000,000 cents keep weight times goods near 2.4e13, below the limit at which
  // splitPaymentsByKind refuses, so each generated case must divide.
  const amounts = fc.array(fc.integer({ min: 1, max: 2_000_000 }), { minLength: 1, maxLength: 6 })
  fc.assert(
    fc.property(amounts, fc.nat(), (cents, seed) => {
      // The remainder runs from 0 to the whole sum, which lets sales of services only and of goods
      // only turn up too.
      const goods = seed % (sumOf(cents) + 1)
      const shares = splitPaymentsByKind(
        cents.map(one => pay(one / 100)),
        goods / 100,
        (sumOf(cents) - goods) / 100,
      )
      expect(shares.map(({ product, service }) => toCents(product?.value) + toCents(service?.value))).toEqual(cents)
      // With each payment whole and the goods exact, the services' sum can't be off either.
      expect(sumBy(shares, ({ product }) => toCents(product?.value))).toBe(goods)
    }),
  )
})

test('a missing cent goes to the largest line; more than one a line is refused, either way', () => {
  const lines = [{ total_item: 10 }, { total_item: 15 }]
  expect(reconcileItemTotals(lines, 25.01)).toEqual([{ total_item: 10 }, { total_item: 15.01 }])
  // Both totals are three cents away from 25, one more than two lines can absorb at a cent each.
  for (const total of [25.03, 24.97]) expect(() => reconcileItemTotals(lines, total)).toThrow('A soma dos itens')
})

/** Labour for 20,00 and parts for 30,00. */
async function finalizeWorkshopSale(paymentList: SalePayment[], documentSeries65: number | null = 1) {
  window.history.pushState(null, '', '/Sale')
  const { dispatch, fill, sale } = await openTestSale({
    settings: {
      store: { stateCode: '35', cnpj: '11.222.333/0001-81' },
      fiscal: { active: true, documentSeries65, nextDocumentNumber65: 1 },
      printer: { active: false },
      serviceOrder: { active: true, posSale: true },
    },
    records: {
      product: [
        { idproduct: 'rice', name: 'Peça', active: 1 },
        { idproduct: 'labour', name: 'Mão de obra', active: 1, item_kind: 'service' },
      ],
    },
  })
  // Labour comes first in the cart, so the goods line has to be renumbered. The payments handed in
  // must total 50, or the division throws.
  await fill({ productList: [makeLine({ idproduct: 'labour', price: 20 }), makeLine({ price: 30 })], paymentList })
  return { isStored: await dispatch(finalizeSale()), sale }
}

test('parts and labour become two documents, and the change stays with the parts', async () => {
  const { sale } = await finalizeWorkshopSale([makePayment({ value: 50, received: 60, change: 10 })])
  // Ordering by operation puts 'sale' before 'service', which is what makes this destructuring
  // name the right documents.
  const [goods, services] = await db.document.orderBy('operation').toArray()
  // The goods' share of the payment is 30, and the 10 of change is added to what they received:
  // 40. The services get exactly 20.
  expect(goods).toMatchObject({
    operation: 'sale',
    document_number: 1,
    total_document: 30,
    total_received: 40,
    total_change: 10,
  })
  expect(services).toMatchObject({
    iddocument: sale().idDocumentService,
    document_group: goods.document_group,
    total_document: 20,
    total_change: 0,
  })
  expect(services.synchronization).not.toBe(0)
  const [whole, half] = await Promise.all(
    [goods, services].map(({ iddocument }) => db.documentpayment.get({ iddocument })),
  )
  // The product half carries the 50 that was really charged beside its own 30; the shared
  // reference lets the two rows be recognised as one payment.
  expect(whole).toMatchObject({ total_payment: 30, total_transaction: 50, split_reference: expect.any(String) })
  expect(half).toMatchObject({ total_payment: 20, split_reference: whole?.split_reference })
  // The key itself must be gone: a second row naming the whole could be taken for another 50 to
  // give back.
  expect(half).not.toHaveProperty('total_transaction')
  expect((await db.documentproduct.toArray()).map(({ sequential }) => sequential)).toEqual([1, 1])
})

test('a card that paid another comanda as well goes back once, with what it paid here', async () => {
  // This reference comes from an earlier division. Since 50 covers both goods and services here,
  // both halves get a fresh one in its place.
  const card = { tefmodel: 'elgin', card_nsu: '123', split_reference: 'comanda-12' }
  await finalizeWorkshopSale([makePayment({ value: 50, type: 'credit-card', ...card })])
  const reversed = await getDocumentGroupTefPayments(await db.document.toArray())
  expect(reversed).toMatchObject([{ card_nsu: '123', total_payment: 50 }])
})

test('a document that its lines or its payments miss by a cent is refused; a budget may be unpaid', async () => {
  await finalizeWorkshopSale([makePayment({ value: 50, received: 60, change: 10 })])
  const [document] = await db.document.orderBy('operation').toArray()
  const lines = await db.documentproduct.where({ iddocument: document.iddocument }).toArray()
  const [payment] = await db.documentpayment.where({ iddocument: document.iddocument }).toArray()
  // Returns a function for toThrow to call, with one part swapped in a document that is otherwise
  // valid.
  const check = (change: Partial<DocumentWithRows>) => () =>
    checkDocumentAddsUp({ document, lines, payments: [payment], ...change })
  expect(check({})).not.toThrow()
  // 40 received less 10.01 of change leaves 29.99 against a document of 30.
  expect(check({ payments: [{ ...payment, total_change: 10.01 }] })).toThrow('sem o troco, somam R$ 29,99')
  expect(check({ lines: [{ ...lines[0], total_item: 29.99 }] })).toThrow('Os itens somam R$ 29,99')
  expect(check({ document: { ...document, operation: 'budget' }, payments: [] })).not.toThrow()
})

test('a voucher that fits neither document stores nothing', async () => {
  // The voucher's 40 exceeds both the goods' 30 and the services' 20, and a voucher is never
  // divided. The cart must keep its two lines so that the operator can pay in another way.
  const { isStored, sale } = await finalizeWorkshopSale([makePayment({ value: 40, type: 'exchange' }), makePayment()])
  expect([isStored, await db.document.count(), sale().productList.length]).toEqual([false, 0, 2])
})
