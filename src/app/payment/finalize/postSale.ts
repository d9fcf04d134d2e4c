import { refreshBleedGate, tellFullDrawer } from '@/cashier/books/bleedLimit'
import { settleCashRefunds } from '@/cashier/books/settleCashRefunds'
import { navigateTo } from '@/core/history'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { printServiceOrderReceipt } from '@/device/printout/printServiceOrderReceipt'
import { printExchangeCoupons, printWithdrawalVia } from '@/device/printout/printTickets'
import { shouldShowRejectedSalesGate } from '@/fiscal/rules/shouldShowRejectedSalesGate'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { isSaleScene } from '@/helper/Function/screen'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { printDocumentOnFinalize } from '@/sale/engine/document/printDocumentOnFinalize'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { leaveSaleCommand, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentRecord } from '@/type/database'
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

export interface FinalizeOptions {
  onSuccess?: (document: DocumentRecord) => unknown
  /** Without an error when the sale was registered before. */
  onError?: (error?: Error) => unknown
}

export interface FinishedSale extends Pick<FinalizeOptions, 'onSuccess'> {
  /** The sale as it was when it was stored: the one on screen is soon another. */
  sale: SceneSaleState
  document: DocumentRecord
}

/** Whoever started the finalization minds his own failures. */
export function safeCallback<Told extends unknown[]>(
  callback: ((...told: Told) => unknown) | undefined,
  ...told: Told
) {
  try {
    callback?.(...told)
  } catch (error) {
    writeLocalLog('finalizeSalePortal', null, `Falha ao executar callback:\n${getErrorMessage(error)}`)
  }
}

/**
 * The finished sale whose questions are still shown, for each store by the function that reads its state; null once its
 * success has been settled.
 */
const finishedSales = new WeakMap<() => AppState, FinishedSale | null>()

/** Takes the finished sale, so that its success is settled only once. After a restart, the sale on screen tells it. */
async function takeFinishedSale(getState: () => AppState): Promise<FinishedSale | null> {
  const finished = finishedSales.get(getState)
  finishedSales.set(getState, null)
  if (finished !== undefined) return finished
  const { SceneSale: sale } = getState()
  const document = sale.idDocument ? await db.document.get(sale.idDocument) : undefined
  return document ? { sale, document } : null
}

/** Hands over what is refunded in cash, then tells whoever started the finalization, whatever became of that. */
function settleSuccess({ sale, document, onSuccess }: FinishedSale): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(settleCashRefunds(sale, document))
    } catch (error) {
      reportCaughtError('high', 'terminal-cashier', getErrorMessage(error), error)
    }
    safeCallback(onSuccess, document)
  }
}

/** Begins the questions after a sale; without any, or with nobody there to answer, the next customer is served at once. */
export function startPostSale(finished: FinishedSale): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    finishedSales.set(getState, finished)
    const [saleStatus, ...finalizeStatusEvents] = dispatch(buildFinalizeStatusEvents(finished))
    if (saleStatus && isSaleScene()) dispatch(updateSaleReducer({ finalizeStatusEvents, saleStatus }))
    else await dispatch(afterFinalizeSale())
  }
}

/** The end of the last paper, for each store like the finished sales. */
const lastPapers = new WeakMap<() => AppState, Promise<unknown>>()
/** Some drivers never say that they are done. */
const LONGEST_WAIT_MS = 10_000

/**
 * Prints what belongs to a finished sale, behind the papers of the one before: the next sale may be on screen by then, so it
 * is not read. Nobody waits for paper, but a failure is told.
 */
export function printBeside(printout: AppThunk<Promise<unknown>>): AppThunk<Promise<unknown>> {
  return (dispatch, getState) => {
    const paper = Promise.race([lastPapers.get(getState), sleep(LONGEST_WAIT_MS)])
      .then(() => dispatch(printout))
      .catch(error => showFastMessage(escapeHtml(getErrorMessage(error)), 'danger'))
    lastPapers.set(getState, paper)
    return paper
  }
}

/** What the operator is asked after a sale, in this order; printouts that need no question start at once. */
function buildFinalizeStatusEvents({ sale, document }: FinishedSale): AppThunk<SaleStatus[]> {
  return (dispatch, getState) => {
    const { printer } = getState().HelperSettings
    const { iddocument, operation } = document
    const statuses: SaleStatus[] = []
    if (sale.totalChange > 0) statuses.push(STATUS_WAITING_PAYMENT_CHANGE)
    const isForNobody = printer.model === 'screen' && !(printer.active && isSaleScene())
    if (sale.ignoreDocumentPrint || isForNobody) return statuses

    const print = (printout: AppThunk<Promise<unknown>>) => void dispatch(printBeside(printout))
    if (printer.askBeforePrinting) statuses.push(STATUS_CONFIRMING_DOCUMENT_PRINT)
    else {
      const { idDocumentService, paymentList } = getState().SceneSale
      print(printDocumentOnFinalize(iddocument, paymentList))
      // The screen shows one printout: the sale's own.
      if (idDocumentService && printer.model !== 'screen') print(printDocumentOnFinalize(idDocumentService))
      if (printer.model === 'screen') statuses.push(STATUS_WAITING_SCREEN_PRINTER)
    }
    if (sale.serviceOrder && !printer.askBeforePrinting) print(printServiceOrderReceipt(iddocument))
    if (operation !== 'sale' && operation !== 'budget') return statuses
    if (printer.printWithdrawVia) {
      if (printer.askIfPrintWithdrawVia) statuses.push(STATUS_CONFIRMING_WITHDRAWVIA_PRINT)
      else print(printWithdrawalVia(iddocument))
    }
    if (printer.printExchangeCoupon) {
      if (printer.askIfPrintExchangeCoupon) statuses.push(STATUS_CONFIRMING_EXCHANGECOUPON_PRINT)
      else print(printExchangeCoupons(iddocument))
    }
    return statuses
  }
}

/** The operator is done with one question: shows the next, or starts the next sale. */
export function nextFinalizeStatusEvent(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const [saleStatus, ...finalizeStatusEvents] = getState().SceneSale.finalizeStatusEvents
    if (saleStatus) dispatch(updateSaleReducer({ finalizeStatusEvents, saleStatus }))
    // The next product may already be in the scanner's light: its code waits for the new sale.
    else await dispatch(runSaleCommand(afterFinalizeSale(), { locks: true }))
  }
}

/** Ends the questions before their last: the next customer is already being served. */
export function finishSaleEarly(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const finished = await takeFinishedSale(getState)
    await dispatch(resetSaleState())
    dispatch(leaveSaleCommand())
    if (finished) await dispatch(settleSuccess(finished))
  }
}

/** Serves the next customer, and says what the store wants to be known now. */
function afterFinalizeSale(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { ifoodOrder, food99Order, printerScreenContent, printerScreenDocument } = getState().SceneSale
    const finished = await takeFinishedSale(getState)
    await dispatch(resetSaleState())
    // A coupon that the operator asked to see stays on screen until it is read.
    if (printerScreenContent !== null && isSaleScene()) {
      const saleStatus = STATUS_WAITING_SCREEN_PRINTER
      dispatch(updateSaleReducer({ printerScreenContent, printerScreenDocument, saleStatus }))
    }

    const isMarketplaceSale = Boolean(ifoodOrder || food99Order)
    if (!isMarketplaceSale && shouldShowRejectedSalesGate(getState())) {
      dispatch(updateSaleReducer({ showRejectedSalesGate: true }))
    }
    if (isMarketplaceSale && isSaleScene()) navigateTo(ifoodOrder ? '/IFoodManager' : '/Food99Manager')
    dispatch(leaveSaleCommand())
    await dispatch(refreshBleedGate())
    void dispatch(runDocumentTriggers('after-finalize-sale'))
    if (finished) await dispatch(settleSuccess(finished))
    await dispatch(tellFullDrawer())
  }
}
