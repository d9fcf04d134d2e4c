import { isBleedLimitBlocking, refreshBleedGate } from '@/cashier'
import { type AppState, type AppThunk, dialogShow, navigateTo } from '@/core'
import { printExchangeCoupons, printWithdrawalVia } from '@/device'
import { shouldShowRejectedSalesGate } from '@/fiscal'
import { getCashBalance, isSaleScene, sleep } from '@/helper/Function'
import { printDocumentOnFinalize, resetSaleState, updateSaleReducer } from '@/sale'
import type { DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SceneSaleState } from '@/type/SceneSale'
import {
  type SaleStatus,
  STATUS_CONFIRMING_DOCUMENT_PRINT,
  STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
  STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_WAITING_SCREEN_PRINTER,
} from '@/type/sale'
import { runDocumentTriggers } from './documentTriggers'

/** The next question appears once the answer to the last one has left the keyboard. */
const NEXT_STATUS_MS = 50

interface FinishedSale {
  document: DocumentRecord
  /** Books what the sale refunded and tells whoever started the finalization; runs once. */
  onSuccess: (document: DocumentRecord) => Promise<void>
}

/** The finished sale whose questions are still shown, for each store by the function that reads its state. */
const finishedSales = new WeakMap<() => AppState, FinishedSale>()

/** Takes the finished sale, so that its success is told only once. */
function takeFinishedSale(getState: () => AppState): FinishedSale | undefined {
  const finished = finishedSales.get(getState)
  finishedSales.delete(getState)
  return finished
}

/** What the operator is asked after a sale, in this order; printouts that need no question start at once. */
export function buildFinalizeStatusEvents(
  sale: SceneSaleState,
  { printer }: HelperSettings,
  { iddocument, operation }: DocumentRecord,
): AppThunk<SaleStatus[]> {
  return dispatch => {
    const statuses: SaleStatus[] = []
    if (sale.totalChange > 0) statuses.push(STATUS_WAITING_PAYMENT_CHANGE)
    if (sale.ignoreDocumentPrint) return statuses

    if (printer.askBeforePrinting) statuses.push(STATUS_CONFIRMING_DOCUMENT_PRINT)
    else {
      void dispatch(printDocumentOnFinalize(iddocument))
      if (printer.model === 'screen') statuses.push(STATUS_WAITING_SCREEN_PRINTER)
    }
    if (operation !== 'sale' && operation !== 'budget') return statuses
    if (printer.printWithdrawVia) {
      if (printer.askIfPrintWithdrawVia) statuses.push(STATUS_CONFIRMING_WITHDRAWVIA_PRINT)
      else void dispatch(printWithdrawalVia(iddocument))
    }
    if (printer.printExchangeCoupon) {
      if (printer.askIfPrintExchangeCoupon) statuses.push(STATUS_CONFIRMING_EXCHANGECOUPON_PRINT)
      else void dispatch(printExchangeCoupons(iddocument))
    }
    return statuses
  }
}

/** Begins the questions after a sale; without any, the next customer is served at once. */
export function startPostSale(statuses: SaleStatus[], finished: FinishedSale): AppThunk {
  return (dispatch, getState) => {
    finishedSales.set(getState, finished)
    dispatch(updateSaleReducer({ finalizeStatusEvents: statuses }))
    void dispatch(nextFinalizeStatusEvent())
  }
}

/** The operator is done with one question: shows the next, or starts the next sale. */
export function nextFinalizeStatusEvent(): AppThunk<Promise<true>> {
  return async (dispatch, getState) => {
    const [saleStatus, ...finalizeStatusEvents] = getState().SceneSale.finalizeStatusEvents
    if (!saleStatus) {
      await dispatch(afterFinalizeSale())
      return true
    }
    const { idDocument } = getState().SceneSale
    // The first status follows the payment itself: nobody has answered anything yet.
    if (getState().SceneSale.saleStatus !== null && isPostSaleStatus(getState().SceneSale.saleStatus)) {
      await sleep(NEXT_STATUS_MS)
    }
    // The sale may have been reset meanwhile, by a digit for the next one.
    if (getState().SceneSale.idDocument === idDocument) {
      dispatch(updateSaleReducer({ finalizeStatusEvents, saleStatus }))
    }
    return true
  }
}

const POST_SALE_STATUSES: readonly (SaleStatus | null)[] = [
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_CONFIRMING_DOCUMENT_PRINT,
  STATUS_WAITING_SCREEN_PRINTER,
  STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
  STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
]
const isPostSaleStatus = (status: SaleStatus | null) => POST_SALE_STATUSES.includes(status)

/** Ends the questions before their last: the next customer is already being served. */
export function finishSaleEarly(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const finished = takeFinishedSale(getState)
    await dispatch(resetSaleState())
    await finished?.onSuccess(finished.document)
  }
}

/** Serves the next customer, and says what the store wants to be known now. */
function afterFinalizeSale(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { ifoodOrder, food99Order } = getState().SceneSale
    const finished = takeFinishedSale(getState)
    await dispatch(resetSaleState())

    const isMarketplaceSale = Boolean(ifoodOrder || food99Order)
    if (!isMarketplaceSale && shouldShowRejectedSalesGate(getState())) {
      dispatch(updateSaleReducer({ showRejectedSalesGate: true }))
    }
    if (isMarketplaceSale && isSaleScene()) navigateTo(ifoodOrder ? '/IFoodManager' : '/Food99Manager')
    await dispatch(checkCashLimit())
    void dispatch(runDocumentTriggers('after-finalize-sale'))
    await finished?.onSuccess(finished.document)
  }
}

function checkCashLimit(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { cashier } = getState().HelperSettings
    const limit = Number(cashier.maxCashForBleed)
    if (!cashier.active || !(limit > 0)) return
    if (isBleedLimitBlocking(getState())) {
      await dispatch(refreshBleedGate())
      return
    }
    if ((await getCashBalance()) < limit) return
    dispatch(
      dialogShow({
        title: 'Atenção',
        text: 'O valor em caixa está acima do limite permitido.<br>Por favor, efetue uma sangria.',
      }),
    )
  }
}
