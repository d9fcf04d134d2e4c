import { useVirtualizer } from '@tanstack/react-virtual'
import { useEffect, useRef } from 'react'
import type { DeliveryProvider } from '@/delivery/order/DeliveryOrder'
import { getOrderId, type OrderRow } from '@/delivery/order/listOrders'
import { reportError } from '@/helper/Function/report/reportError'
import { OrderCard, type OrderSummary } from './OrderCard'

const CARD_HEIGHT = 130

export interface OrderListProps<Row extends OrderRow> {
  rows: readonly Row[]
  summarize: (row: Row) => OrderSummary
  search: string
  selected: Row | null
  onSelect: (row: Row | null) => void
}

/** Reads each row once: one that did not change stays the same object. What can't be read is reported then. */
export function summarizeOnce<Row extends OrderRow>(provider: DeliveryProvider, read: (row: Row) => OrderSummary) {
  const known = new WeakMap<Row, OrderSummary>()
  return (row: Row): OrderSummary => {
    const summary = known.get(row) ?? read(row)
    if (!known.has(row) && summary.unreadableFields.length) {
      const text = `Falha ao renderizar pedido ${summary.id}: campos ausentes ou inválidos (${summary.unreadableFields.join(', ')})`
      reportError('high', `${provider}-orderlist-render`, text)
    }
    known.set(row, summary)
    return summary
  }
}

/** A pasted text that holds an order's key finds it too. */
function matches({ id, displayId, customer }: OrderSummary, search: string): boolean {
  return (
    [displayId, customer, id].some(text => text?.toLowerCase().includes(search)) || search.includes(id.toLowerCase())
  )
}

export function OrderList<Row extends OrderRow>({ rows, summarize, search, selected, onSelect }: OrderListProps<Row>) {
  const wanted = search.trim().toLowerCase()
  const shown = rows.filter(row => matches(summarize(row), wanted))
  const selectedId = selected && getOrderId(selected)
  const isSelectionGone = selectedId !== null && !shown.some(row => getOrderId(row) === selectedId)
  useEffect(() => {
    if (isSelectionGone) onSelect(null)
  }, [isSelectionGone, onSelect])

  const scroller = useRef<HTMLDivElement>(null)
  const list = useVirtualizer({
    count: shown.length,
    getScrollElement: () => scroller.current,
    getItemKey: index => getOrderId(shown[index]),
    estimateSize: () => CARD_HEIGHT,
    // The rectangle on screen would be scaled by the application's zoom.
    measureElement: element => (element as HTMLElement).offsetHeight,
    overscan: 4,
  })
  return (
    <div className="OrderList" ref={scroller}>
      {shown.length === 0 && <p className="empty">Nenhum pedido encontrado.</p>}
      <ul style={{ height: list.getTotalSize() }}>
        {list.getVirtualItems().map(({ key, index, start }) => (
          <li key={key} data-index={index} ref={list.measureElement} style={{ top: start }}>
            <OrderCard
              row={shown[index]}
              summary={summarize(shown[index])}
              isSelected={key === selectedId}
              onSelect={onSelect}
            />
          </li>
        ))}
      </ul>
    </div>
  )
}
