/*
 * Draws one order of the list as a button that selects it. The texts come ready in an
 * OrderSummary, so the card needs no knowledge of the marketplace; the row is only handed back to
 * onSelect. Schedule, badges and the notice about unreadable fields appear only when there is
 * something to show.
 */
import { Icon } from '@/core/kit/Icon'
import type { OrderRow } from '@/delivery/order/listOrders'
import { formatMoney } from '@/helper/Function/numbers'
import type { ThemeColor } from '@/type/namedColors'

/** What the list shows of an order. */
export interface OrderSummary {
  /**
   * Must equal what getOrderId gives for the row: OrderList compares the two to mark the selected
   * card and to notice that a selection is gone.
   */
  id: string
  displayId: string
  time: string
  status: string
  /** "Tipo: Entrega", or who delivers. */
  kind: string
  total: number | null
  payment: string
  /**
   * Null or empty is shown as '-', and the search passes over null.
   */
  customer: string | null
  schedule?: string
  /**
   * The text is also the React key, so the badges of one order need different texts.
   */
  badges: readonly { text: string; color: ThemeColor }[]
  /**
   * Any entry here adds the notice to the card and makes OrderList report the order.
   */
  unreadableFields: readonly string[]
}

interface OrderCardProps<Row extends OrderRow> {
  row: Row
  summary: OrderSummary
  isSelected: boolean
  onSelect: (row: Row) => void
}

export function OrderCard<Row extends OrderRow>({ row, summary, isSelected, onSelect }: OrderCardProps<Row>) {
  const { displayId, time, status, kind, total, payment, customer, schedule, badges } = summary
  return (
    <button type="button" className="OrderCard" aria-pressed={isSelected} onClick={() => onSelect(row)}>
      <span className="pair">
        <strong className="number">Pedido: {displayId}</strong>
        <small>{time}</small>
      </span>
      <span className="pair">
        <span>
          Status: <b>{status}</b>
        </span>
        <span>{kind}</span>
      </span>
      <span className="pair">
        <span>
          Total: <b>{formatMoney(total)}</b>
        </span>
        <span>Pagamento: {payment}</span>
      </span>
      <span>Cliente: {customer || '-'}</span>
      {schedule && (
        <span className="notice">
          <Icon name="triangle-exclamation" /> <b>Agendamento:</b> {schedule} <Icon name="triangle-exclamation" />
        </span>
      )}
      {badges.length > 0 && (
        <span className="badges">
          {badges.map(({ text, color }) => (
            <span key={text} className={`badge ${color}`}>
              {text}
            </span>
          ))}
        </span>
      )}
      {summary.unreadableFields.length > 0 && (
        <span className="notice">
          <Icon name="triangle-exclamation" /> Não foi possível exibir este pedido. Tente recarregar os detalhes.
        </span>
      )}
    </button>
  )
}
