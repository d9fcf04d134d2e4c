import { askPermission } from '@/core/permission/askPermission'
import { HelperCommandExecuter } from '@/core/slices/HelperCommandExecuter'
import type { AppThunk } from '@/core/store'
import { isTechnicalUser } from '@/helper/Function/findUsers'

/** The console runs code with every right of the application, so each opening asks for a technical user's password. */
export function openCommandExecuter(): AppThunk {
  return dispatch =>
    dispatch(
      askPermission(
        '*',
        () => dispatch(HelperCommandExecuter.updateReducer({ show: true })),
        undefined,
        'O executor de comandos é restrito a administradores e ao suporte.',
        null,
        { forcePrompt: true, validateUser: user => (isTechnicalUser(user) ? null : 'Sem permissão para essa ação.') },
      ),
    )
}
