/*
 * Shows the 99Food orders as a list with a summary of each, and the details and actions of the
 * selected one. The rows, filter, search and selection live in the store's SceneFood99Manager; the
 * generic ManagerScene gets them as props and hands changes back through updateFood99ManagerScene.
 * A new filter is written to the store first, and the effect then refreshes the list from it. The
 * questions that some actions ask are mounted here too, and open through fields of the same scene
 * state.
 */
import { useCallback, useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { getFood99FleetLabel, getFood99OrderStatusLabel, getFood99PaymentLabel } from '@/delivery/food99/labels'
import { isDocumentedElsewhere } from '@/delivery/food99/linkFood99Document'
import { findUnreadableFields, normalizeFood99Order } from '@/delivery/food99/normalizeFood99Order'
import { hasPendingCancelRequest, hasPendingRefundRequest } from '@/delivery/order/customerRequests'
import { formatOrderTime } from '@/delivery/order/formatOrderTime'
import { refreshFood99OrderList, updateFood99ManagerScene } from '@/delivery/order/refreshOrderList'
import type { Food99OrderRecord } from '@/type/database'
import { Food99Modals } from './Food99Modals'
import { Food99OrderActions } from './Food99OrderActions'
import { Food99OrderDetailPanel } from './Food99OrderDetailPanel'
import { ManagerScene, portalContact } from './ManagerScene'
import type { OrderSummary } from './OrderCard'

/**
 * Each test is run on the stored row, and an order gets the badges of all the tests it passes, in
 * this order.
 */
const BADGES = [
  { text: 'Cancelamento pendente', color: 'danger', applies: hasPendingCancelRequest },
  { text: 'Reembolso pendente', color: 'warning', applies: hasPendingRefundRequest },
  { text: 'Erro na 99', color: 'danger', applies: (row: Food99OrderRecord) => Boolean(row.errormessage) },
  { text: 'Cupom emitido em outro caixa', color: 'info', applies: isDocumentedElsewhere },
] as const

/**
 * Works from the raw row for status and badges and from the normalized order for the rest. An
 * order without a creation time of its own shows when its row was created.
 */
function summarize(row: Food99OrderRecord): OrderSummary {
  const order = normalizeFood99Order(row.detail, row)
  return {
    id: row.idfood99order,
    displayId: order.displayId,
    time: formatOrderTime(order.createdAt ?? row.created),
    status: getFood99OrderStatusLabel(row),
    kind: `Entrega: ${getFood99FleetLabel(order.deliveryType)}`,
    total: order.total.orderAmount,
    payment: getFood99PaymentLabel(order),
    customer: order.customer.name,
    badges: BADGES.filter(({ applies }) => applies(row)),
    unreadableFields: findUnreadableFields(order),
  }
}

export function Food99ManagerScene() {
  const dispatch = useAppDispatch()
  const scene = useAppState(state => state.SceneFood99Manager)
  const { selectedFood99Order: selected, orderListFilterStatus: filter, orderListSearch: search } = scene
  const cloudSynchronization = useAppState(state => state.HelperFood99.cloudSynchronization)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the refresh reads the filter from the store
  useEffect(() => void dispatch(refreshFood99OrderList()), [dispatch, filter])
  // Keeps the same function between renders, so that the list isn't handed a new handler each time
  // the scene changes. Null clears the selection, and with it the detail panel and the actions.
  const select = useCallback(
    (row: Food99OrderRecord | null) => dispatch(updateFood99ManagerScene({ selectedFood99Order: row })),
    [dispatch],
  )

  return (
    <ManagerScene
      id="Food99Manager"
      title="Pedidos da 99Food"
      status={['Recebendo pela nuvem', 'success']}
      contact={portalContact(cloudSynchronization)}
      placeholder="Buscar por nº do pedido, código de retirada ou cliente..."
      rows={scene.food99OrderList}
      {...{ filter, search, selected, summarize }}
      onChange={data => dispatch(updateFood99ManagerScene(data))}
      onSelect={select}
      detail={selected && <Food99OrderDetailPanel row={selected} />}
      actions={selected && <Food99OrderActions row={selected} />}
    >
      <Food99Modals />
    </ManagerScene>
  )
}
