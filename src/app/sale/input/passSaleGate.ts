/**
 * The one gate in front of the sale. While a command runs, keys and touches wait here in their order and act when it has
 * ended; what has opened meanwhile takes a key as if it were pressed then (`pressLate`). Of those that came at the card
 * machine, or while the sale was being stored, only the next customer's count, and the answer whether to print.
 *
 * The gate that guests walk through is another one: `order/ticketGate/`.
 */

import { isHandGoingOn } from '@/core/keyboard/keyRoad'
import type { TypedText } from '@/core/keyboard/watchHand'
import { drawNow } from '@/core/kit/DrawPerFrame'
import { isHeldByDialog } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sleep } from '@/helper/Function/sleep'
import { isFinalizingSale } from '@/payment/records/finalizingFlag'
import { getSaleCommandsEnd } from '@/sale/engine/state/runSaleCommand'
import { enqueueScan, refuseScan } from '@/sale/item/enqueueScan'
import { isScanQueueBusy } from '@/sale/item/scanQueue'
import { watchSale } from '@/sale/state/watchSale'
import * as is from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

/** A key or a touch that wants to act on the sale. */
export interface GateInput {
  /** A yes or a no, a touch, or any other key or button of the bar. */
  kind: 'answer' | 'touch' | 'key'
  /** The text that the key belongs to; null for a key alone. */
  text?: TypedText | null
  /** The code that a scanner ended with this Enter. */
  scannedCode?: string | null
  act: AppThunk<unknown>
}

interface Press extends GateInput {
  /** It came at the card machine, or while the sale was being stored: the hand is with the next customer. */
  isForNext: boolean
  /** The hand went on, and was not impatient. */
  isTypedOn: boolean
}

interface Waiting extends Press {
  /** The sale as the operator saw it. */
  saleStatus: is.SaleStatus | null
  isSameSale: () => boolean
  done: (acted?: unknown) => void
}

const SCAN_QUEUE_POLL_MS = 4

/** The keys belong to the keyboard, not to one sale: the next customer's first code waits here too. */
const waitingInputs = new WeakMap<() => AppState, Waiting[]>()

export function areKeysWaiting(getState: () => AppState): boolean {
  return waitingInputs.has(getState)
}

export function isSaleGateClosed(getState: () => AppState): boolean {
  return areKeysWaiting(getState) || isSaleBusy(getState)
}

/** Acts at once where the gate is open. Ends when the input has acted, or was given up. */
export function passSaleGate(input: GateInput): AppThunk<Promise<unknown>> {
  return (dispatch, getState) => {
    const isForNext = isFinalizingSale() || getState().SceneSale.saleStatus === is.STATUS_WAITING_PAYMENT_PROCESSING
    return dispatch(actOrWait({ ...input, isTypedOn: isHandGoingOn(), isForNext }))
  }
}

function actOrWait(press: Press): AppThunk<Promise<unknown>> {
  return async (dispatch, getState) => {
    const { text, isForNext } = press
    const isClosed = isSaleGateClosed(getState)
    if (text) text.isKept = isClosed
    if (!isClosed) return dispatch(press.act)
    const waiting = waitingInputs.get(getState) ?? []
    const { saleStatus } = getState().SceneSale
    // At a card machine a yes or a no is impatience, until the next sale has begun.
    const isFirstAnswer = press.kind === 'answer' && waiting.length === 0
    if (isForNext && isFirstAnswer && saleStatus === is.STATUS_WAITING_PAYMENT_PROCESSING) return undefined

    const isSameSale = watchSale(getState)
    return new Promise(done => {
      waiting.push({ ...press, saleStatus, isSameSale, done })
      if (waiting.length > 1) return
      waitingInputs.set(getState, waiting)
      void dispatch(openWhenFree(waiting))
    })
  }
}

function isSaleBusy(getState: () => AppState): boolean {
  const state = getState()
  // Between two readings no command runs, and the next one is about to.
  const isEntering = isScanQueueBusy() && state.SceneSale.saleStatus === is.STATUS_WAITING_PRODUCT && !isCovered(state)
  return isEntering || getSaleCommandsEnd(getState) !== null
}

function isCovered(state: AppState): boolean {
  const { HelperAskPermission, HelperValueGetter, SceneSale } = state
  return (
    isHeldByDialog(state) ||
    HelperAskPermission.visible ||
    (HelperValueGetter.visible && !isStatusEntry(state)) ||
    SceneSale.bleedGate !== null
  )
}

/** The touch counter asks for the value of a status in a keypad, which takes what was typed ahead. */
export function isStatusEntry({ HelperValueGetter, SceneSale }: AppState): boolean {
  return HelperValueGetter.visible && getStatusTraits(SceneSale.saleStatus).asks === 'value'
}

function openWhenFree(waiting: readonly Waiting[]): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    while (isSaleBusy(getState)) await (getSaleCommandsEnd(getState) ?? sleep(SCAN_QUEUE_POLL_MS))
    waitingInputs.delete(getState)

    let hasActed = false
    let isTypedOn = true
    let drawnStatus: is.SaleStatus | null | undefined
    for (const input of waiting) {
      const { text, scannedCode, done } = input
      // The key is for what is asked now: the screen opens that first, and shows what was chosen there.
      const { saleStatus } = getState().SceneSale
      const isWindow = getStatusTraits(saleStatus).asks === 'window'
      if (saleStatus !== drawnStatus || isWindow || isCovered(getState())) drawNow()
      drawnStatus = saleStatus
      // Whoever was impatient presses on as impatiently. The Enter behind the next customer's F1, though, is his too.
      isTypedOn = input.isTypedOn && (isTypedOn || hasActed)
      hasActed = !text?.isLost && ((hasActed && isTypedOn) || isStillMeant({ ...input, isTypedOn }, getState()))
      // One that starts a command closes the gate again for those behind it.
      if (hasActed) {
        const acted = dispatch(actOrWait({ ...input, isForNext: false }))
        done(acted.catch(error => logFailure('Falha em uma tecla que aguardava a venda:', error)))
        continue
      }
      if (scannedCode) dispatch(offerScan(scannedCode))
      else if (!text?.scannedCode) text?.lose()
      done()
    }
  }
}

/** A product read before the question came up enters if that is answered in time; a full drawer takes too long. */
function offerScan(code: string): AppThunk<unknown> {
  return (dispatch, getState) =>
    dispatch(getState().SceneSale.bleedGate ? refuseScan(code) : enqueueScan(code, { entrySource: 'scanner' }))
}

/** Whether it may act now, though the sale may ask for something else than at the press. */
function isStillMeant(input: Waiting, state: AppState): boolean {
  const { kind, text, isForNext, isSameSale, isTypedOn } = input
  const { saleStatus, initialSaleStatus, bleedGate } = state.SceneSale
  // While a part of a bill is paid, the finger is on its way to the next part.
  if ((isForNext && kind !== 'touch') || !isSameSale()) {
    if (!text && kind === 'answer') return getStatusTraits(saleStatus).isOver === true
    const isNextAsked = [is.STATUS_WAITING_PRODUCT, initialSaleStatus, is.STATUS_WAITING_PAYMENT_CHANGE].includes(
      saleStatus,
    )
    // The same once more, behind a look at the screen, meant the last sale.
    return isNextAsked && bleedGate === null && isTypedOn
  }
  // A touch finds out by itself what has come to its place.
  if (kind === 'touch') return true
  // A yes or no once more may be impatience.
  if (kind === 'answer' && !text && !isTypedOn) return false
  if (saleStatus === input.saleStatus) return true
  // What was scanned is a product, and no value.
  if (text) return !text.scannedCode
  return kind === 'key' || !(getStatusTraits(input.saleStatus).isForm || getStatusTraits(saleStatus).isUnforeseen)
}
