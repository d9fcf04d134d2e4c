import { SCAN_INTER_KEY_MS } from '@/core/keyboard/scanDetector'
import { dialogHide } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { finishSaleEarly } from '@/payment/finalize/postSale'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { SALEMODEL_CATEGORIZED } from '@/type/sale'
import type { KeyPress } from './keyPress'

const POLL_MS = 20
const FIELD_PATIENCE_MS = 1000

/** Keys that came while the next sale was being made ready: the rest of a scanned code, mostly. */
const kept = { isStarting: false, keys: [] as AppThunk<unknown>[], lastAt: 0 }

/** True while a sale begins with the keys of its first code: no field may take them away. */
export function isSaleStartingWithKey(): boolean {
  return kept.isStarting
}

/** True when the key waits for the new sale; it is pressed again, in its order, once that sale stands. */
export function keepForNewSale(press: AppThunk<unknown>): boolean {
  if (!kept.isStarting) return false
  kept.keys.push(press)
  kept.lastAt = performance.now()
  return true
}

/** Begins the next sale with the first digit of its first product. */
export function startSaleWithKey(press: KeyPress): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperDialog, HelperSettings } = getState()
    const hasSearchField = HelperSettings.general.saleModel === SALEMODEL_CATEGORIZED
    // The change has been read: its dialog let the digit through.
    if (HelperDialog.dialogs[0]?.allowNumericKeys) dispatch(dialogHide())
    kept.isStarting = true
    let field: HTMLInputElement | null = null
    try {
      await dispatch(finishSaleEarly())
      if (hasSearchField) {
        field = await waitForSearchField()
        await waitForScannerPause()
      }
    } finally {
      kept.isStarting = false
      const keys = kept.keys.splice(0)
      dispatch(press.again())
      for (const key of keys) dispatch(key)
      if (field) dispatch(moveLineInto(field))
    }
  }
}

/** The touch grid has a field of its own for codes; it appears a moment after the new sale. */
async function waitForSearchField(): Promise<HTMLInputElement | null> {
  for (let waited = 0; waited < FIELD_PATIENCE_MS; waited += POLL_MS) {
    const field = document.getElementById('categorizedSelectionSearch')
    if (field instanceof HTMLInputElement) return field
    await sleep(POLL_MS)
  }
  return null
}

/** A code that a scanner began here also ends here, and enters as one. */
async function waitForScannerPause(): Promise<void> {
  // What was typed during the reset is only heard now.
  kept.lastAt = performance.now()
  while (performance.now() - kept.lastAt < SCAN_INTER_KEY_MS) await sleep(POLL_MS)
}

function moveLineInto(field: HTMLInputElement): AppThunk {
  return (dispatch, getState) => {
    field.value = getState().SceneSale.interactiveHumanIn
    field.focus()
    dispatch(setInteractiveHuman(''))
  }
}
