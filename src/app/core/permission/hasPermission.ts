import { isGranted } from '@/helper/Function/isGranted'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import type { UserPermission, UserRecord } from '@/type/database'

/** Whether the user may; a missing permission asks for nothing. */
export function hasPermission(user: UserRecord | null, permission: string | null): boolean {
  return permission === null || isGranted(user?.[permission as UserPermission])
}

/** Whether the logged operator has to ask somebody else. */
export function lacksPermission(permission: string | null): boolean {
  return !hasPermission(getLoggedUser(), permission)
}

/** For the permissions that not every Portal knows: the logged operator has one that was never sent. */
export function isPermissionWithheld(permission: UserPermission): boolean {
  const flag = getLoggedUser()?.[permission] ?? null
  return flag !== null && !isGranted(flag)
}
