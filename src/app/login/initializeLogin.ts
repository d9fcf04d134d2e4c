/*
 * Resets the login scene, works out from the settings, the storage and any open cashier what the
 * form should show, and then either enters by itself or leaves the form ready. The cashier is
 * looked up before the form is filled, because an open one can lock the login on the operator who
 * opened it. The result goes into SceneLogin ahead of the automatic login, and the native log gets
 * flags in place of names.
 */
import { SceneLogin } from '@/core/slices/SceneLogin'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl, isCashierControlActive } from '@/helper/Function/cashier/openCashier'
import { dateLibrary } from '@/helper/Function/dates'
import { findUsersByLogin } from '@/helper/Function/findUsers'
import { isGranted } from '@/helper/Function/isGranted'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import type { CashierControlRecord, UserRecord } from '@/type/database'
import { singIn } from './singIn'

/**
 * The first filled value wins, so an empty string is passed over just like a missing one.
 */
const loginOf = (user: UserRecord | undefined) => user?.identificator || user?.email || user?.identification || ''

/** Prepares the form: who may enter, what is already known of him, or the automatic login. */
export function initializeLogin(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(SceneLogin.updateReducer({ initialized: false, cashierIsOpen: false, loggedInSinceStart: false }))
    const { general, cashier } = getState().HelperSettings
    const lastUser = storage.getItem('lastUser') ?? ''
    const rememberLogin = storage.getItem('rememberLogin') === '1'
    const badgeRequired = general.requireBadgeScanOnLogin === true
    // A required badge scan overrides a stored '1'; otherwise the terminal would enter by itself
    // and nobody would scan.
    const keepConnected = !badgeRequired && storage.getItem('keepConnected') === '1'
    const verifier = badgeRequired ? null : storage.getItem('keepConnectedVerifier')

    const openCashier = isCashierControlActive(getState())
      ? await findOpenCashier(lastUser, cashier.enableOperatorChange === true)(getState)
      : null
    const locked = openCashier && !cashier.enableOperatorChange ? await lockOnOpener(openCashier, lastUser) : null

    const login = locked?.login ?? lastUser
    // The name is filled in if it is to be remembered, if the login is automatic or if a cashier
    // is open. With 'ana' as last user and none of the three, the field starts empty.
    dispatch(
      SceneLogin.updateReducer({
        login: login && (rememberLogin || keepConnected || openCashier) ? login : '',
        password: '',
        rememberLogin,
        keepConnected,
        cashierIsOpen: Boolean(locked?.login),
        cashierOpenedBy: locked?.openedBy ?? '',
        cashierOpenedAt: locked?.openedAt ?? '',
      }),
    )
    writeNativeLog(
      [
        'event=login_init',
        `keep_connected=${keepConnected}`,
        `last_password_present=${Boolean(verifier)}`,
        `last_user_present=${Boolean(lastUser)}`,
        `remember_login=${rememberLogin}`,
        `opened_cashier=${Boolean(openCashier)}`,
      ].join('|'),
    )
    // Has to follow the update above, since singIn works on the login held in SceneLogin.
    if (keepConnected) await dispatch(singIn(false))
    else dispatch(SceneLogin.updateReducer({ initialized: true }))
  }
}

/** With operator change each operator has a cashier of his own, else any open one counts. */
function findOpenCashier(lastUser: string, ownOnly: boolean) {
  return async (getState: Parameters<AppThunk>[1]): Promise<CashierControlRecord | null> => {
    if (!ownOnly) return getOpenCashierControl(getState())
    const [user] = await findUsersByLogin(lastUser)
    return user ? getOpenCashierControl(getState(), user) : null
  }
}

/** Only the operator who opened the cashier may enter until it is closed. */
async function lockOnOpener(cashier: CashierControlRecord, lastUser: string) {
  if (!cashier.iduser) throw new Error('Caixa aberto sem usuário')
  // An opener who is not found counts as dismissed once the table holds users. With an empty table
  // he can't be judged, so the lock stays and falls back on the last user's login.
  const opener = await db.user.get(cashier.iduser)
  // The store has dismissed the opener: anybody may enter, since somebody has to close his cashier.
  const isDismissed = opener ? !isGranted(opener.can_login_terminal) : (await db.user.count()) > 0
  if (isDismissed) return null
  return {
    login: loginOf(opener) || lastUser,
    openedBy: cashier.user_name || opener?.name || '',
    openedAt: cashier.opened ? dateLibrary(cashier.opened).format('DD/MM HH:mm') : '',
  }
}
