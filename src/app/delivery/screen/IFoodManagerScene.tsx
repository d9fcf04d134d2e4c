/*
 * Connects the iFood orders in the store to the shared ManagerScene. Effects refresh the list,
 * hand the search text to the lookup by key and open a dialog when the store has a problem. Rows
 * become summaries through summarize, and the selected row feeds both the detail panel and the
 * actions. A grocery shows its contact with the cloud instead of the store's status and last
 * synchronization.
 */
import { useCallback, useEffect } from 'react'
import { dialogShow } from '@/core/slices/dialogQueue'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { findUnreadableFields, readIFoodDetail } from '@/delivery/ifood/IFoodOrderDetail'
import { searchIFoodOrderByKey } from '@/delivery/ifood/importOrderById'
import { formatIFoodSchedule, getIFoodOrderStatusLabel, getIFoodOrderTypeLabel } from '@/delivery/ifood/labels'
import { formatOrderTime } from '@/delivery/order/formatOrderTime'
import { refreshIFoodOrderList, updateIFoodManagerScene } from '@/delivery/order/refreshOrderList'
import { escapeHtml } from '@/helper/Function/text'
import type { IFoodOrderRecord } from '@/type/database'
import { IFoodOrderActions } from './IFoodOrderActions'
import { IFoodOrderDetailPanel } from './IFoodOrderDetailPanel'
import { type Contact, ManagerScene, type Note, portalContact } from './ManagerScene'
import type { OrderSummary } from './OrderCard'

/**
 * A status that is not listed here, or none yet, is shown as 'Carregando...'.
 */
const STORE_STATUSES: Record<string, Note> = {
  OK: ['Loja ativa', 'success'],
  WARNING: ['Loja com restrições', 'warning'],
  CLOSED: ['Loja fechada', 'danger'],
  ERROR: ['Erro na loja', 'danger'],
}

/**
 * Stands outside the component so that its identity never changes: OrderList memoizes its
 * summaries on it. The payment text follows the pending amount, so 25 pending gives 'Na entrega'
 * and 0 gives 'Pago pelo iFood'.
 */
function summarize(row: IFoodOrderRecord): OrderSummary {
  const detail = readIFoodDetail(row.detail)
  return {
    id: row.idifoodorder,
    displayId: detail.displayId,
    time: formatOrderTime(detail.createdAt),
    status: getIFoodOrderStatusLabel(row),
    kind: `Tipo: ${getIFoodOrderTypeLabel(detail.orderType)}`,
    total: detail.total.orderAmount,
    payment: detail.payments.pending > 0 ? 'Na entrega' : 'Pago pelo iFood',
    customer: detail.customer.name,
    schedule: formatIFoodSchedule(detail),
    badges: [],
    unreadableFields: findUnreadableFields(detail),
  }
}

export function IFoodManagerScene() {
  const dispatch = useAppDispatch()
  const scene = useAppState(state => state.SceneIFoodManager)
  const { selectedIFoodOrder: selected, orderListFilterStatus: filter, orderListSearch: search } = scene
  const isGrocery = useAppState(state => state.HelperSettings.ifood.operationType === 'grocery')
  const isExpired = useAppState(state => state.HelperSettings.ifood.authorizationExpired)
  const lastSynchronization = useAppState(state => state.HelperSettings.ifood.lastSynchronization)
  const merchantStatus = useAppState(state => state.HelperIFood.merchantStatus)
  const cloudSynchronization = useAppState(state => state.HelperIFood.cloudSynchronization)

  // biome-ignore lint/correctness/useExhaustiveDependencies: every pass over iFood's events may have changed the list
  useEffect(() => void dispatch(refreshIFoodOrderList()), [dispatch, filter, lastSynchronization])
  // OrderList filters only the rows already loaded; this hands the same text to the lookup by key.
  useEffect(() => void dispatch(searchIFoodOrderByKey(search)), [dispatch, search])
  // Runs when the status changes or the scene opens, not on each render, so the same problem does
  // not open the dialog again and again.
  useEffect(() => {
    if (!isGrocery && merchantStatus && merchantStatus !== 'OK') dispatch(showStoreProblem())
  }, [dispatch, isGrocery, merchantStatus])
  // Kept stable because an effect in OrderList depends on it.
  const select = useCallback(
    (row: IFoodOrderRecord | null) => dispatch(updateIFoodManagerScene({ selectedIFoodOrder: row })),
    [dispatch],
  )

  // An expired authorization hides the time of the last synchronization: with a null time the
  // badge shows the `never` text in the danger color.
  const contact: Contact = isExpired
    ? { time: null, label: '', never: 'Reautorize o iFood' }
    : { time: lastSynchronization, label: 'Sincronizado', never: 'Nunca sincronizado' }
  return (
    <ManagerScene
      id="IFoodManager"
      title="Pedidos do iFood"
      status={
        isGrocery
          ? ['Recebendo pela nuvem', 'success']
          : (STORE_STATUSES[merchantStatus ?? ''] ?? ['Carregando...', 'secondary'])
      }
      contact={isGrocery ? portalContact(cloudSynchronization) : contact}
      placeholder="Buscar por nº do pedido ou nome do cliente..."
      rows={scene.ifoodOrderList}
      {...{ filter, search, selected, summarize }}
      onChange={data => dispatch(updateIFoodManagerScene(data))}
      onSelect={select}
      detail={selected && <IFoodOrderDetailPanel row={selected} />}
      actions={selected && <IFoodOrderActions row={selected} />}
    />
  )
}

function showStoreProblem(): AppThunk {
  return (dispatch, getState) => {
    const { title, subtitle, description } = getState().HelperIFood.merchantStatusMessage
    // The dialog takes markup, so both parts are escaped before the line break is put between
    // them. Empty parts are dropped first, which avoids a stray break.
    const text = [subtitle, description].filter(Boolean).map(escapeHtml).join('<br>')
    // Without a title the subtitle becomes the heading, and it still stands in the text as well.
    dispatch(dialogShow({ title: title || subtitle || 'Problema na loja', text }))
  }
}
