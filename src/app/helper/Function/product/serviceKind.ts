import type { HelperSettings } from '@/type/HelperSettings'

export function isServiceKind(itemKind: string | null | undefined): boolean {
  return itemKind === 'service'
}

/** Whether services may be sold at this terminal. */
export function isPosServiceSaleEnabled(settings: HelperSettings): boolean {
  return settings.serviceOrder?.active === true && settings.serviceOrder?.posSale === true
}

/** Why the product may not be sold at this terminal, if it is a service; null when it may. */
export function refuseService(itemKind: string | null | undefined, settings: HelperSettings): string | null {
  const isRefused = isServiceKind(itemKind) && !isPosServiceSaleEnabled(settings)
  return isRefused ? 'A venda de serviços não está liberada neste caixa.' : null
}
