/** Looking a product up by its name during a sale, and the price consultation. */

import type { AppThunk } from '@/core/store'
import { parseNumber } from '@/helper/Function/numbers'
import { sleep } from '@/helper/Function/sleep'
import { isValidItemQuantity } from '@/payment/pricing/itemLimits'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isNameSearchByHotkeyOnly, showKeyWithoutFunction } from '@/sale/input/hotkeyRules'
import type { KeyPress, StatusKeys } from '@/sale/input/keyPress'
import { INVALID_QUANTITY } from '@/sale/input/refusals'
import { selectSearchResultOnce } from '@/sale/input/selectSearchResultOnce'
import { leavePriceConsult, startNewPriceConsult } from '@/sale/item/priceConsult'
import { closeProductSearch, runProductSearch } from '@/sale/item/runProductSearch'
import { searchProductsByCodePrefix } from '@/sale/item/searchProductsByCodePrefix'
import { searchProductsByName } from '@/sale/item/searchProductsByName'
import { lineFields, setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { FoundProduct } from '@/type/SceneSale'
import {
  SALEMODEL_CATEGORIZED,
  SALEMODEL_PRICECHECKER,
  SALEMODEL_TRADITIONAL,
  STATUS_SEARCHING_PRODUCT,
  STATUS_SEARCHING_PRODUCT_CONSULTING,
  STATUS_WAITING_CONSULT_PRICE,
} from '@/type/sale'
import { clearRule, isLetterOrDigit, listRules } from './textEntry'

const CODE_SEARCH_DELAY_MS = 250
/**
 * A second pause after the answer, during which another key can still make it stale. An answer for
 * a code thus takes at least 350 ms.
 */
const CODE_RESULT_DELAY_MS = 100

/** What the last letter is looking for: an Enter that comes before the answer means the products of that answer. */
const nameSearch: { running: Promise<void> | null } = { running: null }

/** The consultation between two keys: late answers and the Enter before the next search are told apart by it. */
const consult = { isConfirmed: false, search: {}, running: null as Promise<unknown> | null }

const isPriceChecker = ({ settings }: KeyPress) => settings.general.saleModel === SALEMODEL_PRICECHECKER
/**
 * A key without a character gives an empty string, and includes('') is true for any text. The
 * underscore stands in for it because it is not among the accepted characters.
 */
const isSearchCharacter = (press: KeyPress) => isLetterOrDigit(press) || ' -.'.includes(press.character || '_')
const isConsultCharacter = (press: KeyPress) => isLetterOrDigit(press) || ' -.,*'.includes(press.character || '_')

export const PRODUCT_SEARCH_KEYS: StatusKeys = {
  [STATUS_SEARCHING_PRODUCT]: [
    { key: 'CANCEL', act: () => closeProductSearch() },
    {
      key: 'CLEAR',
      when: ({ line }) => line !== '',
      // Deleting the only letter closes the search; "ab" searches again for "a".
      act: ({ line }) => (line.length > 1 ? searchByName(line.slice(0, -1)) : closeProductSearch()),
    },
    { key: 'CONFIRM', act: addSelectedResult },
    ...listRules('searchProductSelectedIndex', sale => sale.searchProductResult),
    { key: isSearchCharacter, act: ({ line, character }) => searchByName(line + character) },
  ],
  [STATUS_WAITING_CONSULT_PRICE]: [
    {
      key: isConsultCharacter,
      // A release by another user covers one look-up. Once it has been used, the next character
      // asks for a new one instead of starting a search.
      when: ({ sale }) => sale.priceConsultReleasedBy !== null && sale.priceConsultUsed,
      act: () => consultAnew(),
    },
    { key: 'CANCEL', act: leaveConsult },
    clearRule(),
    { key: isLetterOrDigit, act: startConsultSearch },
  ],
  [STATUS_SEARCHING_PRODUCT_CONSULTING]: [{ key: () => true, act: pressInConsultation }],
}

function searchByName(text: string): AppThunk<Promise<void>> {
  return dispatch => {
    // runProductSearch gets no text as an argument, so the line has to be set before it starts.
    dispatch(setInteractiveHuman(text))
    nameSearch.running = dispatch(runProductSearch())
    return nameSearch.running
  }
}

function addSelectedResult(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Waits for the search of the last letter, so that a quick Enter does not pick from the
    // previous list. allSettled accepts null and does not throw when the search failed.
    await Promise.allSettled([nameSearch.running])
    // Read after the wait, because the search may have been closed or have brought other products
    // meanwhile. Without a selection the index is -1, which finds no product.
    const { saleStatus, searchProductResult: found, searchProductSelectedIndex: index } = getState().SceneSale
    const product = found[index ?? -1]
    if (saleStatus !== STATUS_SEARCHING_PRODUCT || !product) return
    dispatch(setInteractiveHuman(''))
    await dispatch(selectSearchResultOnce(product))
  }
}

/** Forgets what was confirmed and what is still being looked for. */
function startOver() {
  // Searches compare this object by identity, so a new one makes the running search stale and its
  // answer is dropped.
  Object.assign(consult, { isConfirmed: false, search: {} })
}

function consultAnew(): AppThunk<Promise<void>> {
  startOver()
  return startNewPriceConsult()
}

function leaveConsult(press: KeyPress): AppThunk<Promise<void>> {
  startOver()
  return isPriceChecker(press) ? resetSaleState() : leavePriceConsult()
}

function startConsultSearch(press: KeyPress): AppThunk<Promise<void>> {
  const text = press.line + press.character
  // Compared with null so that a 0 counts as a digit and is not refused as a letter.
  const isCode = parseNumber(text) !== null
  if (!isCode && isNameSearchByHotkeyOnly(press.settings)) return showKeyWithoutFunction()
  return dispatch => {
    // A digit always starts a fresh code.
    const line = parseNumber(text) ? lineFields('') : {}
    dispatch(updateSaleReducer({ saleStatus: STATUS_SEARCHING_PRODUCT_CONSULTING, ...line }))
    // Without this an Enter left from before would make the repeated key count as the first one of
    // a new text.
    consult.isConfirmed = false
    return dispatch(press.again())
  }
}

function pressInConsultation(press: KeyPress): AppThunk<unknown> | undefined {
  const { actions, sale, settings } = press
  // The old value has to be read before this press overwrites it. After "3*101" and Enter, a 1 is
  // fresh text and the line becomes "1"; a second Enter is not fresh and keeps the line.
  const followsConfirm = consult.isConfirmed
  consult.isConfirmed = actions.includes('CONFIRM')
  const isFreshText = followsConfirm && !consult.isConfirmed
  if (isFreshText && sale.priceConsultReleasedBy && !actions.includes('CANCEL') && isConsultCharacter(press)) {
    return consultAnew()
  }
  const line = isFreshText ? '' : press.line

  if (actions.includes('CANCEL')) return leaveConsult(press)
  // The touch grid has a search field of its own.
  if (settings.general.saleModel === SALEMODEL_CATEGORIZED) return undefined
  if (actions.includes('CLEAR')) return line ? readConsultLine(press, line.slice(0, -1)) : undefined
  // Borrows the list rules of the name search, matched by action, so that moving through the
  // results works the same way in both.
  const move = listRules('searchProductSelectedIndex', ({ searchProductResult }) => searchProductResult).find(
    ({ key }) => actions.some(action => action === key),
  )
  if (move) return move.act(press)
  if (isConsultCharacter(press)) return typeInConsultation(press, line + press.character)
  if (actions.includes('CONFIRM')) return takeConsultedProduct(press)
  return undefined
}

function typeInConsultation(press: KeyPress, line: string): AppThunk<unknown> {
  const { text } = splitConsultLine(line)
  // "3*" is not a number, yet it has to pass where letters do not search, because its code is
  // still to come.
  const isQuantityOnly = /^[\d,.\s]+\*\s*$/.test(line)
  if (parseNumber(text) === null && !isQuantityOnly && isNameSearchByHotkeyOnly(press.settings)) {
    return showKeyWithoutFunction()
  }
  return readConsultLine(press, line)
}

/**
 * Enter on a result of the text that it ends: the price checker shows it; at the counter it may enter the sale. There a
 * scanner's Enter only looks the product up.
 */
function takeConsultedProduct(press: KeyPress): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Both are remembered before the wait. If the line changes meanwhile, consult.search is
    // another object and this Enter is dropped instead of taking a product of the newer text.
    const { search, running } = consult
    await Promise.allSettled([running])
    const { saleStatus, searchProductResult, searchProductSelectedIndex } = getState().SceneSale
    if (consult.search !== search || saleStatus !== STATUS_SEARCHING_PRODUCT_CONSULTING) return
    const product = searchProductResult[searchProductSelectedIndex ?? -1]
    if (!product) return
    if (isPriceChecker(press)) return dispatch(resetSaleState({ product }))
    const { saleModel, allowInsertProductOnPriceConsult } = press.settings.general
    const maySell = allowInsertProductOnPriceConsult && saleModel === SALEMODEL_TRADITIONAL && !press.scannedCode
    if (maySell) await dispatch(selectSearchResultOnce(product))
  }
}

/** "3*789" asks what three of 789 cost. */
function splitConsultLine(line: string): { quantity: number; text: string } {
  const [before = '', after = ''] = line.split('*').map(part => part.trim())
  const quantity = parseNumber(before)
  // "3*789" gives 3 and "789". With nothing behind the asterisk, or no number before it, the whole
  // line is the text and the quantity is 1.
  return quantity !== null && after ? { quantity, text: after } : { quantity: 1, text: line }
}

function readConsultLine(press: KeyPress, line: string): AppThunk<unknown> {
  const { quantity, text } = splitConsultLine(line)
  const search = {}
  // Replaced on each change of the line, even when nothing will be searched, so that an answer for
  // the earlier text cannot appear.
  consult.search = search

  if (isPriceChecker(press) && !isValidItemQuantity(quantity)) {
    return updateSaleReducer({
      interactiveError: INVALID_QUANTITY,
      searchProductResult: [],
      searchProductSelectedIndex: null,
      searchQuantity: 1,
      ...lineFields(''),
    })
  }
  if (!text) return updateSaleReducer({ saleStatus: STATUS_WAITING_CONSULT_PRICE, ...lineFields('') })

  const find: AppThunk<Promise<void>> = async dispatch => {
    dispatch(setInteractiveHuman(line))
    const isStale = () => consult.search !== search
    const found = parseNumber(text) ? await searchByCode(text, isStale) : await searchProductsByName(text)
    // False means that the code search was given up. An empty list is an answer and goes on, to
    // clear the earlier results.
    if (isStale() || !found) return
    // priceConsultUsed is set only when something was found, so a search without result does not
    // use up a supervisor's release.
    dispatch(
      updateSaleReducer({
        searchProductResult: found,
        searchProductSelectedIndex: found.length ? 0 : null,
        searchQuantity: quantity,
        ...(found.length && { priceConsultUsed: true }),
        // The price of the last product would pass for that of the one in the customer's hand.
        ...(isPriceChecker(press) && found.length === 0 && { product: null }),
      }),
    )
  }
  return dispatch => {
    // Kept so that takeConsultedProduct can wait for this answer.
    consult.running = dispatch(find)
    return consult.running
  }
}

/** Fast typing searches only its last code. */
async function searchByCode(code: string, isStale: () => boolean): Promise<FoundProduct[] | false> {
  // Each key makes the search before it stale. When 1, 0 and 1 follow each other within 250 ms,
  // only 101 is looked up.
  await sleep(CODE_SEARCH_DELAY_MS)
  if (isStale()) return false
  const found = await searchProductsByCodePrefix(code, isStale)
  await sleep(CODE_RESULT_DELAY_MS)
  return found
}
