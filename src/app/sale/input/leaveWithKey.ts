import type { AppThunk } from '@/core/store'
import type { KeyPress } from './keyPress'
import { passSaleGate } from './passSaleGate'

/** Leaves a question for what its key means behind it: there it acts, ahead of the keys that follow. */
export function leaveWithKey(press: KeyPress, leave: AppThunk<unknown>): AppThunk<Promise<unknown>> {
  return dispatch => {
    const left = dispatch(leave)
    return Promise.all([left, dispatch(passSaleGate({ kind: 'key', text: press.text, act: press.again() }))])
  }
}
