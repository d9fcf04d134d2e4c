import { type KeyboardEvent, type RefObject, useLayoutEffect, useState } from 'react'
import { getKeyNote, markKeyUsed } from '@/core/keyboard/keyRoad'
import { createTypedConfirmDetector, getKeyEventTime } from '@/core/keyboard/scanDetector'
import { Button } from '@/core/kit/Button'
import { CameraButton } from '@/core/kit/CameraButton'
import { useOnScreenKeyboard } from '@/core/kit/useOnScreenKeyboard'
import { useAppState } from '@/core/store'
import { useVerticalScreen } from '@/sale/screen/useVerticalScreen'
import { SALEMODEL_PRESALECOLLECTOR } from '@/type/sale'
import { isSelectionReady } from './isSelectionReady'
import { useFieldFocus, useTypingFromAnywhere } from './useFieldFocus'
import { useSearchRules } from './useSearchRules'

interface SearchFieldProps {
  field: RefObject<HTMLInputElement | null>
  isReady: boolean
}

/** Finds products by name as they are typed, and by code once Enter has ended it. */
export function SearchField({ field, isReady }: SearchFieldProps) {
  const [detector] = useState(createTypedConfirmDetector)
  // What was being searched when the window was turned, or the sale looked at, still stands there.
  const [standing] = useState(useAppState(state => state.SceneSale.interactiveHumanIn))
  const { change, submit, take } = useSearchRules(field, detector)
  const keyboard = useOnScreenKeyboard()
  useLayoutEffect(() => {
    const input = field.current
    input?.setSelectionRange(input.value.length, input.value.length)
  }, [field])
  useFieldFocus(field, isReady)
  useTypingFromAnywhere(field, detector, submit)

  const isVertical = useVerticalScreen()
  const isCompact =
    useAppState(state => state.HelperSettings.general.saleModel === SALEMODEL_PRESALECOLLECTOR) || isVertical
  const pressKey = (event: KeyboardEvent) => {
    const note = getKeyNote(event.nativeEvent)
    // What the sale has just asked is answered by the sale's own keys.
    if (event.key !== 'Enter' || (note && !isSelectionReady(note.state))) return
    markKeyUsed(event)
    submit(getKeyEventTime(event.nativeEvent), note?.scannedProduct)
  }
  return (
    <div className={`search ${isCompact ? 'compact' : ''}`}>
      <div className="field">
        <CameraButton onRead={take} />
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
      </div>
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
