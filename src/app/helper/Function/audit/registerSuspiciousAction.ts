import type { UserPermission } from '@/type/database'
import { unbuilt } from '../unbuilt'

export const DISCOUNT_PERMISSIONS = [
  'can_apply_discount_item',
  'can_apply_discount_document',
] as const satisfies readonly UserPermission[]

/**
 * Writes an audit record of an act that could hide a loss, and wakes its sender unless it is to be held. Never fails:
 * the act goes on even when nothing could be stored.
 */
export async function registerSuspiciousAction(
  _actionType: string,
  _details: object | string,
  _send = true,
): Promise<string> {
  return unbuilt('registerSuspiciousAction')
}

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

/** Writes the audit record of a refused discount. */
export async function registerDiscountDenied(_reason: DiscountDenial, _details: object = {}): Promise<string> {
  return unbuilt('registerDiscountDenied')
}
