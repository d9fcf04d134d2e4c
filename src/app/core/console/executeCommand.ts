import { getPageHost } from '@/core/pageHost'
import { HelperCommandExecuter } from '@/core/slices/HelperCommandExecuter'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { getErrorMessage } from '@/helper/Function/errors'

/** Evaluates the console's command and stores its result. The page may not evaluate text, so what stands behind it does. */
export function executeCommand(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { command } = getState().HelperCommandExecuter
    dispatch(setLoading(true))
    const result = await getPageHost().evaluateCommand(command).catch(getErrorMessage)
    dispatch(setLoading(false))
    dispatch(HelperCommandExecuter.updateReducer({ result }))
  }
}
