/**
 * A key counts for what its hand knows.
 *
 * A text, that is the characters up to their Enter with the command key before them, belongs to what was in front at its
 * first character. It counts there whole or not at all, and the operator is told of one that did not. What follows a lost
 * text without a pause is lost with it.
 *
 * What opens right behind a key or a touch that acted was asked for by it, and takes the next key at once. Behind the Enter
 * of a product's code only a key alone does: a text may be the next product. All else opens by itself, and takes no key in
 * its first moment.
 */

import { hasEntryFor, isTypedInto } from '@/core/kit/isEditableElement'
import { SCAN_BURST_GAP_MS, SCAN_INTER_KEY_MS, SCAN_MIN_LENGTH } from './scanDetector'

/** The scene, and what a key has opened over it: for the hand they are one place. All else is a place of its own. */
export const SCENE = 'scene'

/** Nobody has read what opened more recently. */
const UNREAD_MS = 300
/** Behind such a pause the hand has looked up; in the middle of a text it may only be looking for the next key. */
const REST_MS = 600
const REST_IN_TEXT_MS = 1500
const MODIFIERS = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock', 'Dead']

interface PendingAnswer {
  act: () => unknown
  timer: number
}

export class TypedText {
  written = ''
  /** What was in front at the first character; null until there is one. */
  front: unknown = null
  isEnded = false
  isLost = false
  /** It waits for the sale to be free: nothing may open in front of it that can wait as well. */
  isHeld = false
  /** One character answered a question: an Enter behind it is part of the answer. */
  isAnswer = false
  /** A command key stands before its characters: they are for what that opens. */
  hasCommand = false
  /** Somebody stores its newest character, or waits for the next one. */
  isKept = false
  lastKeyAt = Number.NEGATIVE_INFINITY
  readonly #stored = new Map<unknown, () => unknown>()
  /** The characters that came too fast for a hand, to the last one: a scan may follow something that was typed. */
  #burst = { written: '', stored: new Map<unknown, () => unknown>() }
  #pending: PendingAnswer | null = null

  constructor(
    private readonly tellLost: (text: TypedText) => void,
    private readonly noteAct: (by: Asker) => void,
  ) {}

  /** The pause behind which the next key has nothing to do with it. */
  get patience(): number {
    // The scanner is done with one code; a badge may come without Enter.
    if (this.#burst.written.length >= SCAN_MIN_LENGTH) return SCAN_BURST_GAP_MS
    return this.isEnded || this.written === '' ? REST_MS : REST_IN_TEXT_MS
  }

  /** Characters that did not count; a command key that did nothing takes nothing else with it. */
  get isLostText(): boolean {
    return this.isLost && this.written !== ''
  }

  /** What a scanner typed before the Enter; it is whole by itself. */
  get scannedCode(): string | null {
    return this.isEnded && this.#burst.written.length >= SCAN_MIN_LENGTH ? this.#burst.written : null
  }

  /** Whoever stores a character says how to undo it. Only the first answer for a place counts: it knows what was there before. */
  takeBackWith(place: unknown, takeBack: () => unknown): void {
    this.isKept = true
    for (const stored of [this.#stored, this.#burst.stored]) {
      if (!stored.has(place)) stored.set(place, takeBack)
    }
  }

  takeBackFrom(field: EventTarget | null): void {
    if (!isTypedInto(field, this.written.slice(-1))) return
    if (field instanceof HTMLSelectElement) {
      if (!hasEntryFor(field, this.written)) return
      const { selectedIndex } = field
      this.takeBackWith(field, () => {
        if (field.selectedIndex === selectedIndex) return
        field.selectedIndex = selectedIndex
        field.dispatchEvent(new Event('change', { bubbles: true }))
      })
      return
    }
    this.isKept = true
    const isText = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement
    if (!isText || field.selectionEnd === null) return
    const { value } = field
    this.takeBackWith(field, () => {
      if (field.value === value) return
      field.setRangeText(value, 0, field.value.length, 'end')
      field.dispatchEvent(new Event('input', { bubbles: true }))
    })
  }

  /** Its newest character has one of three ends: somebody keeps it, somebody has acted on it, or the whole text is lost. */
  judge(hasActed: boolean): void {
    if (this.isKept) return
    // Punctuation is no loss; but "2*101" is a product, and without its sign a weight or an amount of 2101.
    if (!hasActed && /[\p{L}\d*]$/u.test(this.written)) this.lose()
    else if (hasActed && this.written !== '' && !this.isHeld && !this.isLost) this.end()
  }

  /** Nobody has a use for it, or for a part of it: what was stored of it is taken back, and the operator hears of it. */
  lose(): void {
    if (this.isLost) return
    this.isLost = true
    this.#takePending()
    const stored = this.scannedCode === null ? this.#stored : this.#burst.stored
    for (const takeBack of stored.values()) takeBack()
    if (this.isEnded) this.tellLost(this)
    // Whoever sees the screen change may stop in the middle.
    else window.setTimeout(() => this.end(), REST_IN_TEXT_MS)
  }

  end(): void {
    if (this.isEnded) return
    this.isEnded = true
    if (this.isLost) this.tellLost(this)
  }

  /**
   * Acts on a character that answers a question, unless it turns out to be the first of a text. Where nobody asked, the
   * slowest hand may still be typing for the sale.
   */
  answer(act: () => unknown): void {
    this.isKept = true
    const delay = this.front === SCENE ? SCAN_INTER_KEY_MS : REST_MS
    if (this.written.length > 1) this.lose()
    else this.#pending = { act, timer: window.setTimeout(() => this.settle(), delay) }
  }

  follow(): void {
    if (this.#takePending()) this.lose()
  }

  /** Nothing follows the character that waits. */
  settle(): void {
    const pending = this.#takePending()
    if (!pending) return
    this.isAnswer = true
    this.end()
    this.noteAct('key')
    pending.act()
  }

  write(character: string, time: number, isInsideScan: boolean): void {
    if (!isInsideScan) this.#burst = { written: '', stored: new Map() }
    this.#burst.written += character
    this.written += character
    this.isKept = false
    this.lastKeyAt = time
  }

  #takePending(): PendingAnswer | null {
    const pending = this.#pending
    this.#pending = null
    if (pending) window.clearTimeout(pending.timer)
    return pending
  }
}

/** What acted last, and so asked for what opens now: any key or touch, or the Enter of a product's code. */
export type Asker = 'key' | 'code'

/** Something that opened over the scene. */
export interface Opening {
  /** Null for what opened by itself. */
  askedBy: Asker | null
  /** On the clock of the events. */
  at: number
}

/** Where a key arrives. */
interface Arrival {
  front: unknown
  /** What is in front, unless that is the scene. */
  opening: Opening | undefined
  /** The key begins something whose characters may still come. */
  isCommand: boolean
  isConfirm: boolean
  isInsideScan: boolean
  /** Where it arrives, products are typed. */
  isForProducts: boolean
}

/** Follows the one pair of hands at the counter; `tellLost` gets every text that was lost since they last rested. */
export function watchHand(tellLost: (texts: readonly TypedText[]) => void) {
  let text: TypedText | null = null
  let lost: TypedText[] = []
  let lastKeyAt = Number.NEGATIVE_INFINITY
  let act: { by: Asker; at: number } | null = null

  const noteAct = (by: Asker) => {
    act = { by, at: performance.now() }
  }
  const begin = (time: number) => {
    // What comes behind a lost scan is another product.
    const isFollowing = text?.isLostText && text.scannedCode === null
    if (!isFollowing) lost = []
    text = new TypedText(lostText => {
      lost = [...lost, lostText]
      tellLost(lost)
    }, noteAct)
    text.lastKeyAt = time
    if (isFollowing) text.lose()
    return text
  }
  const rest = () => {
    text?.end()
    text = null
  }

  return {
    /** The hand has left the keyboard, or paused: what it does next belongs to what is on screen then. */
    rest,

    noteAct,

    /** A character that somebody keeps has asked for nothing but what it opens at once. */
    noteKept(): void {
      const kept = act
      window.setTimeout(() => {
        if (act === kept) act = null
      })
    },

    forgetAct(): void {
      act = null
    },

    /** The finger does what a command key does. */
    touch(): void {
      rest()
      lastKeyAt = performance.now()
      noteAct('key')
    },

    /** Who has asked for what opens now. */
    getAsker(): Asker | null {
      return act && performance.now() - act.at < REST_MS ? act.by : null
    },

    /** Nobody is typing: a notice that opens now costs no text. */
    isResting(time: number): boolean {
      return !text?.isHeld && time - lastKeyAt > (text?.patience ?? REST_MS)
    },

    /** Before anybody looks at the screen: a character that waited for a second one has its effect now. */
    prepare(event: KeyboardEvent): void {
      if (isCharacter(event)) text?.follow()
      else if (!MODIFIERS.includes(event.key)) text?.settle()
    },

    /** Answers the text that the key belongs to, null for a key alone, and whether the key may act. */
    hear(event: KeyboardEvent, arrival: Arrival): { text: TypedText | null; isMeant: boolean } {
      const { key, timeStamp: time } = event
      lastKeyAt = time
      if (MODIFIERS.includes(key)) return { text: null, isMeant: true }
      if (text && time - text.lastKeyAt > text.patience) rest()

      const { front, isConfirm, opening } = arrival
      const isNew = opening !== undefined && opening.askedBy !== 'key' && time - opening.at < UNREAD_MS
      const isUnread = isNew && opening.askedBy === null
      if (isCharacter(event)) {
        const typed = text && !text.isEnded ? text : begin(time)
        typed.front ??= front
        typed.write(key, time, arrival.isInsideScan)
        if (isNew || typed.front !== front) typed.lose()
        else typed.takeBackFrom(event.target)
        return { text: typed, isMeant: !typed.isLost }
      }
      noteAct(isConfirm && arrival.isForProducts && text?.written && !text.isEnded ? 'code' : 'key')
      if (arrival.isCommand) {
        const begun = begin(time)
        begun.hasCommand = true
        return { text: begun, isMeant: !isUnread && !begun.isLost }
      }
      if (!text || text.isEnded) {
        const isPartOfAnswer = isConfirm && text?.isAnswer && text.front !== front
        return { text: null, isMeant: !isUnread && !text?.isLostText && !isPartOfAnswer }
      }
      const ended = text
      if (isConfirm && ended.front !== null && ended.front !== front) ended.lose()
      if (isConfirm || key === 'Escape' || key === 'Tab') {
        ended.lastKeyAt = time
        ended.end()
      }
      return { text: isConfirm ? ended : null, isMeant: !isUnread && !(isConfirm ? ended.isLost : ended.isLostText) }
    },
  }
}

function isCharacter({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  // AltGr arrives as Ctrl with Alt and types a character.
  return key.length === 1 && !metaKey && ctrlKey === altKey
}
