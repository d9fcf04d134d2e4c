import { getLoggedUser } from '@/helper/Function/loggedUser'
import type { UserRecord } from '@/type/database'

/** Whether the user may; a missing permission asks for nothing. */
export function hasPermission(user: UserRecord | null, permission: string | null): boolean {
  return permission === null || Boolean(user?.[permission as keyof UserRecord])
}

/** Whether the logged operator has to ask somebody else. */
export function lacksPermission(permission: string | null): boolean {
  return !hasPermission(getLoggedUser(), permission)
}
