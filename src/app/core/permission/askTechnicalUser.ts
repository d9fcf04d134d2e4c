import type { AppThunk } from '@/core/store'
import { isTechnicalUser } from '@/helper/Function/findUsers'
import { askPermission } from './askPermission'

/**
 * For the tools that run code with every right of the application: each time they are opened, an administrator or
 * somebody of the support gives his password.
 */
export function askTechnicalUser(tool: string, open: () => unknown): AppThunk {
  return askPermission('*', open, undefined, `${tool} é restrito a administradores e ao suporte.`, null, {
    forcePrompt: true,
    validateUser: user => (isTechnicalUser(user) ? null : 'Sem permissão para essa ação.'),
  })
}
