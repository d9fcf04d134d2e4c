/*
 * Gives each action the name of its icon. Most entries are fixed names; the others are functions
 * of the sale, for buttons whose meaning changes with its state. The lookup at the end settles
 * both kinds, so callers always get a plain string.
 */
import type { KeyAction } from '@/type/keyActions'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'

type ActionIcon = string | ((sale: SceneSaleState) => string)

/**
 * The map may leave actions out: a new action compiles without an entry and gets the fallback
 * icon.
 */
const ICONS: { readonly [Action in KeyAction]?: ActionIcon } = {
  CONFIRM: 'check',
  CANCEL: 'undo',
  CLEAR: 'delete-left',
  BACK_TO_HOME: 'home',
  SELL_BY_TOTAL_VALUE: 'money-bill',
  CANCEL_PRODUCT: 'trash-alt',
  EDIT_PRODUCT: 'pen-to-square',
  PRODUCT_DISCOUNT: 'minus-circle',
  PRODUCT_SURCHARGE: 'plus-circle',
  // Shows what a press leads to, not what is in use: the keyboard while the scale is being read,
  // the scale otherwise.
  TOGGLE_WEIGHT_SOURCE: sale =>
    sale.saleStatus === is.STATUS_WAITING_FOR_BALANCE_READING ? 'keyboard' : 'scale-balanced',
  CONSULT_PRICE: 'tag',
  INFORM_PRODUCT_NOTE: 'note-sticky',
  RETURNABLE_DISCOUNT: 'jug',
  APPLY_SURCHARGE: 'plus',
  APPLY_DISCOUNT: 'minus',
  TEN_PERCENT_SURCHARGE: 'percent',
  WAIVE_TEN_PERCENT_SURCHARGE: 'ban',
  // Also the other side of the switch: while a value is entered, the button shows the percent
  // sign.
  TOGGLE_VALUE_PERCENT: sale => (sale.typeOfValueEntered === 'value' ? 'percent' : 'dollar-sign'),
  FINISH_SALE: sale => (sale.operation === is.OPERATION_BUDGET ? 'thumbs-up' : 'money-bill-wave'),
  CANCEL_OPEN_SALE: sale => (sale.selectedPreSale ? 'undo' : 'ban'),
  CANCEL_SALE: 'ban',
  // The same action has three faces: a clock while cash is being moved, an eye while a customer's
  // bill is paid, and a printer at all other times.
  REPRINT_SALE: sale => {
    if (sale.saleStatus === is.STATUS_MOVING_CASHIER) return 'clock'
    return sale.saleStatus === is.STATUS_CUSTOMER_PAYING_BILL ? 'eye' : 'print'
  },
  SEND_TO_PRODUCTION: 'utensils',
  LOCATE_LAST_SALE: 'clock',
  RECOVER_CANCELLED_SALE: 'rotate-left',
  START_SALE_RETURN: 'undo',
  LOAD_SERVICE_ORDER: 'screwdriver-wrench',
  INFORM_NOTE: 'note-sticky',
  INFORM_CPF: 'user',
  INFORM_CPF_PROMOTION: 'user',
  INFORM_CPF_FIDELITY: 'user',
  INFORM_EMAIL: 'envelope',
  REQUEST_NFE: 'file-invoice',
  INFORM_SELLER: 'user-tie',
  SWITCH_TO_BUDGET: 'random',
  BILL_BUDGET: 'file-invoice-dollar',
  START_PRESALE: 'square-plus',
  // No presale type yet counts as a waiting sale, so null and PRESALETYPE_WAIT share the
  // hourglass; other types get the check mark.
  SAVE_PRESALE: ({ preSaleType }) =>
    preSaleType === null || preSaleType === is.PRESALETYPE_WAIT ? 'hourglass-half' : 'square-check',
  MANAGE_PRESALE_DEFAULT: 'list',
  MANAGE_PRESALE_DELIVERY: 'motorcycle',
  MANAGE_PRESALE_ERP: 'layer-group',
  MANAGE_PRESALE_WAIT: 'hourglass-half',
  CONSULT_CUSTOMER: 'magnifying-glass',
  CREATE_CUSTOMER: 'user-plus',
  CUSTOMER_BILL_PAYMENT: 'money-bill-wave',
  CUSTOMER_ORDER: 'basket-shopping',
  CUSTOMER_LAST_PURCHASES: 'receipt',
  CASHIER_MOVEMENT: 'money-bill-transfer',
  DELETE_CASHIER_MOVEMENT: 'trash-alt',
  OPEN_CASH_DRAWER: 'coins',
  SYNCHRONIZE: 'arrows-rotate',
  OPEN_TEF_MENU: 'bars',
  CARD_INVOICE_PAYMENT: 'file-invoice-dollar',
  CARD_BALANCE_INQUIRY: 'credit-card',
}

/** The sign of an action for those who find buttons by their picture. */
export function getKeyActionIcon(action: KeyAction, sale: SceneSaleState): string {
  // The fallback is applied before the type is tested, so an action without an entry ends as the
  // plain name 'circle'.
  const icon = ICONS[action] ?? 'circle'
  return typeof icon === 'function' ? icon(sale) : icon
}
