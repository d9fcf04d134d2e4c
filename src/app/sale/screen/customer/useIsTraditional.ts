import { useAppState } from '@/core/store'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'

/** There the prompt line names the step, and a dialog opens below it. */
export function useIsTraditional(): boolean {
  return useAppState(state => state.HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL)
}
