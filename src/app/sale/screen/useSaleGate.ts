import { useEffect } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { type AppThunk, useAppStore } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { isSaleLocked } from '@/sale/engine/state/runSaleCommand'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { areKeysWaiting, isSaleGateClosed, isStatusEntry, passSaleGate } from '@/sale/input/passSaleGate'

/** Questions are answered while a command runs, and the bar's buttons come to the gate by themselves. */
const ALWAYS_IN_REACH = '.modal, .SaleActionBar'
const TOUCHABLE = 'button, [role=button], li, input, label'

/** Whoever knows the keypad by heart touches its keys before the command under way has opened it. */
const touchKeypad =
  ({ clientX, clientY }: MouseEvent): AppThunk<Promise<void>> =>
  async () => {
    await sleep(0) // it is drawn behind the change of the status
    const key = document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>('.ValueGetterKeypad .keypad button')
    key?.click()
  }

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
      if (!target.closest('.SceneSale') || target.closest(ALWAYS_IN_REACH)) return
      if (getState().SceneSale.tefCancelableWaiting) return
      // The shelves stay open: a product takes its turn among the entries, and says so when it can't enter.
      if (target.closest('.SelectionGrid') && !isSaleLocked(getState)) return
      event.stopPropagation()
      if (!target.closest(TOUCHABLE)) {
        dispatch(passSaleGate({ kind: 'character', act: touchKeypad(event) }))
        return
      }
      const touched = target.closest('button') ?? target
      dispatch(passSaleGate({ kind: 'touch', act: () => touched.dispatchEvent(new MouseEvent('click', event)) }))
    }
    window.addEventListener('click', holdTouch, { capture: true })
    return () => window.removeEventListener('click', holdTouch, { capture: true })
  }, [dispatch, getState])
}
