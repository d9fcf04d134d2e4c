/**
 * Every key goes one road.
 *
 * One listener, on the window and ahead of all others, notes for each key who owns the keyboard and what state the
 * application was in *before anybody acted*, and cancels the browser's own keys. Then the focused field sees the key;
 * what it leaves goes to the takers, from the front of the screen to the back. The first that acts marks the key as
 * used and nobody else gets it.
 *
 * A component takes its keys like this, while it is drawn:
 *
 *   useKeys('sale', (event, note) => {
 *     dispatch(handleSaleKeyPress(event, note))  // the note: the whole state at the press, its owner, the sale's status
 *     return true                                // the key is used; false leaves it to the next taker
 *   })
 *
 * The sale gets every key that nobody in front of it used: all of them while the owner is "sale", named keys (Enter, F1)
 * while it is "field" or "overlay", and digits while a dialog that allows them is shown.
 * A field or list that handles a key itself (`onKeyDown`) calls `markKeyUsed(event)`.
 *
 * A character has one of three ends, judged in `deliver`: somebody keeps it and says how to undo it (`text.takeBackWith`; a
 * field does so by itself), somebody acts on it, and its text is ended, or nobody takes it, and the whole text is lost and
 * told. A single character that answers or commands waits whether it begins a scan (`text.waitForNext`). A scanner's keys
 * take the same road; at their Enter the note has the code.
 *
 * What a key has opened takes the next one at once. Only behind a product's code, and once the sale is stored, a number may
 * be the next product: a window that opens there takes none in its first moment.
 */

import { isEditableElement, isTypedInto } from '@/core/kit/isEditableElement'
import { hasDialogWithButtons, isHeldByDialog } from '@/core/slices/dialogQueue'
import type { AppState, AppStore } from '@/core/store'
import { isTakenByLoadingKeyFilter } from '@/core/veil/setLoading'
import { foldKeypad, getHotkeyActions, isDigitKeyCode } from '@/helper/Function/keys'
import type { KeyAction } from '@/type/keyActions'
import { getStatusTraits } from '@/type/statuses'
import { isBrowserKey } from './isBrowserKey'
import { REST_MS, watchFinger } from './watchFinger'
import { type TypedText, watchHand, writeInto } from './watchHand'
import { type ScanNote, watchScans } from './watchScans'

/**
 * Who can own the keyboard, from the front of the screen to the back. Permission, value entry and dialog are one place:
 * the one that opened last has the keys. An overlay is a status's own dialog, a wizard or a list over the scene.
 */
export type KeyOwner =
  'veil' | 'screenSaver' | 'permission' | 'valueGetter' | 'dialog' | 'overlay' | 'field' | 'sale' | 'scene'

/**
 * Where a taker stands. A gate sees a key before the focused field does, and under the veil too.
 * Tools are within reach wherever the operator is, buttons come before the scene that they are
 * drawn in. An overlay hides every scene but the sale, which knows by its status what is open over it.
 */
export type KeyTakerPlace =
  'gate' | 'tools' | 'screenSaver' | 'permission' | 'valueGetter' | 'dialog' | 'overlay' | 'button' | 'sale' | 'scene'

export interface KeyNote extends ScanNote {
  /** The text that the key belongs to; null for a key alone. */
  text: TypedText | null
  owner: KeyOwner
  /** The state at the press, before anybody acted. */
  state: AppState
  saleStatus: AppState['SceneSale']['saleStatus']
  /** The key's code; the keypad's digits count as those of the main row. */
  keyCode: number
  /** The key actions bound to the key. */
  actions: KeyAction[]
  /** The element of the overlay that owns the keyboard: buttons outside it are out of reach. */
  overlay: HTMLElement | null
  /** The key writes a character into the focused field, and only does that. */
  isTyping: boolean
  used: boolean
}

/** Answers true when it acted. */
export type KeyTaker = (event: KeyboardEvent, note: KeyNote) => boolean | undefined

const notes = new WeakMap<Event, KeyNote>()
/** Those that a gate has let go, with the note of their press. */
const lateKeys = new WeakSet<Event>()
const takers = new Map<KeyTakerPlace, KeyTaker[]>()
const overlays: HTMLElement[] = []
/** What others ask of the open road. */
const CLOSED_ROAD = {
  /** An overlay has opened or closed. */
  lookAtFront: () => {},
  pressLate: (_event: KeyboardEvent): boolean => false,
  isGoingOn: () => true,
}
const road = { ...CLOSED_ROAD }
const capture: { taker: ((event: KeyboardEvent) => void) | null } = { taker: null }

/** Puts a taker on the road; of two in the same place the newer one comes first. Answers how to take it away. */
export function takeKeys(place: KeyTakerPlace, taker: KeyTaker): () => void {
  takers.set(place, [taker, ...(takers.get(place) ?? [])])
  return () => {
    takers.set(
      place,
      (takers.get(place) ?? []).filter(other => other !== taker),
    )
  }
}

/** Hands the next key, whichever it is, to one taker and to nobody else. Answers how to give up waiting. */
export function captureNextKey(taker: (event: KeyboardEvent) => void): () => void {
  capture.taker = taker
  return () => {
    if (capture.taker === taker) capture.taker = null
  }
}

/** What was noted when the key was pressed; null for an event that never was a key of the window. */
export function getKeyNote(event: Event): KeyNote | null {
  return notes.get(event) ?? null
}

/** Says that the key has done its work: nobody else acts on it, the browser neither. */
export function markKeyUsed(event: Event | { nativeEvent: Event }) {
  const key = 'nativeEvent' in event ? event.nativeEvent : event
  key.preventDefault()
  const note = notes.get(key)
  if (note) note.used = true
}

/** Leads a character to a field that did not have the focus: the browser types it there, and nobody else acts on it. */
export function typeIntoField(event: Event, field: HTMLElement) {
  field.focus()
  const note = notes.get(event)
  if (!note) return
  note.text?.takeBackFrom(field)
  note.used = true
}

/** Presses a key that a gate held back where something has opened over the scene since. Answers whether anything has. */
export function pressLate(event: KeyboardEvent): boolean {
  return road.pressLate(event)
}

/** Whether the last key or touch goes on from the one before, and is no impatience. */
export function isHandGoingOn(): boolean {
  return road.isGoingOn()
}

/** An overlay that is no queued dialog owns the keyboard while it is shown, the newest first. */
export function claimKeyboard(overlay: HTMLElement): () => void {
  overlays.push(overlay)
  road.lookAtFront()
  return () => {
    const index = overlays.indexOf(overlay)
    if (index >= 0) overlays.splice(index, 1)
    road.lookAtFront()
  }
}

/** An overlay that opens over any scene belongs to no status of the sale, which must not act behind it. */
export function hidesSale(overlay: HTMLElement | null): boolean {
  return overlay?.dataset.hidesSale === 'true'
}

/** Opens the road; the application does so once, before anything is drawn. `tellLost` names a text that did not count. */
export function openKeyRoad(store: AppStore, tellLost: (text: TypedText) => void): () => void {
  const isDialogNewest = watchWhichOpenedLast(store)
  /** Who owned the keyboard when a key went down: a key that is still held never acts on what opened under it. */
  const heldKeys = new Map<string, string>()
  const hand = watchHand(tellLost)
  const readScan = watchScans()
  /** The last key that acted has ended a product's code: a text behind it may be the next one. */
  let isBehindCode = false
  /** What stands in front of the scene. */
  let front = { window: null as unknown, openedAt: 0, isForNext: false }

  function ownerOf(state: AppState): KeyOwner {
    if (state.HelperLoading.show) return 'veil'
    if (state.HelperScreenSaver.active) return 'screenSaver'
    const hasDialog = hasDialogWithButtons(state)
    if (hasDialog && isDialogNewest()) return 'dialog'
    if (state.HelperAskPermission.visible) return 'permission'
    if (state.HelperValueGetter.visible) return 'valueGetter'
    if (hasDialog) return 'dialog'
    if (overlays.length) return 'overlay'
    if (isEditableElement(document.activeElement)) return 'field'
    return takers.get('sale')?.length ? 'sale' : 'scene'
  }

  function lookAtFront() {
    const state = store.getState()
    const window = findWindow(ownerOf(state), state)
    if (window === front.window) return
    const { isOver = false } = getStatusTraits(state.SceneSale.saleStatus)
    front = { window, openedAt: performance.now(), isForNext: window !== null && (isBehindCode || isOver) }
  }

  /** Whether the key is not for what stands in front: that opened behind a product's code, and the text may be the next one. */
  const isForNext = (text: TypedText | null, pressedAt: number) =>
    pressedAt - front.openedAt < REST_MS && front.isForNext && /^\d/.test(text?.written ?? '')

  function noteKey(event: Event) {
    // A field that takes a suggestion from its list hears of a key that nobody pressed, and that has no name.
    if (!(event instanceof KeyboardEvent) || lateKeys.has(event)) return
    if (capture.taker) {
      swallow(event)
      // The key that asked for the next one may still be held.
      if (event.repeat) return
      // The repeats of this key act on nothing either.
      heldKeys.delete(event.code)
      const { taker } = capture
      capture.taker = null
      taker(event)
      return
    }
    hand.prepare(event)
    const state = store.getState()
    const keyCode = foldKeypad(event.keyCode)
    const owner = ownerOf(state)
    const actions = getHotkeyActions(keyCode, state)
    const isConfirm = event.key === 'Enter' || actions.includes('CONFIRM')
    const scan = readScan(event, isConfirm)
    const { text, isMeant } = hand.hear(event, { ...scan, isConfirm })
    const note: KeyNote = {
      text,
      ...scan,
      owner,
      state,
      saleStatus: state.SceneSale.saleStatus,
      keyCode,
      actions,
      overlay: overlays.at(-1) ?? null,
      // A built-in scanner's keys are sent to the document: they write into no field.
      isTyping: isTypedInto(event.target, event.key),
      used: false,
    }
    notes.set(event, note)
    // Behind the screen saver nothing is typed either.
    if (isBrowserKey(event) || owner === 'screenSaver') event.preventDefault()

    const place = `${owner} ${state.HelperDialog.dialogs[0]?.dialogId} ${overlays.length}`
    if (!event.repeat) heldKeys.set(event.code, place)
    const isHeldFromBefore = heldKeys.get(event.code) !== place
    // The filter comes first: it sees the cancel key of a card wait although the veil is shown.
    const isAtGate = () => takers.get('gate')?.some(taker => taker(event, note))
    if (isTakenByLoadingKeyFilter(event) || isHeldFromBefore || !isMeant || isAtGate()) swallow(event)
    else if (owner === 'veil' || isForNext(text, event.timeStamp)) {
      text?.lose()
      swallow(event)
    }
  }

  function deliver(event: KeyboardEvent) {
    const note = notes.get(event)
    if (!note) return
    isBehindCode = endsCode(event, note)
    offer(event, note)
    if (event.key.length === 1) note.text?.judge(note.used)
  }

  function offer(event: KeyboardEvent, note: KeyNote) {
    for (const place of ['tools', ...placesOf(note)] as const) {
      for (const taker of takers.get(place) ?? []) {
        if (note.used) return
        if (!taker(event, note)) continue
        note.used = true
        // Whatever else the key did, the focused field still loses a letter or moves its cursor, and Tab goes on.
        const isWalking = event.key === 'Tab' && note.actions.length === 0
        if (!isTextEditing(event) && !isWalking) event.preventDefault()
      }
    }
  }

  /** Presses a key that a gate held back where something has opened over the scene since; false where nothing has. */
  function pressLate(event: KeyboardEvent): boolean {
    const note = notes.get(event)
    const state = store.getState()
    const owner = ownerOf(state)
    const { saleStatus } = state.SceneSale
    if (!note) return false
    const { text } = note
    const isOpen = owner === note.owner || owner === 'field' || owner === 'sale'
    if (hand.isBlind() || (!isOpen && isForNext(text, event.timeStamp))) {
      text?.lose()
      return true
    }
    // What waits for a field is typed there. Where products are searched, only a name is: a code enters without the field.
    const isCode = getStatusTraits(saleStatus).asks === 'product' && !/^\p{L}/u.test(text?.written ?? '')
    const isForField = owner === 'field' && !isCode && !lateKeys.has(event)
    if (isOpen && !isForField) {
      // What was typed ahead may be a price or a login.
      isBehindCode = endsCode(event, { ...note, owner, saleStatus })
      return false
    }
    const late = new KeyboardEvent('keydown', event)
    Object.defineProperties(late, { keyCode: { value: event.keyCode }, timeStamp: { value: event.timeStamp } })
    const target = document.activeElement ?? document.body
    const isTyping = isTypedInto(target, event.key)
    lateKeys.add(late)
    notes.set(late, { ...note, owner, state, saleStatus, overlay: overlays.at(-1) ?? null, isTyping, used: false })
    if (isTyping) text?.takeBackFrom(target)
    if (target.dispatchEvent(late) && isTyping) writeInto(target, event.key)
    return true
  }

  function holdBack(event: KeyboardEvent) {
    if (store.getState().HelperLoading.show) swallow(event)
  }

  const noteTouch = (event: MouseEvent) => {
    isBehindCode = false
    hand.touch(event)
  }

  Object.assign(road, {
    lookAtFront,
    pressLate,
    isGoingOn: hand.isGoingOn,
  } satisfies typeof road)
  const stopLooking = store.subscribe(lookAtFront)
  const stopWatchingFinger = watchFinger()
  window.addEventListener('pointerdown', noteTouch, { capture: true })
  window.addEventListener('keydown', noteKey, { capture: true })
  window.addEventListener('keydown', deliver)
  window.addEventListener('keyup', holdBack, { capture: true })
  window.addEventListener('keypress', holdBack, { capture: true })
  return () => {
    Object.assign(road, CLOSED_ROAD)
    stopLooking()
    stopWatchingFinger()
    window.removeEventListener('pointerdown', noteTouch, { capture: true })
    window.removeEventListener('keydown', noteKey, { capture: true })
    window.removeEventListener('keydown', deliver)
    window.removeEventListener('keyup', holdBack, { capture: true })
    window.removeEventListener('keypress', holdBack, { capture: true })
  }
}

/** Whether the key, a named one that has a text, is the Enter of a product's code. */
function endsCode({ key }: KeyboardEvent, { text, owner, saleStatus }: KeyNote): boolean {
  const isForProducts = ['sale', 'field'].includes(owner) && getStatusTraits(saleStatus).asks === 'product'
  return isForProducts && text !== null && key.length > 1
}

/** What has opened over the scene and has the keys. Where the sale has them too, and in the entry of its values, it goes on. */
function findWindow(owner: KeyOwner, state: AppState): unknown {
  const [dialog] = state.HelperDialog.dialogs
  switch (owner) {
    case 'permission':
      return state.HelperAskPermission.success
    case 'valueGetter':
      return getStatusTraits(state.SceneSale.saleStatus).asks === 'value' ? null : state.HelperValueGetter.onConfirm
    case 'dialog':
      return dialog?.allowNumericKeys ? null : dialog?.dialogId
    case 'overlay':
      return overlays.at(-1)
    default:
      return null
  }
}

/** Who may act on a key, in order. What is in front hides the rest, but a dialog may let the next sale begin. */
function placesOf({ owner, state, keyCode, isTyping, overlay }: KeyNote): KeyTakerPlace[] {
  switch (owner) {
    case 'veil':
      return []
    case 'dialog':
      return isHeldByDialog(state) || !isDigitKeyCode(keyCode) ? ['dialog'] : ['dialog', 'sale']
    case 'screenSaver':
    case 'permission':
    case 'valueGetter':
      return [owner]
    case 'overlay': {
      if (isTyping) return []
      const focused = document.activeElement
      const isOnButton = focused instanceof HTMLButtonElement && overlay?.contains(focused)
      if (!isOnButton || ![13, 32].includes(keyCode)) {
        return hidesSale(overlay) ? ['overlay', 'button'] : ['overlay', 'button', 'sale']
      }
      // Enter and space belong to the button that the operator walked to, not to one that was touched before.
      return focused.matches(':focus-visible') ? ['overlay'] : ['overlay', 'button']
    }
    case 'field':
    case 'sale':
    case 'scene':
      return isTyping ? [] : ['button', 'sale', 'scene']
  }
}

/** Whether the key changes or walks through what stands in the focused field. */
function isTextEditing({ key }: KeyboardEvent): boolean {
  const field = document.activeElement
  if (!isEditableElement(field)) return false
  if (['Backspace', 'Delete', 'ArrowLeft', 'ArrowRight', 'Home', 'End', 'Tab'].includes(key)) return true
  return ['ArrowUp', 'ArrowDown'].includes(key) && (field?.matches('textarea, select') ?? false)
}

/** A dialog counts from when it reaches the front with buttons, the permission prompt and the value entry from when they open. */
function watchWhichOpenedLast(store: AppStore): () => boolean {
  let dialogId: string | null = null
  let entries = 0
  let isDialogNewest = false
  store.subscribe(() => {
    const state = store.getState()
    const frontId = hasDialogWithButtons(state) ? (state.HelperDialog.dialogs[0]?.dialogId ?? null) : null
    const open = Number(state.HelperAskPermission.visible) + Number(state.HelperValueGetter.visible)
    if (frontId !== dialogId && frontId !== null) isDialogNewest = true
    if (open > entries) isDialogNewest = false
    dialogId = frontId
    entries = open
  })
  return () => isDialogNewest
}

function swallow(event: KeyboardEvent) {
  event.preventDefault()
  event.stopImmediatePropagation()
}
