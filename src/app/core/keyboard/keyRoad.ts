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
 * told. Who is answered by a single character waits whether more of them follow (`text.answer`). What opens takes keys as
 * its hand knows them (`watchHand`). A scanner's keys take the same road; at their Enter the note has the code.
 */

import { appHistory } from '@/core/history'
import { isEditableElement, isTypedInto } from '@/core/kit/isEditableElement'
import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppState, AppStore } from '@/core/store'
import { isTakenByLoadingKeyFilter } from '@/core/veil/setLoading'
import { foldKeypad, getHotkeyActions, isDigitKeyCode } from '@/helper/Function/keys'
import { NUMBER_ACTIONS, STEP_ACTIONS } from '@/type/hotkeyGroups'
import type { KeyAction } from '@/type/keyActions'
import { getStatusTraits } from '@/type/statuses'
import { isBrowserKey } from './isBrowserKey'
import { watchFinger } from './watchFinger'
import { type Asker, type Opening, SCENE, type TypedText, watchHand } from './watchHand'
import { type ScanNote, watchScans } from './watchScans'

/**
 * Who can own the keyboard, from the front of the screen to the back. Value entry and dialog are one place:
 * the one that opened last has the keys. An overlay is a status's own dialog, a wizard or a list over the scene.
 */
export type KeyOwner =
  'veil' | 'screenSaver' | 'permission' | 'valueGetter' | 'dialog' | 'overlay' | 'field' | 'sale' | 'scene'

const SCENE_OWNERS: readonly KeyOwner[] = ['field', 'sale', 'scene']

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

/** Nobody lifts a finger because of what opened more recently. */
const REACTION_MS = 200

const notes = new WeakMap<Event, KeyNote>()
const takers = new Map<KeyTakerPlace, KeyTaker[]>()
const overlays: HTMLElement[] = []
/** What others ask of the open road. */
const CLOSED_ROAD = {
  /** An overlay has opened or closed. */
  lookAtFront: () => {},
  isHandResting: () => true,
  deliverLate: (_event: KeyboardEvent): boolean => false,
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

/** Whether nobody is typing. */
export function isHandResting(): boolean {
  return road.isHandResting()
}

/** Hands a key that a gate held back to what has opened over the scene since. Answers whether anything has. */
export function deliverLate(event: KeyboardEvent): boolean {
  return road.deliverLate(event)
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

/**
 * Opens the road; the application does so once, before anything is drawn. `tellLost` names the texts that did not count,
 * all of them since the hand last rested.
 */
export function openKeyRoad(store: AppStore, tellLost: (texts: readonly TypedText[]) => void): () => void {
  const isDialogNewest = watchWhichOpenedLast(store)
  /** Who owned the keyboard when a key went down: a key that is still held never acts on what opened under it. */
  const heldKeys = new Map<string, string>()
  const hand = watchHand(tellLost)
  const readScan = watchScans()
  const openings = new Map<unknown, Opening>()
  /** Who has brought the veil up. */
  let awaitedBy: Asker | null = null

  function ownerOf(state: AppState): KeyOwner {
    if (state.HelperLoading.show) return 'veil'
    if (state.HelperScreenSaver.active) return 'screenSaver'
    if (state.HelperAskPermission.visible) return 'permission'
    const hasDialog = hasDialogWithButtons(state)
    if (state.HelperValueGetter.visible && !(hasDialog && isDialogNewest())) return 'valueGetter'
    if (hasDialog) return 'dialog'
    if (overlays.length) return 'overlay'
    if (isEditableElement(document.activeElement)) return 'field'
    return takers.get('sale')?.length ? 'sale' : 'scene'
  }

  function lookAtFront() {
    const state = store.getState()
    const owner = ownerOf(state)
    // What opens under the veil is seen once that is gone, and what the operator has waited for was asked for.
    if (owner === 'veil') {
      awaitedBy ??= hand.getAsker()
      return
    }
    if (awaitedBy) hand.noteAct(awaitedBy)
    awaitedBy = null
    // An overlay is read while a dialog stands before it; the dialogs behind that one are not on screen yet.
    for (const opened of [openedAs(owner, state), overlays.at(-1)]) {
      if (opened === undefined || openings.has(opened)) continue
      const isExpected = !opensByItself(owner, state)
      openings.set(opened, { askedBy: isExpected ? hand.getAsker() : null, at: performance.now() })
    }
    if (SCENE_OWNERS.includes(owner)) openings.clear()
  }

  /** Whether what is in front opened by itself while the finger was on its way already. */
  function isUnread(touchedAt: number): boolean {
    const state = store.getState()
    const opening = openings.get(openedAs(ownerOf(state), state))
    return opening?.askedBy === null && touchedAt - opening.at < REACTION_MS
  }

  function noteKey(event: Event) {
    // A field that takes a suggestion from its list hears of a key that nobody pressed, and that has no name.
    if (!(event instanceof KeyboardEvent)) return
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
    const inFront = openedAs(owner, state)
    const opening = openings.get(inFront)
    const isConfirm = event.key === 'Enter' || actions.includes('CONFIRM')
    const scan = readScan(event, isConfirm)
    const { text, isMeant } = hand.hear(event, {
      front: opening && opening.askedBy !== 'key' ? inFront : SCENE,
      opening,
      isConfirm,
      isInsideScan: scan.isInsideScan,
      isCommand: actions.some(action => !STEP_ACTIONS.includes(action) && !NUMBER_ACTIONS.includes(action)),
      isForProducts:
        ['sale', 'field'].includes(owner) && getStatusTraits(state.SceneSale.saleStatus).asks === 'product',
    })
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
    else if (owner === 'veil') {
      text?.lose()
      swallow(event)
    }
  }

  function deliver(event: KeyboardEvent) {
    const note = notes.get(event)
    if (!note) return
    const { text } = note
    const isCharacter = text !== null && event.key.length === 1
    if (isCharacter) hand.noteAct('key')
    offer(event, note)
    if (!isCharacter) return
    text.judge(note.used)
    if (!text.isEnded) hand.noteKept()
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

  /** Hands a key that a gate held back to what has opened over the scene since; false where the same has the keys. */
  function deliverLate(event: KeyboardEvent): boolean {
    const note = notes.get(event)
    const state = store.getState()
    const owner = ownerOf(state)
    if (!note || owner === note.owner || SCENE_OWNERS.includes(owner)) return false
    const askedBy = openings.get(openedAs(owner, state))?.askedBy ?? 'key'
    const { saleStatus } = state.SceneSale
    notes.set(event, { ...note, owner, state, saleStatus, overlay: overlays.at(-1) ?? null, used: false })
    if (askedBy === 'key' || (askedBy === 'code' && !note.text)) deliver(event)
    else note.text?.lose()
    return true
  }

  function holdBack(event: KeyboardEvent) {
    if (store.getState().HelperLoading.show) swallow(event)
  }

  Object.assign(road, {
    lookAtFront,
    isHandResting: () => hand.isResting(performance.now()),
    deliverLate,
  } satisfies typeof road)
  const stopLooking = store.subscribe(lookAtFront)
  // What is there when a scene opens was not asked for.
  const stopFollowing = appHistory.listen(hand.forgetAct)
  const stopWatchingFinger = watchFinger(isUnread)
  window.addEventListener('pointerdown', hand.touch, { capture: true })
  window.addEventListener('keydown', noteKey, { capture: true })
  window.addEventListener('keydown', deliver)
  window.addEventListener('keyup', holdBack, { capture: true })
  window.addEventListener('keypress', holdBack, { capture: true })
  return () => {
    Object.assign(road, CLOSED_ROAD)
    stopLooking()
    stopFollowing()
    stopWatchingFinger()
    window.removeEventListener('pointerdown', hand.touch, { capture: true })
    window.removeEventListener('keydown', noteKey, { capture: true })
    window.removeEventListener('keydown', deliver)
    window.removeEventListener('keyup', holdBack, { capture: true })
    window.removeEventListener('keypress', holdBack, { capture: true })
  }
}

/** What has opened over the scene and has the keys. Where the sale has them too, and in the entry of its values, it goes on. */
function openedAs(owner: KeyOwner, { HelperDialog, HelperValueGetter, HelperAskPermission }: AppState): unknown {
  const [dialog] = HelperDialog.dialogs
  switch (owner) {
    case 'permission':
      return HelperAskPermission.success
    case 'valueGetter':
      return HelperValueGetter.opensByItself ? HelperValueGetter.onConfirm : undefined
    case 'dialog':
      return dialog?.allowNumericKeys ? undefined : dialog?.dialogId
    case 'overlay':
      return overlays.at(-1)
    default:
      return undefined
  }
}

/** Whether no key asks for it, however close behind one it opens: a notice, a question over any scene, and what says so. */
function opensByItself(owner: KeyOwner, { HelperDialog }: AppState): boolean {
  const [dialog] = HelperDialog.dialogs
  if (owner === 'dialog') return dialog?.opensByItself || dialog?.buttons.length === 1
  return owner === 'overlay' && hidesSale(overlays.at(-1) ?? null)
}

/** Who may act on a key, in order. What is in front hides the rest, but a dialog may let the sale have its digits. */
function placesOf({ owner, state, keyCode, isTyping, overlay }: KeyNote): KeyTakerPlace[] {
  switch (owner) {
    case 'veil':
      return []
    case 'dialog':
      return isDigitKeyCode(keyCode) && state.HelperDialog.dialogs[0]?.allowNumericKeys
        ? ['dialog', 'sale']
        : ['dialog']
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

/** A dialog counts from when it reaches the front with buttons, the value entry from when it opens. */
function watchWhichOpenedLast(store: AppStore): () => boolean {
  let dialogId: string | null = null
  let isGetterOpen = false
  let isDialogNewest = false
  store.subscribe(() => {
    const state = store.getState()
    const frontId = hasDialogWithButtons(state) ? (state.HelperDialog.dialogs[0]?.dialogId ?? null) : null
    const isOpen = state.HelperValueGetter.visible
    if (frontId !== dialogId && frontId !== null) isDialogNewest = true
    if (isOpen && !isGetterOpen) isDialogNewest = false
    dialogId = frontId
    isGetterOpen = isOpen
  })
  return () => isDialogNewest
}

function swallow(event: KeyboardEvent) {
  event.preventDefault()
  event.stopImmediatePropagation()
}
