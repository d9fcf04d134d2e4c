import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react'
import { useStore } from 'react-redux'
import { type AppStore, getKeyNote, markKeyUsed, typeIntoField, useAppDispatch, useAppState } from '@/core'
import { Button } from '@/core/kit/Button'
import { useOnScreenKeyboard } from '@/core/kit/useOnScreenKeyboard'
import { isAndroid } from '@/helper/Function'
import {
  classifyEntrySource,
  createScanDetector,
  getKeyEventTime,
  isSaleStartingWithKey,
  type ScanDetector,
  setInteractiveHuman,
} from '@/sale/input'
import { isPriceConsultStatus, runProductSearch, startNewPriceConsult } from '@/sale/item'
import { SALEMODEL_PRESALECOLLECTOR, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { useVerticalScreen } from '../useVerticalScreen'
import { isCodeText } from './isCodeText'
import { isSelectionReady } from './isSelectionReady'

interface SearchFieldProps {
  isReady: boolean
  /** The products for this text have been found, or there are none. */
  onAnswer: (text: string) => void
}

/** Finds products by name as they are typed, and by code once Enter has ended it. */
export function SearchField({ isReady, onAnswer }: SearchFieldProps) {
  const field = useRef<HTMLInputElement>(null)
  const [detector] = useState(() => createScanDetector({ interKeyMs: 60, minLength: 6, maxEnterGapMs: 150 }))
  // What was being searched when the window was turned, or the sale looked at, still stands there.
  const [standing] = useState(useAppState(state => state.SceneSale.interactiveHumanIn))
  const { change, submit } = useSearchRules(field, detector, onAnswer)
  const keyboard = useOnScreenKeyboard(change)
  useFocus(field, isReady)
  useTypingFromAnywhere(field, detector, submit)

  const isVertical = useVerticalScreen()
  const isCompact =
    useAppState(state => state.HelperSettings.general.saleModel === SALEMODEL_PRESALECOLLECTOR) || isVertical
  const pressKey = (event: KeyboardEvent) => {
    const note = getKeyNote(event.nativeEvent)
    // What the sale has just asked is answered by the sale's own keys.
    if (event.key !== 'Enter' || (note && !isSelectionReady(note.state))) return
    markKeyUsed(event)
    submit(getKeyEventTime(event.nativeEvent))
  }
  return (
    <div className={`search ${isCompact ? 'compact' : ''}`}>
      <div className="field">
        {' '}
        <input
          ref={field}
          id="categorizedSelectionSearch"
          type="search"
          className="form-control form-control-lg"
          placeholder={isCompact ? 'Pesquise pelo produto...' : 'Pesquise por um produto...'}
          maxLength={50}
          autoComplete="off"
          spellCheck={false}
          defaultValue={standing}
          onChange={event => change(event.target.value)}
          onKeyDown={pressKey}
          // Only a touch asks for the keyboard: the field has the focus all day.
          onClick={keyboard.open}
          onBlur={keyboard.close}
        />
      </div>{' '}
      <Button
        text={isCompact ? undefined : 'Pesquisar'}
        aria-label="Pesquisar"
        icon="search"
        color="success"
        size="lg"
        keepsFocusAway
        onClick={() => submit(performance.now())}
      />
    </div>
  )
}

/** What becomes of a text while it is typed, and of one that Enter or the button ended. */
function useSearchRules(
  field: RefObject<HTMLInputElement | null>,
  detector: ScanDetector,
  onAnswer: (text: string) => void,
) {
  const dispatch = useAppDispatch()
  const store = useStore() as AppStore
  const line = useAppState(state => state.SceneSale.interactiveHumanIn)
  const newestText = useRef('')
  const wasSubmitted = useRef(false)

  const empty = () => {
    if (field.current) field.current.value = ''
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: the sale has emptied its input line
  useEffect(() => {
    if (line) return
    empty()
    newestText.current = ''
    onAnswer('')
  }, [line])

  /** A supervisor releases one consultation: what it is used for decides what may still be typed. */
  const lookAtConsult = () => {
    const { saleStatus, priceConsultReleasedBy, priceConsultUsed } = store.getState().SceneSale
    const isConsulting = isPriceConsultStatus(saleStatus)
    const isReleased = isConsulting && priceConsultReleasedBy !== null
    return { isConsulting, isReleased, isUsed: isReleased && priceConsultUsed }
  }

  const find = async (text: string) => {
    newestText.current = text
    dispatch(setInteractiveHuman(text))
    await dispatch(runProductSearch(text))
    if (newestText.current === text) onAnswer(text)
  }

  const change = (text: string) => {
    const { isConsulting, isReleased, isUsed } = lookAtConsult()
    if (isUsed) {
      if (!text) return
      empty()
      if (!store.getState().HelperAskPermission.visible) dispatch(startNewPriceConsult())
    } else if (isReleased) {
      dispatch(setInteractiveHuman(text))
    } else if (isConsulting || !isCodeText(text)) {
      // A code that was typed and taken back leaves the open category alone.
      if (text || store.getState().SceneSale.interactiveHumanIn) find(text)
    }
  }

  const submit = (time: number) => {
    const typed = field.current?.value.trim() ?? ''
    // A code may be scanned behind a name that was left standing there.
    const lastNumber = typed.match(/\d+$/)?.[0] ?? ''
    const text = detector.isScanned(lastNumber, time) ? lastNumber : typed
    const { isConsulting, isReleased, isUsed } = lookAtConsult()
    if (!text || isUsed) return
    // What is typed or scanned next takes the place of a text that stays.
    field.current?.select()
    // The results of a consultation have followed each letter.
    if (isConsulting && !isReleased && !wasSubmitted.current) {
      wasSubmitted.current = true
      return
    }
    wasSubmitted.current = false
    const source = classifyEntrySource(detector, text, time)
    // A code leaves the field at once: the scanner may already be typing the next one.
    const isCode = isCodeText(text) && !isConsulting
    if (isCode) empty()
    dispatch(setInteractiveHuman(isCode ? '' : text))
    dispatch(runProductSearch(text, true, source))
  }
  return { change, submit }
}

/** The field has the focus while the sale waits for a product; elsewhere the keys belong to what the sale asks. */
function useFocus(field: RefObject<HTMLInputElement | null>, isReady: boolean) {
  const isWaiting = useAppState(state => state.SceneSale.saleStatus === STATUS_WAITING_PRODUCT)
  const operation = useAppState(state => state.SceneSale.operation)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of what is done begins in the field
  useEffect(() => {
    if (isSaleStartingWithKey()) return
    if (!isReady) field.current?.blur()
    else if (!isAndroid()) field.current?.focus()
  }, [field, isReady, isWaiting, operation])
}

const SEARCHED_CHARACTER = /^[a-zç\d\-_ ]$/i

/** A character that is typed while nothing has the focus is meant for the field, which has to have it in time. */
function useTypingFromAnywhere(
  field: RefObject<HTMLInputElement | null>,
  detector: ScanDetector,
  submit: (time: number) => void,
) {
  const hear = (event: globalThis.KeyboardEvent) => {
    const time = getKeyEventTime(event)
    detector.onKeyDown(event, time)
    const note = getKeyNote(event)
    // A built-in scanner sends its keys to the document: the sale takes them as they are.
    const isForSale = note?.owner === 'sale' && event.target !== document && !isSaleStartingWithKey()
    if (!field.current || !isForSale || !isSelectionReady(note.state)) return
    const isCharacter = SEARCHED_CHARACTER.test(event.key) && !event.ctrlKey && !event.altKey && !event.metaKey
    if (!isAndroid()) {
      if (isCharacter) typeIntoField(event, field.current)
      return
    }
    // There the focus would open the system's keyboard over the products.
    if (isCharacter) field.current.value += event.key
    else if (event.key === 'Enter') submit(time)
    else return
    markKeyUsed(event)
  }
  const newest = useRef(hear)
  useEffect(() => {
    newest.current = hear
  })
  useEffect(() => {
    const listen = (event: globalThis.KeyboardEvent) => newest.current(event)
    document.addEventListener('keydown', listen, { capture: true })
    return () => document.removeEventListener('keydown', listen, { capture: true })
  }, [])
}
