import { isHandResting } from '@/core/keyboard/keyRoad'
import { type DialogRequest, dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'

const POLL_MS = 100

/** Shows a notice that nothing depends on: it waits until nobody is typing, so that no text is lost to it. */
export function showNotice(request: DialogRequest): AppThunk<Promise<void>> {
  return async dispatch => {
    while (!isHandResting()) await sleep(POLL_MS)
    dispatch(dialogShow({ ...request, opensByItself: true }))
  }
}
