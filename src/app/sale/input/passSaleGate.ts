/**
 * The one gate in front of the sale. While a command runs, keys and touches wait here in their order and act when it has
 * ended; while it moves money, only a text for the next customer waits and all else does nothing. Nothing that waited
 * answers a question which the operator had not seen when he pressed, but for the one whether to print, which the
 * keyboard counter asks behind each sale. A text passes whole or is lost whole.
 *
 * The gate that guests walk through is another one: `order/ticketGate/`.
 */

import type { TypedText } from '@/core/keyboard/watchHand'
import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sleep } from '@/helper/Function/sleep'
import { isFinalizingSale } from '@/payment/records/finalizingFlag'
import { getSaleCommandsEnd, isSaleLocked } from '@/sale/engine/state/runSaleCommand'
import { enqueueScan, refuseScan } from '@/sale/item/enqueueScan'
import { isScanQueueBusy } from '@/sale/item/scanQueue'
import { watchSale } from '@/sale/state/watchSale'
import * as is from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

/** A key or a touch that wants to act on the sale. */
export interface GateInput {
  /** A typed character, a yes or a no, a touch on something drawn, or any other key or button of the bar. */
  kind: 'character' | 'answer' | 'touch' | 'command'
  /** The text that the key belongs to; null for a key alone. */
  text?: TypedText | null
  /** The code that a scanner ended with this Enter. */
  scannedCode?: string | null
  act: AppThunk<unknown>
}

interface Waiting extends GateInput {
  /** The sale as the operator saw it. */
  saleStatus: is.SaleStatus | null
  isSameSale: () => boolean
  wasLocked: boolean
  pressedAt: number
  done: (acted?: unknown) => void
}

/** What the keyboard counter asks on its line once the sale is stored. */
const PRINT_QUESTIONS: readonly (is.SaleStatus | null)[] = [
  is.STATUS_CONFIRMING_DOCUMENT_PRINT,
  is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
  is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
]
/** Behind such a pause the hand has looked up, and waits for what comes. */
const REST_MS = 600
const SCAN_QUEUE_POLL_MS = 4

/** The keys belong to the keyboard, not to one sale: the next customer's first code waits here too. */
const waitingInputs = new WeakMap<() => AppState, Waiting[]>()
/** When an input last acted. */
const actedAt = new WeakMap<() => AppState, number>()

export function areKeysWaiting(getState: () => AppState): boolean {
  return waitingInputs.has(getState)
}

export function isSaleGateClosed(getState: () => AppState): boolean {
  return areKeysWaiting(getState) || isSaleBusy(getState)
}

/** Acts at once where the gate is open. Ends when the input has acted, or was given up. */
export function passSaleGate(input: GateInput): AppThunk<Promise<unknown>> {
  return async (dispatch, getState) => {
    const { text } = input
    if (text) text.isHeld = isSaleGateClosed(getState)
    if (!isSaleGateClosed(getState)) {
      actedAt.set(getState, performance.now())
      return dispatch(input.act)
    }
    const waiting = waitingInputs.get(getState) ?? []
    const wasLocked = isSaleLocked(getState)
    if (wasLocked && !text && !isAnswerAhead(input, getState)) return undefined

    const { saleStatus } = getState().SceneSale
    const isSameSale = watchSale(getState)
    return new Promise(done => {
      waiting.push({ ...input, saleStatus, isSameSale, wasLocked, pressedAt: performance.now(), done })
      if (waiting.length > 1) return
      waitingInputs.set(getState, waiting)
      void dispatch(openWhenFree(waiting))
    })
  }
}

/** Enter or Esc right behind the Enter that pays: the sale is being stored, and the hand knows what is asked next. */
function isAnswerAhead({ kind, text }: GateInput, getState: () => AppState): boolean {
  const isGoingOn = performance.now() - (actedAt.get(getState) ?? Number.NEGATIVE_INFINITY) < REST_MS
  return kind === 'answer' && text === null && isGoingOn && isFinalizingSale()
}

function isSaleBusy(getState: () => AppState): boolean {
  const state = getState()
  // Between two readings no command runs, and the next one is about to.
  const isEntering = isScanQueueBusy() && state.SceneSale.saleStatus === is.STATUS_WAITING_PRODUCT && !isCovered(state)
  return isEntering || getSaleCommandsEnd(getState) !== null
}

function isCovered(state: AppState): boolean {
  const { HelperAskPermission, HelperDialog, HelperValueGetter, SceneSale } = state
  return (
    // The next sale may be begun over the change.
    (hasDialogWithButtons(state) && !HelperDialog.dialogs[0]?.allowNumericKeys) ||
    HelperAskPermission.visible ||
    (HelperValueGetter.visible && !isStatusEntry(state)) ||
    SceneSale.bleedGate !== null
  )
}

/** The touch counter asks for the value of a status in a keypad, which takes what was typed ahead. */
export function isStatusEntry({ HelperValueGetter, SceneSale }: AppState): boolean {
  const isAsked = HelperValueGetter.visible && !HelperValueGetter.opensByItself
  return isAsked && getStatusTraits(SceneSale.saleStatus).asks === 'value'
}

function openWhenFree(waiting: readonly Waiting[]): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    while (isSaleBusy(getState)) await (getSaleCommandsEnd(getState) ?? sleep(SCAN_QUEUE_POLL_MS))
    waitingInputs.delete(getState)

    const found = getState()
    let isGoingOn = false
    let hasLost = false
    for (const input of waiting) {
      const { text, scannedCode } = input
      // Behind a lost text the hand went on without looking; a scanner's next code is another product.
      isGoingOn =
        !text?.isLost &&
        !(hasLost && !text?.scannedCode) &&
        isStillMeant(input, found, isGoingOn, isCovered(getState()))
      // One that starts a command closes the gate again for those behind it.
      if (isGoingOn) {
        const { saleStatus } = getState().SceneSale
        const acted = dispatch(passSaleGate(input))
        input.done(acted.catch(error => logFailure('Falha em uma tecla que aguardava a venda:', error)))
        // The next key is for what the sale asks now: the screen opens that first.
        if (getState().SceneSale.saleStatus !== saleStatus) await null
        continue
      }
      if (text) text.isHeld = false
      if (scannedCode) dispatch(offerScan(scannedCode))
      else if (text && !text.scannedCode) {
        text.lose()
        hasLost = true
      }
      input.done()
    }
  }
}

/** A product read before the question came up enters if that is answered in time; a full drawer takes too long. */
function offerScan(code: string): AppThunk<unknown> {
  return (dispatch, getState) =>
    dispatch(getState().SceneSale.bleedGate ? refuseScan(code) : enqueueScan(code, { entrySource: 'scanner' }))
}

/** Whether it may act now. A key then goes to what has been asked for meanwhile: the road knows whether that takes it. */
function isStillMeant(
  { kind, text, wasLocked, isSameSale, saleStatus, pressedAt }: Waiting,
  { SceneSale: sale, HelperSettings }: AppState,
  isGoingOn: boolean,
  isCovered: boolean,
): boolean {
  if (wasLocked && !text) {
    return HelperSettings.general.saleModel === is.SALEMODEL_TRADITIONAL && PRINT_QUESTIONS.includes(sale.saleStatus)
  }
  // Behind a sale only a text counts, for the next customer; its first digit ends the question before that.
  if (wasLocked || !isSameSale()) {
    if (isCovered) return false
    if (kind === 'answer') return isGoingOn
    const isBeginning = sale.saleStatus === is.STATUS_WAITING_PRODUCT || sale.saleStatus === sale.initialSaleStatus
    if (kind === 'command') return isBeginning && Boolean(text?.written)
    return isGoingOn || isBeginning || sale.saleStatus === is.STATUS_WAITING_PAYMENT_CHANGE
  }
  // Whoever waits for long looks at the screen, and presses once more out of impatience.
  const isHurried = performance.now() - pressedAt < REST_MS
  if (kind !== 'touch' && !text?.scannedCode)
    return Boolean(text) || isGoingOn || isHurried || saleStatus === sale.saleStatus
  // What was scanned is a product, and no value.
  return !isCovered && (isGoingOn || [is.STATUS_WAITING_PRODUCT, saleStatus].includes(sale.saleStatus))
}
