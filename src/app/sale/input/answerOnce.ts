import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import type { SaleStatus } from '@/type/sale'

const NOTICE_MS = 6000

/** The question that has its answer while it is still on screen: what it prints takes a moment. */
const getAnswered = defineSaleMemory(() => ({ question: null as SaleStatus | null }))

/** Runs the answer to the question of the present status; a second one, while the first still works, does nothing. */
export function answerOnce(answer: AppThunk<Promise<unknown>>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const answered = getAnswered(getState)
    const question = getState().SceneSale.saleStatus
    if (answered.question === question) return
    answered.question = question
    try {
      await dispatch(answer)
    } catch (error) {
      answered.question = null
      showFastMessage(escapeHtml(getErrorMessage(error)), 'error', NOTICE_MS)
    }
  }
}

/** The sale has moved on: should it ever ask the same again, it may be answered again. */
export function forgetAnswerOfPastQuestion(): AppThunk {
  return (_dispatch, getState) => {
    const answered = getAnswered(getState)
    if (answered.question !== getState().SceneSale.saleStatus) answered.question = null
  }
}
