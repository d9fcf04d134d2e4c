import { requestShell } from '@/core/shell'
import { HelperCommandExecuter } from '@/core/slices/HelperCommandExecuter'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { getErrorMessage } from '@/helper/Function/errors'

/** Evaluates the console's command and stores its result. The page may not evaluate text, so the shell does it. */
export function executeCommand(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { command } = getState().HelperCommandExecuter
    dispatch(setLoading(true))
    const result = await requestShell('evaluate_command', { command }).catch(getErrorMessage)
    dispatch(setLoading(false))
    dispatch(HelperCommandExecuter.updateReducer({ result }))
  }
}
