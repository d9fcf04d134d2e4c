import type { HelperSettings } from '@/type/HelperSettings'
import type { SceneSaleState } from '@/type/SceneSale'
import { SALEMODEL_PRESALECOLLECTOR } from '@/type/sale'

/** The seller gives login and password, not his code: a comanda that waits for a password would ask for a code for ever. */
export function asksSellerLogin({ general, presale }: HelperSettings, sale: SceneSaleState): boolean {
  const isComandaWaiting = sale.selectedPreSale !== null && !sale.sellerAuthenticated
  return presale.requireSellerPassword && (general.saleModel === SALEMODEL_PRESALECOLLECTOR || isComandaWaiting)
}
