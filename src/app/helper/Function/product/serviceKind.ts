import type { HelperSettings } from '@/type/HelperSettings'

export function isServiceKind(itemKind: string | null | undefined): boolean {
  return itemKind === 'service'
}

/** Whether services may be sold at this terminal. */
export function isPosServiceSaleEnabled(settings: HelperSettings): boolean {
  return settings.serviceOrder?.active === true && settings.serviceOrder?.posSale === true
}
