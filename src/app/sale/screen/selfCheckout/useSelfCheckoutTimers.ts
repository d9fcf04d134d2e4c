import { useEffect } from 'react'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { isFinalizingSale } from '@/payment/records/finalizingFlag'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleLocked } from '@/sale/engine/state/runSaleCommand'
import { watchIdleTime } from '@/sale/screen/screenSaver/watchIdleTime'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import * as is from '@/type/sale'
import { abandonSale, getAbandonSeconds } from './abandonSale'
import { countActiveItems } from './activeItems'

const PRINT_MS = 20_000
const EMAIL_MS = 60_000
const FINALIZE_MS = 1000
/** The purchase is stored, and what may still be printed is asked. */
const PRINT_STATUSES: ReadonlySet<is.SaleStatus> = new Set([
  is.STATUS_CONFIRMING_DOCUMENT_PRINT,
  is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
  is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
  is.STATUS_WAITING_SCREEN_PRINTER,
])

/** What goes on when the guest doesn't: a sale left behind, an unanswered receipt, a paid sale that is not stored yet. */
export function useSelfCheckoutTimers() {
  const dispatch = useAppDispatch()
  const status = useAppState(state => state.SceneSale.saleStatus)

  const abandonSeconds = useAppState(getAbandonSeconds)
  const activity = useAppState(
    ({ SceneSale: sale }) => `${countActiveItems(sale.productList)} ${sale.selectedCategory?.idcategory}`,
  )
  useTimer(abandonSeconds && abandonSeconds * 1000, abandonSale, `${status} ${activity}`)

  useTimer(status && PRINT_STATUSES.has(status) ? PRINT_MS : null, resetSaleState, status)
  useEffect(() => {
    if (status !== is.STATUS_WAITING_CUSTOMER_EMAIL) return
    return watchIdleTime(EMAIL_MS, () => dispatch(resetSaleState()))
  }, [dispatch, status])

  const paid = useAppState(({ SceneSale: sale }) => (sale.totalRemaining <= 0 ? sale.totalReceived : 0))
  useTimer(paid > 0 && status === is.STATUS_WAITING_PAYMENT_METHOD ? FINALIZE_MS : null, finalizePaidSale, paid)
}

/** Acts once the time has passed without a change of the cause. */
function useTimer(delayMs: number | null, act: () => AppThunk<unknown>, cause: unknown) {
  const dispatch = useAppDispatch()
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new cause starts the time anew
  useEffect(() => {
    if (delayMs === null) return
    const timer = window.setTimeout(() => dispatch(act()), delayMs)
    return () => window.clearTimeout(timer)
  }, [dispatch, delayMs, act, cause])
}

const getFinalization = defineSaleMemory(() => ({ wasTried: false }))

/** After a try of its own has failed, the next is the guest's: the failure would repeat every second. */
function finalizePaidSale(): AppThunk {
  return (dispatch, getState) => {
    const finalization = getFinalization(getState)
    if (isFinalizingSale() || isSaleLocked(getState)) return
    if (finalization.wasTried && getState().SceneSale.finalizeFailed) return
    finalization.wasTried = true
    dispatch(finalizeSale())
  }
}
