import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getStatusTraits } from '@/type/statuses'
import { notifyStaleScanDiscarded, queue } from './scanQueue'

const NOTICE_MS = 6000

/**
 * Enters a product once the entries before it have ended. When one of them has left a question to the operator, this one
 * is given up with a notice: it would push the question aside, and the product in question would never be sold.
 */
export function enterInTurn(subject: string, enter: AppThunk<Promise<void>>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const questionWhenAsked = getOpenQuestion(getState())
    const enterIfWanted = runSaleCommand(async dispatch => {
      const question = getOpenQuestion(getState())
      if (question === null || question === questionWhenAsked) await dispatch(enter)
      else tellNotEntered(subject, 'a tela parou pedindo um dado ao operador')
      return true
    })
    try {
      if (!(await dispatch(enterIfWanted))) notifyStaleScanDiscarded(subject, 'espera pela inclusão anterior')
    } catch (error) {
      tellFailure(subject, error)
      throw error
    }
  }
}

function tellNotEntered(subject: string, reason: string): void {
  const text = `${escapeHtml(subject)} não foi lançado: ${reason}. Passe o produto novamente.`
  showFastMessage(text, 'warning', NOTICE_MS)
}

/** Failures that the operator knows of: one passes through every step of the entry. */
const toldFailures = new WeakSet<object>()

/** The scan queue tells of its own readings. */
function tellFailure(subject: string, error: unknown): void {
  if (queue.isAdding || !(error instanceof Error) || toldFailures.has(error)) return
  toldFailures.add(error)
  tellNotEntered(subject, 'houve uma falha neste caixa')
}

/** What the sale asks for in place of a product. */
function getOpenQuestion({ SceneSale, HelperAskPermission }: AppState): string | null {
  if (HelperAskPermission.visible) return 'permission'
  return getStatusTraits(SceneSale.saleStatus).asks === 'product' ? null : SceneSale.saleStatus
}
