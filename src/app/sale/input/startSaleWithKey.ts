import type { AppThunk } from '@/core'
import { sleep } from '@/helper/Function'
import { finishSaleEarly } from '@/payment'
import { SALEMODEL_CATEGORIZED } from '@/type/sale'
import { setInteractiveHuman } from './inputLine'
import type { KeyInput } from './keyPress'
import { pressInStatus } from './statusKeys/pressInStatus'

const FIELD_POLL_MS = 20
const FIELD_PATIENCE_MS = 1000

/** Keys that came while the next sale was being made ready: the rest of a scanned code, mostly. */
const kept = { isStarting: false, keys: [] as AppThunk<unknown>[] }

/** True when the key waits for the new sale; it is pressed again, in its order, once that sale stands. */
export function keepForNewSale(press: AppThunk<unknown>): boolean {
  if (kept.isStarting) kept.keys.push(press)
  return kept.isStarting
}

/** Begins the next sale with the first digit of its first product. */
export function startSaleWithKey(input: KeyInput): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    kept.isStarting = true
    try {
      await dispatch(finishSaleEarly())
    } finally {
      kept.isStarting = false
      const keys = kept.keys.splice(0)
      dispatch(pressInStatus(input))
      for (const key of keys) dispatch(key)
    }
    if (getState().HelperSettings.general.saleModel === SALEMODEL_CATEGORIZED) await dispatch(moveLineToSearchField())
  }
}

/** The touch grid has a field of its own for codes; it appears a moment after the new sale. */
function moveLineToSearchField(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    for (let waited = 0; waited < FIELD_PATIENCE_MS; waited += FIELD_POLL_MS) {
      const line = getState().SceneSale.interactiveHumanIn
      if (!line) return
      const field = document.getElementById('categorizedSelectionSearch')
      if (field instanceof HTMLInputElement) {
        field.value = line
        field.focus()
        dispatch(setInteractiveHuman(''))
        return
      }
      await sleep(FIELD_POLL_MS)
    }
  }
}
