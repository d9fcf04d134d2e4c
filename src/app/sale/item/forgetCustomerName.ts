import type { AppState } from '@/core/store'

/** A name asked for each item is asked again. That of a comanda's guest stays: the next save would erase it. */
export function forgetCustomerName({ SceneSale, HelperSettings }: AppState): { customerName?: null } {
  const { general, presale } = HelperSettings
  const isGuestsName = SceneSale.selectedPreSale !== null && presale.askCustomerName !== 'product'
  return general.askCustomerNameOnStartSale || isGuestsName ? {} : { customerName: null }
}
