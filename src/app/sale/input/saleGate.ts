/**
 * The one gate in front of the sale. While a command works on it, with or without a veil, keys wait here and are pressed
 * again behind it: in their order, at their own pace, on the road of every key. So two commands never run at once, and
 * nothing that is typed by heart is lost. `core/keyboard/keyRoad.ts` asks before anybody hears of a key.
 *
 * The gate that guests walk through is another one: `order/ticketGate/`.
 */

import { keptKeys } from '@/core/keyboard/keptKeys'
import { getKeyNote, type KeyGate, REST_MS } from '@/core/keyboard/keyRoad'
import { SCAN_INTER_KEY_MS, TYPED_CONFIRM_MIN_LENGTH } from '@/core/keyboard/scanDetector'
import { isTypedInto } from '@/core/kit/isEditableElement'
import { isHeldByDialog } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { foldKeypad, getHotkeyActions } from '@/helper/Function/keys'
import { sleep } from '@/helper/Function/sleep'
import { isFinalizingSale } from '@/payment/records/finalizingFlag'
import { getSaleCommandsEnd } from '@/sale/engine/state/runSaleCommand'
import { isScanQueueBusy } from '@/sale/item/scanQueue'
import { tellLostText } from '@/sale/item/tellLostText'
import type { KeyAction } from '@/type/keyActions'
import {
  STATUS_LABEL_WEIGHT_MISMATCH,
  STATUS_WAITING_FOR_BALANCE_READING,
  STATUS_WAITING_LABEL_WEIGHT_CHECK,
  STATUS_WAITING_PAYMENT_CHANGE,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PAYMENT_PROCESSING,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { findInterruption } from './earlyAnswers'
import { pressAgain } from './pressAgain'

const POLL_MS = 4
/** So long at most the change stands there before what was typed in front of it closes it. */
const READING_CHANGE_MS = 1500

const AT_SCALE: readonly unknown[] = [STATUS_WAITING_FOR_BALANCE_READING, STATUS_WAITING_LABEL_WEIGHT_CHECK]

/** Esc and "Digitar peso" leave a scale that has not answered yet: they do not wait for the weight. */
function isLeavingScale({ SceneSale: sale }: AppState, actions: readonly KeyAction[]): boolean {
  const isWeighed = sale.labelWeight ? sale.labelWeightChecked : sale.productQuantityInformed
  const isLeaving = actions.includes('CANCEL') || actions.includes('TOGGLE_WEIGHT_SOURCE')
  return isLeaving && !isWeighed && AT_SCALE.includes(sale.saleStatus)
}

/** Whether the operator is asked something in front of the sale. */
function isCovered(state: AppState): boolean {
  return isHeldByDialog(state) || state.HelperAskPermission.visible || state.HelperValueGetter.visible
}

/** Whether a command works on the sale, or a code is on its way into it, and these actions have to wait. */
export function isSaleBusy(getState: () => AppState, actions: readonly KeyAction[] = []): boolean {
  if (isLeavingScale(getState(), actions)) return false
  const { SceneSale } = getState()
  // Between two readings no command runs, and the next one is about to; over a question they wait for the operator.
  const isEntering = isScanQueueBusy() && SceneSale.saleStatus === STATUS_WAITING_PRODUCT && !SceneSale.bleedGate
  return getSaleCommandsEnd(getState) !== null || (isEntering && !isCovered(getState()))
}

export async function untilSaleIsFree(
  getState: () => AppState,
  actions?: readonly KeyAction[],
  isGivenUp = () => false,
): Promise<void> {
  while (!isGivenUp() && (isSaleBusy(getState, actions) || getState().HelperLoading.show)) await sleep(POLL_MS)
}

/** A message refuses what came before: what was typed behind it is for a step that the sale has not reached. */
function isRefused(state: AppState): boolean {
  const { interactiveError, saleStatus } = state.SceneSale
  const isAlert = isHeldByDialog(state) && state.HelperDialog.dialogs[0]?.buttons.length === 1
  if (saleStatus === STATUS_LABEL_WEIGHT_MISMATCH || findInterruption(state)) return true
  return isAlert || (interactiveError !== '' && saleStatus !== STATUS_WAITING_PRODUCT)
}

const getActions = ({ keyCode }: KeyboardEvent, state: AppState) => getHotkeyActions(foldKeypad(keyCode), state)

let isPressing = false

export function areKeysKept(getState: () => AppState): boolean {
  return keptKeys.has(getState)
}

/** What was typed for behind the weighed product sells nothing once somebody has left the scale: it is no weight. */
export function loseKeptKeys(): AppThunk {
  return (_dispatch, getState) => {
    if (!isPressing && keptKeys.delete(getState)) tellLostText()
  }
}

/**
 * A yes or a no that nobody means: one that comes alone while a card is charged or the sale is stored, or one that comes
 * under the veil after a rest. A hand that types on by heart is meant, and so is the Enter behind a text that waits. The
 * second Enter of a scanner is not: it would be told as lost.
 */
function isImpatient(
  { key, timeStamp }: KeyboardEvent,
  last: KeyboardEvent | undefined,
  getState: () => AppState,
): boolean {
  if (key !== 'Enter' && key !== 'Escape') return false
  const scanned = last && timeStamp - last.timeStamp < SCAN_INTER_KEY_MS && getKeyNote(last)?.scannedCode
  if (scanned && scanned.length >= TYPED_CONFIRM_MIN_LENGTH) return true
  const { HelperLoading, SceneSale } = getState()
  const isKept = areKeysKept(getState)
  if (isFinalizingSale() || SceneSale.saleStatus === STATUS_WAITING_PAYMENT_PROCESSING) return !isKept
  const isBehindText = isKept && (last?.key.length === 1 || last?.key === 'Backspace')
  // The way to the payment waits for a club without a veil: there a second Enter would pay.
  const isAgain = isKept && last?.key === key && SceneSale.saleStatus === STATUS_WAITING_PAYMENT_METHOD
  if (!(HelperLoading.show || isAgain) || isBehindText) return false
  // A CEP is complete, and looked up, without the Enter behind it.
  return !last || isTypedInto(last.target, last.key) || timeStamp - last.timeStamp > REST_MS
}

/** The field of the customer's form that an Enter was pressed in, or the one right before it. */
const formFields = new WeakMap<KeyboardEvent, Element>()

function noteFormField(event: KeyboardEvent, last: KeyboardEvent | undefined, isHeld: boolean): void {
  // Whoever leaves the form with Escape means what he presses behind it.
  if (event.key !== 'Enter') return
  const focused = document.activeElement
  const isInForm = !isHeld && focused?.closest('.CustomerRegistration')
  const isBehind = last && event.timeStamp - last.timeStamp <= REST_MS
  const field = isInForm ? focused : isBehind && formFields.get(last)
  if (field) formFields.set(event, field)
}

/** Enter walks through the form, and the last one saves it: one too many would pay the sale. */
const isFormGone = (event: KeyboardEvent) => formFields.get(event)?.isConnected === false

/** Answers whether a key waits, or is dropped. */
export function keepKeysOf(getState: () => AppState): KeyGate {
  let last: KeyboardEvent | undefined
  let lastKept: KeyboardEvent | undefined
  let answered: string | null = null
  return (event, owner, openedAt) => {
    if (isPressing || isLeavingScale(getState(), getActions(event, getState()))) return false
    const kept = keptKeys.get(getState)
    // A command that asks waits for the answer, and that must not wait behind the keys that wait for the command. Only
    // who has rested has read the question.
    const isAsked = kept && getSaleCommandsEnd(getState) && owner !== 'veil' && isCovered(getState())
    const asked = isAsked ? `${owner} ${getState().HelperDialog.dialogs[0]?.dialogId}` : null
    // Who calls a supervisor types his login at once, behind a touch, too: nothing else may hear it.
    const readAt = owner === 'permission' ? 0 : openedAt
    const isRested = last && !event.repeat && event.timeStamp - Math.max(last.timeStamp, readAt) > REST_MS
    const isGoingOn = asked === answered || (answered && owner === 'permission')
    answered = isRested || isGoingOn ? asked : null
    if (answered) {
      last = event
      return false
    }
    const isForSale = ['sale', 'field', 'veil'].includes(owner) || AT_SCALE.includes(getState().SceneSale.saleStatus)
    // Behind one that waits all do, whatever has opened: else they would overtake it.
    const isHeld = Boolean(kept) || (isForSale && isSaleBusy(getState))
    noteFormField(event, last, isHeld)
    if (isHeld && (event.repeat || isImpatient(event, last, getState))) return true
    const before = last === lastKept ? last : undefined
    last = event
    if (isFormGone(event)) return true
    if (!isHeld) return false
    // The codes of the items are no part of the payment.
    if (getState().SceneSale.saleStatus !== STATUS_WAITING_PRODUCT) lastKept = event
    if (kept) kept.push(event)
    else void pressKeptKeys([event], getState, before)
    return true
  }
}

/** `before` is the key in front of them, if it had waited as well: such a hand types ahead of the screen. */
async function pressKeptKeys(kept: KeyboardEvent[], getState: () => AppState, before?: KeyboardEvent): Promise<void> {
  keptKeys.set(getState, kept)
  let last: KeyboardEvent | undefined
  let drawnStatus: unknown
  // More may come while these are pressed.
  for (const event of kept) {
    const pause = event.timeStamp - (last ?? before ?? event).timeStamp
    if (last) await sleep(Math.min(pause, SCAN_INTER_KEY_MS))
    // The command that asks such a question ends only behind the answer.
    const isInterrupted = () => findInterruption(getState()) !== null
    const untilFree = () => untilSaleIsFree(getState, getActions(event, getState()), isInterrupted)
    await untilFree()
    const isChange = getState().SceneSale.saleStatus === STATUS_WAITING_PAYMENT_CHANGE
    if (isChange && drawnStatus !== STATUS_WAITING_PAYMENT_CHANGE) {
      // The cashier reads it as long as his hand had paused.
      await sleep(Math.min(pause, READING_CHANGE_MS))
      // A finger may have closed it.
      await untilFree()
    }
    if (keptKeys.get(getState) !== kept) return
    const { saleStatus } = getState().SceneSale
    // Its window has to be there.
    if (saleStatus !== drawnStatus) await untilDrawn()
    drawnStatus = saleStatus
    noteFormField(event, last, false)
    last = event
    if (isFormGone(event)) continue
    if (isRefused(getState())) {
      tellLostText()
      // Over such a question they come too early, and an Enter that is still to come belongs to them.
      if (isInterrupted()) kept.slice(kept.indexOf(event)).forEach(pressNow)
      break
    }
    pressNow(event)
  }
  keptKeys.delete(getState)
}

function pressNow(event: KeyboardEvent): void {
  isPressing = true
  pressAgain(event)
  isPressing = false
}

/** A window that nobody sees draws no frames. */
export function untilDrawn(): Promise<unknown> {
  return Promise.race([new Promise(requestAnimationFrame), sleep(100)]).then(() => sleep(0))
}
