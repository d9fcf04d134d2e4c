import { useAppState } from '@/core/store'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'

/** The words for what the shop calls a comanda. Plain text. */
export function usePreSaleWords() {
  return getPreSaleWords(useAppState(state => state.HelperSettings.presale.term) || 'comanda')
}
