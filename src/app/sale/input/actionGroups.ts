/** Which key actions each status of the sale offers, grouped as the buttons of the action bar. */

import type { AppState } from '@/core/store'
import { isNfeOnDemandEnabled } from '@/fiscal/rules/documentModel'
import { hasScale } from '@/helper/Function/product/hasScale'
import { isPosServiceSaleEnabled } from '@/helper/Function/product/serviceKind'
import { isFidelityOrVipActive } from '@/helper/Function/settings/loyaltySettings'
import { sendsToKitchen, serviceOrderAllowedInOperation } from '@/order/rules/orderSettings'
import { hasServiceOrderSeller, isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import {
  canCancelOpenSale,
  hasProductSurcharge,
  isPromotionClubActive,
  isSaleEmpty,
  lacksPreSale,
  mayBecomeBudget,
} from '@/sale/state/salePredicates'
import { shouldAutoApply10Percent } from '@/sale/totals/serviceFee'
import {
  CARD_FUNCTION_BALANCE_INQUIRY,
  CARD_FUNCTION_INVOICE_PAYMENT,
  isCardFunctionAvailable,
} from '@/tef/cardOperations'
import type { KeyAction } from '@/type/keyActions'
import * as is from '@/type/sale'
import { isCounter } from '@/type/saleModels'
import { getStatusTraits } from '@/type/statuses'
import { getNameSearchHotkey, isNameSearchByHotkeyOnly } from './hotkeyRules'

/** An action, or nothing where its condition does not hold. */
type Offer = KeyAction | false | null | undefined | '' | 0
/**
 * The falsy members let a builder write `condition && 'ACTION'` in place; getAvailableActionGroups
 * filters them out before the groups leave this module.
 */
type Group = Offer[]

/** What the last computation offered, whichever screen asked for it. */
const offered = { actions: new Set<KeyAction>() }

/** The key actions that the present status offers, in the groups of the action bar. */
export function getAvailableActionGroups(state: AppState): KeyAction[][] {
  // While tefCancelableWaiting is set, it outranks the status: CANCEL is the only offer, whatever
  // the sale would otherwise allow.
  const groups = state.SceneSale.tefCancelableWaiting
    ? [['CANCEL' as const]]
    : offerInStatus(state).map(group => group.filter(action => Boolean(action)) as KeyAction[])
  // Replaces the whole set, so isHotkeyAvailable answers for the state passed to the latest call.
  // A caller that computes the groups for another state changes that answer too.
  offered.actions = new Set(groups.flat())
  return groups
}

/** Whether the action was offered when the groups were last computed. */
export function isHotkeyAvailable(action: KeyAction): boolean {
  // Before the groups have been computed for the first time the set is empty, and the answer is
  // false for whatever action is asked about.
  return offered.actions.has(action)
}

/** A waiting sale is called up as a plain one: a return, a service order or a marketplace's order would be forgotten. */
export function canBePutAside(sale: AppState['SceneSale']): boolean {
  // The comparison is with null, so any other value of budgetOringinId, even 0 or an empty string,
  // marks the sale as bound to a document.
  const isOfDocument = sale.operation === is.OPERATION_SALE_RETURN || sale.budgetOringinId !== null
  return !isOfDocument && sale.serviceOrder === null && !isMarketplaceSale(sale)
}

/**
 * Maps a status to its raw groups, with failed conditions still in them as falsy entries. The
 * statuses with many conditions have their own builders, the simple ones are listed here, and the
 * rest are decided by their traits. A new status therefore gets buttons without a case of its own
 * if its traits fit the default branch.
 */
function offerInStatus(state: AppState): Group[] {
  const { SceneSale: sale, HelperSettings: settings } = state
  const isTraditional = settings.general.saleModel === is.SALEMODEL_TRADITIONAL
  // Becomes 'CLEAR' only in the traditional model with something typed; otherwise it is false and
  // disappears in the filter, so the cases can list it unconditionally.
  const clearIfTyped = isTraditional && sale.interactiveHumanIn !== '' && 'CLEAR'

  switch (sale.saleStatus) {
    case is.STATUS_WAITING_PRODUCT:
      return offerInProductEntry(state)
    case is.STATUS_WAITING_PAYMENT_METHOD:
      return offerInPayment(state)
    case is.STATUS_MANAGING_PRESALE:
      return offerInPreSaleManager(state)
    case is.STATUS_WAITING_PRESALE_IDENTIFICATOR:
      return offerInPreSaleIdentificator(state, clearIfTyped)

    case is.STATUS_WAITING_PAYMENT_CHANGE:
      return [['CONFIRM']]
    case is.STATUS_CUSTOMER_PAYING_BILL:
    case is.STATUS_VIEWING_CUSTOMER_STATEMENT:
      return [['CANCEL'], ['REPRINT_SALE']]
    case is.STATUS_SELECTING_PRICE_LIST:
    case is.STATUS_SHOWING_PRODUCT_NOT_FOUND:
    case is.STATUS_MANAGING_CUSTOMER_ORDER:
    case is.STATUS_WAITING_LABEL_WEIGHT_CHECK:
      return [['CANCEL']]
    // The toggle shares the group of CANCEL here, while the entry of a weight by hand gives it a
    // group of its own. Both use the same check, so the cashier can switch in either direction.
    case is.STATUS_WAITING_FOR_BALANCE_READING:
      return [['CANCEL', canSwitchWeightSource(state) && 'TOGGLE_WEIGHT_SOURCE']]

    case is.STATUS_CANCELLING_PAYMENT:
    case is.STATUS_WAITING_PRODUCT_NOTE_SELECTION:
    case is.STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT:
    case is.STATUS_VIEWING_CUSTOMER_PURCHASES:
      return [['CONFIRM', 'CANCEL']]
    case is.STATUS_CONFIRMING_DOCUMENT_PRINT:
      return [['CONFIRM', 'CANCEL'], ['INFORM_EMAIL']]
    case is.STATUS_SEARCHING_PRODUCT_CONSULTING:
    case is.STATUS_WAITING_CONSULT_PRICE:
      return [['CANCEL', clearIfTyped]]
    case is.STATUS_WAITING_QRCODE_PAYMENT:
      // The reprint needs three things: an active printer, a model other than the screen, and a
      // payment code in the sale.
      return [['CANCEL', settings.printer.active && canPrintPixCode(state) && 'REPRINT_SALE']]

    case is.STATUS_SEARCHING_PRODUCT:
    case is.STATUS_WAITING_CUSTOMER_NAME:
      return [['CONFIRM', 'CANCEL', clearIfTyped]]
    case is.STATUS_WAITING_PRODUCT_WEIGHT:
      return [['CONFIRM', 'CANCEL', clearIfTyped], ...onlyIf(canSwitchWeightSource(state), ['TOGGLE_WEIGHT_SOURCE'])]
    case is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE:
    case is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE:
    case is.STATUS_WAITING_SALE_DISCOUNT:
    case is.STATUS_WAITING_SALE_SURCHARGE:
      return [['CONFIRM', 'CANCEL', clearIfTyped], ['TOGGLE_VALUE_PERCENT']]
    case is.STATUS_WAITING_SCREEN_PRINTER:
      return [['CONFIRM', 'INFORM_EMAIL']]
    case is.STATUS_WAITING_CASHBACK_CPFCNPJ:
    case is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ:
    case is.STATUS_WAITING_COVENANT_CPFCNPJ:
    case is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT:
      return [['CONFIRM', 'CANCEL', clearIfTyped], ['CONSULT_CUSTOMER']]
    case is.STATUS_MOVING_CASHIER:
      return [['CANCEL', 'REPRINT_SALE']]
    case is.STATUS_VIEWING_CASHIER_HISTORY: {
      // Compared with null because 0 is a valid index: a plain truth test would hide the deletion
      // for the first row.
      const hasRow = state.HelperCashierHistory.activeRowIndex !== null
      return [['CANCEL', 'REPRINT_SALE', hasRow && 'DELETE_CASHIER_MOVEMENT']]
    }
    // Every counter asks for it on the keypad.
    case is.STATUS_WAITING_COVENANT_PIN:
      // An empty list, not a group with CANCEL, so isHotkeyAvailable turns down each action while
      // the PIN is asked for.
      return []
    default: {
      const { asks, careful } = getStatusTraits(sale.saleStatus)
      // Statuses that ask for a value, a line or a document share the same keys. For example, one
      // that asks for a line, in the traditional model with text typed, offers CONFIRM, CANCEL and
      // CLEAR; with nothing typed, just the first two.
      if (asks === 'value' || asks === 'line' || asks === 'document') return [['CONFIRM', 'CANCEL', clearIfTyped]]
      // Yes or no. Other windows and panels offer their own ways.
      return onlyIf(asks === 'window' && careful, ['CONFIRM', 'CANCEL'])
    }
  }
}

/**
 * Gives a list of one group or none, made to be spread into the list of groups. The condition may
 * be any value, such as the selected presale itself, and counts by its truthiness.
 */
const onlyIf = (condition: unknown, group: Group): Group[] => (condition ? [group] : [])
/**
 * Drops groups without a single offer that holds: `[false, null]` goes, `[false, 'CANCEL']` stays
 * with its false entry until the final filter.
 */
const withoutEmpty = (groups: Group[]) => groups.filter(group => group.some(Boolean))

/** On a printer that is the screen, the code stands there already. */
export function canPrintPixCode({ SceneSale, HelperSettings }: AppState): boolean {
  return HelperSettings.printer.model !== 'screen' && Boolean(SceneSale.paymentQrCodeAddress)
}

/** The product being entered can be weighed on the scale as well as by hand. */
function canSwitchWeightSource({ SceneSale: { product }, HelperSettings }: AppState): boolean {
  // Without a product the unit compares as undefined and the answer is false. The unit must be
  // exactly 'KG', and the product needs a truthy weight_balance as well.
  return hasScale(HelperSettings) && product?.unit === 'KG' && Boolean(product.weight_balance)
}

/**
 * The bill payment and the balance inquiry are offered only before the sale is initialized, while
 * the TEF menu depends on the setting alone. Payment calls this only with TEF active; product
 * entry calls it regardless and relies on the conditions inside.
 */
function offerCardOperations({ SceneSale, HelperSettings }: AppState): Group {
  return [
    HelperSettings.tef.active && 'OPEN_TEF_MENU',
    !SceneSale.saleInitialized &&
      isCardFunctionAvailable(HelperSettings, CARD_FUNCTION_INVOICE_PAYMENT) &&
      'CARD_INVOICE_PAYMENT',
    !SceneSale.saleInitialized &&
      isCardFunctionAvailable(HelperSettings, CARD_FUNCTION_BALANCE_INQUIRY) &&
      'CARD_BALANCE_INQUIRY',
  ]
}

/**
 * Outside the traditional model the first groups are left out, so unless keepOnlyPreSaleWorking is
 * on, the result is an empty list.
 */
function offerInPreSaleIdentificator({ SceneSale: sale, HelperSettings: settings }: AppState, clear: Offer): Group[] {
  const isEmpty = isSaleEmpty(sale)
  return [
    ...(settings.general.saleModel === is.SALEMODEL_TRADITIONAL
      ? withoutEmpty([
          ['CONFIRM', 'CANCEL', clear],
          [
            !sale.selectedPreSale && 'CONSULT_PRICE',
            isEmpty && 'REPRINT_SALE',
            isEmpty && sendsToKitchen(settings) && 'SEND_TO_PRODUCTION',
            isEmpty && 'CANCEL_SALE',
          ],
        ])
      : []),
    ...onlyIf(settings.presale.keepOnlyPreSaleWorking, ['BACK_TO_HOME']),
    ...onlyIf(settings.presale.keepOnlyPreSaleWorking && !sale.selectedPreSale, ['MANAGE_PRESALE_DEFAULT']),
  ]
}

function offerInPreSaleManager({ SceneSale: sale, HelperSettings: settings }: AppState): Group[] {
  const { preSaleType: type } = sale
  const isOwn = type === is.PRESALETYPE_DEFAULT || type === is.PRESALETYPE_DELIVERY
  // The waiver is for default presales only, and only where the ten percent is added
  // automatically. Scanntech or a presale held in the offline cache rules it out.
  const canWaive =
    type === is.PRESALETYPE_DEFAULT &&
    settings.general.autoAplly10Percent &&
    !settings.scanntech.active &&
    !sale.preSaleCacheOffline
  // The last group needs a selected presale and a list that is not empty. With both, an ERP order
  // offers only CONFIRM, a waiting sale CONFIRM and CANCEL_SALE, and a delivery also REPRINT_SALE.
  return [
    ['CANCEL'],
    ...onlyIf(isOwn, ['START_PRESALE']),
    ...onlyIf(sale.preSaleList.length > 0 && sale.selectedPreSale, [
      'CONFIRM',
      isOwn && 'REPRINT_SALE',
      canWaive && 'WAIVE_TEN_PERCENT_SURCHARGE',
      type !== is.PRESALETYPE_ERP && 'CANCEL_SALE',
    ]),
  ]
}

function offerInPayment(state: AppState): Group[] {
  const { SceneSale: sale, HelperSettings: settings } = state
  const { general, scanntech } = settings
  const isSale = sale.operation === is.OPERATION_SALE
  // Any entry in the payment list makes the sale count as paid in part, whatever its value.
  const isUnpaid = sale.paymentList.length === 0
  // A sale from a service order is not free: the whole group of discounts and surcharges empties
  // and withoutEmpty removes it, and the switch to a budget goes as well.
  const isFree = sale.serviceOrder === null
  const has10Percent = shouldAutoApply10Percent(settings, sale.preSaleType, sale.selectedPreSale !== null)
  // The first payment changes the bar: INFORM_CPF_PROMOTION, INFORM_CPF_FIDELITY and the ten
  // percent waiver disappear, because they require an unpaid sale, and CANCEL_PRODUCT appears.
  // CANCEL and CANCEL_OPEN_SALE stay throughout.
  return withoutEmpty([
    ['CANCEL'],
    [general.saleModel === is.SALEMODEL_TRADITIONAL && 'CONFIRM'],
    [
      'INFORM_CPF',
      isSale && isNfeOnDemandEnabled(settings) && 'REQUEST_NFE',
      isSale && isUnpaid && isPromotionClubActive(settings) && 'INFORM_CPF_PROMOTION',
      isSale && isUnpaid && isFidelityOrVipActive(settings) && 'INFORM_CPF_FIDELITY',
      general.allowAnyTimeCustomerSearch && 'CONSULT_CUSTOMER',
    ],
    [
      isFree && 'APPLY_DISCOUNT',
      isFree && !scanntech.active && 'APPLY_SURCHARGE',
      isFree && !scanntech.active && general.active10PercentButton && 'TEN_PERCENT_SURCHARGE',
      isFree && !scanntech.active && isUnpaid && has10Percent && 'WAIVE_TEN_PERCENT_SURCHARGE',
      isFree && general.activeReturnableControl && 'RETURNABLE_DISCOUNT',
    ],
    [
      settings.budget.active && isFree && mayBecomeBudget(sale) && 'SWITCH_TO_BUDGET',
      !isUnpaid && 'CANCEL_PRODUCT',
      'CANCEL_OPEN_SALE',
    ],
    [
      sale.selectedPreSale && 'SAVE_PRESALE',
      sale.selectedPreSale && 'REPRINT_SALE',
      settings.printer.allowDrawerOpening && 'OPEN_CASH_DRAWER',
    ],
    settings.tef.active ? offerCardOperations(state) : [],
  ])
}

function offerInProductEntry(state: AppState): Group[] {
  const { SceneSale: sale, HelperSettings: settings } = state
  const { general, presale, hotkey } = settings
  const { preSaleType: type, selectedPreSale, productList } = sale
  const isTraditional = general.saleModel === is.SALEMODEL_TRADITIONAL
  const isAtCounter = isCounter(general)
  const isEmpty = isSaleEmpty(sale)
  const canCancel = canCancelOpenSale(sale)
  const isSale = sale.operation === is.OPERATION_SALE
  const isReturn = sale.operation === is.OPERATION_SALE_RETURN
  const isDelivery = type === is.PRESALETYPE_DELIVERY
  // Cancelled lines count too, since they remain in productList; a sale whose lines are all
  // cancelled still has lines here.
  const hasLines = productList.length > 0
  // For a plain sale this is true even without lines, which is why it is used together with
  // hasLines. With a service order it takes at least one line that is not cancelled and was added
  // outside the order; otherwise the buttons that change lines stay hidden.
  const hasOwnItems =
    sale.serviceOrder === null || productList.some(line => !line.cancelled && !isFromServiceOrder(line))
  const onlyPreSales = presale.keepOnlyPreSaleWorking

  const searchesByKey = isNameSearchByHotkeyOnly(settings) && getNameSearchHotkey(settings) !== null
  // The two cancellations exclude each other: CANCEL_SALE appears when the open sale cannot be
  // cancelled, CANCEL_OPEN_SALE when it can and no presale is selected. `!= null` on a hotkey
  // covers both null and undefined, so a function without a configured key gets no button.
  const basics: Group[] = [
    [lacksPreSale(settings, sale) && 'CANCEL', isEmpty && 'BACK_TO_HOME'],
    [
      isAtCounter && !selectedPreSale && 'CONSULT_PRICE',
      searchesByKey && 'SEARCH_PRODUCT_BY_NAME',
      isTraditional && !isReturn && hotkey.SELL_BY_TOTAL_VALUE != null && 'SELL_BY_TOTAL_VALUE',
      isEmpty && 'REPRINT_SALE',
      isEmpty && isAtCounter && sendsToKitchen(settings) && 'SEND_TO_PRODUCTION',
      !canCancel && 'CANCEL_SALE',
    ],
    isEmpty && !onlyPreSales ? offerBeginnings(state) : [],
    [
      ...(hasLines && hasOwnItems
        ? ([
            !isReturn && 'PRODUCT_DISCOUNT',
            !isReturn && hasProductSurcharge(settings) && 'PRODUCT_SURCHARGE',
            !isReturn && isTraditional && hotkey.EDIT_PRODUCT != null && 'EDIT_PRODUCT',
            'CANCEL_PRODUCT',
          ] satisfies Group)
        : []),
      canCancel && !selectedPreSale && 'CANCEL_OPEN_SALE',
    ],
  ]

  // CUSTOMER_ORDER is offered only before the first line is entered. A delivery loses INFORM_CPF
  // and REQUEST_NFE but keeps the search and creation of customers.
  const customer: Group[] = [
    [settings.finance?.active && settings.covenant.active && 'CUSTOMER_BILL_PAYMENT'],
    [settings.customerOrder.active && !hasLines && isSale && 'CUSTOMER_ORDER'],
    [
      !isDelivery && 'INFORM_CPF',
      isSale && !isDelivery && isNfeOnDemandEnabled(settings) && 'REQUEST_NFE',
      isFidelityOrVipActive(settings) && isSale && 'INFORM_CPF_FIDELITY',
      general.allowAnyTimeCustomerSearch && 'CONSULT_CUSTOMER',
      settings.covenant.active && 'CREATE_CUSTOMER',
    ],
    [general.activeSellerControl && !hasServiceOrderSeller(sale) && 'INFORM_SELLER'],
  ]

  // An open presale or a delivery replaces the plain notes by the presale's own groups, which
  // carry their own note actions under other conditions.
  const notes: Group[] =
    selectedPreSale || isDelivery
      ? offerInPreSale(state)
      : [
          [
            general.enableDocumentNote && 'INFORM_NOTE',
            general.askForProductNote && hasLines && hasOwnItems && 'INFORM_PRODUCT_NOTE',
          ],
        ]

  const isWaitingSale = selectedPreSale && type === is.PRESALETYPE_WAIT
  const usesWaitingSales = settings.waitsale.active && sale.serviceOrder === null
  // With waiting sales in use, a plain sale with lines offers just SAVE_PRESALE. A waiting sale
  // that was called up also gets both cancellations, and an open presale of another type gets
  // nothing from this group.
  const waiting: Group = usesWaitingSales
    ? [
        hasLines && canBePutAside(sale) && (!selectedPreSale || isWaitingSale) && 'SAVE_PRESALE',
        isWaitingSale && 'CANCEL_SALE',
        isWaitingSale && 'CANCEL_OPEN_SALE',
      ]
    : []

  // The order here is the order of the groups handed to the bar: entry, customer, notes and
  // waiting first, then the budget, and FINISH_SALE last in a group of its own.
  return [
    ...withoutEmpty([...basics, ...customer, ...notes, waiting]),
    ...onlyIf(!isEmpty && !onlyPreSales, [
      settings.budget.active &&
        !isReturn &&
        !isDelivery &&
        sale.serviceOrder === null &&
        mayBecomeBudget(sale) &&
        'SWITCH_TO_BUDGET',
    ]),
    ...withoutEmpty([
      [
        settings.cashier.active && !onlyPreSales && 'CASHIER_MOVEMENT',
        settings.printer.allowDrawerOpening && 'OPEN_CASH_DRAWER',
        isEmpty && 'SYNCHRONIZE',
        ...offerCardOperations(state),
      ],
      [hasLines && 'FINISH_SALE'],
    ]),
  ]
}

/** What an empty sale can become. */
function offerBeginnings({ SceneSale: sale, HelperSettings: settings }: AppState): Group {
  const { budget, presale, general } = settings
  const isWaitingSale = sale.selectedPreSale && sale.preSaleType === is.PRESALETYPE_WAIT
  // Needs a counter, the sale of services switched on, and an operation that admits service
  // orders; one of them missing removes LOAD_SERVICE_ORDER.
  const takesServiceOrders =
    isCounter(general) && isPosServiceSaleEnabled(settings) && serviceOrderAllowedInOperation(settings, sale.operation)
  // Called only for an empty sale and not under keepOnlyPreSaleWorking, so neither is checked
  // again here. Each offer depends on its own setting; START_PRESALE also goes while a waiting
  // sale is selected.
  return [
    budget.active && 'SWITCH_TO_BUDGET',
    budget.active && 'BILL_BUDGET',
    presale.active && !isWaitingSale && 'START_PRESALE',
    presale.active && 'MANAGE_PRESALE_DEFAULT',
    presale.externalControl && 'MANAGE_PRESALE_ERP',
    settings.delivery.active && 'MANAGE_PRESALE_DELIVERY',
    settings.saleReturn.active && 'START_SALE_RETURN',
    takesServiceOrders && 'LOAD_SERVICE_ORDER',
    general.enableLocateLastSale && 'LOCATE_LAST_SALE',
    general.enableRecoverCancelledSale && 'RECOVER_CANCELLED_SALE',
    settings.waitsale.active && 'MANAGE_PRESALE_WAIT',
  ]
}

function offerInPreSale({ SceneSale: sale, HelperSettings }: AppState): Group[] {
  const { preSaleType: type, selectedPreSale, preSaleListForPayment } = sale
  const isDelivery = type === is.PRESALETYPE_DELIVERY
  const isWaiting = type === is.PRESALETYPE_WAIT
  // Several presales may be brought together for payment. With two of them this is false, so an
  // order of the default type loses SAVE_PRESALE and CANCEL_SALE, and only CANCEL_OPEN_SALE and,
  // if active, START_PRESALE remain in the first group. A delivery can be saved regardless.
  const isOnlyOne = preSaleListForPayment.length === 1
  const hasLines = sale.productList.length > 0
  return [
    [
      type !== is.PRESALETYPE_ERP && (isOnlyOne || isDelivery) && 'SAVE_PRESALE',
      'CANCEL_OPEN_SALE',
      !isWaiting && selectedPreSale && isOnlyOne && 'CANCEL_SALE',
      !isWaiting && !isDelivery && HelperSettings.presale.active && 'START_PRESALE',
    ],
    [
      isDelivery && 'APPLY_SURCHARGE',
      isDelivery && 'INFORM_NOTE',
      isDelivery && sale.selectedCustomer?.idcustomer && 'CUSTOMER_LAST_PURCHASES',
      !isWaiting && hasLines && 'REPRINT_SALE',
      !isWaiting && hasLines && 'INFORM_PRODUCT_NOTE',
    ],
  ]
}
