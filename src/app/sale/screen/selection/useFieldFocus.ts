import { type RefObject, useEffect } from 'react'
import { typeIntoField } from '@/core/keyboard/keyRoad'
import { getKeyEventTime, type ScanDetector } from '@/core/keyboard/scanDetector'
import { useKeys } from '@/core/keyboard/useKeys'
import { useAppState } from '@/core/store'
import { isAndroid } from '@/helper/Function/platform'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { isCounter } from '@/type/saleModels'
import { isSelectionReady } from './isSelectionReady'

/** The field has the focus while the sale waits for a product; elsewhere the keys belong to what the sale asks. */
export function useFieldFocus(field: RefObject<HTMLInputElement | null>, isReady: boolean) {
  const isWaiting = useAppState(state => state.SceneSale.saleStatus === STATUS_WAITING_PRODUCT)
  const operation = useAppState(state => state.SceneSale.operation)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of what is done begins in the field
  useEffect(() => {
    if (!isReady) field.current?.blur()
    else if (!isAndroid()) field.current?.focus()
  }, [field, isReady, isWaiting, operation])
}

const SEARCHED_CHARACTER = /^[a-zç\d\-_ ]$/i

/** A character that is typed while nothing has the focus is meant for the field, which has to have it in time. */
export function useTypingFromAnywhere(
  field: RefObject<HTMLInputElement | null>,
  detector: ScanDetector,
  submit: (time: number, scannedProduct: string | null) => void,
) {
  useKeys('tools', (event, { owner, state, scannedProduct }) => {
    const time = getKeyEventTime(event)
    detector.onKeyDown(event, time)
    // A built-in scanner sends its keys to the document, whatever has the focus. A counter takes them as they are; the
    // waiter's pad and the self-checkout have only this field for them.
    const isFromScanner = event.target === document
    const isForField = isCounter(state.HelperSettings.general)
      ? owner === 'sale' && !isFromScanner
      : owner === 'scene' || (owner === 'field' && isFromScanner)
    if (!field.current || !isForField || !isSelectionReady(state)) return false
    const isCharacter = SEARCHED_CHARACTER.test(event.key) && !event.ctrlKey && !event.altKey && !event.metaKey
    if (!isAndroid()) {
      if (isCharacter) typeIntoField(event, field.current)
      return false
    }
    // There the focus would open the system's keyboard over the products.
    if (isCharacter) field.current.value += event.key
    else if (event.key === 'Enter') submit(time, scannedProduct)
    else return false
    return true
  })
}
