/*
 * Finds an order by the key in a pasted text and shows it in the manager's scene, importing it
 * from iFood when it isn't stored. The import fetches the detail, refuses an order of another
 * store, stores the row, brings its status up to date and asks for confirmation if it is still
 * PLACED. Failures end in a dialog and an undefined result, so the search simply stops there.
 */
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { refreshIFoodOrderList, updateIFoodManagerScene } from '@/delivery/order/refreshOrderList'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { safeStringify } from '@/helper/Function/json'
import { escapeHtml } from '@/helper/Function/text'
import type { IFoodOrderRecord } from '@/type/database'
import { dialogOrderConfirmation } from './checkNewEvents'
import { createIFoodInstance } from './createIFoodInstance'
import { fetchOrderDetailByMode } from './fetchOrderDetail'
import type { IFoodIntegration } from './IFoodIntegration'
import { readIFoodDetail } from './IFoodOrderDetail'
import { getRefusalOf } from './merchantApi'
import { resolveOldOrder } from './resolveIFoodOrder'
import { storeNewOrder } from './storeNewOrder'

/**
 * Matches lower-case letters only, so the text is lowered first. Without the global flag the
 * pattern keeps no position between searches.
 */
const ORDER_KEY = /[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/

/** Selects the order whose key stands in the text. One that isn't stored is asked for at iFood, once in a run. */
export function searchIFoodOrderByKey(text: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const key = ORDER_KEY.exec(text.toLowerCase())?.[0]
    if (!key) return
    let row = await db.ifoodorder.get(key)
    const { searchedOrderKeys } = getState().SceneIFoodManager
    if (!row && !searchedOrderKeys.includes(key)) {
      // Noted before the request starts, so a second search for the key during the wait does not
      // ask again. A failed key stays noted too.
      dispatch(updateIFoodManagerScene({ searchedOrderKeys: [...searchedOrderKeys, key] }))
      row = await importOrderById(dispatch(createIFoodInstance()), key)
    }
    if (!row) return
    // A concluded order without an `iddocument` is not done yet and is shown under the empty
    // filter.
    const isDone = row.status === 'CANCELLED' || (row.status === 'CONCLUDED' && row.iddocument)
    dispatch(updateIFoodManagerScene({ orderListFilterStatus: isDone ? row.status : '' }))
    // The filter is set before and the selection after, so the list is loaded for the right filter
    // by the time the order is selected.
    await dispatch(refreshIFoodOrderList())
    dispatch(updateIFoodManagerScene({ selectedIFoodOrder: row }))
  }
}

/** Fetches an order whose events never came. Answers its row; when it can't, the operator has been told why. */
export async function importOrderById(ifood: IFoodIntegration, orderId: string): Promise<IFoodOrderRecord | undefined> {
  const stored = await db.ifoodorder.get(orderId)
  if (stored) return stored
  // Without the store's own id, an order could not be told from one of another store.
  if (!ifood.settings.merchantId) {
    ifood.dialog({
      title: 'Loja do iFood não configurada',
      text: 'Este caixa não tem a loja do iFood definida. Configure ou reautorize o iFood em Configurações → iFood antes de importar pedidos.',
    })
    return undefined
  }
  ifood.dispatch(setLoading(true, 'Buscando pedido no iFood...'))
  try {
    // The await matters: returning the bare promise would skip the catch and lift the loading veil
    // too early.
    return await fetchAndStore(ifood, orderId)
  } catch (error) {
    explainFailure(ifood, orderId, error)
    return undefined
  } finally {
    ifood.dispatch(setLoading(false))
  }
}

async function fetchAndStore(ifood: IFoodIntegration, orderId: string): Promise<IFoodOrderRecord | undefined> {
  const detail = await fetchOrderDetailByMode(ifood, orderId)
  const { merchant, displayId } = readIFoodDetail(detail)
  // A detail that names no store is let through, as there is nothing to compare.
  if (merchant.id && merchant.id !== ifood.settings.merchantId) {
    const name = merchant.name && ` (<b>${escapeHtml(merchant.name)}</b>)`
    const text = `Este pedido pertence a outra loja do iFood${name} e não pode ser importado neste caixa.`
    ifood.dialog({ title: 'Pedido de outra loja', text })
    return undefined
  }
  const added = await storeNewOrder(orderId, detail)
  if (added) await resolveOldOrder(ifood, added)
  // Read again because resolving may have changed the status since the row was added; the choice
  // below depends on the current one.
  const row = await db.ifoodorder.get(orderId)
  // An event that stored the order meanwhile has told the operator already.
  if (!added || !row) return row
  if (row.status === 'PLACED') await dialogOrderConfirmation(ifood, orderId)
  else ifood.fastMessage(`Pedido <b>${escapeHtml(displayId)}</b> importado do iFood.`, 'success')
  return row
}

function explainFailure(ifood: IFoodIntegration, orderId: string, error: unknown): void {
  // All three signs of a missing order get the same explanation. Any other failure is shown in its
  // own words, escaped.
  const refusal = getRefusalOf(error)
  ifood.log(`Erro ao importar pedido ${orderId}: ${getErrorMessage(error)} (${safeStringify(refusal)})`)
  if (refusal.status === 403 || refusal.status === 404 || refusal.code === 'OrderNotFound') {
    ifood.dialog({
      title: 'Pedido não encontrado',
      text: 'O iFood não encontrou nenhum pedido com a chave informada para esta loja.<br>Pedidos muito antigos deixam de ficar disponíveis na integração do iFood.',
    })
  } else ifood.dialog({ title: 'Erro ao buscar pedido no iFood', text: escapeHtml(getErrorMessage(error)) })
}
