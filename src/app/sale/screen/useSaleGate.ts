import { useEffect } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { drawNow, isPictureOld } from '@/core/kit/DrawPerFrame'
import { waitedTouches } from '@/core/kit/useLongClick'
import { type AppThunk, useAppStore } from '@/core/store'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { areKeysWaiting, isSaleGateClosed, isStatusEntry, passSaleGate } from '@/sale/input/passSaleGate'
import { getStatusTraits } from '@/type/statuses'

/** Where the finger came down, as it was then: the veil, or what lay there, may have gone when it lifts. */
function lookUnder({ target, timeStamp }: MouseEvent) {
  const isIn = (place: string) => target instanceof Element && target.closest(place) !== null
  return {
    target,
    timeStamp,
    isOnVeil: isIn('.LoadingVeil'),
    isInBar: isIn('.SaleActionBar'),
    // Questions are answered while a command runs. A key on the screen has acted already, as the finger came down.
    isInScene: isIn('.SceneSale, .LoadingVeil') && !isIn('.modal, .OnScreenKeyboard'),
  }
}

/** Touches what lies there by then. Nobody knows by heart what a dialog asks, but for the one whether to print. */
function touchLate(event: MouseEvent, duration: number): AppThunk {
  return (_, getState) => {
    drawNow()
    const there = document.elementFromPoint(event.clientX, event.clientY)
    if (there?.closest('.QueuedDialog') && !getStatusTraits(getState().SceneSale.saleStatus).isOver) return
    // With its own time it is still the second half of a double touch, if it was one.
    const late = Object.defineProperty(new MouseEvent('click', event), 'timeStamp', { value: event.timeStamp })
    waitedTouches.set(late, duration)
    there?.dispatchEvent(late)
  }
}

/** Leads the keys and the touches of the whole scene to the sale's gate while it is closed. */
export function useSaleGate(takesKeys: boolean) {
  const { dispatch, getState } = useAppStore()

  useKeys('gate', (event, note) => {
    if (!takesKeys || event.ctrlKey || event.altKey || event.metaKey) return false
    if (!isSaleGateClosed(getState)) return false
    // What has just opened gets first what was typed ahead for it.
    const isWindow =
      note.owner === 'overlay' ? note.text !== null : note.owner === 'valueGetter' && isStatusEntry(note.state)
    const isWindowHeld = isWindow && areKeysWaiting(getState)
    if (!['sale', 'veil', 'field'].includes(note.owner) && !isWindowHeld) return false
    dispatch(handleSaleKeyPress(event, note))
    return true
  })

  useEffect(() => {
    let press: ReturnType<typeof lookUnder> | null = null
    const notePress = (event: PointerEvent) => {
      press = lookUnder(event)
    }
    const holdTouch = (event: MouseEvent) => {
      const { target, timeStamp, isOnVeil, isInBar, isInScene } = press ?? lookUnder(event)
      // What a command has just brought may not be drawn yet: the touch would meet what lay there before.
      const isHeld = isSaleGateClosed(getState) || isPictureOld() || isOnVeil
      if (!event.isTrusted || !isHeld || !isInScene) return
      // The bar's buttons come to the gate by themselves.
      if (isInBar && target instanceof Element && target.isConnected) return
      if (getState().SceneSale.tefCancelableWaiting) return
      event.stopPropagation()
      dispatch(passSaleGate({ kind: 'touch', act: touchLate(event, event.timeStamp - timeStamp) }))
    }
    window.addEventListener('pointerdown', notePress, { capture: true })
    window.addEventListener('click', holdTouch, { capture: true })
    return () => {
      window.removeEventListener('pointerdown', notePress, { capture: true })
      window.removeEventListener('click', holdTouch, { capture: true })
    }
  }, [dispatch, getState])
}
