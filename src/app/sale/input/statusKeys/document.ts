/** Finding a stored sale or budget, and the questions before something is cancelled or finished. */

import type { AppThunk } from '@/core/store'
import { sendSelectedDocumentToProduction } from '@/order/production/resendDocumentToProduction'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { billBudget } from '@/sale/engine/document/billBudget'
import { viewDocumentForReload } from '@/sale/engine/document/reloadSale'
import { reprintDocument } from '@/sale/engine/document/reprintDocument'
import { loadDocumentForReturn } from '@/sale/engine/document/saleReturn'
import { searchDocuments, waitForDocumentSearch } from '@/sale/engine/document/searchDocuments'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import {
  askOpenSaleCancellation,
  backFromPreviousSaleCancellation,
  cancelSelectedDocument,
  keepOpenSale,
  startPreviousSaleCancellation,
} from '@/sale/input/cancellations'
import { runWithGrantedUser } from '@/sale/input/guardedConfirmation'
import type { KeyPress, KeyRule, StatusKeys } from '@/sale/input/keyPress'
import { lineFields, setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { FoundDocument } from '@/type/SceneSale'
import {
  STATUS_CONFIRMING_BILL_BUDGET,
  STATUS_CONFIRMING_CURRENT_SALE_CANCELATION,
  STATUS_CONFIRMING_FINISH_DOCUMENT,
  STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION,
  STATUS_SEARCHING_BUDGET,
  STATUS_SEARCHING_DOCUMENT_CANCELATION,
  STATUS_SEARCHING_DOCUMENT_KITCHEN,
  STATUS_SEARCHING_DOCUMENT_RELOAD,
  STATUS_SEARCHING_DOCUMENT_REPRINT,
  STATUS_SEARCHING_DOCUMENT_RETURN,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { isDigit, listRules } from './textEntry'

/**
 * Default limit for the digits of a search: with 19 typed, one more is taken; with 20, further
 * digits are ignored. The budget search lifts it by passing infinity.
 */
const DOCUMENT_SEARCH_MAX_LENGTH = 20

/**
 * In the budget search the rule for zeros must come before the general digit rule, which would
 * search at once. "0" and "00" are just written down; "00" and then "7" makes 7, so the general
 * rule searches for "007". Billing takes two steps, and both find the budget through the selected
 * index, so nothing between them may change the list or the selection.
 */
export const DOCUMENT_KEYS: StatusKeys = {
  [STATUS_SEARCHING_DOCUMENT_CANCELATION]: documentSearch(withSelectedDocument(() => startPreviousSaleCancellation())),
  [STATUS_SEARCHING_DOCUMENT_REPRINT]: documentSearch(withSelectedDocument(reprintDocument)),
  [STATUS_SEARCHING_DOCUMENT_KITCHEN]: documentSearch(withSelectedDocument(sendSelectedDocumentToProduction)),
  [STATUS_SEARCHING_DOCUMENT_RELOAD]: documentSearch(withSelectedDocument(viewDocumentForReload)),
  [STATUS_SEARCHING_DOCUMENT_RETURN]: documentSearch(thenGoOn(withSelectedDocument(loadDocumentForReturn))),
  [STATUS_SEARCHING_BUDGET]: [
    // The leading zeros of a budget's number look for nothing yet.
    { key: press => isDigit(press) && !Number(press.line + press.character), act: typeZero },
    ...documentSearch(thenGoOn(withSelectedDocument(askToBillBudget)), Number.POSITIVE_INFINITY),
  ],
  [STATUS_CONFIRMING_BILL_BUDGET]: [
    { key: 'CONFIRM', act: withSelectedDocument(billBudget) },
    { key: 'CANCEL', act: ({ backStatus }) => updateSaleReducer({ saleStatus: backStatus }) },
  ],
  [STATUS_CONFIRMING_CURRENT_SALE_CANCELATION]: [
    { key: 'CANCEL', act: () => keepOpenSale() },
    { key: 'CONFIRM', act: () => runWithGrantedUser(askOpenSaleCancellation) },
  ],
  [STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION]: [
    { key: ['CANCEL', 'CLEAR'], act: () => backFromPreviousSaleCancellation() },
    { key: 'CONFIRM', act: () => runWithGrantedUser(cancelSelectedDocument) },
  ],
  [STATUS_CONFIRMING_FINISH_DOCUMENT]: [
    { key: 'CANCEL', act: () => updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }) },
    { key: 'CONFIRM', act: () => finalizeSale() },
  ],
}

/** Every digit searches again. */
function documentSearch(take: KeyRule['act'], maxLength = DOCUMENT_SEARCH_MAX_LENGTH): KeyRule[] {
  // CLEAR also searches again, with the last digit gone: "123" becomes a search for "12", and "1"
  // one for the empty text. On an empty line it does nothing.
  return [
    { key: 'CONFIRM', act: take },
    {
      key: 'CANCEL',
      // Drops the user who granted the reprint along with the status, so that this permission does
      // not outlast the search it was given for.
      act: ({ backStatus }) =>
        updateSaleReducer({ saleStatus: backStatus, documentReprintPermissionUser: null, ...lineFields('') }),
    },
    { key: 'CLEAR', act: ({ line }) => (line ? searchDocuments(line.slice(0, -1)) : undefined) },
    ...listRules('searchDocumentSelectedIndex', sale => sale.searchDocumentResult),
    {
      key: isDigit,
      act: ({ line, character }) => (line.length < maxLength ? searchDocuments(line + character) : undefined),
    },
  ]
}

/** An Enter that comes before the search has ended means what that search finds. */
function withSelectedDocument(take: (document: FoundDocument) => AppThunk<unknown>) {
  // The status is taken from the key press, before the wait, to be compared with the one found
  // after it.
  return ({ sale: { saleStatus } }: KeyPress): AppThunk<Promise<void>> =>
    async (dispatch, getState) => {
      // Until this ends, the list may still belong to the text as it was one digit earlier.
      await waitForDocumentSearch()
      // Read after the wait, because the sale in the key press is the one from before the results
      // came.
      const { SceneSale: sale } = getState()
      // Without a selection the index becomes -1, which finds nothing, just as an empty list does.
      const document = sale.searchDocumentResult[sale.searchDocumentSelectedIndex ?? -1]
      // If CANCEL changed the status during the wait, the document is left alone.
      if (document && sale.saleStatus === saleStatus) await dispatch(take(document))
    }
}

/** The search may last a while: the keys behind Enter wait for what it leads to. */
function thenGoOn(take: (press: KeyPress) => AppThunk<Promise<void>>): KeyRule['act'] {
  // Used for returns and budgets; the other searches hand their command over without it.
  return press => runSaleCommand(take(press))
}

/**
 * Needs no document: the selected index keeps the choice, and CONFIRM in the next status looks it
 * up again.
 */
function askToBillBudget() {
  return updateSaleReducer({ saleStatus: STATUS_CONFIRMING_BILL_BUDGET, ...lineFields('') })
}

function typeZero({ line, character }: KeyPress): AppThunk<Promise<void>> {
  // Writes the zero without a search, and the digit limit does not apply here.
  return setInteractiveHuman(line + character)
}
