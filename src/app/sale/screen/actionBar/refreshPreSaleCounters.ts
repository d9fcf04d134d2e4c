/*
 * Asks the portal for up to four counts, one request after another, and puts them into the sale
 * state in a single update. A kind that the settings leave out is not asked about and gets null. A
 * failed request gives null too, so the state does not tell the two apart.
 */
import type { AppThunk } from '@/core/store'
import { isNumeric } from '@/helper/Function/numbers'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { server } from '@/sync/client/PortalClient'
import {
  PRESALETYPE_DEFAULT,
  PRESALETYPE_DELIVERY,
  PRESALETYPE_ERP,
  PRESALETYPE_WAIT,
  type PreSaleType,
} from '@/type/sale'

/** How many presales of each kind are open in the store. */
export function refreshPreSaleCounters(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { presale, delivery, pedizap, waitsale } = getState().HelperSettings
    const byDevice = presale.filterListByDevice
    const hasDelivery = delivery.active || pedizap?.active
    const hasWaitingSales = waitsale.active && waitsale.activePortal
    const counters = {
      preSaleCounterDefault: presale.active ? await fetchPreSaleCount(PRESALETYPE_DEFAULT, byDevice) : null,
      preSaleCounterDelivery: hasDelivery ? await fetchPreSaleCount(PRESALETYPE_DELIVERY, byDevice) : null,
      preSaleCounterErp: presale.externalControl ? await fetchPreSaleCount(PRESALETYPE_ERP, byDevice) : null,
      preSaleCounterWait: hasWaitingSales
        ? await fetchPreSaleCount(PRESALETYPE_WAIT, waitsale.filterListByDevice)
        : null,
    }
    // All four keys are written each time, so a kind that has been switched off gets null in place
    // of its old count.
    dispatch(updateSaleReducer(counters))
  }
}

/** A count is a convenience: without an answer the button has none. */
async function fetchPreSaleCount(presaletype: PreSaleType, byDevice: boolean): Promise<number | null> {
  try {
    const query = { presaletype, filterdevice: byDevice ? 'S' : 'N' }
    const answer = await server.get<{ count?: number | string }>('/presale/count', query)
    // An answer of plain true carries no data, so it is ruled out before data is read.
    return answer !== true && isNumeric(answer.data.count) ? Number(answer.data.count) : null
  } catch {
    return null
  }
}
