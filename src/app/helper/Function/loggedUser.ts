import { storage } from '@/core/storage'
import { USER_SECRETS, type UserRecord } from '@/type/database'
import { parseJson } from './json'
import { getCurrentRoute } from './screen'

/** The scenes before the login, where nobody has shown who he is yet. */
const LOCKED_SCENES = ['Splash', 'InitialSetting', 'Login']

/** The operator without his password and badge, which are kept in the local table of users alone. */
type LoggedUser = Omit<UserRecord, (typeof USER_SECRETS)[number]>

/** The operator at the counter, or null when nobody is logged in. */
export function getLoggedUser(): LoggedUser | null {
  const user = parseJson<LoggedUser>(storage.getItem('loggedUser'))
  return typeof user === 'object' ? user : null
}

export function setLoggedUser(user: UserRecord): void {
  const isSecret = (field: string) => (USER_SECRETS as readonly string[]).includes(field)
  storage.setItem(
    'loggedUser',
    JSON.stringify(user, (field, value) => (isSecret(field) ? undefined : value)),
  )
}

export function isLoggedIn(): boolean {
  return Boolean(getLoggedUser()?.iduser)
}

/** Somebody is at work here: the last operator stays logged in over a restart, while the till asks for his password. */
export function isTillUnlocked(): boolean {
  return isLoggedIn() && !LOCKED_SCENES.includes(getCurrentRoute())
}
