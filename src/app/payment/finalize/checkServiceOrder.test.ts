/*
 * Runs the service order check against a test database seeded with unsent documents. It expects
 * either a quiet finish or a refusal whose message contains the given Portuguese text.
 */
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import { OPERATION_BUDGET, OPERATION_SALE } from '@/type/sale'
import { checkServiceOrder } from './checkServiceOrder'
import type { SaleToStore } from './saveSaleDocument'

/**
 * The documents share group 'g', so 'half' is excused when 'own', the document being finalized, is
 * stored beside it. With 'other' alone nothing is stored under 'own', no group is known, and the
 * sale is refused.
 */
const waiting = (iddocument: string) => ({
  iddocument,
  synchronization: 0 as const,
  id_service_order: 'os',
  document_group: 'g',
})

test.each([
  { name: 'the two documents of its own first try', document: [waiting('own'), waiting('half')], says: null },
  { name: "another sale's unsent document", document: [waiting('other')], says: 'já foi cobrada neste caixa' },
  { name: 'a budget without payment', operation: OPERATION_BUDGET, document: [], says: 'só pode ser cobrada' },
] as const)('a service order is finalized or not: $name', async ({ document, says, ...given }) => {
  const { getState, sale } = await openTestSale({ records: { document: [...document] } })
  const toStore: SaleToStore = {
    sale: { ...sale(), serviceOrder: { idserviceorder: 'os', code: 42 } },
    operation: given.operation ?? OPERATION_SALE,
    iddocument: 'own',
    replacesStored: true,
    isReturnWithNfe: false,
  }
  const checked = checkServiceOrder(toStore, getState().HelperSettings)
  await (says ? expect(checked).rejects.toThrow(says) : expect(checked).resolves.toBeUndefined())
})
