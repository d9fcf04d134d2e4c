/*
 * Draws the price checker and holds the sale in its consulting statuses. Two hooks work beside the
 * layout: one puts the status back whenever it leaves consultation, the other resets the sale
 * after a time without activity. Both act through the store, where the panels find the result.
 */
import { useEffect } from 'react'
import { Button } from '@/core/kit/Button'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isPriceConsultStatus } from '@/sale/item/isPriceConsultStatus'
import { openAdminMenu } from '@/sale/screen/dialog/openAdminMenu'
import { InfoPanel } from '@/sale/screen/InfoPanel'
import { InteractivePanel } from '@/sale/screen/prompt/InteractivePanel'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_CONSULT_PRICE } from '@/type/sale'
import { PriceCheckerProductPanel } from './PriceCheckerProductPanel'
import './priceChecker.css'

const IDLE_MS = 15_000
const SECOND_LOOK_MS = 500

/** A kiosk that tells prices and sells nothing. */
export function PriceCheckerLayout() {
  const dispatch = useAppDispatch()
  useOnlyConsultations()
  useIdleReset()
  return (
    <div className="PriceCheckerLayout">
      <div className="band">
        <InteractivePanel />
        <Button icon="bars" aria-label="Menu" keepsFocusAway onClick={() => dispatch(openAdminMenu())} />
      </div>
      <PriceCheckerProductPanel />
      <InfoPanel />
    </div>
  )
}

/** Whatever set another status may still be at work, so it is put back twice. */
function useOnlyConsultations() {
  const dispatch = useAppDispatch()
  const isConsulting = useAppState(state => isPriceConsultStatus(state.SceneSale.saleStatus))
  // Leaving consultation flips the flag and runs this at once. The status put back flips it again,
  // and that second run sets the timer for the later look. The timer is dropped if the status
  // leaves before it fires.
  useEffect(() => {
    dispatch(backToConsultation())
    if (!isConsulting) return
    const timer = window.setTimeout(() => dispatch(backToConsultation()), SECOND_LOOK_MS)
    return () => window.clearTimeout(timer)
  }, [dispatch, isConsulting])
}

function backToConsultation(): AppThunk {
  return (dispatch, getState) => {
    // Any consulting status counts, so a consultation under way is not thrown back to its
    // beginning.
    if (isPriceConsultStatus(getState().SceneSale.saleStatus)) return
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_CONSULT_PRICE }))
  }
}

/** The next customer finds an empty panel. */
function useIdleReset() {
  const dispatch = useAppDispatch()
  // Joined into one string, the three values are compared by content, and a change in any of them
  // restarts the 15 seconds. Other changes in the sale do not.
  const activity = useAppState(
    ({ SceneSale: sale }) => `${sale.saleStatus} ${sale.showingAdminMenu} ${sale.interactiveHumanIn}`,
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change starts the time anew
  useEffect(() => {
    const timer = window.setTimeout(() => dispatch(resetSaleState()), IDLE_MS)
    return () => window.clearTimeout(timer)
  }, [dispatch, activity])
}
