import { useAppState } from '@/core/store'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getPreSaleTerm } from '@/sale/state/inputLine'

/** The words for the kind of presale that the manager lists. */
export function useManagedWords() {
  return getPreSaleWords(useAppState(({ SceneSale }) => getPreSaleTerm(SceneSale.preSaleType, SceneSale.preSaleTerm)))
}
