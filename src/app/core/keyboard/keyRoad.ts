/**
 * Every key goes one road.
 *
 * 1. One listener, on the window and ahead of all others, asks the sale's gate first: a key that comes while a command
 *    works on the sale waits there, and is pressed again behind it (`sale/input/saleGate.ts`).
 * 2. It notes who owns the keyboard and what state the application was in *before anybody acted*, and cancels the browser's
 *    own keys. Then the focused field sees the key.
 * 3. What the field leaves goes to the takers, from the front of the screen to the back. The first that acts marks the key
 *    as used and nobody else gets it. A character that nobody has a use for is ignored, and so is an Enter behind a text of
 *    which nobody took anything.
 *
 * A component takes its keys like this, while it is drawn:
 *
 *   useKeys('scene', (event, note) => {
 *     if (!note.actions.includes('CONFIRM')) return false // left to the next taker
 *     dispatch(confirm()) // the note: the whole state at the press, its owner, the sale's status
 *     return true
 *   })
 *
 * The sale gets every key that nobody in front of it used: all of them while the owner is "sale", named keys (Enter, F1)
 * while it is "field" or "overlay", and digits while a dialog that allows them is shown.
 * A field or list that handles a key itself (`onKeyDown`) calls `markKeyUsed(event)`.
 *
 * A scanner's keys take the same road; at their Enter the note has the code. A single character that answers or commands
 * waits whether it begins a scan (`whenAlone`).
 */

import { isEditableElement, isTypedInto } from '@/core/kit/isEditableElement'
import { hasDialogWithButtons, isHeldByDialog } from '@/core/slices/dialogQueue'
import type { AppState, AppStore } from '@/core/store'
import { isTakenByLoadingKeyFilter } from '@/core/veil/setLoading'
import { foldKeypad, getHotkeyActions, isDigitKeyCode } from '@/helper/Function/keys'
import type { KeyAction } from '@/type/keyActions'
import { isBrowserKey } from './isBrowserKey'
import { SCAN_INTER_KEY_MS } from './scanDetector'
import { type ScanNote, watchScans } from './watchScans'

/**
 * Who can own the keyboard, from the front of the screen to the back. Permission prompt, value entry and dialog are one
 * place: the one that opened last has the keys. An overlay is a status's own dialog, a wizard or a list over the scene.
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

/** Characters up to their Enter, a rest of the hand, or another place. */
export interface TypedText {
  /** Somebody had a use for one of them. */
  isTaken: boolean
}

export interface KeyNote extends ScanNote {
  /** The text that the key writes or, with Enter, ends. */
  text: TypedText | null
  owner: KeyOwner
  /** When the window in front opened. */
  openedAt: number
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

/** Answers true when it acted, and "judged" when it says by itself whether it had a use for the character (`text.isTaken`). */
export type KeyTaker = (event: KeyboardEvent, note: KeyNote) => boolean | undefined | 'judged'

/**
 * Answers true for a key that nobody gets now: it is dropped, or pressed again later. The gate hears when the window in
 * front opened.
 */
export type KeyGate = (event: KeyboardEvent, owner: KeyOwner, openedAt: number) => boolean

/** So long a pause, and the hand has come to rest. */
export const REST_MS = 600
/** Two touches within 300 ms are one that was made twice; a screen tells of one up to a frame late. */
const DOUBLE_TOUCH_MS = 320
const SAME_PLACE_PX = 20
const TOUCHES = ['pointerdown', 'touchend', 'click'] as const

const notes = new WeakMap<Event, KeyNote>()
const takers = new Map<KeyTakerPlace, KeyTaker[]>()
const overlays: HTMLElement[] = []
const capture: { taker: ((event: KeyboardEvent) => void) | null } = { taker: null }
const saleGate: { keeps: KeyGate } = { keeps: () => false }
/** A character that answers or commands, while it may still begin a scan. */
let waiting: { end: (isAlone: boolean) => void; until: number; timer: number } | null = null
let pressedAt = Number.NEGATIVE_INFINITY

/** Whether the hand has come to rest since then, whatever became of its keys and touches. */
export function hasHandRested(since = 0): boolean {
  return performance.now() - Math.max(since, pressedAt) > REST_MS
}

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

/** The sale's scene has a gate, which is asked before anybody hears of a key. Answers how to take it away, and no other. */
export function openSaleGate(keeps: KeyGate): () => void {
  saleGate.keeps = keeps
  return () => {
    if (saleGate.keeps === keeps) saleGate.keeps = () => false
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
  if (note.text) note.text.isTaken = true
  note.used = true
}

/** Acts on a key that answers or commands. A character may begin a scan, which shows within milliseconds. */
export function whenAlone(
  event: KeyboardEvent,
  { text, isInsideScan }: KeyNote,
  act: () => unknown,
  actInScan: () => unknown = () => {},
): 'judged' {
  const end = (isAlone: boolean) => {
    if (isAlone && text) text.isTaken = true
    if (isAlone) act()
    else actInScan()
  }
  if (event.key.length > 1 || isInsideScan) end(!isInsideScan)
  else {
    const timer = window.setTimeout(() => endWaiting(), SCAN_INTER_KEY_MS)
    waiting = { end, until: event.timeStamp + SCAN_INTER_KEY_MS, timer }
  }
  return 'judged'
}

/** Another key tells at once whether the one before it stood alone. */
function endWaiting(next?: KeyboardEvent): boolean {
  const ended = waiting
  if (!ended || next?.key === 'Shift') return false
  waiting = null
  window.clearTimeout(ended.timer)
  ended.end(!next || next.key.length > 1 || next.timeStamp >= ended.until)
  return true
}

/** An overlay that is no queued dialog owns the keyboard while it is shown, the newest first. */
export function claimKeyboard(overlay: HTMLElement): () => void {
  overlays.push(overlay)
  return () => {
    const index = overlays.indexOf(overlay)
    if (index >= 0) overlays.splice(index, 1)
  }
}

/** Opens the road; the application does so once, before anything is drawn. `tellLost` says that a text did not count. */
export function openKeyRoad(store: AppStore, tellLost: () => void): () => void {
  const windows = watchWindows(store)
  /** What a key went down on: a key that is still held acts on nothing that opened, or that the sale asks, since then. */
  const heldKeys = new Map<string, string>()
  const readScan = watchScans()
  const followText = watchTexts()
  /** When the key before this one was an Enter that the gate took, or that was refused with its text. */
  let refusedAt = Number.NEGATIVE_INFINITY

  function ownerOf(state: AppState): KeyOwner {
    if (state.HelperLoading.show) return 'veil'
    if (state.HelperScreenSaver.active) return 'screenSaver'
    const window = windows.findFront()
    if (window) return window
    if (overlays.length) return 'overlay'
    if (isEditableElement(document.activeElement)) return 'field'
    return takers.get('sale')?.length ? 'sale' : 'scene'
  }

  function noteKey(event: Event) {
    // A field that takes a suggestion from its list hears of a key that nobody pressed, and that has no name.
    if (!(event instanceof KeyboardEvent)) return
    // A key that waited is as old as its press, and one that something lies on is no hand.
    if (!event.repeat) pressedAt = Math.max(pressedAt, event.timeStamp)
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
    if (isLineFeed(event)) {
      swallow(event)
      return
    }
    // The filter comes first: it sees the cancel key of a card wait although the veil is shown.
    const isKept = () =>
      isTakenByLoadingKeyFilter(event) || saleGate.keeps(event, ownerOf(store.getState()), windows.openedAt)
    // What has waited for this key may begin a command.
    if (isKept() || (endWaiting(event) && isKept())) {
      swallow(event)
      return
    }

    const state = store.getState()
    const owner = ownerOf(state)
    const keyCode = foldKeypad(event.keyCode)
    const actions = getHotkeyActions(keyCode, state)
    const isConfirm = event.key === 'Enter' || actions.includes('CONFIRM')
    const place = `${owner} ${state.HelperDialog.dialogs[0]?.dialogId} ${overlays.length}`
    const text = followText(event, place, isConfirm)
    const note: KeyNote = {
      ...readScan(event, isConfirm),
      text,
      owner,
      openedAt: windows.openedAt,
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

    const asked = `${place} ${note.saleStatus}`
    if (!event.repeat) heldKeys.set(event.code, asked)
    const isHeldFromBefore = heldKeys.get(event.code) !== asked
    // A scanner that ends with two: the second one answers nothing either.
    const isBehindRefused = isConfirm && Math.abs(event.timeStamp - refusedAt) < SCAN_INTER_KEY_MS
    refusedAt = Number.NEGATIVE_INFINITY
    const refuse = () => {
      swallow(event)
      if (isConfirm) refusedAt = event.timeStamp
    }
    if (isHeldFromBefore || note.isSecondEnter || isBehindRefused) swallow(event)
    else if (takers.get('gate')?.some(taker => taker(event, note))) refuse()
    else if (isConfirm && text && !text.isTaken) {
      refuse()
      tellLost()
    } else if (owner === 'veil') swallow(event)
    else if (text && note.isTyping) text.isTaken = true
  }

  function deliver(event: KeyboardEvent) {
    const note = notes.get(event)
    if (!note) return
    for (const place of ['tools', ...placesOf(note)] as const) {
      for (const taker of takers.get(place) ?? []) {
        if (note.used) return
        const answer = taker(event, note)
        if (!answer) continue
        note.used = true
        if (answer !== 'judged' && note.text) note.text.isTaken = true
        // Whatever else the key did, the focused field still loses a letter or moves its cursor, and Tab goes on.
        const isWalking = event.key === 'Tab' && note.actions.length === 0
        if (!isTextEditing(event) && !isWalking) event.preventDefault()
      }
    }
  }

  function holdBack(event: KeyboardEvent) {
    if (store.getState().HelperLoading.show) swallow(event)
  }

  const dropDoubleTouch = watchTouches()
  for (const type of TOUCHES) window.addEventListener(type, dropDoubleTouch, { capture: true })
  window.addEventListener('keydown', noteKey, { capture: true })
  window.addEventListener('keydown', deliver)
  window.addEventListener('keyup', holdBack, { capture: true })
  window.addEventListener('keypress', holdBack, { capture: true })
  return () => {
    for (const type of TOUCHES) window.removeEventListener(type, dropDoubleTouch, { capture: true })
    window.removeEventListener('keydown', noteKey, { capture: true })
    window.removeEventListener('keydown', deliver)
    window.removeEventListener('keyup', holdBack, { capture: true })
    window.removeEventListener('keypress', holdBack, { capture: true })
  }
}

/** Many people touch everything twice: the second touch buys nothing that the first one has brought to its place. */
function watchTouches(): (event: PointerEvent | TouchEvent) => void {
  let first: Element | null = null
  let dropped: EventTarget | null = null
  let last = { clientX: 0, clientY: 0, timeStamp: Number.NEGATIVE_INFINITY }
  const isLetter = (button: Element | null) => button?.matches('[data-skbtn]') ?? false
  return event => {
    // Two keys of the on-screen keyboard, "Enter" and "Fechar", act when they are let go.
    if ('touches' in event) {
      if (event.target === dropped) swallow(event)
      return
    }
    const button = event.target instanceof Element ? event.target.closest('button, [role=button], [data-skbtn]') : null
    const isThere = Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY) < SAME_PLACE_PX
    const isSoon = event.timeStamp - last.timeStamp <= DOUBLE_TOUCH_MS
    if (event.type === 'pointerdown') {
      pressedAt = performance.now()
      // The others type at the press. Behind a letter another one is meant, the same one too.
      dropped = isThere && isSoon && isLetter(button) && !isLetter(first) ? event.target : null
      if (dropped) swallow(event)
      return
    }
    // Android counts each touch as a first one.
    const isAgain = event.detail > 1 || (event.pointerType === 'touch' && isThere)
    if (!isAgain || !isSoon) first = button
    else if (button !== first) swallow(event)
    last = event
  }
}

/** Answers the text that a key writes or ends; null for a key alone. */
function watchTexts(): (event: KeyboardEvent, place: string, isConfirm: boolean) => TypedText | null {
  let text: TypedText | null = null
  let last = { place: '', at: 0 }
  return ({ key, timeStamp }, place, isConfirm) => {
    if (place !== last.place || timeStamp - last.at > REST_MS) text = null
    last = { place, at: timeStamp }
    if (key.length === 1 && !isConfirm) {
      text ??= { isTaken: false }
      return text
    }
    const ended = text
    text = null
    return isConfirm ? ended : null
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
      if (!isOnButton || ![13, 32].includes(keyCode)) return ['overlay', 'button', 'sale']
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

/** Of permission prompt, value entry and dialog the one that opened last is in front; a dialog opens when its turn comes. */
function watchWindows(store: AppStore) {
  const opened = new Map<KeyOwner, unknown>()
  const windows = { findFront: () => [...opened.keys()].at(-1), openedAt: Number.NEGATIVE_INFINITY }
  const look = () => {
    const state = store.getState()
    const isOpen = {
      permission: state.HelperAskPermission.visible,
      valueGetter: state.HelperValueGetter.visible,
      dialog: hasDialogWithButtons(state) && state.HelperDialog.dialogs[0]?.dialogId,
    }
    for (const owner of ['permission', 'valueGetter', 'dialog'] as const) {
      if (opened.get(owner) === isOpen[owner]) continue
      opened.delete(owner)
      if (!isOpen[owner]) continue
      opened.set(owner, isOpen[owner])
      windows.openedAt = performance.now()
    }
  }
  look()
  store.subscribe(look)
  return windows
}

/** Ctrl+J is how some scanners end a code, behind its Enter. AltGr arrives as Ctrl with Alt. */
function isLineFeed({ key, ctrlKey, altKey }: KeyboardEvent): boolean {
  return ctrlKey && !altKey && key.toLowerCase() === 'j'
}

function swallow(event: Event) {
  event.preventDefault()
  event.stopImmediatePropagation()
}
