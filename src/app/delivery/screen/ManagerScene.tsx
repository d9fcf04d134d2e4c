/*
 * Lays out the scene shared by the marketplaces: a header with status and last contact, the
 * filtered order list, and the selected order's detail and actions. The caller owns the data;
 * filter and search changes go out through onChange and the selection through onSelect. While it
 * is mounted, the scene polls for remote requests, and a second timer keeps the age of the last
 * contact current.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { navigateTo } from '@/core/history'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { ButtonGroup } from '@/core/kit/ButtonGroup'
import { handleBackToHomeKey } from '@/core/kit/handleBackToHomeKey'
import { TextField } from '@/core/kit/TextField'
import { Scene } from '@/core/scene/Scene'
import { useAppDispatch, useAppState } from '@/core/store'
import { getOrderId, type OrderRow } from '@/delivery/order/listOrders'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import { OrderList, type OrderListProps } from './OrderList'
import './delivery.css'

/**
 * Paces both the polling and the redrawing of the contact's age.
 */
const POLL_MS = 15_000
const STALE_AFTER_MINUTES = 15

/**
 * The keys are handed to onChange as the status filter, and the empty one stands for orders in
 * progress. The list is also keyed by the filter, so switching it mounts a new OrderList.
 */
const FILTERS = { '': 'Em andamento', CONCLUDED: 'Concluídos', CANCELLED: 'Cancelados' }

export type Note = readonly [text: string, color: 'success' | 'warning' | 'danger' | 'secondary']

/** When the orders were last heard of, and what stands there when they never were. */
export interface Contact {
  /**
   * Null means there was no contact; `never` is then shown without `label`.
   */
  time: string | null
  label: string
  never: string
}

export const portalContact = (time: string | null): Contact => ({
  time,
  label: 'Portal consultado',
  never: 'Sem contato com o Portal',
})

interface ManagerSceneProps<Row extends OrderRow> extends OrderListProps<Row> {
  id: string
  title: string
  status: Note
  contact: Contact
  filter: string
  placeholder: string
  onChange: (data: { orderListFilterStatus?: string; orderListSearch?: string }) => void
  detail: ReactNode
  actions: ReactNode
  children?: ReactNode
}

/** The frame in which the orders of a marketplace are followed: the list, one order's detail, and what can be done. */
export function ManagerScene<Row extends OrderRow>(props: ManagerSceneProps<Row>) {
  // What remains in `list` is exactly what OrderList takes: rows, summarize, search, selected and
  // onSelect. A new scene prop has to be taken out here, or it is passed on to the list.
  const { id, title, status, contact, filter, placeholder, onChange, detail, actions, children, ...list } = props
  const dispatch = useAppDispatch()
  const hotkey = useAppState(state => state.HelperSettings.hotkey)
  // Ignored under an overlay, so a key meant for an open dialog does not leave the scene.
  useKeys('scene', (event, note) => !note.overlay && handleBackToHomeKey(event, { hotkey }))
  useEffect(() => {
    const poll = () => void dispatch(pollRemoteRequest())
    // The interval first fires after 15 seconds, so the scene polls once on opening.
    poll()
    const timer = setInterval(poll, POLL_MS)
    return () => clearInterval(timer)
  }, [dispatch])

  // The selected row may be older than the list, so the row with the same id in the list is
  // preferred, and the selected one serves when it is no longer there. The summary's id also keys
  // the detail and action areas, so state such as a busy button does not pass from one order to
  // another.
  const selectedSummary =
    list.selected && list.summarize(list.rows.find(row => isSameOrder(row, list.selected)) ?? list.selected)
  return (
    <Scene id={id} className="ManagerScene" overflow={false}>
      <header>
        <Button color="light" icon="undo" text="Voltar" onClick={() => navigateTo('/Home')} />
        <h1>{title}</h1>
        <StoreStatus status={status} contact={contact} />
      </header>
      <section className="card">
        <h2>Pedidos</h2>
        <ButtonGroup>
          {Object.entries(FILTERS).map(([value, text]) => (
            <Button
              key={value}
              text={text}
              color={value === filter ? 'primary' : 'light'}
              aria-pressed={value === filter}
              onClick={() => onChange({ orderListFilterStatus: value })}
            />
          ))}
        </ButtonGroup>
        <TextField
          icon="magnifying-glass"
          placeholder={placeholder}
          aria-label={placeholder}
          value={list.search}
          onChange={text => onChange({ orderListSearch: text })}
        />
        <OrderList key={filter} {...list} />
      </section>
      <section className="card">
        <h2>Detalhes do pedido{selectedSummary && `: ${selectedSummary.displayId}`}</h2>
        <div className="OrderDetail" key={selectedSummary?.id}>
          {detail}
        </div>
      </section>
      <section className="card">
        <h2>Ações no pedido</h2>
        <div className="OrderActions" key={selectedSummary?.id}>
          {actions}
        </div>
      </section>
      {children}
    </Scene>
  )
}

const isSameOrder = (a: OrderRow, b: OrderRow | null) => b !== null && getOrderId(a) === getOrderId(b)

function StoreStatus({ status: [text, color], contact: { time, label, never } }: { status: Note; contact: Contact }) {
  // The age of the last contact grows also while nothing arrives.
  const [, redraw] = useState(0)
  // The count itself is not used; changing it makes the component render and read the clock again.
  useEffect(() => {
    const timer = setInterval(() => redraw(count => count + 1), POLL_MS)
    return () => clearInterval(timer)
  }, [])
  const now = dateLibrary(trustedNow())
  // A contact later than the present clock is taken as now: 10:05 seen at 10:03 counts as 10:03,
  // so the badge does not speak of the future.
  const last = time && (now.isBefore(time) ? now : dateLibrary(time))
  // No contact at all counts as stale. A difference of 15 minutes is still fresh, and 16 turns the
  // badge to danger.
  const isStale = !last || now.diff(last, 'minute') > STALE_AFTER_MINUTES
  return (
    <div className="StoreStatus">
      <span>Status:</span>
      <span className={`badge ${color}`}>{text}</span>
      <span className={`badge ${isStale ? 'danger' : 'secondary'}`}>{last ? `${label} ${last.from(now)}` : never}</span>
    </div>
  )
}
