import { dialogHide } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { finishSaleEarly } from '@/payment/finalize/postSale'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { KeyPress } from './keyPress'
import { passSaleGate } from './passSaleGate'

/** Begins the next sale with its first key, which waits at the gate until that sale stands. */
export function startSaleWithKey(press: KeyPress): AppThunk<Promise<unknown>> {
  return (dispatch, getState) => {
    // The change has been read: its dialog let the key through.
    if (getState().HelperDialog.dialogs[0]?.allowNumericKeys) dispatch(dialogHide())
    const started = dispatch(runSaleCommand(finishSaleEarly(), { locks: true }))
    return Promise.all([started, dispatch(passSaleGate({ kind: 'key', text: press.text, act: press.again() }))])
  }
}
