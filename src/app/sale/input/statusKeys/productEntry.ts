/** The sale waits for a product: where every key of the counter has its place. */

import { openCashierMovement } from '@/cashier/movement/openCashierMovement'
import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { isDecimalSeparatorKey, parseInputValue } from '@/core/valueGetter/rawInput'
import { isNfeOnDemandEnabled } from '@/fiscal/rules/documentModel'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { isNumeric, parseNumber } from '@/helper/Function/numbers'
import { isFidelityOrVipActive } from '@/helper/Function/settings/loyaltySettings'
import { loadCustomerLastPurchases } from '@/order/customerOrder/customerLastPurchases'
import { openCustomerOrders } from '@/order/customerOrder/customerOrderViews'
import { insertPreSale } from '@/order/presale/insertPreSale'
import { hasServiceOrderSeller, isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { startServiceOrderLoad } from '@/order/serviceOrder/serviceOrderEntry'
import { isComboItem } from '@/payment/pricing/comboLines'
import { isValidItemQuantity } from '@/payment/pricing/itemLimits'
import { identifyFidelityCustomer } from '@/sale/engine/customer/promotionCpfCnpj'
import { toggleNfeRequest } from '@/sale/engine/customer/toggleNfeRequest'
import { putPreSaleAway } from '@/sale/engine/document/savePreSaleAndReset'
import { searchDocuments } from '@/sale/engine/document/searchDocuments'
import { startDocumentCancellation } from '@/sale/engine/document/startDocumentCancellation'
import { askLineEdit } from '@/sale/engine/line/askLineEdit'
import { selectNextLine, selectPreviousLine } from '@/sale/engine/line/selectLine'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { canBePutAside, isHotkeyAvailable } from '@/sale/input/actionGroups'
import { confirmOpenSaleCancellation, startPreviousSaleCancellation } from '@/sale/input/cancellations'
import { finishSale } from '@/sale/input/finishSale'
import { isNameSearchByHotkeyOnly, showKeyWithoutFunction } from '@/sale/input/hotkeyRules'
import type { KeyPress, KeyRule, StatusKeys } from '@/sale/input/keyPress'
import {
  FROM_SERVICE_ORDER,
  INVALID_QUANTITY,
  PART_OF_COMBO,
  SELECT_A_LINE,
  SELLER_FROM_SERVICE_ORDER,
  WAIT_FOR_PRODUCT,
} from '@/sale/input/refusals'
import { savePreSaleOrAskPriority } from '@/sale/input/savePreSaleOrAskPriority'
import { enterCode } from '@/sale/item/enterCode'
import { enterPriceConsult } from '@/sale/item/priceConsult'
import { isScanQueueBusy } from '@/sale/item/scanQueue'
import { lineFields, setInteractiveHuman } from '@/sale/state/inputLine'
import { canCancelOpenSale, hasProductSurcharge, isSaleEmpty, lacksPreSale } from '@/sale/state/salePredicates'
import { sendScanDiagnostic } from '@/sale/state/scanDiagnostics'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { synchronizeFromShortcut } from '@/sync/manualSynchronization'
import {
  ACTIVEPANEL_SELECTION,
  OPERATION_SALE,
  OPERATION_SALE_RETURN,
  PRESALETYPE_DEFAULT,
  PRESALETYPE_DELIVERY,
  PRESALETYPE_ERP,
  PRESALETYPE_WAIT,
  SALEMODEL_CATEGORIZED,
  SALEMODEL_SELFCHECKOUT,
  STATUS_CANCELLING_PRODUCT,
  STATUS_CONFIRMING_EXIT,
  STATUS_CREATING_CUSTOMER,
  STATUS_SEARCHING_CUSTOMER,
  STATUS_SEARCHING_DOCUMENT_RETURN,
  STATUS_SEARCHING_PRODUCT,
  STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT,
  STATUS_WAITING_PRESALE_IDENTIFICATOR,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION,
  STATUS_WAITING_PRODUCT_NOTE_SELECTION,
  STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION,
  STATUS_WAITING_PRODUCT_TOTAL_VALUE,
  STATUS_WAITING_SALE_NOTE,
  STATUS_WAITING_USER_SELLER,
} from '@/type/sale'
import {
  askCashDrawer,
  askSaleSurcharge,
  askToRecoverCancelledSale,
  askToReprintDocument,
  BILL_BUDGET_RULE,
  informCpfCnpj,
  isTraditional,
  managePreSales,
  SEND_TO_PRODUCTION_RULE,
  searchDocumentToReload,
  switchOperation,
} from './commonCommands'
import { cardOperationRules } from './tefClient'
import { isLetterOrDigit } from './textEntry'

/**
 * These small predicates must stay above PRODUCT_ENTRY_KEYS. Some of them, such as hasLines and
 * isEmpty, are read as values while the list is being built, and a const read before its
 * declaration throws.
 */
const isReturn = ({ sale }: KeyPress) => sale.operation === OPERATION_SALE_RETURN
const isDelivery = ({ sale }: KeyPress) => sale.preSaleType === PRESALETYPE_DELIVERY
/**
 * Counts each entry of productList, and an entry can be a cancelled line, as the check in editLine
 * shows. A sale whose two lines were both cancelled but are still listed has lines here.
 */
const hasLines = ({ sale }: KeyPress) => sale.productList.length > 0
const isEmpty = ({ sale }: KeyPress) => isSaleEmpty(sale)
/**
 * Hands on the setting itself. canWait wraps the result in Boolean to keep its own return type.
 */
const usesWaitingSales = ({ settings }: KeyPress) => settings.waitsale.active

/**
 * The list is built once, when the module loads. Whatever can change later, such as settings,
 * hotkeys or the sale, has to be read inside when or act and not while the list is put together.
 */
export const PRODUCT_ENTRY_KEYS: StatusKeys = { [STATUS_WAITING_PRODUCT]: productEntryRules() }

/**
 * CANCEL, CONFIRM, REPRINT_SALE, CANCEL_SALE and SAVE_PRESALE each have two rules, with the more
 * special case written first; keep that order when adding one. The typing rule at the end has a
 * predicate in place of a key name and takes the characters that build the code line.
 */
function productEntryRules(): KeyRule[] {
  return [
    {
      // A new sale: the customer who was just registered is not the next comanda's guest.
      key: 'CANCEL',
      // The reset needs both conditions. With a quantity of 3 waiting, or text on the line, the
      // plain CANCEL rule below drops only that and the sale stays as it is.
      when: press => lacksPreSale(press.settings, press.sale) && isNothingPending(press),
      // The arrow function matters: resetSaleState takes an optional object of sale fields, as the
      // price checker uses it with a product, so naming it directly as act would hand it the key
      // press.
      act: () => resetSaleState(),
    },
    { key: 'CANCEL', act: ({ line }) => dropPendingQuantity(line !== '') },
    { key: 'CLEAR', act: ({ line }) => (line ? setInteractiveHuman(line.slice(0, -1)) : dropPendingQuantity()) },
    { key: 'MULTIPLY_PRODUCT', act: takeQuantity },
    { key: 'SELL_BY_TOTAL_VALUE', when: press => isTraditional(press) && !isReturn(press), act: takeTotalValue },
    { key: 'CONFIRM', when: closesPreSale, act: savePreSaleOrAskPriority },
    { key: 'CONFIRM', act: confirmCode },
    { key: 'MOVE_DOWN', when: hasLines, act: selectNextLine },
    { key: 'MOVE_UP', when: hasLines, act: selectPreviousLine },
    {
      key: 'CANCEL_PRODUCT',
      when: hasLines,
      act: () => updateSaleReducer({ saleStatus: STATUS_CANCELLING_PRODUCT }),
    },
    {
      key: 'EDIT_PRODUCT',
      // Requiring lines keeps the fallback index of editLine, the last entry, from becoming -1.
      when: press => isTraditional(press) && !isReturn(press) && hasLines(press),
      act: editLine,
    },
    { key: 'CANCEL_OPEN_SALE', when: ({ sale }) => canCancelOpenSale(sale), act: confirmOpenSaleCancellation },
    {
      key: 'INFORM_SELLER',
      when: ({ settings }) => settings.general.activeSellerControl,
      // A seller who came with a service order cannot be replaced here: the operator sees a
      // message and the status does not change.
      act: ({ sale }) =>
        hasServiceOrderSeller(sale)
          ? updateSaleReducer({ interactiveError: SELLER_FROM_SERVICE_ORDER })
          : updateSaleReducer({ saleStatus: STATUS_WAITING_USER_SELLER }),
    },
    { key: 'FINISH_SALE', act: finishSale },
    { key: 'INFORM_CPF', when: press => !isDelivery(press), act: informCpfCnpj },
    {
      key: 'REQUEST_NFE',
      when: press => !isDelivery(press) && isNfeOnDemandEnabled(press.settings),
      act: toggleNfeRequest,
    },
    {
      key: 'INFORM_CPF_FIDELITY',
      when: ({ settings }) => isFidelityOrVipActive(settings),
      act: identifyFidelityCustomer,
    },
    {
      key: 'CONSULT_PRICE',
      when: ({ settings }) => settings.general.saleModel !== SALEMODEL_SELFCHECKOUT,
      act: () => enterPriceConsult(),
    },
    {
      key: 'PRODUCT_DISCOUNT',
      // The test sits in act and not in when, so the key still belongs to this rule on an empty
      // sale or a return and simply does nothing there.
      act: press =>
        hasLines(press) && !isReturn(press)
          ? updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION })
          : undefined,
    },
    {
      // Its key is also that of a delivery order's fee.
      key: 'PRODUCT_SURCHARGE',
      // Here the tests are in when, so that the rule does not claim the shared key while no
      // surcharge is possible.
      when: press => hasProductSurcharge(press.settings) && hasLines(press) && !isReturn(press),
      act: () => updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION }),
    },
    { key: 'REPRINT_SALE', when: ({ sale }) => sale.selectedPreSale !== null, act: printPreSaleForPayment },
    { key: 'REPRINT_SALE', act: () => askToReprintDocument() },
    SEND_TO_PRODUCTION_RULE,
    {
      key: 'CASHIER_MOVEMENT',
      when: ({ settings }) => settings.cashier.active,
      // A scanned code may still be on its way into the sale, so the cashier movement does not
      // open before the queue is idle.
      act: () =>
        isScanQueueBusy() ? updateSaleReducer({ interactiveError: WAIT_FOR_PRODUCT }) : openCashierMovement(),
    },
    BILL_BUDGET_RULE,
    {
      key: 'CANCEL_SALE',
      // Needs a selected comanda that is alone in the payment list. With two comandas in it this
      // rule does not apply, and the next one applies only to a sale without lines.
      when: ({ sale }) => sale.selectedPreSale !== null && sale.preSaleListForPayment.length === 1,
      act: startPreviousSaleCancellation,
    },
    { key: 'CANCEL_SALE', when: press => !hasLines(press), act: () => startDocumentCancellation() },
    { key: 'SAVE_PRESALE', when: canWait, act: saveAsWaitingSale },
    {
      key: 'SAVE_PRESALE',
      // Serves an open comanda that canWait turned down. A sale that carries a service order is
      // not saved this way.
      when: ({ sale }) => sale.selectedPreSale !== null && sale.serviceOrder === null,
      act: savePreSaleOrAskPriority,
    },
    {
      key: 'START_PRESALE',
      when: press => press.settings.presale.active && !isDelivery(press) && isHotkeyAvailable('START_PRESALE'),
      act: () => updateSaleReducer({ saleStatus: STATUS_WAITING_PRESALE_IDENTIFICATOR }),
    },
    { key: 'LOAD_SERVICE_ORDER', when: () => isHotkeyAvailable('LOAD_SERVICE_ORDER'), act: startServiceOrderLoad },
    {
      key: 'START_SALE_RETURN',
      when: press => press.settings.saleReturn.active && !hasLines(press),
      act: searchDocumentToReturn,
    },
    {
      key: 'LOCATE_LAST_SALE',
      when: press => press.settings.general.enableLocateLastSale && !hasLines(press),
      act: searchDocumentToReload,
    },
    {
      key: 'RECOVER_CANCELLED_SALE',
      when: press => press.settings.general.enableRecoverCancelledSale && !hasLines(press),
      act: askToRecoverCancelledSale,
    },
    {
      key: 'MANAGE_PRESALE_DEFAULT',
      // The four MANAGE_PRESALE rules differ in the setting that enables them and in the type
      // handed to managePreSales. The ERP list depends on externalControl and not on
      // presale.active, so it can be open while the default list is not.
      when: ({ settings }) => settings.presale.active && isHotkeyAvailable('MANAGE_PRESALE_DEFAULT'),
      act: () => managePreSales(PRESALETYPE_DEFAULT),
    },
    {
      key: 'MANAGE_PRESALE_ERP',
      when: ({ settings }) => settings.presale.externalControl && isHotkeyAvailable('MANAGE_PRESALE_ERP'),
      act: () => managePreSales(PRESALETYPE_ERP),
    },
    {
      key: 'MANAGE_PRESALE_DELIVERY',
      when: ({ settings }) => settings.delivery.active && isHotkeyAvailable('MANAGE_PRESALE_DELIVERY'),
      act: () => managePreSales(PRESALETYPE_DELIVERY),
    },
    {
      key: 'MANAGE_PRESALE_WAIT',
      when: press => usesWaitingSales(press) && isHotkeyAvailable('MANAGE_PRESALE_WAIT'),
      act: () => managePreSales(PRESALETYPE_WAIT),
    },
    {
      key: 'INFORM_NOTE',
      // A delivery order takes a note even when enableDocumentNote is off, as long as delivery
      // itself is active; other sales depend on that setting.
      when: press => press.settings.general.enableDocumentNote || (press.settings.delivery.active && isDelivery(press)),
      act: () => updateSaleReducer({ saleStatus: STATUS_WAITING_SALE_NOTE }),
    },
    {
      key: 'INFORM_PRODUCT_NOTE',
      when: () => isHotkeyAvailable('INFORM_PRODUCT_NOTE'),
      act: () => updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT_NOTE_SELECTION }),
    },
    ...cardOperationRules(),
    {
      key: 'CUSTOMER_BILL_PAYMENT',
      // The finance settings may be absent; Boolean turns the resulting undefined into false.
      when: press => Boolean(press.settings.finance?.active) && press.settings.covenant.active && !hasLines(press),
      // The inner call only prepares what is to be dispatched. openCustomerAccount dispatches it,
      // at once or after the permission was granted, so the status does not change for an operator
      // who is refused.
      act: () => openCustomerAccount(updateSaleReducer({ saleStatus: STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT })),
    },
    {
      key: 'CUSTOMER_ORDER',
      // Asks for the sale operation by name instead of only excluding returns, so other operations
      // are shut out as well.
      when: press => press.settings.customerOrder.active && !hasLines(press) && press.sale.operation === OPERATION_SALE,
      act: () => openCustomerAccount(openCustomerOrders()),
    },
    { key: 'BACK_TO_HOME', when: isEmpty, act: () => updateSaleReducer({ saleStatus: STATUS_CONFIRMING_EXIT }) },
    {
      key: 'SWITCH_TO_BUDGET',
      when: press => press.settings.budget.active && !isDelivery(press) && press.sale.serviceOrder === null,
      act: switchOperation,
    },
    { key: 'OPEN_CASH_DRAWER', when: ({ settings }) => settings.printer.allowDrawerOpening, act: askCashDrawer },
    { key: 'SYNCHRONIZE', when: isEmpty, act: synchronizeFromShortcut },
    { key: 'CONSULT_CUSTOMER', act: () => updateSaleReducer({ saleStatus: STATUS_SEARCHING_CUSTOMER }) },
    {
      key: 'CREATE_CUSTOMER',
      when: ({ settings }) => settings.covenant.active,
      // The reason is set to null so that one left by an earlier opening does not accompany this
      // registration.
      act: () => updateSaleReducer({ saleStatus: STATUS_CREATING_CUSTOMER, createCustomerModalReason: null }),
    },
    { key: 'CUSTOMER_LAST_PURCHASES', act: loadCustomerLastPurchases },
    { key: 'APPLY_SURCHARGE', when: () => isHotkeyAvailable('APPLY_SURCHARGE'), act: askSaleSurcharge },
    {
      key: 'SEARCH_PRODUCT_BY_NAME',
      when: isTraditional,
      act: () => updateSaleReducer({ saleStatus: STATUS_SEARCHING_PRODUCT }),
    },
    { key: press => isLetterOrDigit(press) || continuesNumber(press), act: typeCode },
  ]
}

/** What the operator prepared for the next product is forgotten. */
function dropPendingQuantity(clearLine = false) {
  // The amount is cleared together with the user who allowed it, so that an old permission is not
  // kept for another amount. The line is emptied only on request: CANCEL asks for it when there is
  // text, while CLEAR gets here with an empty line. Spreading false adds no field.
  return updateSaleReducer({
    productQuantity: 1,
    productTotalValue: null,
    productTotalValuePermissionUser: null,
    ...(clearLine && lineFields('')),
  })
}

/** "3 *" before a code: the next product enters three times. */
function takeQuantity({ line }: KeyPress): AppThunk {
  // take works on the line as it was when the key was pressed, even if the permission is answered
  // later.
  return dispatch => {
    const take = () => {
      const quantity = parseNumber(line)
      // Text that is no number, and zero, end here without a message, and the line stays as typed.
      // A number outside the item limits gets the error below and loses its line.
      if (!quantity) return
      if (!isValidItemQuantity(quantity)) {
        dispatch(updateSaleReducer({ interactiveError: INVALID_QUANTITY, ...lineFields('') }))
        return
      }
      // The quantity is stored as text with a decimal point: "2,5" becomes "2.5". Quantity and
      // amount exclude each other, so the amount and its permission are cleared here, just as
      // takeTotalValue sets the quantity back to 1.
      dispatch(
        updateSaleReducer({
          productQuantity: line.replace(',', '.'),
          productTotalValue: null,
          productTotalValuePermissionUser: null,
          ...lineFields(''),
        }),
      )
    }
    // Parsing and refusals are part of the callback, so an operator without permission hears
    // nothing about the quantity.
    dispatch(askPermission('can_multiply_product', take))
  }
}

/** "10,00 of that": the next product is sold for an amount. */
function takeTotalValue({ line, settings }: KeyPress): AppThunk {
  return dispatch => {
    dispatch(
      askPermission('can_edit_product_on_sale', user => {
        // useCommaForCents decides how the typed digits are read as money, so the amount must not
        // be taken from the line with parseNumber.
        const { value } = parseInputValue(line, { useComma: settings.general.useCommaForCents })
        // A positive amount on the line is taken at once and remembers who allowed it. Otherwise
        // the sale moves to the status that waits for the amount, with no earlier amount left
        // over. The line is emptied in both cases.
        dispatch(
          updateSaleReducer({
            productQuantity: 1,
            ...lineFields(''),
            ...(value > 0
              ? { productTotalValue: value, productTotalValuePermissionUser: user }
              : {
                  saleStatus: STATUS_WAITING_PRODUCT_TOTAL_VALUE,
                  productTotalValue: null,
                  productTotalValuePermissionUser: null,
                }),
          }),
        )
      }),
    )
  }
}

function isNothingPending({ sale, line }: KeyPress): boolean {
  // productQuantity can be the number 1 or text such as "3" from takeQuantity, so it is parsed
  // before comparing. A value that cannot be read counts as 1.
  const isOne = (parseNumber(sale.productQuantity) ?? 1) === 1
  // A busy scan queue counts as pending too. Without that, CANCEL could reset the sale, or an
  // empty Enter close the comanda, while a scanned code is still to enter it.
  return line === '' && isOne && !sale.productTotalValue && !isScanQueueBusy()
}

/** Shops that only work with comandas close one with an empty Enter. */
function closesPreSale(press: KeyPress): boolean {
  // isRepeat guards against an Enter that is held down: the first press enters the code and
  // empties the line, and the repeats would then look like the empty Enter that closes the
  // comanda.
  const { sale, settings, keyCode, isRepeat } = press
  // The selected comanda has to be the only one in the payment list. For an empty list preSale is
  // undefined, and the comparison below fails instead of throwing.
  const [preSale, ...others] = sale.preSaleListForPayment
  return (
    settings.presale.closeOnEmptyEnter &&
    settings.presale.keepOnlyPreSaleWorking &&
    isTraditional(press) &&
    keyCode !== null &&
    !isRepeat &&
    sale.operation === OPERATION_SALE &&
    sale.selectedPreSale !== null &&
    sale.preSaleType === PRESALETYPE_DEFAULT &&
    preSale?.idpresale === sale.selectedPreSale.idpresale &&
    others.length === 0 &&
    sale.serviceOrder === null &&
    isNothingPending(press)
  )
}

function confirmCode({ line, settings, looksLikeTruncatedScan, classifyEntry }: KeyPress): AppThunk | undefined {
  // At the touch grid words stay on the line while their products are shown.
  const isSearch = settings.general.saleModel === SALEMODEL_CATEGORIZED && !isNumberText(line)
  // An empty line does nothing here; closing a comanda with an empty Enter is the business of the
  // rule that precedes this one.
  if (!line || isSearch) return undefined
  // The line is emptied before enterCode starts, so that the next keys begin a new code instead of
  // extending this one. The code itself was taken from the key press and is not affected.
  return dispatch => {
    sendScanDiagnostic('key-typed-confirm', { line, looksLikeTruncatedScan })
    dispatch(setInteractiveHuman(''))
    dispatch(enterCode(line, { looksLikeTruncatedScan, entrySource: classifyEntry(line) }))
  }
}

function editLine({ sale }: KeyPress): AppThunk {
  // Without a selection the last line is meant: index 3 of four lines. The ?? keeps a selected
  // index of 0, which || would replace by the last one.
  const index = sale.selectedProductListIndex ?? sale.productList.length - 1
  const line = sale.productList[index]
  // The index may point at no line or at a cancelled one. Both are refused first, because the two
  // checks that follow read the line.
  if (!line || line.cancelled) return updateSaleReducer({ interactiveError: SELECT_A_LINE })
  if (isFromServiceOrder(line)) return updateSaleReducer({ interactiveError: FROM_SERVICE_ORDER })
  if (isComboItem(line)) return updateSaleReducer({ interactiveError: PART_OF_COMBO })
  return askLineEdit(index)
}

/** The comanda's bill for the table: as it will be paid, promotions included. */
function printPreSaleForPayment(): AppThunk<Promise<unknown>> {
  return dispatch => {
    // Set before the payment starts, so that goToPayment already finds the request in the state.
    dispatch(updateSaleReducer({ billPrintAsked: true }))
    return dispatch(goToPayment())
  }
}

function searchDocumentToReturn(): AppThunk {
  return dispatch => {
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_SEARCHING_DOCUMENT_RETURN,
        searchDocumentResult: [],
        searchDocumentSelectedIndex: null,
      }),
    )
    // The old results and the selection are removed before the search starts, so that hits of an
    // earlier search cannot be picked while this one runs.
    dispatch(searchDocuments())
  }
}

function canWait(press: KeyPress): boolean {
  const { sale } = press
  // A sale without a type can still become a waiting sale; one that is already a comanda or a
  // delivery order cannot.
  const isWaitingSale = sale.preSaleType === null || sale.preSaleType === PRESALETYPE_WAIT
  return Boolean(usesWaitingSales(press)) && isWaitingSale && hasLines(press) && canBePutAside(sale)
}

/** The next sale begins only when this one is safe at the Portal: one command, so what is scanned meanwhile waits for it. */
function saveAsWaitingSale({ sale }: KeyPress): AppThunk<Promise<void>> {
  return runSaleCommand(async dispatch => {
    // The type is set first, so that both ways of saving below find a waiting sale in the state.
    dispatch(updateSaleReducer({ preSaleType: PRESALETYPE_WAIT }))
    const save = () => dispatch(putPreSaleAway())
    // A sale that already has its pre-sale is only put away. Otherwise one has to be inserted
    // first, and save travels along as an argument instead of being called here.
    if (sale.selectedPreSale) return save()
    // The Portal numbers it. The number of a comanda that did not open may be that of another waiting sale.
    dispatch(updateSaleReducer({ preSaleIdentificator: '' }))
    // The await keeps the command open until the insertion has settled; without it the command
    // would end early and a queued scan could still reach this sale.
    await dispatch(insertPreSale(false, save))
  })
}

/** A customer's debts and orders are for those who may receive from customers. */
function openCustomerAccount(open: AppThunk<unknown>): AppThunk {
  return dispatch => {
    const operator = getLoggedUser()
    // Administrators are not asked, and neither are users whose record has no such field. A field
    // that is present, whatever its value, leads to askPermission.
    const isFree = operator?.usertype === 'administrator' || operator?.can_perform_customer_bill_payment === undefined
    if (isFree) dispatch(open)
    else dispatch(askPermission('can_perform_customer_bill_payment', () => dispatch(open)))
  }
}

/** A decimal separator belongs to the code line only behind a whole number. */
function continuesNumber({ keyCode, line }: KeyPress): boolean {
  // Behind "12" the separator is accepted; behind an empty line or "1,5" it is not, so the line
  // holds at most one.
  return keyCode !== null && isDecimalSeparatorKey(keyCode) && /^\d+$/.test(line)
}

/** Digits build a code or a quantity; the first letter opens the search by name. */
function typeCode(press: KeyPress): AppThunk<unknown> {
  // The line gets a comma whichever separator key was pressed; isNumberText and takeQuantity turn
  // it into a point when they need a number.
  const text = press.line + (continuesNumber(press) ? ',' : press.character)
  if (isNumberText(text)) return setInteractiveHuman(text)
  if (isNameSearchByHotkeyOnly(press.settings)) return showKeyWithoutFunction()
  return dispatch => {
    // A vertical screen may be showing the sale: what is found has to be seen.
    dispatch(updateSaleReducer({ saleStatus: STATUS_SEARCHING_PRODUCT, activePanel: ACTIVEPANEL_SELECTION }))
    // The same press runs again under the new status, so that the first letter reaches the search
    // instead of being lost. The status must therefore change before this call.
    return dispatch(press.again())
  }
}

function isNumberText(text: string): boolean {
  // Only the first comma is replaced, which is enough for "1,5"; text with two commas keeps one of
  // them.
  return isNumeric(text.replace(',', '.'))
}
