import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { isGranted } from '@/helper/Function/isGranted'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { getSaleAttempt, type SaleAttempt } from '@/sale/state/saleAttempt'
import { makeSaleLiveEvent, queueSaleLiveEvents } from '@/sale/state/saleLiveEvents'
import { SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING, type UserPermission } from '@/type/database'
import { fireSyncTrigger } from './syncTrigger'

/** Acts on something older than the sale in progress, whose attempt they must not carry. */
const DOCUMENT_BOUND_ACTIONS = [
  'cashier-close',
  'cashier-close-correction',
  'cashier-movement-delete',
  'presale-offline-payment',
  'presale-delete',
  'reprint-document',
  'reprint-production',
  'cancel-finished-sale',
  'cancel-finished-return',
]

const SALE_CANCEL_ACTIONS = ['cancel-unfinished-sale', 'selfcheckout-abandoned-sale']

/**
 * Writes an audit record of an act that could hide a loss, and wakes its sender unless the record is to be held.
 * Answers its id. Never fails: the act goes on even when nothing could be stored.
 */
export async function registerSuspiciousAction(
  actionType: string,
  details: object | string,
  send = true,
): Promise<string> {
  const idsuspiciousaction = crypto.randomUUID()
  try {
    const attempt = getSaleAttempt()
    if (attempt && SALE_CANCEL_ACTIONS.includes(actionType)) announceCancellation(attempt)
    await db.suspiciousaction.add({
      idsuspiciousaction,
      created: trustedNow(),
      iduser: getLoggedUser()?.iduser,
      actiontype: actionType,
      details: typeof details === 'string' ? details : JSON.stringify(tieToSale(actionType, details, attempt)),
      synchronization: send ? SYNCHRONIZATION_WAITING : SYNCHRONIZATION_HELD,
    })
    if (send) fireSyncTrigger()
  } catch (error) {
    console.error(`Falha ao registrar a auditoria ${actionType}:`, error)
  }
  return idsuspiciousaction
}

function announceCancellation(attempt: SaleAttempt): void {
  const details = { iduser: getLoggedUser()?.iduser, created: trustedNow() }
  queueSaleLiveEvents([makeSaleLiveEvent('sale_cancelled', attempt, details)])
}

/** The Portal groups the acts of an open sale by its attempt; those on a stored document carry the document's id. */
function tieToSale(actionType: string, details: object, attempt: SaleAttempt | null): object {
  const isBound = DOCUMENT_BOUND_ACTIONS.includes(actionType) || Array.isArray(details) || 'iddocument' in details
  return attempt && !isBound ? { ...details, sale_attempt_id: attempt.id, sale_started_at: attempt.startedAt } : details
}

const DISCOUNT_PERMISSIONS = [
  'can_apply_discount_item',
  'can_apply_discount_document',
] as const satisfies readonly UserPermission[]

export type DiscountDenial =
  | 'sem-permissao'
  | 'limite-autorizador'
  | 'limite-percentual'
  | 'limite-item-reduzido'
  | 'combo'
  | 'promocao'
  | 'maior-que-total-item'
  | 'maior-que-total-venda'
  | 'reducao-preco-item'
  | 'reducao-preco-percentual'
  | 'quantidade'

/** Writes the audit record of a refused discount, with what the operator may grant. */
export function registerDiscountDenied(reason: DiscountDenial, details: object = {}): Promise<string> {
  const user = getLoggedUser()
  const operatorPermissions = user && {
    ...Object.fromEntries(DISCOUNT_PERMISSIONS.map(permission => [permission, isGranted(user[permission])])),
    max_discount_percent: user.max_discount_percent ?? null,
  }
  return registerSuspiciousAction('discount-denied', { reason, operatorPermissions, ...details })
}
