/**
 * The one gate in front of the sale. While a command runs, keys and touches wait here in their order and act when it has
 * ended; while it moves money, only the code of the next product waits and all else does nothing. Nothing that waited
 * answers a question which the operator had not seen when he pressed.
 */

import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sleep } from '@/helper/Function/sleep'
import { getSaleCommandsEnd, isSaleLocked } from '@/sale/engine/state/runSaleCommand'
import { enqueueScan, refuseScan } from '@/sale/item/enqueueScan'
import { isScanQueueBusy } from '@/sale/item/scanQueue'
import * as is from '@/type/sale'

/** A key or a touch that wants to act on the sale. */
export interface GateInput {
  /** A typed character, a yes or a no, a touch on something drawn, or any other key or button of the bar. */
  kind: 'character' | 'answer' | 'touch' | 'command'
  /** The code that a scanner ended with this Enter. */
  scannedCode?: string | null
  act: AppThunk<unknown>
}

interface Waiting extends GateInput {
  /** The sale as the operator saw it. */
  saleStatus: is.SaleStatus | null
  saleKey: string | null
  wasLocked: boolean
  done: (acted?: unknown) => void
}

/** What an operator who knows the counter presses before he sees it. */
const PRESSED_AHEAD: { readonly [Status in is.SaleStatus]?: readonly GateInput['kind'][] } = {
  [is.STATUS_WAITING_PRODUCT]: ['character', 'command'],
  [is.STATUS_WAITING_PAYMENT_METHOD]: ['command'],
  [is.STATUS_WAITING_PAYMENT_VALUE]: ['character'],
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
  return async (dispatch, getState) => {
    if (!isSaleGateClosed(getState)) return dispatch(input.act)
    const waiting = waitingInputs.get(getState) ?? []
    const wasLocked = isSaleLocked(getState)
    const endsCode = input.kind === 'answer' && (input.scannedCode || waiting.at(-1)?.kind === 'character')
    if (wasLocked && input.kind !== 'character' && !endsCode) return undefined

    const { saleStatus, saleKey } = getState().SceneSale
    return new Promise(done => {
      waiting.push({ ...input, saleStatus, saleKey, wasLocked, done })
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
    hasDialogWithButtons(state) ||
    HelperAskPermission.visible ||
    HelperValueGetter.visible ||
    SceneSale.bleedGate !== null
  )
}

function openWhenFree(waiting: readonly Waiting[]): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    while (isSaleBusy(getState)) await (getSaleCommandsEnd(getState) ?? sleep(SCAN_QUEUE_POLL_MS))
    waitingInputs.delete(getState)

    const found = getState()
    let isGoingOn = false
    for (const input of waiting) {
      isGoingOn = !isCovered(getState()) && isStillMeant(input, found, isGoingOn)
      // One that starts a command closes the gate again for those behind it.
      if (isGoingOn) {
        const acted = dispatch(passSaleGate(input))
        input.done(acted.catch(error => logFailure('Falha em uma tecla que aguardava a venda:', error)))
        continue
      }
      if (input.scannedCode) dispatch(offerScan(input.scannedCode))
      input.done()
    }
  }
}

/** A product read before the question came up enters if that is answered in time; a full drawer takes too long. */
function offerScan(code: string): AppThunk<unknown> {
  return (dispatch, getState) =>
    dispatch(getState().SceneSale.bleedGate ? refuseScan(code) : enqueueScan(code, { entrySource: 'scanner' }))
}

/** An input that follows one which was still meant goes on with it: the Enter of a code, the line number behind F3. */
function isStillMeant(input: Waiting, { SceneSale: sale }: AppState, isGoingOn: boolean): boolean {
  if (input.wasLocked || input.saleKey !== sale.saleKey) {
    const isCode = input.kind === 'character' || (input.kind === 'answer' && isGoingOn)
    return isCode && sale.saleStatus === is.STATUS_WAITING_PRODUCT
  }
  if (isGoingOn || input.saleStatus === sale.saleStatus) return true
  return Boolean(sale.saleStatus && PRESSED_AHEAD[sale.saleStatus]?.includes(input.kind))
}
