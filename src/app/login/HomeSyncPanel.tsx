/*
 * Lists the kinds of records the terminal keeps, with their totals, the age of the last
 * synchronization and a button to synchronize each one alone. The rows are a fixed table that
 * names fields of the synchronizer state and of the settings; each row component selects those
 * fields from the store and dispatches the row's thunk. When the panel mounts, totals that are
 * still null are counted. The button at the bottom asks for a synchronization of everything.
 */
import { useEffect } from 'react'
import { Button } from '@/core/kit/Button'
import type { HelperSynchronizer } from '@/core/slices/HelperSynchronizer'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { formatNumber } from '@/helper/Function/numbers'
import type { SynchronizationMarkerKey } from '@/helper/Function/settings/synchronizationMarkers'
import {
  countActiveDocumentTriggers,
  countActivePromotions,
  countPaymentMethods,
  countPendingDocuments,
  countProducts,
  countUsers,
} from '@/sync/countRecords'
import { synchronizeDocumentTrigger } from '@/sync/download/synchronizeDocumentTrigger'
import { synchronizePaymentMethod } from '@/sync/download/synchronizePaymentMethod'
import { synchronizeProduct } from '@/sync/download/synchronizeProduct'
import { synchronizePromotion } from '@/sync/download/synchronizePromotion'
import { synchronizeSettings } from '@/sync/download/synchronizeSettings'
import { synchronizeUser } from '@/sync/download/synchronizeUser'
import { confirmSynchronizeAll } from '@/sync/manualSynchronization'
import { synchronizeCashierControl } from '@/sync/upload/synchronizeCashierControl'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'
import { synchronizeUselessNumber } from '@/sync/upload/synchronizeUselessNumber'

type SynchronizerState = (typeof HelperSynchronizer)['initialState']
/**
 * The names of the state fields whose type fits Value. The others map to never, which vanishes
 * from the union when the mapped type is indexed.
 */
type FieldsOf<Value> = {
  [Field in keyof SynchronizerState]: SynchronizerState[Field] extends Value ? Field : never
}[keyof SynchronizerState]
/**
 * Whatever isn't boolean counts as a total. A new field of another type in the slice therefore
 * needs an entry in COUNTERS too, or the code no longer compiles.
 */
type TotalField = Exclude<keyof SynchronizerState, FieldsOf<boolean>>

interface SyncRow {
  text: string
  busy: FieldsOf<boolean>
  synchronize: () => AppThunk<Promise<unknown>>
  total?: TotalField
  /**
   * The time for documents isn't one of the marker keys, so resetSynchronizationMarkers doesn't
   * touch it.
   */
  synchronizedAt?: SynchronizationMarkerKey | 'documentSynchronizedAt'
  hiddenWhenEmpty?: boolean
}

/** Sends what waits, in the order in which the Portal needs it: a sale refers to its cashier. */
function sendDocuments(): AppThunk<Promise<unknown>> {
  // Each step waits for the one before, and one that rejects keeps the later ones from starting.
  return async dispatch => {
    await dispatch(synchronizeCashierControl())
    await dispatch(synchronizeDocument())
    await dispatch(synchronizeUselessNumber())
  }
}

/**
 * The order here is the order on screen. The text is also the React key, so it must be unique. A
 * row without total and synchronizedAt, like the server settings, shows only its label and button.
 */
const ROWS: readonly SyncRow[] = [
  {
    text: 'Produtos',
    total: 'productTotal',
    busy: 'synchronizingProduct',
    synchronizedAt: 'productCodeSynchronizedAt',
    synchronize: () => synchronizeProduct(),
  },
  {
    text: 'Meios de pagamento',
    total: 'paymentMethodTotal',
    busy: 'synchronizingPaymentMethod',
    synchronizedAt: 'paymentMethodSynchronizedAt',
    synchronize: () => synchronizePaymentMethod(),
  },
  {
    text: 'Usuários',
    total: 'userTotal',
    busy: 'synchronizingUser',
    synchronizedAt: 'userSynchronizedAt',
    synchronize: () => synchronizeUser(),
  },
  {
    text: 'Promoções',
    total: 'promotionTotal',
    busy: 'synchronizingPromotion',
    synchronizedAt: 'promotionSynchronizedAt',
    synchronize: () => synchronizePromotion(),
    hiddenWhenEmpty: true,
  },
  {
    text: 'Gatilhos',
    total: 'documentTriggerTotal',
    busy: 'synchronizingDocumentTrigger',
    synchronizedAt: 'documentTriggerSynchronizedAt',
    synchronize: () => synchronizeDocumentTrigger(),
    hiddenWhenEmpty: true,
  },
  {
    text: 'Documentos de venda',
    total: 'documentTotal',
    busy: 'synchronizingDocument',
    synchronizedAt: 'documentSynchronizedAt',
    synchronize: sendDocuments,
  },
  { text: 'Configurações do servidor', busy: 'synchronizingSettings', synchronize: () => synchronizeSettings() },
]

/**
 * The Record type demands exactly one counter for each total; countMissingTotals relies on that
 * when it goes through the keys.
 */
const COUNTERS: Record<TotalField, () => AppThunk<Promise<void>>> = {
  documentTotal: countPendingDocuments,
  documentTriggerTotal: countActiveDocumentTriggers,
  paymentMethodTotal: countPaymentMethods,
  productTotal: countProducts,
  promotionTotal: countActivePromotions,
  userTotal: countUsers,
}

function countMissingTotals(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // One count at a time, and the state is read again before each, so a total that was filled in
    // meanwhile isn't counted twice. Only null means uncounted: a 0 is a result and stays.
    for (const field of Object.keys(COUNTERS) as TotalField[]) {
      if (getState().HelperSynchronizer[field] === null) await dispatch(COUNTERS[field]())
    }
  }
}

/** What the terminal holds, and when it was last brought from the Portal. */
export function HomeSyncPanel() {
  const dispatch = useAppDispatch()
  useEffect(() => {
    void dispatch(countMissingTotals())
  }, [dispatch])
  return (
    <section className="card HomeSyncPanel">
      <ul>
        {ROWS.map(row => (
          <SyncStatusRow key={row.text} row={row} />
        ))}
      </ul>
      <Button size="lg" icon="rotate" text="Sincronizar tudo" onClick={() => dispatch(confirmSynchronizeAll())} />
    </section>
  )
}

/** "há 2 horas". The Portal's time may lie seconds ahead of the terminal's. */
function describeAge(time: string): string {
  const now = dateLibrary(trustedNow())
  const then = dateLibrary.utc(time)
  // A time ahead of the terminal's clock is replaced by now. If the Portal's stamp lies 3 seconds
  // ahead, the age is zero, and the text doesn't speak of the future.
  return (now.isBefore(then) ? now : then).from(now)
}

function SyncStatusRow({ row }: { row: SyncRow }) {
  const { text, total: totalField, busy: busyField, synchronizedAt, synchronize, hiddenWhenEmpty } = row
  const dispatch = useAppDispatch()
  // Every row selects only its own fields, so progress in one need not redraw the others.
  const total = useAppState(state => (totalField ? state.HelperSynchronizer[totalField] : null))
  const isBusy = useAppState(state => state.HelperSynchronizer[busyField])
  const lastTime = useAppState(state => (synchronizedAt ? state.HelperSettings.synchronization[synchronizedAt] : null))
  // Hides the row for 0 and also for null, before anything has been counted. The return has to
  // stay below the hooks, because React needs the same hooks on every render.
  if (hiddenWhenEmpty && !total) return null
  return (
    <li>
      <span>
        {total ? (
          <>
            {text}: <b>{formatNumber(total, 0)}</b>
          </>
        ) : (
          text
        )}
        {lastTime && <small>Sincronizado {describeAge(lastTime)}</small>}
      </span>
      <Button color="light" disabled={isBusy} loading={isBusy} onClick={() => dispatch(synchronize())}>
        <span className={isBusy ? 'busy' : ''}>{isBusy ? 'Sincronizando...' : 'Sincronizar'}</span>
      </Button>
    </li>
  )
}
