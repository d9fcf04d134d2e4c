/** Presales and service orders: managing them, and typing which one is meant. */

import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { isMasculineWord } from '@/helper/Function/text'
import { cancelSelectedPreSale } from '@/order/presale/deletePreSale'
import { insertPreSale } from '@/order/presale/insertPreSale'
import { loadPreSale } from '@/order/presale/loadPreSale'
import { printPreSale } from '@/order/presale/printPreSale'
import { printBillToPay } from '@/order/presale/savePreSale'
import { setPreSalePlace } from '@/order/presale/setPreSalePlace'
import { togglePreSaleSurchargeWaiver } from '@/order/presale/togglePreSaleSurchargeWaiver'
import { loadServiceOrder } from '@/order/serviceOrder/loadServiceOrder'
import { cancelServiceOrderEntry } from '@/order/serviceOrder/serviceOrderEntry'
import { openDeliveryCustomerSearch } from '@/payment/customer/openDeliveryCustomerSearch'
import { startDocumentCancellation } from '@/sale/engine/document/startDocumentCancellation'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isHotkeyAvailable } from '@/sale/input/actionGroups'
import { describePreSaleDeletion } from '@/sale/input/cancellations'
import { SERVICE_ORDER_CODE_LENGTH } from '@/sale/input/entryLengths'
import type { KeyPress, KeyRule, StatusKeys } from '@/sale/input/keyPress'
import { enterPriceConsult } from '@/sale/item/priceConsult'
import { lineFields, setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PreSale } from '@/type/SceneSale'
import {
  PRESALETYPE_DEFAULT,
  PRESALETYPE_DELIVERY,
  SALEMODEL_SELFCHECKOUT,
  STATUS_CONFIRMING_EXIT,
  STATUS_CONFIRMING_PRESALE_DELETION,
  STATUS_LISTING_PRESALES,
  STATUS_MANAGING_PRESALE,
  STATUS_WAITING_PRESALE_IDENTIFICATOR,
  STATUS_WAITING_PRESALE_PLACE,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_SERVICE_ORDER_CODE,
} from '@/type/sale'
import { askToReprintDocument, managePreSales, SEND_TO_PRODUCTION_RULE } from './commonCommands'
import { cardOperationRules } from './tefClient'
import { clearRule, isDigit, isLetterOrDigit, typeRule } from './textEntry'

/**
 * In the manager this means a highlighted presale, in the identification status an open one; both
 * live in the same field, which is why the field is cleared when moving between the two.
 */
const hasPreSale = ({ sale }: KeyPress) => sale.selectedPreSale !== null

/**
 * Turns an action on a presale into a rule's act. With none selected it returns undefined, which
 * pressInStatus treats as nothing to dispatch.
 */
const withSelected =
  (act: (preSale: PreSale) => AppThunk<unknown>) =>
  ({ sale }: KeyPress) =>
    sale.selectedPreSale ? act(sale.selectedPreSale) : undefined

/**
 * The rule functions are called while this table is built, and managerRules uses hasPreSale and
 * withSelected at once, so both constants must be declared above it. In the text entries Confirm
 * on an empty line does nothing. Cancel in the service order entry takes two presses once
 * something is typed: the first empties the line, the second leaves.
 */
export const PRESALE_KEYS: StatusKeys = {
  [STATUS_MANAGING_PRESALE]: managerRules(),
  [STATUS_CONFIRMING_PRESALE_DELETION]: [
    { key: 'CONFIRM', act: () => confirmPreSaleDeletion() },
    { key: 'CANCEL', act: () => backToManager() },
  ],
  [STATUS_LISTING_PRESALES]: [
    { key: 'CANCEL', act: ({ backStatus }) => updateSaleReducer({ saleStatus: backStatus }) },
    clearRule(),
    { key: 'CONFIRM', act: ({ line }) => (line ? openListedPreSale(line) : undefined) },
    typeRule(isLetterOrDigit),
  ],
  [STATUS_WAITING_PRESALE_IDENTIFICATOR]: identificatorRules(),
  [STATUS_WAITING_PRESALE_PLACE]: [
    { key: 'CANCEL', act: () => updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }) },
    clearRule(),
    { key: 'CONFIRM', act: ({ line }) => (line ? setPreSalePlace(line) : undefined) },
    typeRule(isDigit),
  ],
  [STATUS_WAITING_SERVICE_ORDER_CODE]: [
    { key: 'CANCEL', act: ({ line }) => (line ? setInteractiveHuman('') : cancelServiceOrderEntry()) },
    clearRule(),
    { key: 'CONFIRM', act: ({ line }) => (line ? loadServiceOrder(line) : undefined) },
    typeRule(isDigit, { maxLength: SERVICE_ORDER_CODE_LENGTH }),
  ],
}

function managerRules(): KeyRule[] {
  return [
    {
      key: 'CANCEL',
      // The selection is dropped together with the list. If it stayed, the product entry would
      // start with a presale that was only highlighted here, never loaded.
      act: () =>
        updateSaleReducer({
          saleStatus: STATUS_WAITING_PRODUCT,
          selectedPreSale: null,
          preSaleList: [],
          preSaleType: null,
        }),
    },
    { key: 'CONFIRM', when: hasPreSale, act: withSelected(preSale => loadPreSale(preSale)) },
    {
      key: 'START_PRESALE',
      // Deliveries begin with the customer instead of an identifier. For the others the
      // highlighted presale is deselected, or the identification status would take it for an open
      // one, print its bill and hide the presale manager.
      act: ({ sale }) =>
        sale.preSaleType === PRESALETYPE_DELIVERY
          ? openDeliveryCustomerSearch()
          : updateSaleReducer({ saleStatus: STATUS_WAITING_PRESALE_IDENTIFICATOR, selectedPreSale: null }),
    },
    { key: 'CANCEL_SALE', when: hasPreSale, act: askToDeletePreSale },
    {
      key: 'REPRINT_SALE',
      when: hasPreSale,
      act: withSelected(({ idpresale }) => printPreSale(idpresale)),
    },
    {
      key: 'WAIVE_TEN_PERCENT_SURCHARGE',
      when: press => hasPreSale(press) && isHotkeyAvailable('WAIVE_TEN_PERCENT_SURCHARGE'),
      act: () => togglePreSaleSurchargeWaiver(),
    },
    { key: 'MOVE_DOWN', when: hasPreSale, act: press => selectNeighbour(press, 1) },
    { key: 'MOVE_UP', when: hasPreSale, act: press => selectNeighbour(press, -1) },
  ]
}

/**
 * Moves within the filtered list and stops at its ends. With three presales and the last selected,
 * a step of 1 reads index 3, finds nothing and leaves the selection alone.
 */
function selectNeighbour({ sale }: KeyPress, step: number) {
  const index = sale.preSaleListFiltered.findIndex(({ idpresale }) => idpresale === sale.selectedPreSale?.idpresale)
  // A selection that isn't in the filtered list gives -1. Without this check a step of 1 would
  // turn that into 0 and jump to the first presale.
  const selectedPreSale = index < 0 ? undefined : sale.preSaleListFiltered[index + step]
  return selectedPreSale && updateSaleReducer({ selectedPreSale })
}

/** A supervisor's badge has already said yes; whoever typed a login is asked once more. */
function askToDeletePreSale({ sale }: KeyPress): AppThunk {
  return dispatch => {
    dispatch(
      askPermission(
        'can_delete_presale',
        (preSaleDeletionPermissionUser, { scanned }) => {
          // The user has to be in the state before the deletion is confirmed, because
          // confirmPreSaleDeletion reads it from there, both after a scan and after the extra
          // question.
          dispatch(updateSaleReducer({ saleStatus: STATUS_CONFIRMING_PRESALE_DELETION, preSaleDeletionPermissionUser }))
          if (scanned) dispatch(confirmPreSaleDeletion())
        },
        () => {},
        describePreSaleDeletion(sale),
      ),
    )
  }
}

/** Deletes the presale in the name of whoever allowed it, and goes back to the others of its kind. */
function confirmPreSaleDeletion(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Both values are taken before the deletion, so the type can be put back afterwards whatever
    // the deletion does to the state. The manager needs it to tell deliveries from other presales
    // when a new one is started.
    const { preSaleDeletionPermissionUser, preSaleType } = getState().SceneSale
    await dispatch(cancelSelectedPreSale(preSaleDeletionPermissionUser))
    dispatch(updateSaleReducer({ preSaleType }))
    dispatch(backToManager())
  }
}

/**
 * Also the way out when the question is declined. The permission is cleared each time, so a later
 * deletion can't go out under the name of whoever allowed an earlier one.
 */
function backToManager(): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_MANAGING_PRESALE, preSaleDeletionPermissionUser: null })
}

function openListedPreSale(line: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { filteredPreSaleList, preSaleTerm } = getState().SceneSale
    // The identifier must match in full: "12" finds neither "012" nor "123". If two presales share
    // one, the first in the list is opened.
    const preSale = filteredPreSaleList.find(({ identificator }) => identificator === line)
    // Emptied before the outcome is acted on, so after a miss the next identifier starts on a
    // clean line.
    dispatch(setInteractiveHuman(''))
    if (preSale) {
      await dispatch(loadPreSale(preSale, true))
      return
    }
    // The ending agrees with the configured term: where isMasculineWord says no to "Comanda", the
    // message reads "Comanda não encontrada".
    const interactiveError = `${preSaleTerm} não ${isMasculineWord(preSaleTerm) ? 'encontrado' : 'encontrada'}`
    dispatch(updateSaleReducer({ interactiveError }))
  }
}

/** Where a shop sells on comandas only this is the first question of a sale, so the keys of an empty sale work here. */
function identificatorRules(): KeyRule[] {
  // The two REPRINT_SALE rules rely on their order: with an open presale its bill is printed, and
  // only without one does the key offer to reprint a document. Cancelling from here is limited to
  // a sale without products.
  return [
    { key: 'BACK_TO_HOME', act: () => updateSaleReducer({ saleStatus: STATUS_CONFIRMING_EXIT }) },
    { key: 'CANCEL', act: leaveIdentificator },
    clearRule(),
    { key: 'CONFIRM', act: ({ line }) => (line ? startPreSale(line) : undefined) },
    { key: 'REPRINT_SALE', when: hasPreSale, act: () => printBillToPay() },
    { key: 'REPRINT_SALE', act: () => askToReprintDocument() },
    SEND_TO_PRODUCTION_RULE,
    { key: 'CANCEL_SALE', when: ({ sale }) => sale.productList.length === 0, act: () => startDocumentCancellation() },
    ...cardOperationRules(),
    {
      // The list selects presales, and the open one would lose its lines.
      key: 'MANAGE_PRESALE_DEFAULT',
      when: press => !hasPreSale(press),
      act: () => managePreSales(PRESALETYPE_DEFAULT),
    },
    {
      key: 'CONSULT_PRICE',
      when: ({ settings }) => settings.general.saleModel !== SALEMODEL_SELFCHECKOUT,
      act: () => enterPriceConsult(),
    },
    typeRule(isLetterOrDigit),
  ]
}

/**
 * Typed text is always cleared first, without leaving. On an empty line, a shop that works only
 * with presales stays here as long as there is neither an open presale nor a product, since there
 * is nothing to go back to.
 */
function leaveIdentificator(press: KeyPress) {
  const { line, sale, settings, backStatus } = press
  const hasBill = hasPreSale(press) || sale.productList.length > 0
  const isOnlyQuestion = settings.presale.keepOnlyPreSaleWorking && !hasBill
  if (line || isOnlyQuestion) return setInteractiveHuman('')
  // When the status to return to is this very one, setting it again would lead nowhere, so the
  // sale is reset instead.
  return backStatus === STATUS_WAITING_PRESALE_IDENTIFICATOR
    ? resetSaleState()
    : updateSaleReducer({ saleStatus: backStatus })
}

function startPreSale(preSaleIdentificator: string): AppThunk<Promise<void>> {
  return dispatch => {
    // The identifier is stored before insertPreSale runs, which gets no argument, and the line is
    // emptied in the same update.
    dispatch(updateSaleReducer({ preSaleIdentificator, ...lineFields('') }))
    return dispatch(insertPreSale())
  }
}
