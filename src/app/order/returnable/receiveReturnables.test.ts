import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { ProductRecord } from '@/type/database'
import { confirmReturnableReceipt } from './receiveReturnables'
import { setRoutineReturnable } from './returnableRoutine'

test.each([
  { name: 'loses its answer', rule: { lose: true }, isOpen: true },
  { name: 'is refused', rule: { status: 409, message: 'Recusado.' }, isOpen: false },
])('a reception that $name keeps its lines; only an open outcome leads to the history', async ({ rule, isOpen }) => {
  const { dispatch, getState, portal } = await openTestSale()
  const product = { idproduct: 'vasilhame-600', name: 'VASILHAME' } as ProductRecord
  const line = { product, plucode: '', productname: 'VASILHAME', quantity: 6, note: '' }
  dispatch(setRoutineReturnable({ productListIn: [line] }))
  await portal.script({ path: '/returnablecontrol/save', ...rule })
  await dispatch(confirmReturnableReceipt())
  expect(getState().SceneRoutineReturnable.productListIn).toEqual([line])
  expect(getState().HelperDialog.dialogs[0]?.text?.includes('veja no histórico')).toBe(isOpen)
})
