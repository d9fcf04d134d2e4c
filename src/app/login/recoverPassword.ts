/** A new password for this terminal, against a code sent by e-mail. The Portal's next download of the user replaces it. */

import { SceneLogin } from '@/core/slices/SceneLogin'
import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { md5Hex } from '@/helper/Function/digests'
import { findUsersByLogin, listUsers } from '@/helper/Function/findUsers'
import { generateNumericCode } from '@/helper/Function/generateNumericCode'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { sendEmail } from '@/helper/Function/sendEmail'
import { escapeHtml } from '@/helper/Function/text'
import type { UserRecord } from '@/type/database'

const CODE_LIFETIME_MS = 10 * 60_000
const MAX_ATTEMPTS = 5
const NO_ERRORS = { loginError: '', passwordError: '', tokenError: '', newPasswordError: '' }

type Form = AppState['SceneLogin']

/** Whether the login is the e-mail or the CPF of this user. An e-mail without digits equals no missing CPF. */
function isLoginOf(login: string, { email, identification }: Pick<UserRecord, 'email' | 'identification'>): boolean {
  const digits = onlyNumbers(identification ?? '')
  return email === login || (digits !== '' && digits === onlyNumbers(login))
}

/**
 * The login that the user meant. While a cashier is open, the field is locked on its operator's short name: his e-mail,
 * which he can't type there, stands for it.
 */
async function readLogin({ login, cashierIsOpen }: Form): Promise<string> {
  return (cashierIsOpen && (await findUsersByLogin(login))[0]?.email) || login
}

/** Runs a step of the recovery. A second press meanwhile does nothing: it would void the code that is on its way. */
function runStep(step: (form: Form) => AppThunk<Promise<Partial<Form> | null>>): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const form = getState().SceneLogin
    if (form.buttonLoading) return false
    dispatch(SceneLogin.updateReducer({ ...NO_ERRORS, buttonLoading: true }))
    try {
      const errors = await dispatch(step({ ...form, login: await readLogin(form) }))
      if (errors) dispatch(SceneLogin.updateReducer(errors))
      return errors === null
    } finally {
      dispatch(SceneLogin.updateReducer({ buttonLoading: false }))
    }
  }
}

/** Sends a code to the user of the form; answers whether the e-mail went out. */
export function sendForgot(): AppThunk<Promise<boolean>> {
  return runStep(({ login }) => async dispatch => {
    if (!login) return { loginError: 'Campo obrigatório!' }
    const user = (await listUsers()).find(candidate => isLoginOf(login, candidate))
    if (!user) return { loginError: 'Usuário não existe' }
    const token = generateNumericCode()
    if (!(await mailCode(user, token))) return { loginError: 'Erro ao enviar o e-mail, tente novamente.' }
    const tokenGenerated = {
      token,
      identification: onlyNumbers(user.identification ?? ''),
      userEmail: user.email ?? null,
      expiresIn: Date.now() + CODE_LIFETIME_MS,
    }
    dispatch(SceneLogin.updateReducer({ tokenGenerated, attempts: 0 }))
    return null
  })
}

async function mailCode({ name, email }: UserRecord, code: string): Promise<boolean> {
  if (!email) return false
  const greeting = name ? `Olá ${escapeHtml(name)}, digite` : 'Digite'
  const body = `<h5>${greeting} o token abaixo no PDV para continuar</h5><p>${code}</p><br><br>Atenciosamente Marrowstead,`
  try {
    await sendEmail({ recipient: email, subject: 'Recuperação de senha', body })
    return true
  } catch (error) {
    console.error('Falha ao enviar o e-mail de recuperação de senha:', error)
    return false
  }
}

/** Checks the typed code and stores the new password; answers whether a user has it now. */
export function updatePassword(): AppThunk<Promise<boolean>> {
  return runStep(({ login, token, newPassword, attempts, tokenGenerated: sent }) => async dispatch => {
    if (!newPassword) return { newPasswordError: 'Campo obrigatório!' }
    if (Date.now() >= (sent.expiresIn ?? 0)) return { tokenError: 'Token expirado' }
    if (attempts >= MAX_ATTEMPTS) return { tokenError: `Número de tentativas (${MAX_ATTEMPTS}) excecido` }
    dispatch(SceneLogin.updateReducer({ attempts: attempts + 1 }))
    if (!isLoginOf(login, { email: sent.userEmail, identification: sent.identification })) {
      return { loginError: 'Token não pertence ao usuário informado' }
    }
    if (token !== sent.token) return { tokenError: 'Token inválido' }

    const changed = await db.user.filter(user => isLoginOf(login, user)).modify({ password: md5Hex(newPassword) })
    if (!changed) return { loginError: 'Usuário não existe' }
    // A code changes one password.
    dispatch(SceneLogin.updateReducer({ tokenGenerated: SceneLogin.initialState.tokenGenerated }))
    return null
  })
}

/** Back at the login form, nothing typed in the recovery stays behind. */
export function leaveRecovery(): AppThunk {
  return SceneLogin.updateReducer({ ...NO_ERRORS, buttonLoading: false, token: '', newPassword: '' })
}
