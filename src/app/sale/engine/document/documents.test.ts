/*
 * Runs the document commands of the sale engine against seeded records and checks the state of the
 * sale they leave behind. Each test opens its own sale with openTestSale, dispatches commands to
 * it and reads the outcome through sale(). The search tests set saleStatus first, since
 * searchDocuments is handed no more than the text. Ages are counted back from the present, so
 * shifts and search periods keep their distance on whatever day the tests run.
 */
import { expect, test } from 'vitest'
import { db } from '@/helper/Database'
import type { CashierControlRecord, DocumentRecord } from '@/type/database'
import type { FoundDocument } from '@/type/SceneSale'
import * as status from '@/type/sale'
import { cancelOpenSale } from '../cancellation/cancelOpenSale'
import { makeLine, openTestSale } from '../openTestSale'
import { updateSaleReducer } from '../state/updateSaleReducer'
import { billBudget } from './billBudget'
import { recoverCancelledSale, reloadItemsIntoSale } from './reloadSale'
import { confirmProductsForReturn, loadDocumentForReturn } from './saleReturn'
import { searchDocuments } from './searchDocuments'

const HOUR_MS = 60 * 60 * 1000
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS)

/**
 * The given fields are spread last and win over the defaults: an active sale of 30, made an hour
 * ago. The cast lets a test leave out what it does not need.
 */
const document = (fields: Partial<DocumentRecord>) =>
  ({ created: hoursAgo(1), status: 'active', operation: 'sale', total_document: 30, ...fields }) as DocumentRecord

test('a billed budget brings lines, payments and customer, each line with an identity', async () => {
  const budget = document({
    iddocument: 'b',
    operation: 'budget',
    document_number: 7,
    customer_cpf_cnpj: '11144477735',
  })
  // Price and ncm differ from the catalogue's 12 and 'new' on purpose: the quoted price must stay,
  // while the tax field must be refreshed.
  const line = { iddocument: 'b', idproduct: 'rice', product_name: 'Arroz', price: 10, unit: 'UN', ncm: 'old' }
  // The line with sequential 2 is stored first, so the expected order can only come from sorting.
  const { dispatch, sale } = await openTestSale({
    records: {
      document: [budget],
      documentproduct: [
        { ...line, iddocumentproduct: '2', sequential: 2, quantity: 1, total_discount: 1 },
        { ...line, iddocumentproduct: '1', sequential: 1, quantity: 2, complements: '{"Molho":{"Alho":{"price":1}}}' },
      ],
      documentpayment: [
        {
          iddocumentpayment: 'p',
          iddocument: 'b',
          paymentmethod_name: 'Dinheiro',
          paymentmethod_type: 'cash',
          total_payment: 9,
          total_received: 10,
          total_change: 1,
        },
      ],
      product: [{ idproduct: 'rice', active: 1, name: 'Arroz', price: 12, ncm: 'new' }],
    },
  })
  await dispatch(billBudget(budget))
  // The total is 2 x 10 for the first line plus 10 - 1 for the second, 29. At catalogue prices it
  // would be 35.
  expect(sale()).toMatchObject({
    operation: status.OPERATION_SALE,
    customerCpfCnpj: '111.444.777-35',
    budgetOringinId: 'b',
    totalFinal: 29,
    totalReceived: 10,
    productList: [{ quantity: 2, price: 10, ncm: 'new', complements: { Molho: {} } }, { quantity: 1 }],
    paymentList: [{ name: 'Dinheiro', type: 'cash', value: 9, received: 10, change: 1 }],
  })
  // A set drops duplicates, so two lines that shared an identity would give a size of 1.
  expect(new Set(sale().productList.map(each => each.internal_uuid)).size).toBe(2)
})

test('the number typed comes first, then the newest that begin with it or cost it', async () => {
  // The exact number 15 is the oldest of the expected hits and still has to lead. A total of 0.15
  // matches as 15 cents. Number 152 is left out for its age of 220 days, and 159 because it is a
  // budget.
  const documents = [
    document({ iddocument: 'fifteen', document_number: 15, created: hoursAgo(90) }),
    document({ iddocument: 'old', document_number: 150, created: hoursAgo(30) }),
    document({ iddocument: 'new', document_number: '00000151', created: hoursAgo(3) }),
    document({ iddocument: 'hundred', document_number: 1500, created: hoursAgo(2) }),
    document({ iddocument: 'cents', document_number: 8, total_document: 0.15 }),
    document({ iddocument: 'ancient', document_number: 152, created: hoursAgo(24 * 220) }),
    document({ iddocument: 'budget', document_number: 159, operation: 'budget' }),
  ]
  const { dispatch, sale } = await openTestSale({ records: { document: documents } })
  // The status has to be in place before the search, which takes from the state what kind of
  // document is wanted.
  dispatch(updateSaleReducer({ saleStatus: status.STATUS_SEARCHING_DOCUMENT_KITCHEN }))
  await dispatch(searchDocuments('15'))
  expect(sale().searchDocumentResult.map(found => found.iddocument)).toEqual(['fifteen', 'cents', 'hundred', 'old'])
})

test('with a cashier open, only his shift and the gap before it can be cancelled', async () => {
  // Without a closing hour the field is left out altogether, which is how a cashier that is still
  // open is stored.
  const cashier = (idcashiercontrol: string, opened: number, closed?: number) =>
    ({
      idcashiercontrol,
      opened: hoursAgo(opened),
      ...(closed && { closed: hoursAgo(closed) }),
    }) as CashierControlRecord
  // Yesterday's shift ran from 24 to 12 hours ago and today's began 8 hours ago. So 20 h lies in
  // the closed shift, 10 h in the gap, and 5 h and 1 h in the open one.
  const documents = [20, 10, 5, 1].map(hours =>
    document({ iddocument: `${hours} h`, document_number: hours, created: hoursAgo(hours) }),
  )
  const { dispatch, sale } = await openTestSale({
    settings: { cashier: { active: true } },
    records: { document: documents, cashiercontrol: [cashier('yesterday', 24, 12), cashier('today', 8)] },
  })
  dispatch(updateSaleReducer({ saleStatus: status.STATUS_SEARCHING_DOCUMENT_CANCELATION }))
  await dispatch(searchDocuments())
  expect(sale().searchDocumentResult.map(found => found.iddocument)).toEqual(['1 h', '5 h', '10 h'])
})

test('where operators change, each finds his own sales, and the first try of a sale that is still open is none', async () => {
  // Both sales are an hour old and lie within both open shifts, so nothing but iduser can tell
  // them apart.
  const sales = ['ana', 'caio'].map(iduser => document({ iddocument: iduser, iduser, document_number: 7 }))
  // Belongs to the right operator and the right shift; what sets it apart is synchronization 0 and
  // the lack of a document number.
  const firstTry = document({ iddocument: 'first try', iduser: 'caio', synchronization: 0 })
  const { dispatch, sale } = await openTestSale({
    settings: { cashier: { active: true, enableOperatorChange: true } },
    operator: { iduser: 'caio' },
    records: {
      document: [...sales, firstTry],
      cashiercontrol: [
        { idcashiercontrol: 'A', iduser: 'ana', opened: hoursAgo(8) },
        { idcashiercontrol: 'C', iduser: 'caio', opened: hoursAgo(4) },
      ],
    },
  })
  dispatch(updateSaleReducer({ saleStatus: status.STATUS_SEARCHING_DOCUMENT_CANCELATION }))
  await dispatch(searchDocuments())
  expect(sale().searchDocumentResult.map(found => found.iddocument)).toEqual(['caio'])
})

test('a return takes the chosen lines, with what they cost a VIP customer', async () => {
  const line = { iddocument: 's', idproduct: 'rice', product_name: 'Arroz', price: 10, unit: 'UN' }
  const { dispatch, sale } = await openTestSale({
    records: {
      documentproduct: [
        { ...line, iddocumentproduct: '1', sequential: 1, quantity: 3, vip_quantity: 3, total_vip_discount: 3 },
        { ...line, iddocumentproduct: '2', sequential: 2, quantity: 1 },
      ],
    },
  })
  // The document is passed in directly and never stored; only its lines are read from the
  // database.
  await dispatch(
    loadDocumentForReturn(document({ iddocument: 's', document_number: 4, id_vip_member: 'v' }) as FoundDocument),
  )
  // Nothing is chosen beforehand: the operator has to pick each line that comes back.
  expect(sale().productListForReturn.map(each => each.selected)).toEqual([false, false])

  // Takes one of the three units of the first line and leaves the second line out.
  const chosen = sale().productListForReturn.map((each, index) => ({ ...each, selected: index === 0, quantity: 1 }))
  dispatch(updateSaleReducer({ productListForReturn: chosen }))
  await dispatch(confirmProductsForReturn())
  // The base keeps the figures of the whole original line, 3 units with a discount of 3, although
  // one unit returns: its share of 1 can be worked out from them. The missing sale_key becomes
  // null.
  expect(sale()).toMatchObject({
    operation: status.OPERATION_SALE_RETURN,
    idVipMember: 'v',
    returnOriginDocument: { iddocument: 's', document_number: 4, sale_key: null },
    productList: [{ quantity: 1, sequential_origin: 1, vip_return_base: { vip_quantity: 3, total_vip_discount: 3 } }],
  })
})

test('a cancelled sale comes back once, without what the operator had given', async () => {
  const { dispatch, sale, fill } = await openTestSale({
    records: { product: [{ idproduct: 'rice', active: 1, name: 'Arroz', price: 10 }] },
  })
  // One line carries a discount of 4, the other was already cancelled; neither the discount nor
  // the cancelled line may come back.
  await fill({ productList: [makeLine({ total_discount: 4 }), makeLine({ cancelled: true })] })
  await dispatch(cancelOpenSale(null))
  await dispatch(recoverCancelledSale())
  // The total is 10 and not 6, so the discount is gone before the items are even loaded into the
  // sale.
  expect(sale()).toMatchObject({
    saleStatus: status.STATUS_VIEWING_DOCUMENT_RELOAD,
    reloadDocument: { total_document: 10 },
  })
  await dispatch(reloadItemsIntoSale())
  // An array in toMatchObject must match in length too, so the single empty object demands exactly
  // one line.
  expect(sale()).toMatchObject({ saleStatus: status.STATUS_WAITING_PRODUCT, totalFinal: 10, productList: [{}] })

  // With the sale emptied, a second recovery finds nothing to show and ends in the waiting status
  // instead of the viewing one.
  await fill({ productList: [] })
  await dispatch(recoverCancelledSale())
  expect(sale().saleStatus).toBe(status.STATUS_WAITING_PRODUCT)
  // The cancellation leaves one record, and recovering the sale neither removes it nor adds
  // another.
  expect(await db.suspiciousaction.count()).toBe(1)
})
