/*
 * Draws the value entry and turns clicks, keys and pasted text into the thunks of `valueGetter`.
 * The entry itself lives in the `HelperValueGetter` slice, so buttons, keyboard and field all
 * change the same state and the drawing follows from it. `ValueField` shows the value and takes
 * typing itself only for free text. `takeValueGetterKey` handles the other keys and reports
 * whether it used them, and `pasteIntoValueGetter` finishes a paste once the clipboard has
 * answered.
 */
import { useLayoutEffect, useRef } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { Icon } from '@/core/kit/Icon'
import { Modal } from '@/core/kit/Modal'
import { Text } from '@/core/kit/Text'
import { useOnScreenKeyboard } from '@/core/kit/useOnScreenKeyboard'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { isDigitKeyCode, keyCodeToChar } from '@/helper/Function/keys'
import { getCurrentRoute } from '@/helper/Function/screen'
import { getStatusTraits } from '@/type/statuses'
import { isDecimalSeparatorKey } from './rawInput'
import {
  getValueGetterDisplayValue,
  isCommaMode,
  typeablePaste,
  valueGetterBackspace,
  valueGetterCancel,
  valueGetterComma,
  valueGetterConfirm,
  valueGetterPaste,
  valueGetterSetFreeText,
  valueGetterType,
} from './valueGetter'

/** The value entry: a large field over a keypad. On the traditional sale screen the prompt band shows it instead. */
export function ValueGetterKeypad() {
  const dispatch = useAppDispatch()
  const getter = useAppState(state => state.HelperValueGetter)
  const usesComma = useAppState(state => isCommaMode(state.HelperValueGetter, state))
  // Visibility alone is not enough: under the traditional sale model the keypad also needs the
  // settings route or a sale status that asks in a window.
  const isDrawn = useAppState(
    // The settings have no prompt band, and the TEF menu asks there too. A window of the sale leaves the band in its shadow.
    state =>
      state.HelperValueGetter.visible &&
      (state.HelperSettings.general.saleModel !== 'SALEMODEL_TRADITIONAL' ||
        getCurrentRoute() === 'Settings' ||
        getStatusTraits(state.SceneSale.saleStatus).asks === 'window'),
  )
  // Stands before the early return because hooks must run in the same order on every render. The
  // handler is therefore passed on even while the keypad is not drawn.
  useKeys('valueGetter', (event, { keyCode }) => dispatch(takeValueGetterKey(event, keyCode)))

  if (!isDrawn) return null
  // The thunk is made while drawing and dispatched at the click.
  const run = (action: AppThunk) => () => dispatch(action)
  const digit = (character: string) => (
    <Button key={character} text={character} color="light" keepsFocusAway onClick={run(valueGetterType(character))} />
  )
  // The modal leaves the keyboard to the `useKeys` handler above.
  return (
    <Modal show ownsKeyboard={false} size="sm" title={getter.title} className="ValueGetterModal">
      <div className="ValueGetterKeypad">
        {getter.extraText && (
          <Text as="p" className="extraText" color={getter.extraTextColor}>
            {getter.extraText}
          </Text>
        )}
        <div className="input-group">
          {(getter.money || getter.percent) && (
            <button type="button" onMouseDown={event => event.preventDefault()} onClick={() => getter.onClickSymbol()}>
              {getter.money ? 'R$' : '%'}
            </button>
          )}
          <ValueField />
          <button
            type="button"
            aria-label="Apagar"
            onMouseDown={event => event.preventDefault()}
            onClick={run(valueGetterBackspace())}
          >
            <Icon name="backspace" />
          </button>
        </div>
        <div className="keypad">
          {['7', '8', '9', '4', '5', '6', '1', '2', '3'].map(digit)}
          <Button color="danger" icon="times" aria-label="Cancelar" keepsFocusAway onClick={run(valueGetterCancel())} />
          {digit('0')}
          {usesComma ? (
            <Button text="," color="light" keepsFocusAway onClick={run(valueGetterComma())} />
          ) : (
            <Button
              color="success"
              icon="check"
              aria-label="Confirmar"
              keepsFocusAway
              onClick={run(valueGetterConfirm())}
            />
          )}
        </div>
        {usesComma && (
          <Button
            text="Confirmar"
            color="success"
            icon="check"
            size="lg"
            keepsFocusAway
            onClick={run(valueGetterConfirm())}
          />
        )}
      </div>
    </Modal>
  )
}

/** The typed value, as large as the field holds. */
function ValueField() {
  const dispatch = useAppDispatch()
  const getter = useAppState(state => state.HelperValueGetter)
  const field = useRef<HTMLInputElement>(null)
  // Free text is measured as it stands; a password or a keypad entry goes through its display
  // form.
  const text = getter.freeText && !getter.password ? getter.value : getValueGetterDisplayValue(getter)
  const keyboard = useOnScreenKeyboard()

  // Runs before the browser paints, so the trial sizes are not seen. The length gives a first
  // size, then the measured width takes off one pixel at a time, down to 16 at the least.
  useLayoutEffect(() => {
    const input = field.current
    if (!input) return
    let size = getFieldFontSize(text.length)
    input.style.fontSize = `${size}px`
    while (input.scrollWidth > input.clientWidth && size > 16) {
      size -= 1
      input.style.fontSize = `${size}px`
    }
    // A keypad entry grows at its end, so that end is kept in view. In free text the cursor
    // decides what is seen.
    if (!getter.freeText) input.scrollLeft = input.scrollWidth
  }, [text, getter.freeText])

  useLayoutEffect(() => {
    if (getter.freeText) field.current?.focus()
  }, [getter.freeText])

  return (
    <input
      ref={field}
      className="form-control"
      aria-label={getter.title}
      type={getter.freeText && getter.password ? 'password' : 'text'}
      readOnly={!getter.freeText}
      tabIndex={getter.freeText ? undefined : -1}
      // A letter too many is refused where it is typed: cut off later, the text would lose its end.
      maxLength={getter.freeText ? getter.freeTextMaxLength : undefined}
      value={getter.freeText ? getter.value : text}
      onChange={({ target }) => {
        // Capitals at once: changed later, the text would send the cursor to its end.
        const cursor = target.selectionStart
        // Written to the element before the dispatch: when the state then holds the same text,
        // React leaves the field alone and the cursor stays.
        target.value = target.value.toUpperCase()
        // Assigning the value may have moved the cursor, so it goes back to where the typing left
        // it.
        target.setSelectionRange(cursor, cursor)
        dispatch(valueGetterSetFreeText(target.value))
      }}
      onFocus={event => getter.freeText && keyboard.open(event)}
      onBlur={keyboard.close}
    />
  )
}

/**
 * A starting size in pixels: 8 characters get 36, 14 get 28, and 17 or more get 24. The caller
 * shrinks it further if the text still overflows.
 */
function getFieldFontSize(length: number): number {
  if (length <= 8) return 36
  if (length <= 10) return 34
  if (length <= 13) return 32
  if (length === 14) return 28
  return length <= 16 ? 26 : 24
}

/** What a key does to the entry; answers whether it did anything. */
function takeValueGetterKey(event: KeyboardEvent, keyCode: number): AppThunk<boolean> {
  return (dispatch, getState) => {
    const getter = getState().HelperValueGetter
    // Dispatches and answers true, so that each branch can return in one step.
    const act = (action: AppThunk) => {
      dispatch(action)
      return true
    }
    // Enter and Escape come before the free text check, so they confirm and cancel from inside the
    // field too.
    if (event.key === 'Enter') return act(valueGetterConfirm())
    if (event.key === 'Escape') return act(valueGetterCancel())
    // The field of a free text takes its typing by itself.
    const isInField = event.target instanceof Element && event.target.closest('.ValueGetterKeypad input') !== null
    // False leaves the key to the browser, Backspace and Ctrl+V included; the change arrives
    // through `onChange`.
    if (getter.freeText && isInField) return false
    if (event.key === 'Backspace') return act(valueGetterBackspace())

    // Must come before the modifier check, which would turn Ctrl+V away.
    if (event.ctrlKey && event.key.toLowerCase() === 'v') {
      navigator.clipboard.readText().then(
        text => dispatch(pasteIntoValueGetter(text)),
        // Without permission to read it there is nothing to paste.
        error => console.warn('Área de transferência indisponível', error),
      )
      // The key counts as used at once, although the clipboard answers later.
      return true
    }
    const hasModifier = event.ctrlKey || event.altKey || event.metaKey
    // AltGr can be reported as Ctrl with Alt, yet it types characters, so it is let through while
    // real shortcuts are not.
    if (hasModifier && !event.getModifierState('AltGraph')) return false

    // In comma mode a point and the separator key count as a comma as well.
    if (
      isCommaMode(getter, getState()) &&
      (event.key === ',' || event.key === '.' || isDecimalSeparatorKey(event.keyCode))
    ) {
      return act(valueGetterComma())
    }
    // With Shift a digit key gives a sign, which only the free text branch below may accept.
    if (isDigitKeyCode(keyCode) && !event.shiftKey) return act(valueGetterType(keyCodeToChar(keyCode) || event.key))
    // The mask may be absent, single or a list; one mask with an 'A' is enough to admit letters.
    const takesLetters = [getter.mask ?? []].flat().some(mask => mask.includes('A'))
    const isTyped = getter.freeText || (takesLetters && /[a-z]/i.test(event.key))
    // Named keys such as 'Tab' also match the letter pattern; the length of 1 keeps them out.
    return event.key.length === 1 && isTyped && act(valueGetterType(event.key.toUpperCase()))
  }
}

function pasteIntoValueGetter(text: string): AppThunk {
  return (dispatch, getState) => {
    // Read anew, because the entry may have changed or closed while the clipboard was being read.
    const getter = getState().HelperValueGetter
    if (!getter.visible) return
    // Free text and comma mode take the text whole. Otherwise its typeable characters go in one by
    // one, by the same path as the keys.
    if (getter.freeText) dispatch(valueGetterSetFreeText(text))
    else if (isCommaMode(getter, getState())) dispatch(valueGetterPaste(text))
    else for (const character of typeablePaste(text)) dispatch(valueGetterType(character))
  }
}
