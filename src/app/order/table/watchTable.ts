import type { AppState, AppStore, AppThunk } from '@/core/store'
import { logFailure } from '@/helper/Function/report/logFailure'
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

/**
 * Keeps the sale at the table that the settings name: opens its presale, and follows what waiters and cashier do to it.
 * Meant for one sale and one number; answers how to stop.
 */
export function watchTable({ dispatch, getState }: Pick<AppStore, 'dispatch' | 'getState'>): () => void {
  const watch = { isStopped: false, isLooking: false, isFailureShown: false }

  const look = async () => {
    const { selectedPreSale: known, verantisSessionKey: saleKey } = getState().SceneSale
    if (watch.isStopped || watch.isLooking || isEnteringItem(getState) || !(known || getFixedTable(getState()))) return
    watch.isLooking = true
    try {
      if (known && !isAtFixedTable(getState())) return await dispatch(leaveTable())
      const reading = known ? await readTable(known) : await dispatch(openTable())
      const { SceneSale: sale } = getState()
      // A save that came in between knows better than this reading.
      const isStale = watch.isStopped || sale.verantisSessionKey !== saleKey || sale.selectedPreSale !== known
      if (!isStale && !isEnteringItem(getState)) await dispatch(takeTableReading(reading))
    } catch (error) {
      if (known || watch.isFailureShown || watch.isStopped) return logFailure('Falha ao ler a mesa:', error)
      watch.isFailureShown = true
      dispatch(showPreSaleFailure('Erro ao criar pré-venda', error))
    } finally {
      watch.isLooking = false
    }
  }

  // The command that began this sale, or the arrival that restored it, ends first.
  void Promise.resolve(getSaleCommandsEnd(getState)).then(look)
  const timer = setInterval(look, PRESALE_REFRESH_MS)
  return () => {
    watch.isStopped = true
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
    return { preSale, items: await fetchPreSaleItems(preSale, ONE_SHORT_ATTEMPT) }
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
