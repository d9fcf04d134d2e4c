import type { HelperSettings } from '@/type/HelperSettings'
import type { SceneSaleState } from '@/type/SceneSale'

/** The customer has already paid a marketplace for exactly these lines: nothing may change them or ask about them. */
export function isMarketplaceSale({ ifoodOrder, food99Order }: Pick<SceneSaleState, 'ifoodOrder' | 'food99Order'>) {
  return Boolean(ifoodOrder || food99Order)
}

/**
 * Whether a payment of its order stands for money that the marketplace has, and gives back itself. What was paid at the
 * counter or at the door lies with the shop.
 */
export function isHeldByMarketplace(
  { ifood, food99 }: Pick<HelperSettings, 'ifood' | 'food99'>,
  { idpaymentmethod, type }: { idpaymentmethod: string; type?: string | null },
): boolean {
  const methods = [ifood, food99].map(({ paymentMethodReference }) => String(paymentMethodReference))
  return type === 'other' || methods.includes(idpaymentmethod)
}
