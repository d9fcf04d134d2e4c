/**
 * A club's question comes up by itself on the way to the payment, in front of a hand that types on by heart. What was typed
 * ahead ends there (`saleGate.ts`), and a key answers only once somebody can have read what is asked; only Escape says no
 * at once.
 */

import { type KeyTaker, REST_MS } from '@/core/keyboard/keyRoad'
import { SCAN_INTER_KEY_MS } from '@/core/keyboard/scanDetector'
import type { AppState } from '@/core/store'
import { tellLostText } from '@/sale/item/tellLostText'

/** Before he answers, somebody has to read the question, and to ask the customer. */
const READING_MS = 600
/** The customer may have said his number already. */
const READING_FIELD_MS = 300

/** The window of such a question, if one is open. */
export function findInterruption({ HelperDialog, HelperValueGetter }: AppState): 'dialog' | 'valueGetter' | null {
  if (HelperDialog.dialogs[0]?.interrupts) return 'dialog'
  return HelperValueGetter.visible && HelperValueGetter.interrupts ? 'valueGetter' : null
}

/**
 * Takes the keys that are no answer: what comes too early, what follows right behind that, and an amount. An Enter belongs to
 * the amount, or to the arrow, that was lost before it, however late it comes.
 */
export function watchEarlyAnswers(): KeyTaker {
  /** The keys lost over the question that opened then, since the hand last rested. */
  let lost = { openedAt: Number.NaN, keys: [] as string[], at: Number.NEGATIVE_INFINITY }
  return (event, { owner, openedAt, scannedProduct, state }) => {
    if (findInterruption(state) !== owner) return false
    const { key, repeat, timeStamp } = event
    // No payment has an Escape in it: who says no has been asked. A notice has no such answer.
    const isNotice = owner === 'dialog' && state.HelperDialog.dialogs[0]?.buttons.length === 1
    if (key === 'Escape' && !isNotice && !repeat && timeStamp > openedAt) return false
    const isText = key.length === 1
    const isNumber = owner === 'valueGetter' && (isText || state.HelperValueGetter.value !== '')
    const gap = timeStamp - lost.at
    const isBehindLost = lost.openedAt === openedAt && lost.keys.length > 0
    const endsLost = isBehindLost && key === 'Enter' && !isNumber && /^(.|Arrow.*)$/.test(lost.keys.at(-1) ?? '')
    // A product is told as a reading.
    if (scannedProduct || !isBehindLost || (gap > REST_MS && !endsLost)) lost = { openedAt, keys: [], at: timeStamp }
    if (scannedProduct) return false

    // Who presses the same key again means it. Behind other lost keys the first Enter was theirs, and the third one counts.
    const isSame = key === 'Enter' ? lost.keys.slice(-2).every(other => other === key) : lost.keys.includes(key)
    // The second Enter of a scanner comes faster, and a number repeats its digits.
    const isMeant = lost.keys.length === 0 || (isSame && !isText && !repeat && gap >= SCAN_INTER_KEY_MS)
    const isRead = timeStamp - openedAt >= (isNumber ? READING_FIELD_MS : READING_MS)
    if (isRead && isMeant && (isNumber || !isText)) {
      lost.keys = []
      return false
    }
    lost.keys.push(key)
    lost.at = timeStamp
    // What waited is told by the gate.
    if (!repeat && timeStamp > openedAt && ['Enter', 'Escape'].includes(key)) tellLostText()
    return true
  }
}
