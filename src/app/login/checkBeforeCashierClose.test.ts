// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { appHistory } from '@/core/history'
import { openTestTerminal } from '@/sync/openTestTerminal'
import type { DocumentProductRecord, DocumentRecord } from '@/type/database'
import { checkBeforeCashierClose } from './checkBeforeCashierClose'

test('closing sends offline sales for as long as some get through, and only then asks', async () => {
  const { db, dispatch, getState, portal } = await openTestTerminal()
  onTestFinished(() => portal.close())
  const ids = Array.from({ length: 35 }, (_, index) => `sale-${index}`)
  const sale = { created: new Date(), status: 'active', operation: 'sale', synchronization: 1, total_document: 10 }
  await db.document.bulkAdd(
    ids.map(
      (iddocument, index) =>
        ({ ...sale, iddocument, model: '65', document_series: 1, document_number: index + 1 }) as DocumentRecord,
    ),
  )
  await db.documentproduct.bulkAdd(ids.map(id => ({ iddocumentproduct: id, iddocument: id }) as DocumentProductRecord))

  await portal.script({ path: '/synchronize/document', skip: 2, status: 500 })
  await dispatch(checkBeforeCashierClose())
  expect(getState().HelperDialog.dialogs).toMatchObject([{ text: expect.stringContaining('15 venda(s)') }])

  await dispatch(checkBeforeCashierClose())
  expect(await portal.records('document')).toHaveLength(35)
  expect(appHistory.location).toBe('/CashierOpenClose')
})
