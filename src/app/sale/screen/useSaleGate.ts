import { useEffect } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { useAppStore } from '@/core/store'
import { isSaleLocked } from '@/sale/engine/state/runSaleCommand'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { areKeysWaiting, isSaleGateClosed, passSaleGate } from '@/sale/input/passSaleGate'

/** Questions are answered while a command runs, and the bar's buttons come to the gate by themselves. */
const ALWAYS_IN_REACH = '.modal, .SaleActionBar'

/** Leads the keys and the touches of the whole scene to the sale's gate while it is closed. */
export function useSaleGate(takesKeys: boolean) {
  const { dispatch, getState } = useAppStore()

  useKeys('gate', (event, note) => {
    if (!takesKeys || event.ctrlKey || event.altKey || event.metaKey) return false
    if (!isSaleGateClosed(getState)) return false
    // The search field goes on taking codes, unless they would overtake what waits.
    const isFieldHeld = note.owner === 'field' && (isSaleLocked(getState) || areKeysWaiting(getState))
    if (note.owner !== 'sale' && note.owner !== 'veil' && !isFieldHeld) return false
    dispatch(handleSaleKeyPress(event, note))
    return true
  })

  useEffect(() => {
    const holdTouch = (event: MouseEvent) => {
      const { target } = event
      if (!event.isTrusted || !isSaleGateClosed(getState) || !(target instanceof Element)) return
      if (!target.closest('.SceneSale') || target.closest(ALWAYS_IN_REACH)) return
      if (getState().SceneSale.tefCancelableWaiting) return
      // A product's tile takes its turn among the entries, and says so when it can't enter.
      if (target.closest('.ProductTile') && !isSaleLocked(getState)) return
      event.stopPropagation()
      const touched = target.closest('button') ?? target
      dispatch(passSaleGate({ kind: 'touch', act: () => touched.dispatchEvent(new MouseEvent('click', event)) }))
    }
    window.addEventListener('click', holdTouch, { capture: true })
    return () => window.removeEventListener('click', holdTouch, { capture: true })
  }, [dispatch, getState])
}
