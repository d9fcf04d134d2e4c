/** What each status of the sale is. Keys, prompts and panels ask for a trait, and keep no list of statuses. */

import * as is from './sale'

export interface StatusTraits {
  /**
   * What the operator answers with: a product, a line of the sale, a stored document, a typed value, or a window of its
   * own. The last three bring their own way out. Without it the sale works on, or waits at one of its panels.
   */
  readonly asks?: 'product' | 'line' | 'document' | 'value' | 'window'
  /** A product is being entered, only its price is asked, or the sale is paid. `as before`: as in the step before. */
  readonly phase?: 'entry' | 'price' | 'payment' | 'as before'
  /** What a scanner may answer. */
  readonly scan?: 'any' | 'cpfcnpj'
  /** A step aside leads back here. */
  readonly comesBack?: true
  /** The operator should look twice before the next key. */
  readonly careful?: true
}

/** Another product would take the place of the one in question. */
const ENTRY_VALUE = { asks: 'value', phase: 'entry' } as const
const ENTRY_WINDOW = { asks: 'window', phase: 'entry' } as const
/** Yes or no. */
const CONFIRMATION = { asks: 'window', careful: true } as const
/** What is printed of a sale that is stored. */
const PRINT = { ...CONFIRMATION, phase: 'payment' } as const
/** Somebody is asked for by CPF or CNPJ, or found in the customer search. */
const PERSON = { asks: 'value', phase: 'as before', scan: 'cpfcnpj', comesBack: true } as const
const PAYER = { ...PERSON, phase: 'payment' } as const
const DOCUMENT = { asks: 'document', scan: 'any' } as const

export const STATUSES = {
  // Product entry and consultation
  [is.STATUS_WAITING_PRODUCT]: { asks: 'product', scan: 'any', comesBack: true },
  [is.STATUS_WAITING_PRODUCT_QUANTITY]: ENTRY_VALUE,
  [is.STATUS_WAITING_PRODUCT_PRICE]: ENTRY_VALUE,
  [is.STATUS_WAITING_PRODUCT_WEIGHT]: ENTRY_VALUE,
  [is.STATUS_WAITING_FOR_BALANCE_READING]: ENTRY_WINDOW,
  [is.STATUS_WAITING_PRODUCT_TOTAL_VALUE]: { asks: 'value' },
  [is.STATUS_WAITING_PRODUCT_COMPLEMENTS]: ENTRY_WINDOW,
  [is.STATUS_WAITING_PRODUCT_NOTE]: ENTRY_WINDOW,
  [is.STATUS_WAITING_PIZZA_ASSEMBLY]: ENTRY_WINDOW,
  [is.STATUS_WAITING_LABEL_WEIGHT_CHECK]: ENTRY_WINDOW,
  [is.STATUS_LABEL_WEIGHT_MISMATCH]: ENTRY_WINDOW,
  [is.STATUS_SEARCHING_PRODUCT]: { asks: 'product', scan: 'any' },
  [is.STATUS_SHOWING_PRODUCT_NOT_FOUND]: { phase: 'entry' },
  [is.STATUS_WAITING_CONSULT_PRICE]: { asks: 'product', phase: 'price', scan: 'any' },
  [is.STATUS_SEARCHING_PRODUCT_CONSULTING]: { asks: 'product', phase: 'price', scan: 'any' },
  [is.STATUS_SELECTING_PRICE_LIST]: ENTRY_WINDOW,
  [is.STATUS_BLOCKED]: {},

  // Work on the lines
  [is.STATUS_CHOOSING_PRODUCT_FIELD_TO_EDIT]: { asks: 'window' },
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION]: { asks: 'line', scan: 'any', careful: true },
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE]: { asks: 'value', careful: true },
  [is.STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION]: { asks: 'line', scan: 'any', careful: true },
  [is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE]: { asks: 'value', careful: true },
  [is.STATUS_WAITING_PRODUCT_NOTE_SELECTION]: { asks: 'line', comesBack: true },
  [is.STATUS_CANCELLING_PRODUCT]: { asks: 'line', scan: 'any', careful: true },
  [is.STATUS_CONFIRMING_PRODUCT_CANCELATION]: CONFIRMATION,
  [is.STATUS_CHOOSING_CANCELLATION_REASON]: { asks: 'window' },

  // The whole sale
  [is.STATUS_WAITING_SALE_DISCOUNT]: { asks: 'value', phase: 'payment', careful: true },
  [is.STATUS_WAITING_SALE_SURCHARGE]: { asks: 'value', phase: 'as before', careful: true },
  [is.STATUS_WAITING_SALE_NOTE]: { asks: 'window' },
  [is.STATUS_WAITING_USER_SELLER]: { asks: 'value', scan: 'any' },
  [is.STATUS_WAITING_RETURNABLE_SEQUENTIAL]: { asks: 'value', phase: 'payment', scan: 'any' },
  [is.STATUS_WAITING_PROMOTION_MISSING]: { asks: 'window' },
  [is.STATUS_WAITING_CONSUMPTION_TYPE]: { asks: 'window' },
  [is.STATUS_WAITING_PRIORITY_TYPE]: { asks: 'window' },
  [is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION]: CONFIRMATION,
  [is.STATUS_CONFIRMING_EXIT]: CONFIRMATION,
  [is.STATUS_CONFIRMING_FINISH_DOCUMENT]: CONFIRMATION,

  // The customer
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ]: PERSON,
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION]: PERSON,
  [is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT]: CONFIRMATION,
  [is.STATUS_WAITING_FIDELITY_CPFCNPJ]: PERSON,
  [is.STATUS_WAITING_CUSTOMER_NAME]: { asks: 'window' },
  [is.STATUS_WAITING_CUSTOMER_EMAIL]: { asks: 'window', phase: 'as before', careful: true },
  [is.STATUS_SEARCHING_CUSTOMER]: { asks: 'window', phase: 'as before', scan: 'cpfcnpj' },
  [is.STATUS_REVIEWING_CUSTOMER]: { asks: 'window', scan: 'cpfcnpj' },
  [is.STATUS_CREATING_CUSTOMER]: { asks: 'window', scan: 'cpfcnpj' },
  [is.STATUS_VIEWING_CUSTOMER_PURCHASES]: { asks: 'window' },
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT]: PERSON,
  [is.STATUS_CUSTOMER_PAYING_BILL]: { asks: 'window' },
  [is.STATUS_VIEWING_CUSTOMER_STATEMENT]: { asks: 'window' },

  // Payment
  [is.STATUS_SHOWING_PROMOTION_SUMARY]: { asks: 'window', phase: 'payment' },
  [is.STATUS_WAITING_PAYMENT_METHOD]: { phase: 'payment', comesBack: true },
  [is.STATUS_WAITING_PAYMENT_VALUE]: { asks: 'value', phase: 'payment', careful: true },
  [is.STATUS_WAITING_PAYMENT_INSTALLMENTS]: { asks: 'value', phase: 'payment', careful: true },
  [is.STATUS_WAITING_PAYMENT_NSU]: { asks: 'value', phase: 'payment', comesBack: true, careful: true },
  [is.STATUS_WAITING_PAYMENT_PROCESSING]: { phase: 'payment' },
  [is.STATUS_WAITING_QRCODE_PAYMENT]: { asks: 'window', phase: 'payment' },
  [is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ]: PAYER,
  [is.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ]: { ...CONFIRMATION, phase: 'payment' },
  [is.STATUS_WAITING_COVENANT_CPFCNPJ]: PAYER,
  [is.STATUS_VERIFYING_COVENANT_CPFCNPJ]: { phase: 'payment' },
  [is.STATUS_WAITING_COVENANT_PIN]: { asks: 'value', phase: 'payment' },
  [is.STATUS_WAITING_CASHBACK_CPFCNPJ]: PAYER,
  [is.STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT]: { asks: 'value', phase: 'payment', scan: 'any', careful: true },
  [is.STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER]: { asks: 'window', phase: 'payment' },
  [is.STATUS_CANCELLING_PAYMENT]: { phase: 'payment', careful: true },
  [is.STATUS_WAITING_PAYMENT_CHANGE]: { ...CONFIRMATION, phase: 'payment' },

  // After finalization
  [is.STATUS_CONFIRMING_DOCUMENT_PRINT]: { ...PRINT, comesBack: true },
  [is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT]: PRINT,
  [is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT]: PRINT,
  [is.STATUS_WAITING_SCREEN_PRINTER]: { asks: 'window', phase: 'as before' },

  // Finished documents, returns and budgets
  [is.STATUS_SEARCHING_DOCUMENT_CANCELATION]: { ...DOCUMENT, careful: true },
  [is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION]: CONFIRMATION,
  [is.STATUS_SEARCHING_DOCUMENT_REPRINT]: DOCUMENT,
  [is.STATUS_SEARCHING_DOCUMENT_KITCHEN]: DOCUMENT,
  [is.STATUS_SEARCHING_DOCUMENT_RETURN]: DOCUMENT,
  [is.STATUS_SEARCHING_DOCUMENT_RELOAD]: DOCUMENT,
  [is.STATUS_VIEWING_DOCUMENT_RELOAD]: { asks: 'window' },
  [is.STATUS_CONFIRMING_PRODUCTS_FOR_RETURN]: { asks: 'window' },
  [is.STATUS_CHOOSING_RETURN_TYPE]: { asks: 'window' },
  [is.STATUS_SEARCHING_BUDGET]: { ...DOCUMENT, careful: true },
  [is.STATUS_CONFIRMING_BILL_BUDGET]: CONFIRMATION,

  // Presales, comandas, orders
  [is.STATUS_LISTING_PRESALES]: { asks: 'window', scan: 'any' },
  [is.STATUS_LISTING_PRESALE_PRODUCTS]: { asks: 'window' },
  [is.STATUS_WAITING_PRESALE_IDENTIFICATOR]: { asks: 'value', scan: 'any', comesBack: true },
  [is.STATUS_WAITING_PRESALE_PLACE]: { asks: 'value' },
  [is.STATUS_MANAGING_PRESALE]: { scan: 'any' },
  [is.STATUS_SHOWING_PRESALE_MENU]: { asks: 'window' },
  [is.STATUS_SHOWING_PRESALE_EDIT]: { asks: 'window' },
  [is.STATUS_SHOWING_PRESALE_MERGE]: { asks: 'window' },
  [is.STATUS_CONFIRMING_PRESALE_DELETION]: CONFIRMATION,
  [is.STATUS_WAITING_SERVICE_ORDER_CODE]: { asks: 'value', scan: 'any' },
  [is.STATUS_MANAGING_CUSTOMER_ORDER]: { asks: 'window', scan: 'cpfcnpj' },

  // Cashier, card terminal and the bagging scale of the self-checkout
  [is.STATUS_MOVING_CASHIER]: { asks: 'window' },
  [is.STATUS_VIEWING_CASHIER_HISTORY]: { asks: 'window', comesBack: true },
  [is.STATUS_MANAGING_TEF]: { asks: 'window' },
  [is.STATUS_SECURITY_BALANCE_GRACE]: {},
  [is.STATUS_SECURITY_BALANCE_MISMATCH]: {},
  [is.STATUS_SECURITY_BALANCE_REMOVED]: {},
  [is.STATUS_SECURITY_BALANCE_VERIFYING]: {},
} as const satisfies Record<string, StatusTraits>

/** The statuses that ask for a typed value. */
export type ValueStatus = {
  [Status in is.SaleStatus]: (typeof STATUSES)[Status] extends { asks: 'value' } ? Status : never
}[is.SaleStatus]

/** A stored sale may name a status that this version doesn't know: it has no traits. */
export function getStatusTraits(status: is.SaleStatus | null | undefined): StatusTraits {
  const known: { readonly [status: string]: StatusTraits | undefined } = STATUSES
  return known[status ?? ''] ?? {}
}
