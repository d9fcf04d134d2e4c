import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { MAIN_STATUSES } from '@/delivery/ifood/describeEvent'
import { hasPendingCancelRequest } from '@/delivery/order/customerRequests'
import { getOrderId, type OrderRow } from '@/delivery/order/listOrders'
import { db } from '@/helper/Database/database'
import { parseJsonOrDefault } from '@/helper/Function/lenientFields'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { isPortalMessage } from '@/sync/client/portalRefusal'
import { OPERATION_BUDGET, OPERATION_SALE } from '@/type/sale'
import { generateDocument } from './generateDocument'

/** What differs between the marketplaces when the cashier closes. */
export interface DeliveryCloseDescriptor {
  key: 'ifood' | 'food99'
  label: string
  article: 'do' | 'da'
  table: 'ifoodorder' | 'food99order'
  managerScene: string
  missingMethodMessage: string
  /** Orders in these statuses are billed by the closing itself. */
  billedStatuses: readonly string[]
}

export const DELIVERY_CLOSE_DESCRIPTORS: readonly DeliveryCloseDescriptor[] = [
  {
    key: 'ifood',
    label: 'iFood',
    article: 'do',
    table: 'ifoodorder',
    managerScene: '/IFoodManager',
    missingMethodMessage:
      'Defina o meio de pagamento do iFood no Portal para gerar as vendas pendentes no fechamento do caixa.',
    billedStatuses: MAIN_STATUSES,
  },
  {
    key: 'food99',
    label: '99Food',
    article: 'da',
    table: 'food99order',
    managerScene: '/Food99Manager',
    missingMethodMessage:
      'Defina o meio de pagamento da 99Food no Portal para gerar as vendas pendentes no fechamento do caixa.',
    billedStatuses: ['CONFIRMED', 'READY', 'DELIVERED', 'CONCLUDED'],
  },
]

/** Failures that leave an order waiting instead of lost. */
const PENDING_CODES = ['REVIEW_REQUIRED', 'CLAIMED_ELSEWHERE', 'ALREADY_EMITTED', 'PORTAL_UNAVAILABLE']

const DAY_MS = 24 * 3_600_000

/** The customer still has a say in these orders, their amount is not settled, they had a coupon, or are of another day. */
function needsReview(order: OrderRow): boolean {
  // Whoever cancelled its coupon may have given the money back.
  if (order.locallyconcluded || order.saleAttemptId !== undefined) return true
  if ('idfood99order' in order) return hasPendingCancelRequest(order)
  if (order.substatus === 'CONSUMER_CANCELLATION_REQUESTED') return true
  const detail = parseJsonOrDefault(order.detail, null)
  if (detail === null || detail.customerAdjustedItems === true) return true
  // An old order that was looked up by its key may have got its coupon before this terminal knew it.
  return Number(order.created) - Date.parse(String(detail.createdAt)) > DAY_MS
}

async function listOrdersWithoutSale({ table }: DeliveryCloseDescriptor, openedAt: Date): Promise<OrderRow[]> {
  const orders: OrderRow[] = await db[table].where('created').aboveOrEqual(openedAt).toArray()
  return orders.filter(order => !order.iddocument && order.status !== 'CANCELLED')
}

export async function countOrdersWithoutSale(descriptor: DeliveryCloseDescriptor, openedAt: Date): Promise<number> {
  return (await listOrdersWithoutSale(descriptor, openedAt)).length
}

/** Bills the orders of the shift one after the other; what fails stays without a sale and is shown to the operator. */
export function generatePendingDeliveryDocuments(
  descriptor: DeliveryCloseDescriptor,
  openedAt: Date,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { key, label, table, billedStatuses } = descriptor
    const log = (text: string) => writeLocalLog(key, 'cashier-close', text)
    log(`Iniciando geração de documentos pendentes do ${label} no fechamento do caixa`)
    const orders = (await listOrdersWithoutSale(descriptor, openedAt)).filter(
      order => billedStatuses.includes(order.status ?? '') && !needsReview(order),
    )
    log(`Pedidos pendentes encontrados: ${orders.length}`)
    if (!orders.length) return

    const veilOwner = `closecashier-${table}`
    dispatch(setLoading(true, `Gerando vendas ${label}...`, true, veilOwner))
    try {
      log(`Iniciando objeto de integração com o ${label}`)
      const { budget } = getState().HelperSettings
      const operation = budget.active && budget.keepOnlyBudgetWorking ? OPERATION_BUDGET : OPERATION_SALE

      for (const [index, order] of orders.entries()) {
        const progress = `${index + 1} de ${orders.length}`
        log(`Gerando documento para pedido ${label}: ${progress}`)
        dispatch(setLoading(true, `Gerando vendas ${label}: ${progress}`, true, veilOwner))
        const failure = await dispatch(
          generateDocument(order, { isExternal: true, operation, ignoreDocumentPrint: true }),
        )
        if (!failure) continue
        const { code = '', message } = failure
        log(
          PENDING_CODES.includes(code)
            ? `Pedido ${label} ${getOrderId(order)} deixado pendente (${code}): ${message}`
            : `Falha ao gerar documento do pedido ${label} ${getOrderId(order)}: ${message}`,
        )
        // The operator would stand there for a minute per order.
        if (code === 'PORTAL_UNAVAILABLE' && !isPortalMessage(failure)) break
      }
    } finally {
      dispatch(setLoading(false, '', true, veilOwner))
    }
  }
}
