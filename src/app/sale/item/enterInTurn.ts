import type { AppState, AppThunk } from '@/core/store'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getStatusTraits } from '@/type/statuses'
import { notifyStaleScanDiscarded } from './scanQueue'

/**
 * Enters a product once the entries before it have ended. What one of them asks is answered first: it would be pushed
 * aside, and its product never be sold.
 */
export function enterInTurn(subject: string, enter: AppThunk<Promise<void>>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const questionWhenAsked = getOpenQuestion(getState())
    const enterIfWanted = runSaleCommand(async dispatch => {
      const question = getOpenQuestion(getState())
      if (question === null || question === questionWhenAsked) await dispatch(enter)
      return true
    })
    if (!(await dispatch(enterIfWanted))) notifyStaleScanDiscarded(subject, 'espera pela inclusão anterior')
  }
}

/** What the sale asks for in place of a product. */
function getOpenQuestion({ SceneSale, HelperAskPermission }: AppState): string | null {
  if (HelperAskPermission.visible) return 'permission'
  return getStatusTraits(SceneSale.saleStatus).asks === 'product' ? null : SceneSale.saleStatus
}
