/** A tablet serves one table, whose presale it shares with the waiters and the cashier. */

import type { AppState } from '@/core/store'
import type { SaleProduct } from '@/type/SaleProduct'

export const TABLE_NOT_READY = 'A mesa ainda está sendo preparada. Aguarde um instante e tente novamente.'

export function getFixedTable({ HelperSettings }: AppState): string {
  return String(HelperSettings.presale.fixedPresaleIdentificator ?? '').trim()
}

export function isTableClosed({ SceneSale }: AppState): boolean {
  return SceneSale.selectedPreSale?.status === 'closed'
}

/** The open presale is that of the table which the settings name. */
export function isAtFixedTable(state: AppState): boolean {
  return state.SceneSale.selectedPreSale !== null && state.SceneSale.preSaleIdentificator === getFixedTable(state)
}

/** A line gets its presale's id when the Portal has it. */
export function getUnsentLines(productList: readonly SaleProduct[]): SaleProduct[] {
  return productList.filter(line => !line.idpresale)
}
