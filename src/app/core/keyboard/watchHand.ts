/**
 * A text, that is the characters up to their Enter, counts whole or not at all. Once nobody takes one of them, all of it is
 * lost and told, with whatever the hand goes on typing before it has looked up.
 */

import { hasEntryFor, isTypedInto } from '@/core/kit/isEditableElement'
import { SCAN_INTER_KEY_MS } from './scanDetector'
import { isSamePlace, REST_MS } from './watchFinger'

const MODIFIERS = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock', 'Dead']

export class TypedText {
  written = ''
  isEnded = false
  isLost = false
  /** Somebody stores its newest character, or waits for the next one. */
  isKept = false
  /** What a scanner ended with its Enter. */
  scannedCode: string | null = null
  /** How to undo what was stored, of all of it and of the characters that came too fast for a hand. */
  readonly #stored = new Map<unknown, () => unknown>()
  readonly #scanned = new Map<unknown, () => unknown>()
  #waiting: { alone: () => unknown; inScan: () => unknown; until: number; timer: number } | null = null
  #writtenAt = 0

  constructor(private readonly tellLost: (text: TypedText) => void) {}

  /** Whoever stores a character says how to undo it. Only the first answer for a place counts: it knows what was there before. */
  takeBackWith(place: unknown, takeBack: () => unknown): void {
    this.isKept = true
    for (const stored of [this.#stored, this.#scanned]) {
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
      if (field.value !== value) writeInto(field, value, [0, field.value.length])
    })
  }

  /** Its newest character has one of three ends: somebody keeps it, somebody has acted on it, or the whole text is lost. */
  judge(hasActed: boolean): void {
    if (this.isKept) return
    // Punctuation is no loss; but "2*101" is a product, and without its sign a weight or an amount of 2101.
    if (!hasActed && /[\p{L}\d*]$/u.test(this.written)) this.lose()
    else if (hasActed && !this.isLost) this.end()
  }

  /** Nobody has a use for it, or for a part of it: what was stored of it is taken back, and the operator hears of it. */
  lose(): void {
    if (this.isLost) return
    this.isLost = true
    this.#takeWaiting()
    const stored = this.scannedCode === null ? this.#stored : this.#scanned
    for (const takeBack of stored.values()) takeBack()
    if (this.isEnded) this.tellLost(this)
    // Whoever sees the screen change may stop in the middle.
    else window.setTimeout(() => this.end(), REST_MS)
  }

  end(scannedCode: string | null = null): void {
    if (this.isEnded) return
    this.isEnded = true
    this.scannedCode = scannedCode
    if (this.isLost) this.tellLost(this)
  }

  /** Acts on a character that answers a question, unless it turns out to be the first of a scan. */
  answer(act: () => unknown): void {
    this.isKept = true
    if (this.written.length > 1) {
      this.lose()
      return
    }
    const answer = () => {
      this.end()
      act()
    }
    this.waitForNext(answer, () => this.lose())
  }

  /** Whether a character stands alone or begins a scan shows within milliseconds. */
  waitForNext(alone: () => unknown, inScan: () => unknown): void {
    this.isKept = true
    const timer = window.setTimeout(() => this.settle(), SCAN_INTER_KEY_MS)
    this.#waiting = { alone, inScan, until: this.#writtenAt + SCAN_INTER_KEY_MS, timer }
  }

  /** `next` is the time of another character. */
  settle(next = Number.POSITIVE_INFINITY): void {
    const waiting = this.#takeWaiting()
    if (waiting && next < waiting.until) waiting.inScan()
    else waiting?.alone()
  }

  write(character: string, time: number, isInsideScan: boolean): void {
    if (!isInsideScan) this.#scanned.clear()
    this.written += character
    this.#writtenAt = time
    this.isKept = false
  }

  #takeWaiting() {
    const waiting = this.#waiting
    this.#waiting = null
    if (waiting) window.clearTimeout(waiting.timer)
    return waiting
  }
}

/** As the browser does at a key: the text takes the place of the selection, or of the range. */
export function writeInto(field: Element, text: string, range?: [number, number]): void {
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return
  const [start, end] = range ?? [field.selectionStart ?? 0, field.selectionEnd ?? 0]
  field.setRangeText(text, start, end, 'end')
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** Where a key arrives. */
interface Arrival {
  isConfirm: boolean
  isInsideScan: boolean
  scannedCode: string | null
}

/** Follows the one pair of hands at the counter. */
export function watchHand(tellLost: (text: TypedText) => void) {
  let text: TypedText | null = null
  let lastPressAt = Number.NEGATIVE_INFINITY
  /** A key, or where the finger came down. */
  let lastPress: KeyboardEvent | MouseEvent | null = null
  /** Since its last press, of a key or on the screen. */
  let hasRested = false
  let isRepeated = false
  /** It goes on behind a lost text. What comes behind a lost scan is another product. */
  const isBlind = () => text?.isLost === true && text.scannedCode === null
  const lookUp = () => {
    text?.end()
    text = null
  }
  const follow = (press: KeyboardEvent | MouseEvent) => {
    hasRested = press.timeStamp - lastPressAt > REST_MS
    isRepeated = lastPress !== null && isSamePress(press, lastPress)
    lastPressAt = press.timeStamp
    lastPress = press
  }

  return {
    isBlind,
    /** Whether the last press goes on from the one before. The same once more, behind a look at the screen, is impatience. */
    isGoingOn: () => !(hasRested && isRepeated),

    /** The finger is where the eyes are. */
    touch(event: MouseEvent): void {
      follow(event)
      lookUp()
    },

    /** Before anybody looks at the screen: an answer that waited for a second character has its effect now. */
    prepare(event: KeyboardEvent): void {
      if (!MODIFIERS.includes(event.key)) text?.settle(isCharacter(event) ? event.timeStamp : undefined)
    },

    /** Answers the text that the key belongs to, null for a key alone, and whether the key may act. */
    hear(event: KeyboardEvent, arrival: Arrival): { text: TypedText | null; isMeant: boolean } {
      const { key, timeStamp } = event
      if (MODIFIERS.includes(key)) return { text: null, isMeant: true }
      follow(event)
      if (hasRested && (isCharacter(event) || isBlind())) lookUp()
      const isMeant = !isBlind()
      if (isCharacter(event)) {
        if (!text || text.isEnded) text = new TypedText(tellLost)
        text.write(key, timeStamp, arrival.isInsideScan)
        if (!isMeant) text.lose()
        else text.takeBackFrom(event.target)
        return { text, isMeant: !text.isLost }
      }
      if (!text || text.isEnded) return { text: null, isMeant }
      const typed = text
      if (arrival.isConfirm || /^(Escape|Tab|F\d+)$/.test(key)) typed.end(arrival.scannedCode)
      return { text: arrival.isConfirm ? typed : null, isMeant: isMeant && !(arrival.isConfirm && typed.isLost) }
    },
  }
}

function isSamePress(press: KeyboardEvent | MouseEvent, last: KeyboardEvent | MouseEvent): boolean {
  return 'key' in press ? 'key' in last && press.key === last.key : !('key' in last) && isSamePlace(press, last)
}

function isCharacter({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  // AltGr arrives as Ctrl with Alt and types a character.
  return key.length === 1 && !metaKey && ctrlKey === altKey
}
