/*
 * Turns what stands in the login form, or a stored verifier, into a logged-in operator. An attempt
 * first yields either an identified operator or a refusal, and an operator must then pass the
 * badge and permission rules before the entry steps run. Refusals travel as plain values that
 * carry a log result and the form fields to change, while thrown errors end in a dialog. State is
 * shared through the SceneLogin slice and through storage, where a manual entry can leave the
 * verifier that a later automatic one reads.
 */
import { restoreOpenCashierFromCloud } from '@/cashier/books/openCashierInCloud'
import { navigateTo } from '@/core/history'
import { dialogShow } from '@/core/slices/dialogQueue'
import { SceneLogin } from '@/core/slices/SceneLogin'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { dialogCashierClosed, hasOpenCashier, isCashierControlActive } from '@/helper/Function/cashier/openCashier'
import { md5Hex } from '@/helper/Function/digests'
import { getErrorMessage } from '@/helper/Function/errors'
import {
  findUserByBadge,
  findUsersByLogin,
  getPasswordDigest,
  INACTIVE_USER_MESSAGE,
  isLoginInactiveInStore,
  isTechnicalUser,
  isUserInactive,
} from '@/helper/Function/findUsers'
import { isGranted } from '@/helper/Function/isGranted'
import { setLoggedUser } from '@/helper/Function/loggedUser'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { protectText, revealText } from '@/helper/Function/protectText'
import { escapeHtml } from '@/helper/Function/text'
import type { UserRecord } from '@/type/database'
import { createKeepConnectedVerifier, matchesKeepConnectedVerifier } from './keepConnectedVerifier'

type LoginForm = (typeof SceneLogin)['initialState']

interface Credentials {
  login: string
  password: string
}

interface Identified {
  operator: UserRecord
  byBadge: boolean
  /** The technical user who let the operator in. */
  authorizer: UserRecord | null
}

interface Refusal {
  result: string
  /** What the form shows now: the error, and the fields that were emptied. */
  form: Partial<LoginForm>
}

const REQUIRED = 'Campo obrigatório!'

/** `login:password` may be typed into one field. */
export function splitCredentials(login: string, password: string): Credentials {
  // A filled password field wins, and a colon in the login is then left alone. With an empty
  // password, "ana:123" becomes login "ana" and password "123".
  if (password || !login.includes(':')) return { login, password }
  const [first, second] = login.split(':')
  return { login: first, password: second }
}

/** One attempt to enter; `manual` false is the automatic login of "Manter conectado". */
export function singIn(manual = true, scannedByReader = false): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const mode = manual ? 'manual' : 'automatic'
    const logResult = (result: string) => writeNativeLog(`event=login_attempt_result|mode=${mode}|result=${result}`)
    writeNativeLog(`event=login_attempt_start|mode=${mode}`)
    dispatch(SceneLogin.updateReducer({ buttonLoading: true, loginError: '', passwordError: '' }))
    try {
      const form = getState().SceneLogin
      const credentials = splitCredentials(form.login, form.password)
      const identified = manual
        ? await identify(credentials, form)
        : await identifyAutomatically(credentials.login, form)
      // The `operator` key tells the two shapes apart: a refusal from the identification passes
      // through as it is, and an identified operator still has to meet the entry rules.
      const refusal = 'operator' in identified ? refuseOperator(identified) : identified
      if (refusal) {
        logResult(refusal.result)
        dispatch(SceneLogin.updateReducer({ ...refusal.form, initialized: true }))
        return
      }
      // Awaited inside the try, so that a failure while entering also reaches the catch and the
      // button stays busy until the entry has ended.
      if ('operator' in identified) await dispatch(enter(identified, credentials, manual, logResult))
    } catch (error) {
      logResult(`error|error_type=${error instanceof Error ? error.name : 'unknown'}`)
      const message = getErrorMessage(error)
      dispatch(SceneLogin.updateReducer({ initialized: true }))
      dispatch(dialogShow({ title: 'Houve uma falha', text: escapeHtml(message) }))
    } finally {
      // Runs after a refusal's early return too, so no outcome leaves the button loading.
      dispatch(SceneLogin.updateReducer({ buttonLoading: false }))
    }

    function refuseOperator({ operator, authorizer }: Identified): Refusal | null {
      const badgeRequired = getState().HelperSettings.general.requireBadgeScanOnLogin === true
      // Administrators and operators let in by a technical user are exempt from the reader. An
      // automatic attempt with the default arguments counts as not scanned, so with this setting
      // on it is refused for other users.
      if (badgeRequired && !scannedByReader && !authorizer && operator.usertype !== 'administrator') {
        return refusePassword('scanner_required', 'Passe o crachá no leitor para entrar')
      }
      if (isGranted(operator.can_login_terminal)) return null
      return isUserInactive(operator)
        ? refusePassword('inactive_user', INACTIVE_USER_MESSAGE)
        : refusePassword('permission_denied', 'Usuário sem permissão de acesso')
    }
  }
}

async function identify({ login, password }: Credentials, form: LoginForm): Promise<Identified | Refusal> {
  // Comes before the check for missing fields, so an empty field does not keep the badge from
  // being looked up.
  const badgeUser = await findUserByBadge(login, password)
  if (badgeUser) return { operator: badgeUser, byBadge: true, authorizer: null }
  const missing = refuseMissingFields(login, Boolean(password))
  if (missing) return missing

  const [operator] = await findUsersByLogin(login, md5Hex(password))
  if (operator) return { operator, byBadge: false, authorizer: null }

  // Login "ana" with password "tec:999" means that the technical user "tec" lets ana in. The whole
  // text was tried as ana's own password first, so a password that contains a colon still works.
  if (password.includes(':')) {
    const [technicalLogin, technicalPassword] = password.split(':')
    const matches = await findUsersByLogin(technicalLogin, md5Hex(technicalPassword))
    const authorizer = matches.find(user => isTechnicalUser(user) && !isUserInactive(user))
    if (authorizer) {
      // Looked up without a digest: the technical user's password stands in for the operator's
      // own.
      const [authorized] = await findUsersByLogin(login)
      if (authorized) return { operator: authorized, byBadge: false, authorizer }
    }
    // The second pair belongs to an existing user who is not technical or is inactive, and the log
    // gets a reason of its own. A valid technical user with an unknown operator login falls
    // through to the ordinary refusal.
    if (matches.length && !authorizer) return refuseCredentials(login, password, form, 'technical_login_denied')
  }
  return refuseCredentials(login, password, form)
}

async function identifyAutomatically(login: string, form: LoginForm): Promise<Identified | Refusal> {
  // When no text can be revealed the verifier is empty, and the attempt is refused like one with a
  // missing password.
  const verifier = revealText(storage.getItem('keepConnectedVerifier') ?? '') ?? ''
  const missing = refuseMissingFields(login, Boolean(verifier))
  if (missing) return missing
  const users = await findUsersByLogin(login)
  // Several users may share a login, so the verifier is held against the current password digest
  // of each until one matches.
  const operator = users.find(user => matchesKeepConnectedVerifier(verifier, getPasswordDigest(user) ?? ''))
  return operator ? { operator, byBadge: false, authorizer: null } : refuseCredentials(login, '', form)
}

function refuseMissingFields(login: string, hasPassword: boolean): Refusal | null {
  if (login && hasPassword) return null
  return {
    result: 'invalid_fields',
    form: { loginError: login ? '' : REQUIRED, passwordError: hasPassword ? '' : REQUIRED },
  }
}

async function refuseCredentials(login: string, password: string, form: LoginForm, reason?: string): Promise<Refusal> {
  const inactive = await isLoginInactiveInStore(login)
  const known = (await findUsersByLogin(login)).length > 0
  // A given reason outranks the lookups, and inactivity outranks a wrong password. The log tells
  // an unknown user from a wrong password, while the form shows one text for both.
  const result = reason ?? (inactive ? 'inactive_user' : known ? 'wrong_password' : 'user_not_found')
  const opener = form.cashierOpenedBy ? ` por ${form.cashierOpenedBy}` : ''
  const wrongCredentials = form.cashierIsOpen
    ? `Senha incorreta. O caixa está aberto${opener}: só esse operador entra até o fechamento do caixa`
    : 'Usuário ou senha incorretos'
  const refusal = refusePassword(result, result === 'inactive_user' ? INACTIVE_USER_MESSAGE : wrongCredentials)
  // The same text in both fields is a badge.
  if (!form.cashierIsOpen && login === password) refusal.form.login = ''
  return refusal
}

function refusePassword(result: string, passwordError: string): Refusal {
  return { result, form: { passwordError, password: '' } }
}

/** The operator is in: remembers who he is, sees to his cashier and opens the scene after the login. */
function enter(
  { operator, byBadge, authorizer }: Identified,
  { login, password }: Credentials,
  manual: boolean,
  logResult: (result: string) => void,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Taken before the dispatches below, so it still holds the form as submitted. Whatever must
    // see later changes has to call `getState()` again.
    const state = getState()
    const cashierControlActive = isCashierControlActive(state)
    setLoggedUser(operator)
    // Awaited before the success is logged: if the audit record rejects, the attempt ends in the
    // caller's catch instead.
    if (authorizer) await registerSuspiciousAction('technical-login', { iduserpermission: authorizer.iduser })
    logResult(`success|cashier_active=${cashierControlActive}`)
    rememberOperator(operator, byBadge, login, password, manual, state.SceneLogin)
    dispatch(SceneLogin.updateReducer({ password: '', loggedInSinceStart: true }))

    // Without cashier control the cashier counts as open, and neither the local lookup nor the
    // cloud is asked.
    let cashierOpen = !cashierControlActive || (await hasOpenCashier(state, operator))
    if (!cashierOpen && (await dispatch(restoreOpenCashierFromCloud()))) {
      // The restore changes what is stored, so the question is put again with fresh state instead
      // of trusting the restore's answer alone.
      cashierOpen = await hasOpenCashier(getState(), operator)
    }
    const nextScene = (state.HelperSettings.general.sceneAfterLogin || '/Home').replace('\\', '/')
    // Only the sale scene demands an open cashier; other scenes open without one.
    if (nextScene === '/Sale' && !cashierOpen) {
      dispatch(SceneLogin.updateReducer({ initialized: true }))
      dispatch(dialogCashierClosed())
      return
    }
    navigateTo(nextScene)
  }
}

function rememberOperator(
  operator: UserRecord,
  byBadge: boolean,
  login: string,
  password: string,
  manual: boolean,
  { rememberLogin, keepConnected }: LoginForm,
): void {
  // After a badge login the text of the field is the badge itself: a secret that is never kept.
  const typedName = byBadge ? operator.identification : login.split(':')[0]
  // Empty texts are skipped as well as null, so the first name with content is kept for the next
  // login.
  const lastUser = operator.identificator || operator.email || typedName || ''
  storage.setItem('lastUser', lastUser)
  // Keeping the operator connected implies remembering his login, even if that box is not ticked.
  storage.setItem('rememberLogin', rememberLogin || keepConnected ? '1' : '0')
  if (keepConnected && !byBadge) {
    storage.setItem('keepConnected', '1')
    // Made of the typed password. After a technical login that is not the operator's own: he has to type his the next
    // time.
    if (manual) {
      storage.setItem('keepConnectedVerifier', protectText(createKeepConnectedVerifier(md5Hex(password))))
    }
  } else {
    // A badge login ends up here even with the box ticked, and it also drops a verifier left by an
    // earlier login.
    storage.setItem('keepConnected', '0')
    storage.removeItem('keepConnectedVerifier')
  }
}
