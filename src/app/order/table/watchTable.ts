import type { AppState, AppStore, AppThunk } from '@/core/store'
import { PRESALE_REFRESH_MS } from '@/order/portal/listPreSales'
import { fetchPreSaleItems, ONE_SHORT_ATTEMPT } from '@/order/portal/preSaleCalls'
import { showPreSaleFailure } from '@/order/portal/preSaleFailures'
import { readInsertedPreSale } from '@/order/portal/readPreSaleAnswers'
import { buildInsertRequest } from '@/order/presale/insertPreSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { getSaleCommandsEnd, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { STATUS_LISTING_PRESALE_PRODUCTS, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { readTable, type TableReading, takeTableReading } from './readTable'
import { saveTable } from './saveTable'
import { getFixedTable, getUnsentLines, isAtFixedTable } from './tableState'

type SaleStore = Pick<AppStore, 'dispatch' | 'getState' | 'subscribe'>

/**
 * Keeps the sale at the table that the settings name: opens its presale, and follows what waiters and cashier do to it.
 * A new sale or number is looked after at once, but only one look is under way at a time. Answers how to stop.
 */
export function watchTable({ dispatch, getState, subscribe }: SaleStore): () => void {
  const getSeating = () => `${getState().SceneSale.saleKey} ${getFixedTable(getState())}`
  const watch = { seating: getSeating(), isStopped: false, isLooking: false, isFailureShown: false }

  const look = async () => {
    const known = getState().SceneSale.selectedPreSale
    if (watch.isStopped || watch.isLooking || !(known || getFixedTable(getState()))) return
    // Also while an item is entered the table may be billed. Everything else waits for the end of the entry.
    const isOpenHere = known !== null && isAtFixedTable(getState())
    if (isOpenHere ? getSaleCommandsEnd(getState) : isEnteringItem(getState)) return
    const { seating } = watch
    // A save that came in between knows better than this reading.
    const isStale = () => watch.isStopped || watch.seating !== seating || getState().SceneSale.selectedPreSale !== known
    watch.isLooking = true
    try {
      if (known && !isAtFixedTable(getState())) return await dispatch(leaveTable())
      const reading = known ? await readTable(known) : await dispatch(openTable())
      watch.isFailureShown = false
      const isBusy = reading === 'gone' ? getSaleCommandsEnd(getState) !== null : isEnteringItem(getState)
      if (!isStale() && !isBusy) await dispatch(takeTableReading(reading))
    } catch (error) {
      if (known || watch.isFailureShown || isStale()) return console.error('Falha ao ler a mesa:', error)
      watch.isFailureShown = true
      dispatch(showPreSaleFailure('Erro ao criar pré-venda', error))
    } finally {
      watch.isLooking = false
      if (watch.seating !== seating) lookSoon()
    }
  }
  // The command that began this sale, or the arrival that restored it, ends first.
  const lookSoon = () => void Promise.resolve(getSaleCommandsEnd(getState)).then(look)

  const unsubscribe = subscribe(() => {
    if (watch.seating === getSeating()) return
    watch.seating = getSeating()
    lookSoon()
  })
  const timer = setInterval(look, PRESALE_REFRESH_MS)
  lookSoon()
  return () => {
    watch.isStopped = true
    unsubscribe()
    clearInterval(timer)
  }
}

function isEnteringItem(getState: () => AppState): boolean {
  const { saleStatus } = getState().SceneSale
  const isAtRest = saleStatus === STATUS_WAITING_PRODUCT || saleStatus === STATUS_LISTING_PRESALE_PRODUCTS
  return !isAtRest || getSaleCommandsEnd(getState) !== null
}

/** The Portal answers the table's presale, and creates it when there is none. Guests are asked no seller and no place. */
function openTable(): AppThunk<Promise<TableReading>> {
  return async (dispatch, getState) => {
    dispatch(updateSaleReducer({ preSaleIdentificator: getFixedTable(getState()) }))
    const answer = await server.post('/presale/insert', buildInsertRequest(getState()), ONE_SHORT_ATTEMPT)
    const preSale = readInsertedPreSale(requireAnswer(answer).data)
    if (!preSale) throw new Error('O Portal não abriu a mesa.')
    return { preSale, items: await fetchPreSaleItems(preSale) }
  }
}

/** What was ordered under the old number stays with the old table. */
function leaveTable(): AppThunk<Promise<void>> {
  const leave: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const { SceneSale, HelperDialog } = getState()
    const hasUnsent = getUnsentLines(SceneSale.productList).length > 0
    // The last failure is still on screen.
    if (hasUnsent && HelperDialog.dialogs.length > 0) return
    if (!hasUnsent || (await dispatch(saveTable()))) await dispatch(resetSaleState())
  }
  return runSaleCommand(leave, { locks: true })
}
