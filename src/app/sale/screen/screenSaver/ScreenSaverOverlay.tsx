/*
 * While a counter is eligible and untouched for the set minutes, a full-page saver is drawn
 * through a portal into the document body. The active flag in the store drives it: the idle watch
 * sets it, and a touch, an accepted key or the loss of eligibility clears it. While it is up, its
 * own effect takes the keys and gives them back on unmounting.
 */
import { useEffect } from 'react'
import { createPortal } from 'react-dom'
import { takeKeys } from '@/core/keyboard/keyRoad'
import { useAppDispatch, useAppState } from '@/core/store'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { createDismissalGuard } from './createDismissalGuard'
import { Slideshow } from './Slideshow'
import { activateScreenSaver, deactivateScreenSaver, isScreenSaverEligible } from './screenSaverState'
import { watchIdleTime } from './watchIdleTime'
import './screenSaver.css'

/** The shop's pictures, while a counter waits for its next customer. */
export function ScreenSaverOverlay() {
  const dispatch = useAppDispatch()
  const isEligible = useAppState(isScreenSaverEligible)
  const isActive = useAppState(state => state.HelperScreenSaver.active)
  const idleMinutes = useAppState(state => parsePositiveNumber(state.HelperSettings.screenSaver.idleMinutes) ?? 3)
  useEffect(() => {
    // Stops watching as soon as the saver is up or the counter gets busy, since the watch's own
    // stop function is the cleanup. With no usable setting it waits 3 minutes, 180000 ms.
    if (isEligible && !isActive) return watchIdleTime(idleMinutes * 60_000, () => dispatch(activateScreenSaver()))
  }, [dispatch, isEligible, isActive, idleMinutes])
  useEffect(() => {
    // The cleanup runs when eligibility ends or the overlay leaves, so a dialog that opens
    // meanwhile is not left under the pictures.
    if (isEligible) return () => void dispatch(deactivateScreenSaver())
  }, [dispatch, isEligible])
  return isActive ? createPortal(<ScreenSaver />, document.body) : null
}

function ScreenSaver() {
  const dispatch = useAppDispatch()
  useEffect(() => {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    const guard = createDismissalGuard(() => dispatch(deactivateScreenSaver()))
    const releaseKeys = takeKeys('gate', event => {
      guard.hear(event)
      return true
    })
    // The guard hears no releases or keypresses, so these are stopped here in the capture phase
    // before they reach the page's fields.
    for (const type of ['keyup', 'keypress']) window.addEventListener(type, swallow, { capture: true })
    return () => {
      // A touch may end the saver while an Esc is still waiting in the guard; its timer must not
      // fire after that.
      guard.cancel()
      releaseKeys()
      for (const type of ['keyup', 'keypress']) window.removeEventListener(type, swallow, { capture: true })
    }
  }, [dispatch])
  return (
    <button type="button" className="ScreenSaverOverlay" onClick={() => dispatch(deactivateScreenSaver())}>
      <Slideshow />
      <span className="hint">Toque na tela ou pressione Esc para vender</span>
    </button>
  )
}

function swallow(event: Event) {
  event.preventDefault()
  event.stopImmediatePropagation()
}
