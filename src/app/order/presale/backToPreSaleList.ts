import type { AppThunk } from '@/core/store'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { STATUS_LISTING_PRESALES } from '@/type/sale'

/** A new sale that begins on the list as it was last read. */
export function backToPreSaleList(): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    const { preSaleList } = getState().SceneSale
    return dispatch(
      resetSaleState({ initialSaleStatus: STATUS_LISTING_PRESALES, preSaleList, filteredPreSaleList: preSaleList }),
    )
  }
}
