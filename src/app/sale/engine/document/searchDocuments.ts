import type { AppState, AppThunk } from '@/core/store'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { server } from '@/sync/client/PortalClient'
import type { DocumentRecord } from '@/type/database'
import type { FoundDocument } from '@/type/SceneSale'
import {
  OPERATION_BUDGET,
  SALEMODEL_TRADITIONAL,
  STATUS_SEARCHING_BUDGET,
  STATUS_SEARCHING_DOCUMENT_CANCELATION,
  STATUS_SEARCHING_DOCUMENT_KITCHEN,
  STATUS_SEARCHING_DOCUMENT_RELOAD,
  STATUS_SEARCHING_DOCUMENT_RETURN,
} from '@/type/sale'
import { getPreviousCashierClose, isCashierRuleActive, isInCashierWindow } from './checkDocumentCancellation'
import { type DocumentSearch, findDocuments } from './findDocuments'

/**
 * How old a sale may be to be found, and so to be returned. In fact it is found for three months: then `clearOldData` deletes
 * what the Portal has. With `saleReturn.searchDocumentsOnPortal` the Portal looks for the sale to return, however old it is.
 */
const MONTHS_BACK = 6
/** The longest that a customer with goods to return waits for the Portal. */
export const SOLD_LIMIT_MS = 20_000

const search: { running: Promise<void> | null } = { running: null }

/** Lists the stored documents that the present search status admits, for the text typed or given. */
export function searchDocuments(query: string | null = null): AppThunk<Promise<void>> {
  return dispatch => {
    search.running = dispatch(listDocuments(query))
    return search.running
  }
}

/** Until the running search has ended, the list is that of an earlier text, or even of another kind of search. */
export async function waitForDocumentSearch(): Promise<void> {
  await Promise.allSettled([search.running])
}

function listDocuments(query: string | null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (query !== null) dispatch(setInteractiveHuman(query))
    const state = getState()
    const { saleStatus, interactiveHumanIn } = state.SceneSale
    const text = interactiveHumanIn.trim()
    const limit = state.HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL ? 20 : 5
    const isOnPortal =
      saleStatus === STATUS_SEARCHING_DOCUMENT_RETURN && state.HelperSettings.saleReturn.searchDocumentsOnPortal

    // A newer search, or another screen, does not want this answer any more.
    const isStale = () => {
      const now = getState().SceneSale
      return now.saleStatus !== saleStatus || now.interactiveHumanIn !== interactiveHumanIn
    }
    const found = isOnPortal
      ? await searchOnPortal(text, limit)
      : await findDocuments(await describeSearch(state), text, limit)
    if (!found || isStale()) return
    const now = getState().SceneSale
    const marked = now.searchDocumentResult[now.searchDocumentSelectedIndex ?? -1]?.iddocument
    // A newly typed text means the document of that very number, which the Portal may list below newer ones.
    const meant = found.findIndex(({ iddocument, document_number }) =>
      query ? Number(document_number) === Number.parseInt(text, 10) : iddocument === marked,
    )
    dispatch(
      updateSaleReducer({
        searchDocumentResult: found,
        searchDocumentSelectedIndex: found.length > 0 ? Math.max(meant, 0) : null,
      }),
    )
  }
}

/** Null when a newer search took this one's place; without an answer nothing is found. */
async function searchOnPortal(documentnumber: string, limit: number): Promise<FoundDocument[] | null> {
  try {
    const answer = await server.get<{ documents?: FoundDocument[] }>(
      '/document/search',
      { documentnumber, limit },
      { abortOnRepeat: true, timeout: SOLD_LIMIT_MS },
    )
    if (answer === true) return null
    return Array.isArray(answer.data.documents) ? answer.data.documents : []
  } catch (error) {
    return getErrorMessage(error) === 'aborted' ? null : []
  }
}

/** A document without a number is the first try of a sale that is still open: a power cut left it there. */
const isActiveDocument = (document: DocumentRecord) => document.status === 'active' && isDocumentRegistered(document)

async function describeSearch(state: AppState): Promise<DocumentSearch> {
  const since = dateLibrary(trustedNow()).subtract(MONTHS_BACK, 'month').toDate()
  const isSale = (document: DocumentRecord) => document.operation === 'sale'

  switch (state.SceneSale.saleStatus) {
    case STATUS_SEARCHING_DOCUMENT_CANCELATION: {
      const isBudget = state.SceneSale.operation === OPERATION_BUDGET
      const operations = isBudget ? ['budget', 'service'] : ['sale', 'sale-return', 'service']
      const isCancellable = (document: DocumentRecord) =>
        isActiveDocument(document) && operations.includes(document.operation)
      const ofAnyCashier = { since, admits: isCancellable, ...(isBudget && { operations }) }
      if (!isCashierRuleActive(state)) return ofAnyCashier
      const { cashier } = state.HelperSettings
      const openCashier = await getOpenCashierControl(state)
      const previousClose = await getPreviousCashierClose(openCashier, cashier)
      return {
        ...ofAnyCashier,
        since: previousClose && previousClose > since ? previousClose : since,
        admits: document => isCancellable(document) && isInCashierWindow(document, openCashier, cashier, previousClose),
      }
    }
    case STATUS_SEARCHING_BUDGET:
      return {
        since,
        operations: ['budget'],
        admits: document => isActiveDocument(document) && document.operation === 'budget' && !document.id_service_order,
      }
    case STATUS_SEARCHING_DOCUMENT_KITCHEN:
    case STATUS_SEARCHING_DOCUMENT_RETURN:
      return { since, admits: document => isActiveDocument(document) && isSale(document) }
    case STATUS_SEARCHING_DOCUMENT_RELOAD:
      return { since, admits: isSale }
    default:
      return { since, admits: () => true }
  }
}
