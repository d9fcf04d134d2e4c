import type { AppThunk } from '@/core/store'
import type { KeyPress } from './keyPress'

/** Leaves a question for what its key means behind it. */
export function leaveWithKey(press: KeyPress, leave: AppThunk<unknown>): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(leave)
    await dispatch(press.again())
  }
}
