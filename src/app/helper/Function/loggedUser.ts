import { storage } from '@/core/storage'
import { USER_SECRETS, type UserRecord } from '@/type/database'
import { parseJson } from './json'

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
