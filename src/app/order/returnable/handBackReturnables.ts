/** A customer takes back the packaging that no sale used. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { db } from '@/helper/Database/database'
import { parseJson } from '@/helper/Function/json'
import { fetchReturnableReceipt, postReturnableHandBack } from '@/order/portal/returnableCalls'
import { type DocumentRecord, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { ReturnableProduct } from '@/type/SceneSale'
import { resetRoutineReturnable, setRoutineReturnable, showReturnableFailure } from './returnableRoutine'

/**
 * Selector of the field that takes the focus when a dialog about the receipt number closes.
 */
const RECEIPT_FIELD = 'input[name=sequential]'

/**
 * Loads the records of the receipt named in the state into productListOut, from where
 * returnRemainingProducts posts them. An empty number only asks for input. A failure clears number
 * and list together, so that no records of an earlier search stay behind to be handed back.
 */
export function searchReturnableReceipt(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sequential = getState().SceneRoutineReturnable.sequential.trim()
    if (!sequential) {
      const text = 'Informe o sequencial antes de confirmar a operação.'
      return dispatch(dialogShow({ title: 'Sequencial não informado', text, focusOnClose: RECEIPT_FIELD }))
    }
    try {
      // The local check comes first and throws, so the Portal is not asked while a matching sale
      // is unsent. Both steps run under one veil, and an error from either reaches the catch
      // below.
      const search = async () => {
        await requireSettledReceipt(sequential)
        return fetchReturnableReceipt(sequential)
      }
      dispatch(setRoutineReturnable({ productListOut: await dispatch(underVeil('Buscando produtos...', search)) }))
    } catch (error) {
      dispatch(setRoutineReturnable({ sequential: '', productListOut: [] }))
      dispatch(showReturnableFailure(error, RECEIPT_FIELD))
    }
  }
}

/** Until the Portal has received a sale that bottles paid, it would hand the same bottles back. */
async function requireSettledReceipt(sequential: string): Promise<void> {
  // Both sides are compared as numbers, so a typed "00001001" matches a stored 1001. Sales that
  // are not active do not block the receipt.
  const isPaidByIt = ({ status, returnable_data }: DocumentRecord) =>
    status === 'active' &&
    parseJson<ReturnableProduct[]>(returnable_data, []).some(used => Number(used.sequential) === Number(sequential))
  // The synchronization state narrows the table before the filter parses any JSON, and one match
  // is enough to refuse.
  const unsent = db.document.where('synchronization').equals(SYNCHRONIZATION_WAITING)
  if (!(await unsent.filter(isPaidByIt).first())) return
  throw new Error(
    'Uma venda deste caixa usou este recibo e ainda não foi enviada ao Portal. Aguarde a sincronização para devolver o restante.',
  )
}

/**
 * Posts the records just as the search left them in productListOut. The reset comes only after the
 * request has succeeded, so after a failure the list is still there for another try.
 */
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
