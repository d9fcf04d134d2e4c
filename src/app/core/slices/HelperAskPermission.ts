import { defineSlice } from '@/core/defineSlice'
import type { UserRecord } from '@/type/database'

/** What the prompt tells besides the authorising user: whether a badge was read instead of typed credentials. */
export interface PermissionGrant {
  scanned: boolean
}

export interface HelperAskPermissionState {
  visible: boolean
  /** A `can_…` flag of the user, "*" for any valid user, or null. */
  permissionType: string | null
  login: string
  password: string
  error: string
  extraText: string | null
  /** Only this user, besides an administrator, may authorise. */
  requiredIduser: string | null
  /** Answers null to accept the user, else the message of the refusal. */
  validateUser: ((user: UserRecord) => string | null) | null
  /** A refused discount was already recorded for this prompt. */
  discountDenialLogged: boolean
  success: (user: UserRecord, grant: PermissionGrant) => unknown
  fail: () => unknown
}

export const HelperAskPermission = defineSlice<HelperAskPermissionState>('HELPER_ASKPERMISSION', {
  visible: false,
  permissionType: null,
  login: '',
  password: '',
  error: '',
  extraText: null,
  requiredIduser: null,
  validateUser: null,
  discountDenialLogged: false,
  success: () => true,
  fail: () => true,
})
