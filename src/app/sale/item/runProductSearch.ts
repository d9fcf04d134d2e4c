import type { EntrySource } from '@/core/keyboard/scanDetector'
import type { AppThunk } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { SALEMODEL_CATEGORIZED, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { countRowsInView } from './countRowsInView'
import { enterCode } from './enterCode'
import { isPriceConsultStatus } from './isPriceConsultStatus'
import { readTypedCode } from './readTypedCode'
import { readAheadOfTyping, type SearchOptions, searchProductsByName } from './searchProductsByName'

/** As many as the touch counter shows without scrolling. */
const TILES_IN_VIEW = 24
/** The others follow when no further letter has come for so long. */
const TYPING_PAUSE_MS = 200
/** The list that was just found comes to the screen first. */
const PAINTING_MS = 30

/** Only the newest search writes its results; null while no search counts. */
const search: { token: symbol | null } = { token: null }

/**
 * The search box: a code, a quantity times a code, or words of a name. Without a text it takes the input line; codes
 * are read only when Enter ended the text, at `readAt`.
 */
export function runProductSearch(
  text: string | null = null,
  allowCode = false,
  entrySource: EntrySource = 'typed',
  readAt?: number,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const token = Symbol('product search')
    search.token = token
    const { saleStatus, interactiveHumanIn } = getState().SceneSale
    const typed = text ?? interactiveHumanIn

    const typedCode = allowCode && !isPriceConsultStatus(saleStatus) ? readTypedCode(typed) : null
    if (typedCode) {
      await dispatch(enterCode(typedCode.code, { entrySource, quantity: typedCode.quantity, readAt }))
      return
    }

    // At each letter no more is read and drawn than the counter shows.
    const isTouch = getState().HelperSettings.general.saleModel === SALEMODEL_CATEGORIZED
    const view = { limit: isTouch ? TILES_IN_VIEW : countRowsInView(), withCodes: !isTouch }
    const products = await searchProductsByName(typed, view)
    if (products === false || search.token !== token) return
    dispatch(
      updateSaleReducer({
        selectedCategory: null,
        searchProductResult: products,
        searchProductSelectedIndex: products.length ? 0 : null,
        ...(products.length > 0 && isPriceConsultStatus(getState().SceneSale.saleStatus) && { priceConsultUsed: true }),
      }),
    )
    sleep(PAINTING_MS)
      .then(() => readAheadOfTyping(typed, view))
      .catch(() => {}) // The next letter reads them again, and tells when it cannot.
    if (products.length < view.limit) return
    const isCurrent = () => search.token === token && getState().SceneSale.searchProductResult === products
    dispatch(completeList(typed, view, isCurrent)).catch(error =>
      console.error('Erro ao completar a busca de produtos:', error),
    )
  }
}

/** Adds the products below the first screenful, unless the operator has typed on or chosen one. */
function completeList(
  text: string,
  { limit, ...view }: Required<SearchOptions>,
  isCurrent: () => boolean,
): AppThunk<Promise<void>> {
  return async dispatch => {
    await sleep(TYPING_PAUSE_MS)
    const products = isCurrent() && (await searchProductsByName(text, view))
    if (products && products.length > limit && isCurrent()) {
      dispatch(updateSaleReducer({ searchProductResult: products }))
    }
  }
}

/** What still runs shows nothing any more. */
export function forgetRunningSearch(): void {
  search.token = null
}

/** Leaves the search. */
export function closeProductSearch(): AppThunk<Promise<void>> {
  return async dispatch => {
    forgetRunningSearch()
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PRODUCT,
        searchProductResult: [],
        searchProductSelectedIndex: null,
        interactiveHumanIn: '',
        interactiveHumanOut: '',
      }),
    )
  }
}
