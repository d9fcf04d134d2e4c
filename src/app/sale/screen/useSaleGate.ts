import { useEffect } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { useAppStore } from '@/core/store'
import { isSaleLocked, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { areKeysWaiting, isSaleGateClosed, isStatusEntry, passAtOnce, passSaleGate } from '@/sale/input/passSaleGate'

/** Questions are answered while a command runs, and the bar's buttons come to the gate by themselves. */
const ALWAYS_IN_REACH = '.modal, .SaleActionBar'

/** A late touch is about to reach its place: the next one goes behind it, or 48 would become 84. */
let isTouchingLate = false

/** Touches what lies there by then. Nobody knows by heart what a dialog asks. */
const touchLate = (event: MouseEvent) =>
  runSaleCommand(async () => {
    isTouchingLate = true
    await new Promise(requestAnimationFrame) // the sale is drawn once a frame
    isTouchingLate = false
    const there = document.elementFromPoint(event.clientX, event.clientY)
    if (!there || there.closest('.QueuedDialog')) return
    // With its own time it is still the second half of a double touch, if it was one.
    const late = Object.defineProperty(new MouseEvent('click', event), 'timeStamp', { value: event.timeStamp })
    passAtOnce(() => there.dispatchEvent(late))
  })

/** Leads the keys and the touches of the whole scene to the sale's gate while it is closed. */
export function useSaleGate(takesKeys: boolean) {
  const { dispatch, getState } = useAppStore()

  useKeys('gate', (event, note) => {
    if (!takesKeys || event.ctrlKey || event.altKey || event.metaKey) return false
    if (!isSaleGateClosed(getState)) return false
    // The search field goes on taking names, unless they would overtake what waits.
    const isName = /^\p{L}/u.test(note.text?.written ?? '')
    const isFieldHeld = note.owner === 'field' && (isSaleLocked(getState) || areKeysWaiting(getState) || !isName)
    // What has just opened gets first what was typed ahead for it.
    const isWindow =
      note.owner === 'overlay' ? note.text !== null : note.owner === 'valueGetter' && isStatusEntry(note.state)
    const isWindowHeld = isWindow && areKeysWaiting(getState)
    if (note.owner !== 'sale' && note.owner !== 'veil' && !isFieldHeld && !isWindowHeld) return false
    dispatch(handleSaleKeyPress(event, note))
    return true
  })

  useEffect(() => {
    const holdTouch = (event: MouseEvent) => {
      const { target } = event
      if (!event.isTrusted || !isSaleGateClosed(getState) || !(target instanceof Element)) return
      const isFree = !target.closest('.SceneSale, .LoadingVeil') || target.closest(ALWAYS_IN_REACH)
      if (isFree && !isTouchingLate) return
      if (getState().SceneSale.tefCancelableWaiting) return
      event.stopPropagation()
      dispatch(passSaleGate({ kind: 'touch', act: touchLate(event) }))
    }
    /** The keys of the on-screen keyboard act as soon as a finger comes down. */
    const holdFinger = (event: PointerEvent) => {
      if (isTouchingLate) event.stopPropagation()
    }
    window.addEventListener('click', holdTouch, { capture: true })
    window.addEventListener('pointerdown', holdFinger, { capture: true })
    return () => {
      window.removeEventListener('click', holdTouch, { capture: true })
      window.removeEventListener('pointerdown', holdFinger, { capture: true })
    }
  }, [dispatch, getState])
}
