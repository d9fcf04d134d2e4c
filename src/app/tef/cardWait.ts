/** The wait of a TEF client that the operator may end: by key, also under the veil, or at the button that is shown. */

import type { AppDispatch, AppThunk } from '@/core/store'
import { setLoadingKeyFilter } from '@/core/veil/setLoading'
import { foldKeypad, getHotkeyActions } from '@/helper/Function/keys'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** Tells the TEF client to stop waiting; false when it can't stop now. */
type EndWait = () => boolean

let current: EndWait | null = null

/** Asks the TEF client to give up what it waits for. */
export function interruptTefTransaction(): AppThunk {
  return () => {
    current?.()
  }
}

/** Lets the operator end the wait, until the answered function is called. */
export function offerToEndWait(dispatch: AppDispatch, endWait: EndWait, { isShown = true } = {}): () => void {
  current = endWait
  if (isShown) dispatch(updateSaleReducer({ tefCancelableWaiting: true }))
  dispatch((_dispatch, getState) =>
    setLoadingKeyFilter(
      ({ key, keyCode }) =>
        (key === 'Escape' || getHotkeyActions(foldKeypad(keyCode), getState()).includes('CANCEL')) && endWait(),
    ),
  )
  return () => {
    if (current === endWait) {
      current = null
      setLoadingKeyFilter(null)
    }
    if (isShown) dispatch(updateSaleReducer({ tefCancelableWaiting: false }))
  }
}
