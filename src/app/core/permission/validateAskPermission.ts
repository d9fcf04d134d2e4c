/*
 * Turns what stands in the permission prompt into an authorising user, or into an error text in
 * the prompt's state. The outer thunk lets one run through at a time and, once it has a user,
 * closes the prompt and calls the success callback kept in the store. The user is looked up by
 * badge, failing that by login and password digest, then checked in order: active, badge scan,
 * required operator, permission, the request's own check. The first failure ends the run.
 */
import type { AppThunk } from '@/core/store'
import { md5Hex } from '@/helper/Function/digests'
import {
  findUserByBadge,
  findUsersByLogin,
  INACTIVE_USER_MESSAGE,
  isLoginInactiveInStore,
  isUserInactive,
} from '@/helper/Function/findUsers'
import type { UserRecord } from '@/type/database'
import { recordDiscountDenial, updateAskPermissionReducer } from './askPermission'
import { hasPermission } from './hasPermission'

/** One validation at a time: Enter and the badge's own submission may race. */
const validation = { isRunning: false }

/** Checks the credentials in the prompt; answers whether they were accepted. */
export function validateAskPermission(scanned = false): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    if (validation.isRunning) return false
    validation.isRunning = true
    const { success } = getState().HelperAskPermission
    // The flag is released on a rejected lookup too; otherwise every later attempt would answer
    // false until a restart.
    const authoriser = await dispatch(findAuthoriser(scanned)).finally(() => {
      validation.isRunning = false
    })
    if (!authoriser) return false
    // Closed before the callback runs: a success that asks for another permission would otherwise
    // have its new prompt closed here.
    dispatch(
      updateAskPermissionReducer({ visible: false, permissionType: null, requiredIduser: null, validateUser: null }),
    )
    success(authoriser, { scanned })
    return true
  }
}

/** The user whose credentials stand in the prompt, when he may authorise; else the prompt shows why not. */
function findAuthoriser(scanned: boolean): AppThunk<Promise<UserRecord | null>> {
  return async (dispatch, getState) => {
    const prompt = getState().HelperAskPermission
    dispatch(updateAskPermissionReducer({ error: '' }))
    /** The operator may have given up, or another request come, while the users were looked up. */
    const isStillAsked = () => {
      const { visible, success } = getState().HelperAskPermission
      return visible && success === prompt.success
    }
    const refuse = (error: string, clear: { login?: ''; password?: '' } = {}) => {
      dispatch(updateAskPermissionReducer({ error, ...clear }))
      return null
    }

    const badgeUser = await findUserByBadge(prompt.login, prompt.password)
    // A login field of "7:1234" with an empty password field is split into login "7" and password
    // "1234".
    const isJoined = !prompt.password && prompt.login.includes(':')
    const [login = '', password = ''] = isJoined ? prompt.login.split(':') : [prompt.login, prompt.password]
    if (!badgeUser && (!login || !password)) return refuse('Informe o usuário e a senha.')

    const isOneSecret = (!prompt.password && (badgeUser !== null || isJoined)) || prompt.login === prompt.password
    // When the login field itself held the secret, both fields are emptied; otherwise the login
    // stays and only the password is typed again.
    const clearSecrets = isOneSecret ? ({ login: '', password: '' } as const) : ({ password: '' } as const)

    const candidates = badgeUser ? [badgeUser] : await findUsersByLogin(login, md5Hex(password))
    // Ends without a message, as an error written now would land in a prompt that belongs to
    // another request.
    if (!isStillAsked()) return null
    const user = candidates.find(candidate => !isUserInactive(candidate))
    if (!user) {
      const isInactive = candidates.length > 0 || (await isLoginInactiveInStore(login))
      return refuse(isInactive ? INACTIVE_USER_MESSAGE : 'Usuário ou senha incorretos.', clearSecrets)
    }

    // Administrators are spared the badge scan and the required operator, but not the permission
    // check or validateUser below.
    const isAdministrator = user.usertype === 'administrator'
    if (getState().HelperSettings.general.requireBadgeScanOnPermission && !scanned && !isAdministrator) {
      return refuse('Passe o crachá no leitor para liberar.', clearSecrets)
    }
    if (prompt.requiredIduser && user.iduser !== prompt.requiredIduser && !isAdministrator) {
      return refuse('Informe a senha do operador que fez o fechamento.', clearSecrets)
    }

    if (prompt.permissionType !== '*' && !hasPermission(user, prompt.permissionType)) {
      // The flag is set only when a denial was recorded, so repeated attempts in one prompt do not
      // record it again.
      if (!prompt.discountDenialLogged && recordDiscountDenial(prompt.permissionType, 'sem-permissao')) {
        dispatch(updateAskPermissionReducer({ discountDenialLogged: true }))
      }
      return refuse('Sem permissão para essa ação.', { login: '', password: '' })
    }
    const refusal = prompt.validateUser?.(user)
    if (refusal) {
      recordDiscountDenial(prompt.permissionType, 'limite-autorizador', { iduserpermission: user.iduser })
      return refuse(refusal, { login: '', password: '' })
    }

    return user
  }
}
