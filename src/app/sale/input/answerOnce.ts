import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import type { SaleStatus } from '@/type/sale'

const NOTICE_MS = 6000

/** The questions whose answer still works while they are on screen: what it prints takes a moment. */
const getAnswered = defineSaleMemory(() => new Set<SaleStatus | null>())

/** Runs the answer to the question of the present status; a second one, while the first still works, does nothing. */
export function answerOnce(answer: AppThunk<Promise<unknown>>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const answered = getAnswered(getState)
    const question = getState().SceneSale.saleStatus
    if (answered.has(question)) return
    answered.add(question)
    try {
      await dispatch(answer)
    } catch (error) {
      showFastMessage(escapeHtml(getErrorMessage(error)), 'error', NOTICE_MS)
    } finally {
      answered.delete(question)
    }
  }
}
