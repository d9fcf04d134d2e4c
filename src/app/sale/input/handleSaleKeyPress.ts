/**
 * The one way of the operator's keys, scans and buttons into the sale: who else owns the keyboard, what the key means,
 * whether a scanner typed it, and then what the present status does with it.
 */

import { type KeyNote, whenAlone } from '@/core/keyboard/keyRoad'
import {
  classifyEntrySource,
  createTypedConfirmDetector,
  getKeyEventTime,
  getKeyWallTime,
} from '@/core/keyboard/scanDetector'
import { dialogHide, isHeldByDialog } from '@/core/slices/dialogQueue'
import { HelperCashierMovement } from '@/core/slices/HelperCashierMovement'
import type { AppState, AppThunk } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'
import { keyCodeToChar } from '@/helper/Function/keys'
import { reportError } from '@/helper/Function/report/reportError'
import { pressInStatus } from '@/sale/input/statusKeys/pressInStatus'
import { enterCode } from '@/sale/item/enterCode'
import { isSecretText } from '@/sale/item/isSecretText'
import { closeProductSearch } from '@/sale/item/runProductSearch'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { getScanDiagnosticState, sendScanDiagnostic } from '@/sale/state/scanDiagnostics'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { interruptTefTransaction } from '@/tef/cardWait'
import type { KeyAction } from '@/type/keyActions'
import {
  STATUS_MOVING_CASHIER,
  STATUS_SEARCHING_PRODUCT,
  STATUS_SHOWING_PRODUCT_NOT_FOUND,
  STATUS_VIEWING_CASHIER_HISTORY,
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { BUTTON_PRESS, type KeyActionRequest, type KeyInput } from './keyPress'
import { isSaleBusy, untilSaleIsFree } from './saleGate'

/** Hears what is entered on the sale's input line. */
const typedConfirmDetector = createTypedConfirmDetector()

/**
 * Does what a key, or the action of a button, does in the present status; true when something else owns the keyboard.
 * The note tells what the screen was like before anybody acted on the key.
 */
export function handleSaleKeyPress(
  ...press: [request: KeyActionRequest] | [event: KeyboardEvent, note: KeyNote]
): AppThunk<Promise<boolean>> {
  return press.length === 1 ? handleRequest(press[0]) : handleKey(...press)
}

function handleRequest(request: KeyActionRequest): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const state = getState()
    const { keyAction, isEmptyActionsEscape = false, isStuckOverlayEscape } = request
    if (state.HelperScreenSaver.active) return true
    if (state.SceneSale.tefCancelableWaiting) {
      if (keyAction === 'CANCEL') dispatch(interruptTefTransaction())
      return true
    }
    if (isStuckOverlayEscape) {
      dispatch(closeOverlays())
      return true
    }
    if (isHeldBySupervisorOrBleed(state)) return true

    const key: KeyInput = {
      ...BUTTON_PRESS,
      actions: [keyAction],
      isEmptyActionsEscape,
      classifyEntry: code => classifyEntrySource(typedConfirmDetector, code, performance.now()),
    }
    if (isSaleBusy(getState, key.actions)) await untilSaleIsFree(getState, key.actions)
    return dispatch(act(key))
  }
}

function handleKey(event: KeyboardEvent, note: KeyNote): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const state = getState()
    const { keyCode, text, isInsideScan, scannedCode, scannedText, looksLikeTruncatedScan } = note
    const isHeldByWindow =
      state.HelperValueGetter.visible || isHeldByDialog(state) || Boolean(state.SceneSale.showingAdminMenu)
    if (state.HelperScreenSaver.active || state.SceneSale.tefCancelableWaiting) return true
    if (isHeldByWindow || isHeldBySupervisorOrBleed(state)) return true
    // The same key already answered something that was on screen: it does no second thing.
    if (note.saleStatus !== state.SceneSale.saleStatus) return true

    const character = keyCodeToChar(keyCode, event.shiftKey) || OTHER_KEYS[event.key] || ''
    const time = getKeyEventTime(event)
    typedConfirmDetector.onKeyDown(event, time)
    if (scannedCode && dispatch(handScanOver(scannedCode, scannedText, getKeyWallTime(event)))) return true

    const press = (actions: KeyAction[]) =>
      dispatch(
        act({
          actions,
          keyCode,
          character,
          written: event.key.length === 1 ? event.key : character,
          isRepeat: event.repeat,
          isEmptyActionsEscape: false,
          text,
          scannedCode,
          looksLikeTruncatedScan,
          classifyEntry: code => classifyEntrySource(typedConfirmDetector, code, time),
        }),
      )
    // A command's letter may be the first of a product's code.
    if (state.SceneSale.saleStatus === STATUS_WAITING_PRODUCT && /^\p{L}$/u.test(event.key)) {
      whenAlone(
        event,
        note,
        () => press(note.actions),
        () => press([]),
      )
      return false
    }
    return press(isInsideScan ? [] : note.actions)
  }
}

/** The cedilla has a key of its own; like all accents it is left out. */
const OTHER_KEYS: { readonly [key: string]: string | undefined } = { ç: 'c', Ç: 'C' }

/** Nothing passes the supervisor's prompt, the notice of rejected sales, nor a drawer that has to be emptied first. */
function isHeldBySupervisorOrBleed({
  HelperAskPermission,
  HelperCashierMovement: movement,
  SceneSale: { bleedGate, showRejectedSalesGate },
}: AppState): boolean {
  return HelperAskPermission.visible || showRejectedSalesGate || (bleedGate !== null && !movement.visible)
}

/** Frees a screen held by something that does not belong to the sale's status. */
function closeOverlays(): AppThunk {
  return (dispatch, getState) => {
    for (const _dialog of getState().HelperDialog.dialogs) dispatch(dialogHide())
    dispatch(valueGetterHide())
    dispatch(updateSaleReducer({ showingDocumentFinder: false }))
  }
}

/** Gives a scanned code to the queue where the sale takes products; elsewhere its keys count as typed. */
function handScanOver(burst: string, text: string, readAt: number): AppThunk<boolean> {
  return (dispatch, getState) => {
    const state = getState()
    const { saleStatus, interactiveHumanIn: line } = state.SceneSale
    const willEnqueue = saleStatus === STATUS_WAITING_PRODUCT || saleStatus === STATUS_SEARCHING_PRODUCT
    sendScanDiagnostic('key-scan-detected', { code: burst, willEnqueue, ...getScanDiagnosticState(state) })
    if (!willEnqueue) return false

    // Some scanners pause behind the first digit: a 1 in front of the code belongs to it.
    const isSplit = saleStatus === STATUS_WAITING_PRODUCT && (line === '1' || line === `1${burst}`)
    const code = isSplit ? `1${burst}` : burst
    dispatch(saleStatus === STATUS_SEARCHING_PRODUCT ? closeProductSearch() : setInteractiveHuman(''))
    const isSecret = async () => (await isSecretText(text)) || isSecretText(code)
    dispatch(enterCode(code, { entrySource: 'scanner', readAt, isSecret }))
    return true
  }
}

/** The last looks at the sale before the status has the key. */
function act(key: KeyInput): AppThunk<Promise<boolean>> {
  const { actions } = key
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperCashierMovement: movement } = getState()
    if (sale.loading) return true
    if (actions.includes('CANCEL') && movement.visible && !isCashierStatus(sale.saleStatus)) {
      dispatch(HelperCashierMovement.updateReducer({ visible: false }))
      reportError(
        'low',
        'sale-cashier-movement-desync',
        `Janela de movimentação de caixa aberta fora do status dela (status "${sale.saleStatus}"); fechada pelo Esc.`,
      )
      return true
    }
    if (sale.saleStatus === STATUS_SHOWING_PRODUCT_NOT_FOUND) {
      const saleStatus = sale.lastSaleStatus ?? sale.initialSaleStatus
      if (actions.includes('CANCEL')) dispatch(updateSaleReducer({ interactiveError: '', saleStatus }))
      return true
    }
    if (sale.interactiveError) {
      dispatch(updateSaleReducer({ interactiveError: '' }))
      // Enter only takes note of the message; the change, though, is waiting for it.
      if (actions.includes('CONFIRM') && sale.saleStatus !== STATUS_WAITING_PAYMENT_CHANGE) return true
    }
    await dispatch(pressInStatus(key))
    return false
  }
}

function isCashierStatus(status: AppState['SceneSale']['saleStatus']): boolean {
  return status === STATUS_MOVING_CASHIER || status === STATUS_VIEWING_CASHIER_HISTORY
}
