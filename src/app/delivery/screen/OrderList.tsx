/*
 * Turns the rows into summaries, filters them by the search text and shows a card for each match.
 * Orders with unreadable fields are reported, and a selection that is no longer among the shown
 * cards is cleared through onSelect.
 */
import { useEffect, useMemo } from 'react'
import { getOrderId, type OrderRow } from '@/delivery/order/listOrders'
import { reportError } from '@/helper/Function/report/reportError'
import { OrderCard, type OrderSummary } from './OrderCard'

export interface OrderListProps<Row extends OrderRow> {
  rows: readonly Row[]
  summarize: (row: Row) => OrderSummary
  search: string
  selected: Row | null
  onSelect: (row: Row | null) => void
}

/**
 * Kept outside the component, so an order is reported once even when the list is mounted anew or
 * its rows are refreshed.
 */
const reportedOrders = new Set<string>()

function reportUnreadable(row: OrderRow, { id, unreadableFields }: OrderSummary): void {
  if (!unreadableFields.length || reportedOrders.has(id)) return
  reportedOrders.add(id)
  const text = `Falha ao renderizar pedido ${id}: campos ausentes ou inválidos (${unreadableFields.join(', ')})`
  reportError('high', `${'idifoodorder' in row ? 'ifood' : 'food99'}-orderlist-render`, text)
}

/** A pasted text that holds an order's key finds it too. */
function matches({ id, displayId, customer }: OrderSummary, search: string): boolean {
  // Expects the search trimmed and in lower case. An empty search is contained in any text, so it
  // matches each order. The last test works the other way round: "pedido abc-1 urgente" finds the
  // id "ABC-1".
  return (
    [displayId, customer, id].some(text => text?.toLowerCase().includes(search)) || search.includes(id.toLowerCase())
  )
}

export function OrderList<Row extends OrderRow>({ rows, summarize, search, selected, onSelect }: OrderListProps<Row>) {
  // `summarize` must keep its identity between renders; an inline function would read each order
  // again on each render.
  const orders = useMemo(() => rows.map(row => ({ row, summary: summarize(row) })), [rows, summarize])
  useEffect(() => {
    for (const { row, summary } of orders) reportUnreadable(row, summary)
  }, [orders])
  const wanted = search.trim().toLowerCase()
  const shown = orders.filter(({ summary }) => matches(summary, wanted))
  const selectedId = selected && getOrderId(selected)
  // Holds when the search hides the selected order or a refresh removes it. With nothing selected
  // it stays false, so the effect does not keep calling onSelect.
  const isSelectionGone = selectedId !== null && !shown.some(({ summary }) => summary.id === selectedId)
  useEffect(() => {
    if (isSelectionGone) onSelect(null)
  }, [isSelectionGone, onSelect])

  return (
    <div className="OrderList">
      {shown.length === 0 && <p className="empty">Nenhum pedido encontrado.</p>}
      <ul>
        {shown.map(({ row, summary }) => (
          <li key={summary.id}>
            <OrderCard row={row} summary={summary} isSelected={summary.id === selectedId} onSelect={onSelect} />
          </li>
        ))}
      </ul>
    </div>
  )
}
