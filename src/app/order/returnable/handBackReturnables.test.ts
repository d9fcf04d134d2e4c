/*
 * Checks that the search for a returnable receipt is refused while a local sale that used it waits
 * for synchronization, and goes through once that sale is marked as sent.
 */
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import { SYNCHRONIZATION_SENT, SYNCHRONIZATION_WAITING } from '@/type/database'
import { searchReturnableReceipt } from './handBackReturnables'
import { setRoutineReturnable } from './returnableRoutine'

test.each([
  { state: 'is still here', synchronization: SYNCHRONIZATION_WAITING, offered: 0 },
  { state: 'reached the Portal', synchronization: SYNCHRONIZATION_SENT, offered: 1 },
])('a receipt whose bottles paid a sale that $state offers $offered records', async ({ synchronization, offered }) => {
  const returnable_data = JSON.stringify([{ sequential: 1001, idproduct: 'vasilhame-600', quantity: 6, used: 4 }])
  const sale = { iddocument: 'sold', status: 'active', synchronization, returnable_data } as const
  const { dispatch, getState } = await openTestSale({ records: { document: [sale] } })
  // The leading zeros are deliberate input: the stored sequential is the number 1001, so the sale
  // is found only if both are compared as numbers.
  dispatch(setRoutineReturnable({ sequential: '00001001' }))
  await dispatch(searchReturnableReceipt())
  expect(getState().SceneRoutineReturnable.productListOut).toHaveLength(offered)
  // A refusal gives no records and one dialog, a success one record and no dialog.
  expect(getState().HelperDialog.dialogs).toHaveLength(1 - offered)
})
