/*
 * Sorts the key actions into titled groups and, apart from that, names those whose button or key
 * is restricted. The lists are constants built once at load, and an action may stand in several:
 * CANCEL is in the first group, keeps its button and keeps a key, while MOVE_UP is in that group
 * and keeps a key but has no button. STEP_ACTIONS is spread into both the first group and
 * FIXED_HOTKEYS, so an addition there changes both, and it has to be declared before them. The
 * button lists are written out by hand and don't follow it.
 */
import type { KeyAction } from './keyActions'

/**
 * A group carries no rule about keys or buttons; moving an action to another group leaves its
 * restrictions as they are, except where the action comes from STEP_ACTIONS.
 */
export interface HotkeyGroup {
  title: string
  /**
   * A bare icon name such as 'hand', without prefix or path. Any string compiles, so a misspelt
   * name passes the type check.
   */
  icon: string
  /**
   * The compiler rejects a name that KeyAction lacks, but not an action left out of every group or
   * listed in two, so a new action has to be entered by hand in exactly one. The readonly guards
   * against changes at compile time only; the arrays are not frozen.
   */
  actions: readonly KeyAction[]
}

/** They answer, or walk through what is there, and begin nothing of their own. */
const STEP_ACTIONS: readonly KeyAction[] = [
  'CONFIRM',
  'CANCEL',
  'CLEAR',
  'MOVE_UP',
  'MOVE_DOWN',
  'MOVE_LEFT',
  'MOVE_RIGHT',
]

/** Every key action in the group under which the settings list it. */
export const HOTKEY_GROUPS: readonly HotkeyGroup[] = [
  {
    title: 'Ações básicas',
    icon: 'hand',
    actions: [...STEP_ACTIONS, 'BACK_TO_HOME'],
  },
  {
    title: 'Produtos',
    icon: 'barcode',
    actions: [
      'MULTIPLY_PRODUCT',
      'SELL_BY_TOTAL_VALUE',
      'CANCEL_PRODUCT',
      'EDIT_PRODUCT',
      'PRODUCT_DISCOUNT',
      'PRODUCT_SURCHARGE',
      'TOGGLE_WEIGHT_SOURCE',
      'CONSULT_PRICE',
      'SEARCH_PRODUCT_BY_NAME',
      'INFORM_PRODUCT_NOTE',
      'RETURNABLE_DISCOUNT',
    ],
  },
  {
    title: 'Descontos e acréscimos',
    icon: 'percent',
    actions: [
      'APPLY_SURCHARGE',
      'APPLY_DISCOUNT',
      'TEN_PERCENT_SURCHARGE',
      'WAIVE_TEN_PERCENT_SURCHARGE',
      'TOGGLE_VALUE_PERCENT',
    ],
  },
  {
    title: 'Venda',
    icon: 'shopping-cart',
    actions: [
      'FINISH_SALE',
      'CANCEL_OPEN_SALE',
      'CANCEL_SALE',
      'REPRINT_SALE',
      'SEND_TO_PRODUCTION',
      'LOCATE_LAST_SALE',
      'RECOVER_CANCELLED_SALE',
      'START_SALE_RETURN',
      'CHOOSE_EXCHANGE_VOUCHER',
      'CHOOSE_CASH_REFUND',
      'TOGGLE_RETURN_PRODUCT',
      'LOAD_SERVICE_ORDER',
      'INFORM_NOTE',
      'INFORM_CPF',
      'INFORM_CPF_PROMOTION',
      'INFORM_CPF_FIDELITY',
      'INFORM_EMAIL',
      'REQUEST_NFE',
      'INFORM_SELLER',
    ],
  },
  { title: 'Orçamento', icon: 'file-invoice-dollar', actions: ['SWITCH_TO_BUDGET', 'BILL_BUDGET'] },
  {
    title: 'Pré-vendas',
    icon: 'clipboard-list',
    actions: [
      'START_PRESALE',
      'SAVE_PRESALE',
      'CONSULT_PRESALE',
      'MANAGE_PRESALE_DEFAULT',
      'MANAGE_PRESALE_DELIVERY',
      'MANAGE_PRESALE_ERP',
      'MANAGE_PRESALE_WAIT',
    ],
  },
  {
    title: 'Clientes',
    icon: 'users',
    actions: [
      'CONSULT_CUSTOMER',
      'CREATE_CUSTOMER',
      'CUSTOMER_BILL_PAYMENT',
      'CUSTOMER_ORDER',
      'CUSTOMER_LAST_PURCHASES',
    ],
  },
  {
    title: 'Caixa e TEF',
    icon: 'cash-register',
    actions: [
      'CASHIER_MOVEMENT',
      'DELETE_CASHIER_MOVEMENT',
      'OPEN_CASH_DRAWER',
      'SYNCHRONIZE',
      'OPEN_TEF_MENU',
      'CARD_INVOICE_PAYMENT',
      'CARD_BALANCE_INQUIRY',
    ],
  },
  {
    title: 'Menu principal',
    icon: 'bars',
    actions: [
      'MENU_SALE',
      'MENU_LOGOUT',
      'MENU_REPORT',
      'MENU_SETTINGS',
      'MENU_ROTINE',
      'MENU_OPEN_CASHIER',
      'MENU_CLOSE_CASHIER',
      'MENU_IFOOD',
      'MENU_FOOD99',
      'MENU_SHUTDOWN',
    ],
  },
]

/** The operator's ways out of a screen: their buttons cannot be hidden. */
export const ALWAYS_VISIBLE_HOTKEYS: readonly KeyAction[] = [
  'BACK_TO_HOME',
  'CANCEL',
  'CANCEL_OPEN_SALE',
  'CANCEL_SALE',
  'CONFIRM',
  'FINISH_SALE',
]

/** Actions whose key may be changed but never taken away. */
export const FIXED_HOTKEYS: readonly KeyAction[] = [...STEP_ACTIONS, 'TOGGLE_RETURN_PRODUCT']

/** Actions that never have a button on the action bar, besides those of the main menu. */
export const KEYBOARD_ONLY_ACTIONS: readonly KeyAction[] = [
  'MOVE_UP',
  'MOVE_DOWN',
  'MOVE_LEFT',
  'MOVE_RIGHT',
  'MULTIPLY_PRODUCT',
  'CONSULT_PRESALE',
  'CHOOSE_EXCHANGE_VOUCHER',
  'CHOOSE_CASH_REFUND',
  'TOGGLE_RETURN_PRODUCT',
]
