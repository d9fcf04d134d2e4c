import { storage } from '@/core/storage'
import type { UserRecord } from '@/type/database'
import { parseJson } from './json'

/** The operator at the counter, or null when nobody is logged in. */
export function getLoggedUser(): UserRecord | null {
  const user = parseJson<UserRecord>(storage.getItem('loggedUser'))
  return typeof user === 'object' ? user : null
}

export function isLoggedIn(): boolean {
  return Boolean(getLoggedUser()?.iduser)
}
