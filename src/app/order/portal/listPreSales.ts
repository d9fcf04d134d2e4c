/*
 * Keeps the list of presales on screen in step with the Portal. A listing builds its query from
 * the state, reads the Portal or the cache, stores the result and then filters it again by the
 * stored search. Whether the cache may stand in depends on the setting for offline payment. Where
 * it may not, a failed reading leaves the list as it was and the operator is given notice.
 */
import type { AppState, AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { server } from '@/sync/client/PortalClient'
import type { PreSale, SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { awaitPortal } from './awaitPortal'
import { getPendingReconcileIds, mirrorPreSaleList, readCachedPreSaleList } from './preSaleCache'
import { ONE_SHORT_ATTEMPT } from './preSaleCalls'
import { noticePreSaleFailure, reportPreSaleFailure } from './preSaleFailures'
import { readPreSaleList } from './readPreSaleAnswers'

/** How often a list on screen is read again. */
export const PRESALE_REFRESH_MS = 15_000

type ListQuery = { presaletype: string; filterdevice: 'S' | 'N'; status?: string }

/** Reads the presales of the sale's type. Only a refresh under the veil moves the selection. */
export function listPreSales(showLoading = false): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // No presale type means nothing to list, so the call ends without touching the state.
    const query = buildQuery(getState())
    if (!query) return
    const read = () => readList(query, getState().HelperSettings.general.allowOfflinePresalePayment)
    try {
      const found = await (showLoading ? dispatch(awaitPortal(read)) : read())
      // The operator may have gone on to another kind of presale, or to a sale.
      if (!found || buildQuery(getState())?.presaletype !== query.presaletype) return
      // The selection is worked out before the dispatch, because it needs the old list to find the
      // old position. Without the veil this is false, and spreading it adds nothing.
      const selection = showLoading && { selectedPreSale: selectSamePlace(getState().SceneSale, found.preSaleList) }
      dispatch(updateSaleReducer({ ...found, ...selection }))
      // Has to follow the update, since the filter reads the new list from the state.
      dispatch(filterPreSaleList())
    } catch (error) {
      noticePreSaleFailure('Erro ao listar pré-vendas', error)
    }
  }
}

/** Keeps the presales with exactly this identificator; without a search, the stored one counts. */
export function filterPreSaleList(search: string | null = null, status: string | null = null): AppThunk {
  return (dispatch, getState) => {
    const sale = getState().SceneSale
    // Only null falls back to the stored search; an empty text replaces it and brings the whole
    // list back.
    const preSaleSearch = search ?? sale.preSaleSearch
    const matches = (preSale: PreSale) =>
      preSale.identificator === preSaleSearch && (!status || preSale.status === status)
    // The status narrows the list only together with a search.
    const filteredPreSaleList = preSaleSearch ? sale.preSaleList.filter(matches) : sale.preSaleList
    dispatch(updateSaleReducer({ preSaleSearch, filteredPreSaleList }))
  }
}

function buildQuery({ SceneSale, HelperSettings: { general, presale, waitsale } }: AppState): ListQuery | null {
  // A collector terminal lists the default type whatever type the sale has, and it alone can
  // restrict the list to open presales.
  const isCollector = general.saleModel === is.SALEMODEL_PRESALECOLLECTOR
  const presaletype = isCollector ? is.PRESALETYPE_DEFAULT : SceneSale.preSaleType
  if (!presaletype) return null
  const { filterListByDevice } = presaletype === is.PRESALETYPE_WAIT ? waitsale : presale
  const status = isCollector && presale.showOnlyOpenedPreSales ? 'open' : undefined
  return { presaletype, filterdevice: filterListByDevice ? 'S' : 'N', status }
}

/** Null while the same question is still on its way: that is no empty list. */
async function readList(query: ListQuery, mayUseCache: boolean) {
  const readCache = async () => ({ preSaleList: await readCachedPreSaleList(query), preSaleCacheOffline: true })
  // Only an explicit false counts as offline; otherwise the Portal is tried first.
  if (mayUseCache && navigator.onLine === false) return readCache()
  try {
    const answer = await server.get('/presale/list', query, ONE_SHORT_ATTEMPT)
    if (answer === true) return null
    const list = readPreSaleList(answer.data)
    // A list filtered by device leaves out other devices' presales, so their absence from it must
    // not prune them.
    await mirrorPreSaleList(list, { presaletype: query.presaletype, prune: query.filterdevice === 'N' })
    const paid = await getPendingReconcileIds()
    // Presales that are paid here but still await reconciliation may remain on the Portal's list.
    // They are dropped so that nobody charges them again.
    return { preSaleList: list.filter(({ idpresale }) => !paid.has(idpresale)), preSaleCacheOffline: false }
  } catch (error) {
    if (!mayUseCache) throw error
    reportPreSaleFailure('Erro ao listar pré-vendas (fallback cache)', error)
    // The result is marked as offline, so the state shows that the list came from the cache.
    return readCache()
  }
}

function selectSamePlace(sale: SceneSaleState, list: PreSale[]): PreSale | null {
  const isSelected = ({ idpresale }: PreSale) => idpresale === sale.selectedPreSale?.idpresale
  // Goes by position, not by id: with B selected in A, B, C and a new list A, C, the selection
  // moves to C. If nothing was selected, or the position no longer exists, the first presale is
  // taken, and null when the list is empty.
  return list[sale.preSaleList.findIndex(isSelected)] ?? list[0] ?? null
}
