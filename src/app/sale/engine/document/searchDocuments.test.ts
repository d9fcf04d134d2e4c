// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { CashierControlRecord, DocumentRecord } from '@/type/database'
import * as is from '@/type/sale'
import { searchDocuments } from './searchDocuments'

const HOUR_MS = 60 * 60 * 1000
/**
 * Ages count back from the real clock because the search cuts off by the current time; a fixed
 * date would one day fall outside its six months.
 */
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS)

/**
 * An active sale made an hour ago, unless `fields` says otherwise: it is spread last and so wins
 * over the defaults. There is no default number, so a test that needs a registered document has to
 * give one.
 */
const document = (fields: Partial<DocumentRecord>) =>
  ({ created: hoursAgo(1), status: 'active', operation: 'sale', total_document: 30, ...fields }) as DocumentRecord

test('those of the number typed come first, then the newest that begin with it or cost it', async () => {
  // For '15', 'fifteen' and 'nf-e' lead although they are 90 and 80 hours old, and 'cents' gets in
  // through its total of 0.15. The number of 'ancient' begins with 15 too, but 220 days lie beyond
  // the six months, and 'budget' is not a sale.
  const documents = [
    document({ iddocument: 'fifteen', document_number: 15, created: hoursAgo(90) }),
    document({ iddocument: 'nf-e', model: '55', document_number: 15, created: hoursAgo(80) }),
    document({ iddocument: 'old', document_number: 150, created: hoursAgo(30) }),
    document({ iddocument: 'new', document_number: '00000151', created: hoursAgo(3) }),
    document({ iddocument: 'hundred', document_number: 1500, created: hoursAgo(2) }),
    document({ iddocument: 'cents', document_number: 8, total_document: 0.15 }),
    document({ iddocument: 'ancient', document_number: 152, created: hoursAgo(24 * 220) }),
    document({ iddocument: 'budget', document_number: 159, operation: 'budget' }),
  ]
  const { dispatch, sale } = await openTestSale({ records: { document: documents } })
  // The status picks the filter, so it has to be set before the search starts.
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_SEARCHING_DOCUMENT_KITCHEN }))
  await dispatch(searchDocuments('15'))
  expect(sale().searchDocumentResult.map(found => found.iddocument)).toEqual([
    'fifteen',
    'nf-e',
    'cents',
    'hundred',
    'old',
  ])
})

test.each([false, true])(
  'a typed number takes the place of what was selected, which stays when the list is only read again (Portal: %s)',
  async searchDocumentsOnPortal => {
    // Ages run against the numbers: 1 is 19 hours old, 11 is 9 and 12 is 8. The exact match for
    // '1' is therefore the oldest of the three.
    const documents = [1, 11, 12].map(number =>
      document({ iddocument: `${number}`, document_number: number, created: hoursAgo(20 - number) }),
    )
    const settings = { saleReturn: { searchDocumentsOnPortal } }
    const { dispatch, sale, portal } = await openTestSale({ settings, records: { document: documents } })
    await portal.records('document', documents as never)
    const selected = () => sale().searchDocumentResult[sale().searchDocumentSelectedIndex ?? -1]?.iddocument
    dispatch(updateSaleReducer({ saleStatus: is.STATUS_SEARCHING_DOCUMENT_RETURN }))
    await dispatch(searchDocuments())
    // Nothing was selected before, so the selection falls back to index 0, the newest.
    expect(selected()).toBe('12')
    await dispatch(searchDocuments('1'))
    expect(selected()).toBe('1')
    const index = sale().searchDocumentResult.findIndex(({ iddocument }) => iddocument === '11')
    dispatch(updateSaleReducer({ searchDocumentSelectedIndex: index }))
    // Called without a text, the search keeps the '1' in the input line and finds the selection
    // again by `iddocument`, not by its index.
    await dispatch(searchDocuments())
    expect(selected()).toBe('11')
    // The touch counter's dialog opens with the whole list.
    await dispatch(searchDocuments(''))
    expect(selected()).toBe('11')
  },
)

test('with a cashier open, only his shift and the gap before it can be cancelled', async () => {
  const cashier = (idcashiercontrol: string, opened: number, closed?: number) =>
    ({
      idcashiercontrol,
      opened: hoursAgo(opened),
      ...(closed && { closed: hoursAgo(closed) }),
    }) as CashierControlRecord
  // 'yesterday' closed 12 hours ago and 'today' opened 8 hours ago. The sale of 10 hours ago lies
  // in the gap and is admitted; that of 20 hours ago belongs to the closed shift.
  const documents = [20, 10, 5, 1].map(hours =>
    document({ iddocument: `${hours} h`, document_number: hours, created: hoursAgo(hours) }),
  )
  const { dispatch, sale } = await openTestSale({
    settings: { cashier: { active: true, activePortal: true } },
    records: { document: documents, cashiercontrol: [cashier('yesterday', 24, 12), cashier('today', 8)] },
  })
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_SEARCHING_DOCUMENT_CANCELATION }))
  await dispatch(searchDocuments())
  expect(sale().searchDocumentResult.map(found => found.iddocument)).toEqual(['1 h', '5 h', '10 h'])
})

test('where operators change, each finds his own sales, and the first try of a sale that is still open is none', async () => {
  // Both sales have the same number and age and fall within both open shifts, so only `iduser`
  // tells them apart.
  const sales = ['ana', 'caio'].map(iduser => document({ iddocument: iduser, iduser, document_number: 7 }))
  // It is active and caio's own, so neither status nor operator keeps it out, only that it was
  // never registered.
  const firstTry = document({ iddocument: 'first try', iduser: 'caio', synchronization: 0 })
  const { dispatch, sale } = await openTestSale({
    settings: { cashier: { active: true, activePortal: true, enableOperatorChange: true } },
    operator: { iduser: 'caio' },
    records: {
      document: [...sales, firstTry],
      cashiercontrol: [
        { idcashiercontrol: 'A', iduser: 'ana', opened: hoursAgo(8) },
        { idcashiercontrol: 'C', iduser: 'caio', opened: hoursAgo(4) },
      ],
    },
  })
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_SEARCHING_DOCUMENT_CANCELATION }))
  await dispatch(searchDocuments())
  expect(sale().searchDocumentResult.map(found => found.iddocument)).toEqual(['caio'])
})
