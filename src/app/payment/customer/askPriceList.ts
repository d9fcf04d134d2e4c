import type { AppThunk } from '@/core/store'
import { selectCategory } from '@/sale/engine/list/categories'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PriceListRecord } from '@/type/database'

type PriceListContinuation = (priceList: PriceListRecord) => unknown

/** What waits for the operator's choice. */
const getQuestion = defineSaleMemory(() => ({ continuation: null as PriceListContinuation | null, wasAsked: false }))

/** Asks for the price list of the sale and goes on with the one chosen. */
export function askPriceList(onSelected: PriceListContinuation): AppThunk {
  return (dispatch, getState) => {
    Object.assign(getQuestion(getState), { continuation: onSelected, wasAsked: true })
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
    const question = getQuestion(getState)
    const goOn = question.continuation
    question.continuation = null
    if (goOn) await goOn(priceList)
    // After a restart the question stands again, but the product that waited for it is forgotten.
    else if (!question.wasAsked) dispatch(updateSaleReducer({ saleStatus: 'STATUS_WAITING_PRODUCT' }))
  }
}
