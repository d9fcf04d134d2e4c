import {
  HelperAskPermission,
  type HelperAskPermissionState,
  type PermissionGrant,
} from '@/core/slices/HelperAskPermission'
import type { AppThunk } from '@/core/store'
import { registerDiscountDenied } from '@/helper/Function/audit/registerSuspiciousAction'
import { isUserInactive, listUsers } from '@/helper/Function/findUsers'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { formatNumber } from '@/helper/Function/numbers'
import type { UserRecord } from '@/type/database'
import { hasPermission } from './hasPermission'

export interface AskPermissionOptions {
  /** Asks even when the operator holds the permission. */
  forcePrompt?: boolean
  /** Answers null to accept the authorising user, else the message of the refusal. */
  validateUser?: ((user: UserRecord) => string | null) | null
}

export const updateAskPermissionReducer = HelperAskPermission.updateReducer

/**
 * Goes on at once when the logged operator holds the permission; otherwise asks for the login, or the badge, of
 * somebody who does. "*" takes any valid user and always asks; so does a required user.
 */
export function askPermission(
  permissionType: string | null,
  success: (user: UserRecord, grant: PermissionGrant) => unknown = () => {},
  fail: () => unknown = () => {},
  extraText: string | null = null,
  requiredIduser: string | null = null,
  { forcePrompt = false, validateUser = null }: AskPermissionOptions = {},
): AppThunk {
  return dispatch => {
    const operator = getLoggedUser()
    if (operator && !requiredIduser && !forcePrompt && hasPermission(operator, permissionType)) {
      success(operator, { scanned: false })
      return
    }
    const request: HelperAskPermissionState = {
      visible: true,
      login: '',
      password: '',
      error: '',
      permissionType,
      success,
      fail,
      extraText,
      requiredIduser,
      validateUser,
      discountDenialLogged: forcePrompt,
    }
    dispatch(updateAskPermissionReducer(request))
  }
}

export interface DiscountLimitRequest {
  permissionType: string
  currentPercent?: number | null
  attemptedPercent?: number | null
  /** The user's discount limit in percent, or null for none. */
  limitOf: (user: UserRecord) => number | null
  success: (user: UserRecord, grant: PermissionGrant) => unknown
  fail: () => unknown
}

const TOLERANCE = 0.005

/** Asks for a user whose discount limit is high enough; refuses at once when the store has none. */
export function askDiscountLimitPermission(request: DiscountLimitRequest): AppThunk<Promise<void>> {
  const { permissionType, currentPercent = null, attemptedPercent = null, limitOf, success, fail } = request

  const qualifies = (user: UserRecord) => {
    if (!hasPermission(user, permissionType)) return false
    const limit = limitOf(user)
    if (limit === null) return true
    const isAboveCurrent = currentPercent === null || limit > currentPercent
    return isAboveCurrent && (attemptedPercent === null || limit + TOLERANCE >= attemptedPercent)
  }

  return async dispatch => {
    const users = await listUsers().catch(() => [])
    if (!users.some(user => !isUserInactive(user) && qualifies(user))) {
      fail()
      return
    }
    const attempted = attemptedPercent === null ? '' : ` de ${formatPercent(attemptedPercent)}%`
    const current = currentPercent === null ? '' : ` (${formatPercent(currentPercent)}%)`
    dispatch(
      askPermission(
        permissionType,
        success,
        fail,
        `Desconto${attempted} acima do limite do operador${current}. Informe um usuário com limite maior para liberar.`,
        null,
        {
          forcePrompt: true,
          validateUser: user => (qualifies(user) ? null : 'Este usuário não tem limite de desconto suficiente.'),
        },
      ),
    )
  }
}

/** The operator gave up. */
export function cancelAskPermission(): AppThunk {
  return (dispatch, getState) => {
    const { permissionType, discountDenialLogged, fail } = getState().HelperAskPermission
    if (!discountDenialLogged) recordDiscountDenial(permissionType, 'sem-permissao')
    dispatch(updateAskPermissionReducer({ visible: false, permissionType: null, validateUser: null }))
    fail()
  }
}

const DISCOUNT_SCOPES = new Map<string | null, 'item' | 'document'>([
  ['can_apply_discount_item', 'item'],
  ['can_apply_discount_document', 'document'],
])

/** Refusals of the two discount permissions are kept for the store's owner. */
export function recordDiscountDenial(
  permissionType: string | null,
  reason: 'sem-permissao' | 'limite-autorizador',
  extra: object = {},
): boolean {
  const scope = DISCOUNT_SCOPES.get(permissionType)
  if (!scope) return false
  registerDiscountDenied(reason, { scope, ...extra })
  return true
}

const formatPercent = (percent: number) => formatNumber(percent, 2, ',', '').replace(/,?0+$/, '')
