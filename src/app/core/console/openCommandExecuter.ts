import { askTechnicalUser } from '@/core/permission/askTechnicalUser'
import { HelperCommandExecuter } from '@/core/slices/HelperCommandExecuter'
import type { AppThunk } from '@/core/store'

export function openCommandExecuter(): AppThunk {
  return dispatch =>
    dispatch(
      askTechnicalUser('O executor de comandos', () => dispatch(HelperCommandExecuter.updateReducer({ show: true }))),
    )
}
