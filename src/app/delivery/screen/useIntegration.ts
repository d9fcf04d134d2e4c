/** The marketplaces' integrations, which their pollers create as soon as they are switched on. */

import { useAppState } from '@/core/store'
import { Food99Integration } from '@/delivery/food99/Food99Integration'
import { IFoodIntegration } from '@/delivery/ifood/IFoodIntegration'

export function useIFood(): IFoodIntegration | null {
  return useAppState(({ HelperIFood: { instance } }) => (instance instanceof IFoodIntegration ? instance : null))
}

export function useFood99(): Food99Integration | null {
  return useAppState(({ HelperFood99: { instance } }) => (instance instanceof Food99Integration ? instance : null))
}
