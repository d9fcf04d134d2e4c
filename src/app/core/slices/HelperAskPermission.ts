import { defineSlice } from '../defineSlice'

export interface HelperAskPermissionState {
  visible: boolean
  permissionType: string | null
  login: string
  password: string
  error: string
  extraText: string | null
  requiredIduser: string | null
  validateUser: unknown
  discountDenialLogged: boolean
  success: (...values: never[]) => unknown
  fail: (...values: never[]) => unknown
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
