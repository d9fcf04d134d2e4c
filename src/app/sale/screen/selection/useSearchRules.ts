import { type RefObject, useLayoutEffect, useRef } from 'react'
import { classifyEntrySource, getKeyWallTime, type ScanDetector } from '@/core/keyboard/scanDetector'
import { useKeys } from '@/core/keyboard/useKeys'
import { useAppState, useAppStore } from '@/core/store'
import { isNumeric } from '@/helper/Function/numbers'
import { isPriceConsultStatus } from '@/sale/item/isPriceConsultStatus'
import { startNewPriceConsult } from '@/sale/item/priceConsult'
import { readTypedCode } from '@/sale/item/readTypedCode'
import { runProductSearch } from '@/sale/item/runProductSearch'
import { lineFields, setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { isSelectionReady } from './isSelectionReady'

/** What becomes of a text while it is typed, and of one that Enter or the button ended. */
export function useSearchRules(field: RefObject<HTMLInputElement | null>, detector: ScanDetector) {
  const { dispatch, getState } = useAppStore()
  const line = useAppState(state => state.SceneSale.interactiveHumanIn)
  const wasSubmitted = useRef(false)

  const empty = () => {
    if (field.current) field.current.value = ''
  }
  useKeys('tools', (_event, { actions, state }) => {
    if (actions.includes('CANCEL') && isSelectionReady(state)) empty()
    return false
  })
  useLayoutEffect(() => {
    // The first digit of a code may have come over the change of the last sale.
    const isCode = getState().SceneSale.saleStatus === STATUS_WAITING_PRODUCT && /^\d+$/.test(line)
    if (field.current && (isCode || line === '')) field.current.value = line
  }, [field, getState, line])

  /** A supervisor releases one consultation: what it is used for decides what may still be typed. */
  const lookAtConsult = () => {
    const { saleStatus, priceConsultReleasedBy, priceConsultUsed } = getState().SceneSale
    const isConsulting = isPriceConsultStatus(saleStatus)
    const isReleased = isConsulting && priceConsultReleasedBy !== null
    return { isConsulting, isReleased, isUsed: isReleased && priceConsultUsed }
  }

  const find = (text: string) => {
    // What an earlier search found still stands in the sale: a finger would sell it.
    const isNew = getState().SceneSale.interactiveHumanIn === ''
    dispatch(updateSaleReducer({ ...lineFields(text), ...(isNew && { searchProductResult: [] }) }))
    dispatch(runProductSearch(text))
  }

  const change = (text: string) => {
    const { isConsulting, isReleased, isUsed } = lookAtConsult()
    if (isUsed) {
      if (!text) return
      empty()
      if (!getState().HelperAskPermission.visible) dispatch(startNewPriceConsult())
    } else if (isReleased) {
      dispatch(setInteractiveHuman(text))
    } else if (isConsulting || !isNumeric(text)) {
      // A code that was typed and taken back leaves the open category alone.
      if (text || getState().SceneSale.interactiveHumanIn) find(text)
    }
  }

  const submit = (time: number, scannedProduct: string | null = null) => {
    const typed = field.current?.value.trim() ?? ''
    // A code may be scanned behind a name that was left standing there.
    const text = scannedProduct === null ? typed : (typed.match(/^.*\*/)?.[0] ?? '') + scannedProduct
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
    if (isConsulting || !readTypedCode(text)) {
      find(text)
      return
    }
    const source = scannedProduct === null ? classifyEntrySource(detector, text, time) : 'scanner'
    // A code leaves the field at once: the scanner may already be typing the next one.
    empty()
    dispatch(setInteractiveHuman(''))
    dispatch(runProductSearch(text, true, source, getKeyWallTime({ timeStamp: time })))
  }

  /** Takes a code that was typed nowhere: a consultation has not followed its digits yet. */
  const take = (code: string) => {
    if (field.current && lookAtConsult().isConsulting) {
      field.current.value = code
      change(code)
    }
    submit(performance.now(), code)
  }
  return { change, submit, take }
}
