import type { AppThunk } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { selectCategory } from '@/sale/engine/list/categories'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PriceListRecord } from '@/type/database'

type PriceListContinuation = (priceList: PriceListRecord) => unknown

/** What waits for the operator's choice; the chooser opens a moment after the question. */
let continuation: PriceListContinuation | null = null
const OPENING_DELAY_MS = 250

/** Asks for the price list of the sale and goes on with the one chosen. Ends when the chooser is open. */
export function askPriceList(onSelected: PriceListContinuation): AppThunk<Promise<void>> {
  return async dispatch => {
    continuation = onSelected
    await sleep(OPENING_DELAY_MS)
    dispatch(updateSaleReducer({ saleStatus: 'STATUS_SELECTING_PRICE_LIST' }))
  }
}

export function selectPriceList(priceList: PriceListRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(updateSaleReducer({ selectedPriceList: priceList }))
    const { HelperSettings, SceneSale } = getState()
    // The buttons of an open category show the prices of the list.
    if (HelperSettings.general.saleModel === 'SALEMODEL_CATEGORIZED' && SceneSale.selectedCategory) {
      await dispatch(selectCategory(SceneSale.selectedCategory))
    }
    const goOn = continuation
    continuation = null
    await goOn?.(priceList)
  }
}
