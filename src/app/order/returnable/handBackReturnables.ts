/** A customer takes back the packaging that no sale used. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { fetchReturnableReceipt, postReturnableHandBack } from '@/order/portal/returnableCalls'
import { resetRoutineReturnable, setRoutineReturnable, showReturnableFailure } from './returnableRoutine'

const RECEIPT_FIELD = 'input[name=sequential]'

export function searchReturnableReceipt(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sequential = getState().SceneRoutineReturnable.sequential.trim()
    if (!sequential) {
      const text = 'Informe o sequencial antes de confirmar a operação.'
      return dispatch(dialogShow({ title: 'Sequencial não informado', text, focusOnClose: RECEIPT_FIELD }))
    }
    try {
      const search = () => fetchReturnableReceipt(sequential)
      dispatch(setRoutineReturnable({ productListOut: await dispatch(underVeil('Buscando produtos...', search)) }))
    } catch (error) {
      dispatch(setRoutineReturnable({ sequential: '', productListOut: [] }))
      dispatch(showReturnableFailure(error, RECEIPT_FIELD))
    }
  }
}

export function returnRemainingProducts(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const records = getState().SceneRoutineReturnable.productListOut
    try {
      await dispatch(underVeil('Registrando operação...', () => postReturnableHandBack(records)))
      dispatch(resetRoutineReturnable())
      const text = 'A devolução dos itens ao cliente foi registrado com sucesso.'
      dispatch(dialogShow({ title: 'Registrado com sucesso', text, focusOnClose: 'input[name=plucode]' }))
    } catch (error) {
      dispatch(showReturnableFailure(error))
    }
  }
}
