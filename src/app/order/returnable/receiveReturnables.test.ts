/*
 * Checks that a reception whose save fails keeps its entered lines and shows the message of the
 * answer, so that nothing has to be typed again.
 */
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { ProductRecord } from '@/type/database'
import { confirmReturnableReceipt } from './receiveReturnables'
import { setRoutineReturnable } from './returnableRoutine'

test('a reception that is refused keeps its lines', async () => {
  const { dispatch, getState, portal } = await openTestSale()
  const product = { idproduct: 'vasilhame-600', name: 'VASILHAME' } as ProductRecord
  const line = { product, plucode: '', productname: 'VASILHAME', quantity: 6, note: '' }
  dispatch(setRoutineReturnable({ productListIn: [line] }))
  // The scripted 409 sends confirmReturnableReceipt into its catch, past the reset that would
  // empty productListIn.
  await portal.script({ path: '/returnablecontrol/save', status: 409, message: 'Recusado.' })
  await dispatch(confirmReturnableReceipt())
  expect(getState().SceneRoutineReturnable.productListIn).toEqual([line])
  expect(getState().HelperDialog.dialogs[0]?.text).toBe('Recusado.')
})
