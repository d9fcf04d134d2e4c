/*
 * Turns the status of a sale into the self-checkout screen to draw, or null when the guest has
 * nothing to answer there. A table of screens is inverted once, at load, into a lookup by status.
 * Statuses outside the table fall to later rules, which pick the payment, cart or welcome screen
 * by the kind of status and by whether a sale has begun. The order of these tests matters, as the
 * first that fits decides.
 */
import { isPaymentStatus } from '@/sale/state/salePredicates'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

/**
 * A status belongs under one screen only: the lookup below is a Map, so for a status listed twice
 * the later screen would win without an error.
 */
const SCREENS = {
  consumptionType: [is.STATUS_WAITING_CONSUMPTION_TYPE],
  priorityType: [is.STATUS_WAITING_PRIORITY_TYPE],
  cart: [
    is.STATUS_WAITING_PRODUCT_COMPLEMENTS,
    is.STATUS_WAITING_PIZZA_ASSEMBLY,
    is.STATUS_WAITING_PRODUCT_WEIGHT,
    is.STATUS_WAITING_FOR_BALANCE_READING,
    is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION,
    is.STATUS_WAITING_USER_SELLER,
    is.STATUS_WAITING_PRODUCT_NOTE,
  ],
  search: [is.STATUS_SEARCHING_PRODUCT],
  selectItem: [is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION, is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE],
  payment: [
    is.STATUS_WAITING_PAYMENT_METHOD,
    is.STATUS_VERIFYING_COVENANT_CPFCNPJ,
    is.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ,
    is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT,
  ],
  receipt: [is.STATUS_WAITING_SCREEN_PRINTER],
  // Nothing but the veil or a dialog.
  empty: [
    is.STATUS_WAITING_PAYMENT_PROCESSING,
    is.STATUS_WAITING_QRCODE_PAYMENT,
    is.STATUS_CONFIRMING_DOCUMENT_PRINT,
    is.STATUS_WAITING_PAYMENT_CHANGE,
    is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
    is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
    is.STATUS_WAITING_CUSTOMER_EMAIL,
    is.STATUS_SHOWING_PROMOTION_SUMARY,
  ],
  grace: [is.STATUS_SECURITY_BALANCE_GRACE],
  verifying: [is.STATUS_SECURITY_BALANCE_VERIFYING],
  mismatch: [is.STATUS_SECURITY_BALANCE_MISMATCH],
  removed: [is.STATUS_SECURITY_BALANCE_REMOVED],
} satisfies Record<string, is.SaleStatus[]>

export type SelfCheckoutScreen = keyof typeof SCREENS | 'welcome'

const SCREEN_OF_STATUS = new Map<is.SaleStatus, SelfCheckoutScreen>(
  Object.entries(SCREENS).flatMap(([screen, statuses]) =>
    statuses.map(status => [status, screen as SelfCheckoutScreen] as const),
  ),
)

/**
 * These have no screen of their own, like all that ask for a value or a document: a dialog, if any, stands over the one
 * that the guest came from.
 */
const OVER_ANY_SCREEN: ReadonlySet<is.SaleStatus> = new Set([
  is.STATUS_WAITING_PRODUCT,
  is.STATUS_SHOWING_PRODUCT_NOT_FOUND,
  is.STATUS_CONFIRMING_EXIT,
  is.STATUS_VIEWING_DOCUMENT_RELOAD,
  is.STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER,
  is.STATUS_CREATING_CUSTOMER,
  is.STATUS_REVIEWING_CUSTOMER,
  is.STATUS_MANAGING_TEF,
])

/** The screen that stands for the sale's status; null for a status that no guest can answer. */
export function chooseScreen(sale: Pick<SceneSaleState, 'saleStatus' | 'saleInitialized'>): SelfCheckoutScreen | null {
  const { saleStatus, saleInitialized } = sale
  // Stands before the other rules so that none of them can give the price status a screen;
  // enterSelfCheckoutStatus answers the null with a message and resetProduct.
  if (!saleStatus || saleStatus === is.STATUS_WAITING_PRODUCT_PRICE) return null
  if (saleStatus === is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION) return saleInitialized ? null : 'welcome'
  const own = SCREEN_OF_STATUS.get(saleStatus)
  if (own) return own
  const { asks } = getStatusTraits(saleStatus)
  // A status that is in no table and asks for neither a value nor a document ends here, so a newly
  // added one gives null until it is listed above.
  if (asks !== 'value' && asks !== 'document' && !OVER_ANY_SCREEN.has(saleStatus)) return null
  if (isPaymentStatus(saleStatus)) return 'payment'
  return saleInitialized ? 'cart' : 'welcome'
}
