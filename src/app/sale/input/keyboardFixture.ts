import { onTestFinished } from 'vitest'
import { openKeyRoad, openSaleGate, takeKeys } from '@/core/keyboard/keyRoad'
import type { AppStore } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { openCounter } from '@/sale/item/counterFixture'
import { isRepeatedScan } from '@/sale/item/scanQueue'
import { tellLostText } from '@/sale/item/tellLostText'
import { watchEarlyAnswers } from './earlyAnswers'
import { handleSaleKeyPress } from './handleSaleKeyPress'
import { keepKeysOf } from './saleGate'
import { refuseStrayScan } from './strayScan'

const KEY_CODES: Record<string, number> = {
  Backspace: 8,
  Enter: 13,
  Escape: 27,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  '*': 106,
  F1: 112,
  F2: 113,
  F3: 114,
  F4: 115,
  F5: 116,
  F6: 117,
  F7: 118,
  F8: 119,
  F9: 120,
  F10: 121,
  F11: 122,
  F12: 123,
  Decimal: 110,
  Point: 194,
  ',': 188,
  '.': 190,
  '-': 189,
  ç: 186,
  '@': 50,
}
/** Slower than any scanner. */
const HAND_MS = 45
/** From the keys to the scanner. */
const REACH_MS = 320

/** As a browser does with a key that nobody took. */
function writeIntoField(field: Element, key: string) {
  if (key.length > 1 || !(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return
  // React hears only of what was not written through its own setter.
  const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value') ?? {}
  set?.call(field, field.value + key)
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** The test's window has no editing commands. */
document.execCommand = (command, _showsDialog, text = '') => {
  const field = document.activeElement
  if (field && command === 'insertText') writeIntoField(field, text)
  return true
}

const road = { close: () => {} }

interface KeyboardOptions extends NonNullable<Parameters<typeof openCounter>[0]> {
  /** Opens a window that takes the keys; without one the sale has them all. Answers how to close it. */
  openWindow?: (store: AppStore) => () => void
}

/** A counter with hands on its keyboard. For tests. */
export async function openKeyboard({ openWindow, ...options }: KeyboardOptions = {}) {
  window.history.pushState(null, '', '/Sale')
  const counter = await openCounter(options)
  const { dispatch, store } = counter
  let handled: Promise<unknown> = Promise.resolve()
  // Two counters in one test have one keyboard.
  road.close()
  road.close = openKeyRoad(store, tellLostText)
  onTestFinished(road.close)
  onTestFinished(takeKeys('gate', (_event, note) => dispatch(refuseStrayScan(note))))
  onTestFinished(takeKeys('gate', watchEarlyAnswers()))
  onTestFinished(openSaleGate(keepKeysOf(store.getState)))
  const takeAllKeys = () =>
    takeKeys('sale', (event, note) => {
      handled = dispatch(handleSaleKeyPress(event, note))
      return 'judged'
    })
  onTestFinished(openWindow ? openWindow(store) : takeAllKeys())
  // The scanner outlives a test: an empty reading keeps this one's first code from being a repeat of the last one's.
  isRepeatedScan('', -1)
  const makeEvent = (key: string, timeStamp = performance.now()) => {
    const keyCode = KEY_CODES[key] ?? key.toUpperCase().charCodeAt(0)
    const event = new KeyboardEvent('keydown', {
      key,
      code: key,
      keyCode,
      shiftKey: key === '@',
      bubbles: true,
      cancelable: true,
    } as KeyboardEventInit)
    // A browser stamps a key on the clock of `performance`, and the terminal tells scanner from hand by that.
    return Object.defineProperty(event, 'timeStamp', { value: timeStamp })
  }
  const handle = (event: KeyboardEvent) => {
    handled = Promise.resolve()
    const target = (openWindow && document.activeElement) || document.body
    if (target.dispatchEvent(event)) writeIntoField(target, event.key)
    return handled
  }
  const press = (key: string) => handle(makeEvent(key))
  return {
    ...counter,
    press,
    /** One key after the other, as a person types: "12*" or ['F3', '2', 'Enter']. */
    async type(keys: string | readonly string[]) {
      for (const key of keys) {
        await press(key)
        await sleep(HAND_MS)
      }
    },
    /** As a busy machine hands them over: all before the first has acted. */
    rush: (...keys: string[]) => Promise.all(keys.map(press)),
    /** All at once, as a scanner types. */
    async scan(code: string, end = ['Enter']) {
      await sleep(REACH_MS)
      // One time stamp for all: a busy machine may pause between two of them.
      const timeStamp = performance.now()
      await Promise.all([...code, ...end].map(key => handle(makeEvent(key, timeStamp))))
    },
  }
}
