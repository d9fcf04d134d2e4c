// @vitest-environment jsdom

import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { putProducts } from '@/sale/item/counterFixture'
import type { PriceListRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { DEMO_CRESCEVENDAS } from '../../../../standins/portal/outside/clubs'
import { DEMO_PIX_TOKEN } from '../../../../standins/portal/outside/pixProvider'
import { type Checkout, compare, flatten, openCheckout } from './checkoutFixture'

/** A way into a status and out of it again. */
interface Way {
  /** Pressed before, as in the sale that is compared. */
  begin?: string
  /**
   * The words are parted by spaces, so a button text is written with underscores, as in
   * !Autorizar_pagamento. A way may end in one of three places, from which the test can sell on:
   * the empty product entry, the sale with its one line of 101, or the choice of the payment
   * method. Ending anywhere else shows up as differences.
   */
  keys: string
  /** What the sale may know of it. */
  keeps?: RegExp
  /** Only on this way. */
  settings?: SettingsPatch
  /** Where it is not the counter with a keyboard. */
  saleModel?: is.SaleModel
  /**
   * Runs after begin and after the settings, right before keys. Its result is awaited, so it may
   * be synchronous or not. Nothing takes its effect back: it lasts through the sale that is
   * compared.
   */
  before?: (checkout: Checkout) => unknown
}

const LINE = '101 Enter'
const PAYMENT = `${LINE} F1`
/**
 * The first Enter chooses the highlighted method and the second confirms the amount. CASH_SALE
 * needs one Enter less, because its # word has already chosen the method.
 */
const SALE = `${PAYMENT} Enter Enter`
const CASH_SALE = `${PAYMENT} #cash Enter`
/**
 * The code is spread into single characters, so that there is a note after each key: seven keys,
 * one element each. The first four are LINE and the first five are PAYMENT. The numbers 4 and 5 by
 * which the test enters the sale midway count on this, so a change here has to be made there too.
 */
const STEPS = [...'101', 'Enter', 'F1', '#credit', 'Enter']
const TOUCH = is.SALEMODEL_CATEGORIZED
/**
 * The ways that type 529 stop after the first three digits of the first number, which leaves it
 * unfinished when Escape comes.
 */
const [CPF, JOANA] = ['52998224725', '24815360294']

/**
 * The way that uses it has LINE as its begin, so the club is switched on when the line is already
 * sold, and F1 is the first key that meets it.
 */
const CLUB: SettingsPatch = { crescevendas: { active: true, ...DEMO_CRESCEVENDAS } }
/**
 * Arranged before the keys, since the terminal has to know its answer when the amount is
 * confirmed. It is meant for one operation: the card payment that is compared afterwards has to go
 * through.
 */
const refuseCard = ({ card }: Checkout) => card.next({ message: 'NEGADA' })
/**
 * The path fails without end, so that a second try within the way fails as well. The sale that
 * follows still runs with it.
 */
const closeKitchen = ({ portal }: Checkout) =>
  portal.script({ path: '/presale/document/print', status: 500, times: Number.POSITIVE_INFINITY })
/** She owes all that she may, and the operator cannot release more. */
async function useUpCredit({ portal }: Checkout) {
  // By now begin has led to the payment, so the debt changes while the sale is open, and before
  // the covenant is chosen.
  await portal.records('customer', [{ idcustomer: 'joana', covenantdebt: 500 }])
  // The other rights of the user are copied, so that this one alone differs. The changed user
  // stays in the storage after the way, which is why the row that uses this lists loggedUser in
  // keeps.
  storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), can_accept_negative_covenant: 0 }))
}

/** Every status has its ways, or says why it has none here. */
const WAYS: Record<is.SaleStatus, readonly Way[] | string> = {
  // Product entry and consultation
  [is.STATUS_WAITING_PRODUCT]: [{ keys: '12* Escape' }, { keys: '12 Escape' }],
  [is.STATUS_WAITING_PRODUCT_QUANTITY]: [
    { keys: '101 Enter 5 Escape', settings: { general: { alwaysAskQuantity: true } } },
    { keys: '112 Enter 0,5 Enter F4 Enter', settings: { general: { alwaysAskQuantity: true } } },
    { begin: LINE, keys: 'EDIT_PRODUCT 1 5 Escape' },
  ],
  [is.STATUS_WAITING_PRODUCT_PRICE]: [
    { keys: '104 Enter 500 Escape' },
    { begin: LINE, keys: 'EDIT_PRODUCT 2 900 Escape' },
  ],
  [is.STATUS_WAITING_PRODUCT_WEIGHT]: [{ keys: '45 Enter 500 Escape' }],
  [is.STATUS_WAITING_FOR_BALANCE_READING]: [{ keys: '45 Enter Escape', settings: { balance: { active: true } } }],
  [is.STATUS_WAITING_PRODUCT_TOTAL_VALUE]: [{ keys: 'SELL_BY_TOTAL_VALUE 500 Escape' }],
  [is.STATUS_WAITING_PRODUCT_COMPLEMENTS]: [{ keys: '109 Enter Escape' }],
  [is.STATUS_WAITING_PRODUCT_NOTE]: [
    { keys: '101 Enter frio Escape', settings: { general: { askForProductNote: true } } },
    {
      begin: LINE,
      keys: 'INFORM_PRODUCT_NOTE ArrowDown Enter frio Escape',
      settings: { general: { askForProductNote: true } },
    },
  ],
  [is.STATUS_WAITING_PIZZA_ASSEMBLY]: [{ keys: '111 Enter Escape', settings: { pizza: { enabled: true } } }],
  [is.STATUS_WAITING_LABEL_WEIGHT_CHECK]: 'a scale has to hang for it: see scaleReadings.ts',
  [is.STATUS_LABEL_WEIGHT_MISMATCH]: 'a scale has to hang for it: see scaleReadings.ts',
  [is.STATUS_SEARCHING_PRODUCT]: [{ keys: 'arr Escape' }, { keys: '3* arr Escape Escape' }],
  [is.STATUS_SHOWING_PRODUCT_NOT_FOUND]: [{ keys: '999 Enter Escape' }],
  [is.STATUS_WAITING_CONSULT_PRICE]: [{ keys: 'F10 101 Enter Escape' }, { begin: LINE, keys: 'F10 101 Enter Escape' }],
  [is.STATUS_SEARCHING_PRODUCT_CONSULTING]: [{ keys: 'F10 arr Escape' }],
  [is.STATUS_SELECTING_PRICE_LIST]: [
    { keys: '101 Enter Escape', settings: { pricelist: { active: true, askPriceListEverySale: true } } },
  ],
  [is.STATUS_BLOCKED]: 'no command leads into it any more',

  // Work on the lines
  [is.STATUS_CHOOSING_PRODUCT_FIELD_TO_EDIT]: [{ begin: LINE, keys: 'EDIT_PRODUCT Escape' }],
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION]: [{ begin: LINE, keys: 'F5 1 Escape Escape' }],
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE]: [{ begin: LINE, keys: 'F5 Enter 100 Escape Escape' }],
  [is.STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION]: [{ begin: LINE, keys: 'F6 1 Escape Escape' }],
  [is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE]: [{ begin: LINE, keys: 'F6 Enter 100 Escape Escape' }],
  [is.STATUS_WAITING_PRODUCT_NOTE_SELECTION]: [
    { begin: LINE, keys: 'INFORM_PRODUCT_NOTE Escape', settings: { general: { askForProductNote: true } } },
  ],
  [is.STATUS_CANCELLING_PRODUCT]: [{ begin: LINE, keys: 'F3 1 Escape Escape' }],
  [is.STATUS_CONFIRMING_PRODUCT_CANCELATION]: [
    { begin: LINE, keys: 'F3 Enter Escape' },
    { begin: LINE, keys: 'F3 Enter Enter F4 Enter' },
  ],
  [is.STATUS_CHOOSING_CANCELLATION_REASON]: [
    { begin: LINE, keys: 'F4 Enter Escape', settings: { general: { requireCancelReasonSale: true } } },
    { begin: LINE, keys: 'F3 Enter Enter Escape', settings: { general: { requireCancelReasonItem: true } } },
  ],

  // The whole sale
  [is.STATUS_WAITING_SALE_DISCOUNT]: [
    { begin: PAYMENT, keys: 'F5 100 Escape' },
    { begin: PAYMENT, keys: 'F5 100 Enter F4 Enter' },
  ],
  [is.STATUS_WAITING_SALE_SURCHARGE]: [
    { begin: PAYMENT, keys: 'F6 100 Escape' },
    { begin: PAYMENT, keys: 'F6 100 Enter F4 Enter' },
  ],
  [is.STATUS_WAITING_SALE_NOTE]: [
    { begin: LINE, keys: 'INFORM_NOTE oi Escape' },
    { begin: LINE, keys: 'INFORM_NOTE oi !Confirmar F4 Enter' },
  ],
  [is.STATUS_WAITING_USER_SELLER]: [
    { begin: LINE, keys: 'INFORM_SELLER 9 Enter Escape Escape', keeps: /userSellerAsked/ },
  ],
  [is.STATUS_WAITING_RETURNABLE_SEQUENTIAL]: [
    { begin: PAYMENT, keys: 'RETURNABLE_DISCOUNT 12 Escape' },
    { keys: '113 Enter F1 RETURNABLE_DISCOUNT 1001 Enter Escape F4 Enter' },
    { keys: '113 Enter F1 RETURNABLE_DISCOUNT 1001 Enter #cash Enter' },
  ],
  [is.STATUS_WAITING_PROMOTION_MISSING]: 'no row: takes a promotion that is nearly reached',
  [is.STATUS_WAITING_CONSUMPTION_TYPE]: [
    { keys: '110 Enter F1 Enter F4 Enter', settings: { presale: { askConsumptionTypeOnSelfCheckout: true } } },
  ],
  [is.STATUS_WAITING_PRIORITY_TYPE]: [
    { keys: '110 Enter F1 Enter F4 Enter', settings: { presale: { askPriorityType: true } } },
  ],
  [is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION]: [
    { begin: LINE, keys: 'F4 Escape' },
    { begin: LINE, keys: 'F4 Enter' },
    { begin: PAYMENT, keys: 'F4 Escape' },
    { begin: PAYMENT, keys: 'F4 Enter' },
  ],
  [is.STATUS_CONFIRMING_EXIT]: [{ keys: 'BACK_TO_HOME Escape' }],
  [is.STATUS_CONFIRMING_FINISH_DOCUMENT]: [
    { keys: `SWITCH_TO_BUDGET ${LINE} F1 Escape F4 Enter SWITCH_TO_BUDGET`, settings: { budget: { active: true } } },
    { keys: `SWITCH_TO_BUDGET ${LINE} F1 Enter SWITCH_TO_BUDGET`, settings: { budget: { active: true } } },
  ],

  // The customer
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ]: [
    { keys: 'F9 529 Escape Escape' },
    { begin: PAYMENT, keys: 'F9 529 Escape Escape' },
    { keys: `F9 ${CPF} Enter F4 Enter` },
    { keys: `F9 ${JOANA} Enter ${CASH_SALE}` },
  ],
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION]: [{ begin: LINE, keys: 'F1 529 Escape F4 Enter', settings: CLUB }],
  [is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT]: 'no row: the question comes after an answer of the club',
  [is.STATUS_WAITING_FIDELITY_CPFCNPJ]: [
    { keys: 'INFORM_CPF_FIDELITY 529 Escape', settings: { fidelity: { active: true } } },
    { keys: `INFORM_CPF_FIDELITY ${JOANA} Enter Enter F4 Enter`, settings: { fidelity: { active: true } } },
  ],
  [is.STATUS_WAITING_CUSTOMER_NAME]: [
    { keys: `${LINE} ana Enter F4 Enter`, settings: { general: { askCustomerNameOnStartSale: true } } },
  ],
  [is.STATUS_WAITING_CUSTOMER_EMAIL]: [
    {
      keys: `${CASH_SALE} INFORM_EMAIL ana Escape Escape`,
      settings: { printer: { active: true, askBeforePrinting: true } },
    },
  ],
  [is.STATUS_SEARCHING_CUSTOMER]: [
    { keys: 'CONSULT_CUSTOMER Joana Escape' },
    { begin: PAYMENT, keys: 'CONSULT_CUSTOMER Joana Escape' },
    {
      keys: 'MANAGE_PRESALE_DELIVERY START_PRESALE Joana Escape Escape',
      settings: { delivery: { active: true } },
    },
  ],
  [is.STATUS_REVIEWING_CUSTOMER]: 'no row: the registration that is known already; see STATUS_CREATING_CUSTOMER',
  [is.STATUS_CREATING_CUSTOMER]: [{ keys: 'CREATE_CUSTOMER Escape' }, { begin: LINE, keys: 'CREATE_CUSTOMER Escape' }],
  [is.STATUS_VIEWING_CUSTOMER_PURCHASES]: 'no row: its customer comes from a search',
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT]: [{ keys: 'CUSTOMER_BILL_PAYMENT 529 Escape' }],
  [is.STATUS_CUSTOMER_PAYING_BILL]: [{ keys: `CUSTOMER_BILL_PAYMENT ${JOANA} Enter Escape` }],
  [is.STATUS_VIEWING_CUSTOMER_STATEMENT]: [{ keys: `CUSTOMER_BILL_PAYMENT ${JOANA} Enter REPRINT_SALE Escape Escape` }],

  // Payment
  [is.STATUS_SHOWING_PROMOTION_SUMARY]: 'no row: takes a promotion',
  [is.STATUS_WAITING_PAYMENT_METHOD]: [
    { begin: PAYMENT, keys: 'Escape' },
    { begin: PAYMENT, keys: '#deposit 3 Escape' },
    // More than the sale needs.
    { begin: PAYMENT, keys: '#deposit 301 Enter Escape' },
    { keys: `${PAYMENT} #deposit 301 Enter Enter` },
  ],
  [is.STATUS_WAITING_PAYMENT_VALUE]: [{ begin: PAYMENT, keys: 'Enter 100 Escape' }, { keys: CASH_SALE }],
  [is.STATUS_WAITING_PAYMENT_INSTALLMENTS]: [
    { begin: PAYMENT, keys: '#parts Enter 3 Escape' },
    { begin: PAYMENT, keys: '#parts Enter 9 Enter Escape Escape' },
  ],
  [is.STATUS_WAITING_PAYMENT_NSU]: [
    { begin: PAYMENT, keys: '#machine Enter 12 Escape' },
    { keys: `${PAYMENT} #machine Enter 12 Enter` },
  ],
  [is.STATUS_WAITING_PAYMENT_PROCESSING]: [
    { begin: PAYMENT, keys: 'Enter Enter Escape', before: refuseCard },
    { begin: PAYMENT, keys: 'Enter 100 Enter F4 Enter' },
    { keys: `${PAYMENT} Enter 100 Enter #cash Enter` },
  ],
  [is.STATUS_WAITING_QRCODE_PAYMENT]: [
    {
      begin: PAYMENT,
      keys: '#pix Enter Escape',
      settings: { mercadopago: { active: true, accessToken: DEMO_PIX_TOKEN } },
      // Its customer may still pay it.
      keeps: /openPixCharges/,
    },
  ],
  [is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ]: [{ begin: PAYMENT, keys: '#named Enter 529 Escape' }],
  [is.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ]: [
    { keys: `F9 ${JOANA} Enter ${PAYMENT} #named Enter Escape Escape F4 Enter` },
  ],
  [is.STATUS_WAITING_COVENANT_CPFCNPJ]: [{ begin: PAYMENT, keys: '#covenant Enter 529 Escape' }],
  [is.STATUS_VERIFYING_COVENANT_CPFCNPJ]: [
    { begin: PAYMENT, keys: `#covenant Enter ${JOANA} Enter Escape Escape` },
    {
      begin: PAYMENT,
      keys: `#covenant Enter ${JOANA} Enter !Autorizar_pagamento Escape`,
      before: useUpCredit,
      keeps: /loggedUser|HelperAskPermission.extraText/,
    },
  ],
  [is.STATUS_WAITING_COVENANT_PIN]: 'the self-checkout',
  [is.STATUS_WAITING_CASHBACK_CPFCNPJ]: [{ begin: PAYMENT, keys: '#cashback Enter 529 Escape' }],
  [is.STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT]: [
    { begin: PAYMENT, keys: '#exchange 12 Escape' },
    // What is typed on behind a refused voucher does nothing: Escape takes no message off, either.
    { begin: PAYMENT, keys: '#exchange 12 Enter Escape', keeps: /interactiveError/ },
  ],
  [is.STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER]: 'no row: takes a returned sale',
  [is.STATUS_CANCELLING_PAYMENT]: [
    { keys: `${PAYMENT} #cash 100 Enter F3 Escape F4 Enter Enter` },
    { keys: `${PAYMENT} #cash 100 Enter F3 Enter F4 Enter` },
    { keys: `${PAYMENT} Enter 100 Enter F3 Enter F4 Enter` },
    { keys: `${LINE} ${LINE} ${PAYMENT} #deposit 301 Enter F3 Enter F4 Enter` },
  ],
  [is.STATUS_WAITING_PAYMENT_CHANGE]: [
    { keys: `${PAYMENT} #cash 1000 Enter Enter` },
    { keys: `${PAYMENT} #cash 1000 Enter 10 Escape`, saleModel: TOUCH },
    { keys: `${PAYMENT} #cash 1000 Enter 101 Enter`, saleModel: TOUCH },
  ],

  // After finalization
  [is.STATUS_CONFIRMING_DOCUMENT_PRINT]: [
    { keys: `${CASH_SALE} Escape`, settings: { printer: { active: true, askBeforePrinting: true } } },
    { keys: `${CASH_SALE} Enter`, settings: { printer: { active: true, askBeforePrinting: true } } },
  ],
  [is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT]: [
    {
      keys: `${CASH_SALE} Escape`,
      settings: { printer: { active: true, printWithdrawVia: true, askIfPrintWithdrawVia: true } },
    },
  ],
  [is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT]: [
    {
      keys: `${CASH_SALE} Escape`,
      settings: { printer: { active: true, printExchangeCoupon: true, askIfPrintExchangeCoupon: true } },
    },
  ],
  [is.STATUS_WAITING_SCREEN_PRINTER]: [
    { keys: `${CASH_SALE} Enter`, settings: { printer: { active: true, model: 'screen' } } },
  ],

  // Finished documents, returns and budgets
  [is.STATUS_SEARCHING_DOCUMENT_CANCELATION]: [{ keys: `${CASH_SALE} F4 1 Escape` }],
  [is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION]: [
    { keys: `${CASH_SALE} F4 Enter Escape Escape` },
    { keys: `${CASH_SALE} F4 Enter Enter Enter` },
    { keys: `${SALE} F4 Enter Enter` },
    // The open comanda is deleted, and not the sale that was looked at before.
    { keys: `${CASH_SALE} CANCEL_SALE Enter Escape Escape START_PRESALE 7 Enter CANCEL_SALE Enter` },
  ],
  [is.STATUS_SEARCHING_DOCUMENT_REPRINT]: [
    { keys: `${CASH_SALE} Enter F2 1 Escape`, settings: { printer: { active: true, model: 'screen' } } },
  ],
  [is.STATUS_SEARCHING_DOCUMENT_KITCHEN]: [
    { keys: `${CASH_SALE} SEND_TO_PRODUCTION 1 Escape` },
    { keys: '110 Enter F1 #cash Enter SEND_TO_PRODUCTION Enter Enter', before: closeKitchen },
  ],
  [is.STATUS_SEARCHING_DOCUMENT_RETURN]: [
    { keys: `${CASH_SALE} START_SALE_RETURN 1 Escape` },
    { keys: `${CASH_SALE} START_SALE_RETURN !Voltar`, saleModel: TOUCH },
    // A cancelled sale is not offered.
    { keys: `${CASH_SALE} F4 Enter Enter Enter START_SALE_RETURN Enter Enter Escape` },
  ],
  [is.STATUS_SEARCHING_DOCUMENT_RELOAD]: [{ keys: `${CASH_SALE} LOCATE_LAST_SALE 1 Escape` }],
  [is.STATUS_VIEWING_DOCUMENT_RELOAD]: [
    { begin: LINE, keys: 'F4 Enter RECOVER_CANCELLED_SALE Escape' },
    { keys: `${CASH_SALE} LOCATE_LAST_SALE Enter Escape Escape` },
  ],
  [is.STATUS_CONFIRMING_PRODUCTS_FOR_RETURN]: [{ keys: `${CASH_SALE} START_SALE_RETURN Enter Escape` }],
  [is.STATUS_CHOOSING_RETURN_TYPE]: 'no row: takes a returned sale',
  [is.STATUS_SEARCHING_BUDGET]: [{ keys: 'BILL_BUDGET 1 Escape', settings: { budget: { active: true } } }],
  [is.STATUS_CONFIRMING_BILL_BUDGET]: [
    {
      keys: `SWITCH_TO_BUDGET ${LINE} F1 Enter SWITCH_TO_BUDGET BILL_BUDGET Enter Escape`,
      settings: { budget: { active: true } },
    },
  ],

  // Presales, comandas, orders
  [is.STATUS_LISTING_PRESALES]: "the waiter's pad begins with it, and sells nothing by card",
  [is.STATUS_LISTING_PRESALE_PRODUCTS]: "the waiter's pad and the menu on the table",
  [is.STATUS_WAITING_PRESALE_IDENTIFICATOR]: [{ keys: 'START_PRESALE 7 Escape Escape' }],
  [is.STATUS_WAITING_PRESALE_PLACE]: [
    { keys: 'START_PRESALE 55 Enter 3 Escape F4 Enter', settings: { presale: { activePlaceControl: true } } },
  ],
  [is.STATUS_MANAGING_PRESALE]: 'no row: the list of the comandas comes in its own time',
  [is.STATUS_SHOWING_PRESALE_MENU]: "the waiter's pad",
  [is.STATUS_SHOWING_PRESALE_EDIT]: "the waiter's pad",
  [is.STATUS_SHOWING_PRESALE_MERGE]: "the waiter's pad",
  [is.STATUS_CONFIRMING_PRESALE_DELETION]: 'no row: the list of the comandas comes in its own time',
  [is.STATUS_WAITING_SERVICE_ORDER_CODE]: [{ keys: 'LOAD_SERVICE_ORDER 12 Escape Escape' }],
  [is.STATUS_MANAGING_CUSTOMER_ORDER]: [{ keys: 'CUSTOMER_ORDER Escape' }],

  // Cashier, card terminal and the bagging scale of the self-checkout
  [is.STATUS_MOVING_CASHIER]: [
    { keys: 'CASHIER_MOVEMENT Escape', settings: { cashier: { active: true, activePortal: true } } },
  ],
  [is.STATUS_VIEWING_CASHIER_HISTORY]: [
    {
      keys: 'CASHIER_MOVEMENT REPRINT_SALE Escape Escape',
      settings: { cashier: { active: true, activePortal: true } },
    },
  ],
  [is.STATUS_MANAGING_TEF]: [{ keys: 'OPEN_TEF_MENU Escape' }],
  [is.STATUS_SECURITY_BALANCE_GRACE]: 'the self-checkout',
  [is.STATUS_SECURITY_BALANCE_MISMATCH]: 'the self-checkout',
  [is.STATUS_SECURITY_BALANCE_REMOVED]: 'the self-checkout',
  [is.STATUS_SECURITY_BALANCE_VERIFYING]: 'the self-checkout',
}

/** All that the counter can do without being asked to. */
const SETTINGS: SettingsPatch = {
  general: {
    activeSellerControl: true,
    enableDocumentNote: true,
    enableLocateLastSale: true,
    enableRecoverCancelledSale: true,
    activeReturnableControl: true,
    enableProductSurcharge: true,
  },
  presale: { active: true },
  saleReturn: { active: true },
  covenant: { active: true },
  finance: { active: true },
  customerOrder: { active: true },
  serviceOrder: { active: true, posSale: true },
}

/**
 * Opens the counter with the same settings and records for the usual sale and for the one with a
 * detour. What a way needs in the database belongs here and not into the way, since it would
 * otherwise be a difference by itself.
 */
async function open(saleModel: is.SaleModel) {
  // The general settings are spread once more, because a bare general with the sale model would
  // replace the whole group and switch off the seller control, the surcharge and the rest.
  const checkout = await openCheckout({ ...SETTINGS, general: { ...SETTINGS.general, saleModel } })
  // The groups are stored as JSON text in the product. The one complement costs nothing, so
  // choosing it would leave the price as it is.
  const complementgroups = JSON.stringify([{ name: 'Molho', max: 1, complements: [{ name: 'Mostarda', price: 0 }] }])
  // Each product opens a question that 101 does not: 109 has complements, 110 a production place,
  // 111 is a pizza, 113 has a returnable, and 112 is sold in fractions such as 0,5. The codes 101,
  // 104 and 45 are not added here, so openCheckout has to bring them.
  await putProducts([
    { idproduct: 'hotdog', name: 'CACHORRO-QUENTE', complementgroups, codes: [['plu', '109']] },
    { idproduct: 'pastel', name: 'PASTEL', idproductionplace: 'cozinha', codes: [['plu', '110']] },
    { idproduct: 'pizza', name: 'PIZZA', price: 0, codes: [['plu', '111']] },
    { idproduct: 'cerveja', name: 'CERVEJA', price: 12, idproductreturnable: 'vasilhame-600', codes: [['plu', '113']] },
    { idproduct: 'piso', name: 'PISO', unit: 'M2', fractional_sale: 1, codes: [['plu', '112']] },
  ])
  // The pizza itself costs 0; its price of 40 stands with the flavour, for this product. The size,
  // the flavour and the price are tied together by idproduct and idpizzaflavor, so these have to
  // match.
  await db.pizzasize.add({ idproduct: 'pizza', maxflavors: 2, displayorder: 0 })
  await db.pizzaflavor.add({ idpizzaflavor: 'queijo', name: 'Queijo', active: 1, displayorder: 0 })
  await db.pizzaflavorprice.add({ idproduct: 'pizza', idpizzaflavor: 'queijo', price: 40 })
  // For the ways on which the store demands an open cashier.
  const opened = new Date()
  // The shift is there for every row, also where the cashier is switched off, so that both sales
  // find the same one.
  await db.cashiercontrol.add({ idcashiercontrol: 'shift', created: opened, opened, synchronization: 0 })
  // The cast is needed because three fields do not make a whole record. The list matters on the
  // way that switches pricelist on; the usual sale has it in the database as well.
  await db.pricelist.add({ idpricelist: 'club', name: 'Clube', status: 'active' } as PriceListRecord)
  return checkout
}

/**
 * What no two sales share; where the operator came from; what each step writes anew and its lines and prompts tell; and the
 * screen, which is drawn a moment later.
 */
const OWN = new Set([
  'screen',
  ...['lastSceneSaleState', 'clockOffset', 'secretKey', 'settings', 'lastSignal'],
  ...['lastSaleStatus', 'interruptedFlow', 'text'],
  ...['productPrice', 'productQuantity', 'searchQuantity', 'searchDocumentResult', 'searchDocumentSelectedIndex'],
  ...[
    'documentToCancel',
    'selectedProductListIndex',
    'synchronization',
    'synchronization_server_time',
    'paymentValue',
    'paymentMethodList',
    'selectedPaymentMethodIndex',
    'preSaleCounterDefault',
  ],
  ...['selectedPaymentCancellationIndex', 'selectedPaymentListIndex', 'payGoLastTransactionData', 'headers'],
  ...['document_number', 'card_nsu', 'card_authorization_code', 'control_code', 'customer_print', 'store_print'],
])

/** Asked now and then, whatever is sold; the stored documents travel when the line is free. */
const BESIDE = /^\/(synchronize|logerror|presale\/count|relay)/

/** Sells the rest of the sale; notes what stands there after each key, what it stored and what it asked outside. */
async function sell({ operate, portal, card, look }: Checkout, from = 0) {
  // Taken before the first key, because the way may have stored documents, called the portal or
  // used the card already. All that is counted below is what comes on top of this.
  const [documents, calls, operations] = [await db.document.toArray(), await portal.calls(), card.operations()]
  // The first note is made before any key is pressed. It shows what the way itself has left
  // behind, before selling on can cover it up.
  const steps = [{ key: '', seen: look(OWN) }]
  await operate(STEPS.slice(from).join(' '), key => steps.push({ key, seen: look(OWN) }))

  // A way with a whole cash sale in it has stored its document by now. Leaving out the known ids
  // keeps that one from being taken for the sale that is made here.
  const known = documents.map(({ iddocument }) => iddocument)
  const stored = await db.document.where('iddocument').noneOf(known).toArray()
  // Lines and payments are read for the first new document; a second one would still be seen in
  // stored. The fallback gives the lookup a usable key when nothing was stored, so that the test
  // ends with a list of differences and not with an exception about the key.
  const ofThese = { iddocument: stored[0]?.iddocument ?? '' }
  // The paths keep their order and their repetitions, so a request that is sent twice or too early
  // is a difference as well. A path that matches BESIDE becomes an empty list, which flatMap
  // drops.
  const result = {
    stored,
    lines: await db.documentproduct.where(ofThese).toArray(),
    payments: await db.documentpayment.where(ofThese).toArray(),
    asked: (await portal.calls()).slice(calls.length).flatMap(({ path }) => (BESIDE.test(path) ? [] : path)),
    charged: card.operations().slice(operations.length),
  }
  // The outcome goes last, as one more step in the same flat form, so that it is compared like the
  // screens. A whole sale therefore has nine entries: one before the keys, seven after them, and
  // this one.
  return [...steps, { key: 'then', seen: flatten(result, OWN) }]
}

/**
 * The usual sale is made once for each sale model and then shared by the rows, as it would come
 * out the same each time.
 */
const fresh = new Map<string, ReturnType<typeof sell>>()

/**
 * A status with a reason in place of ways yields no test. The name is made of status, begin and
 * keys, but not of the settings, so two ways that differ in their settings alone would carry the
 * same name. Object.entries gives the statuses as strings, which is what the strict comparison
 * with the seen ones needs.
 */
const rows = Object.entries(WAYS).flatMap(([status, ways]) =>
  typeof ways === 'string'
    ? []
    : ways.map(way => ({ name: [status, way.begin ?? '', way.keys].join(' | '), status, ...way })),
)
test.each(rows)(
  '$name',
  async ({ status, begin = '', keys, keeps, settings, before, saleModel = is.SALEMODEL_TRADITIONAL }) => {
    // The usual sale has to be finished before this row opens its own counter, since both work on
    // the same database and storage. It is passed to sell without a start, so it runs from the
    // first key. If it fails, nothing is put into the map, and the next row tries again.
    const usual = await (fresh.get(saleModel) ?? open(saleModel).then(sell))
    fresh.set(saleModel, Promise.resolve(usual))
    const checkout = await open(saleModel)
    const { sale, operate, change, store } = checkout
    const seen = new Set<unknown>()
    // Listening at the store also catches a status that is passed through between two keys, such
    // as the processing of a payment, which a look after each key could miss. It begins before the
    // first key, so what begin passes through counts too.
    store.subscribe(() => seen.add(sale().saleStatus))
    const trail: unknown[] = []
    await operate(begin)
    // The settings change after begin, so that they do not act on it. With askForProductNote
    // switched on earlier, selling the line in begin would already ask for the note that the way
    // wants to reach by its command.
    const changeBack = await change(settings ?? {})
    await before?.(checkout)
    // The trail is the message of both expectations below: when a row fails, it tells after which
    // key the sale went elsewhere.
    await operate(keys, key => trail.push(`${key} ${sale().saleStatus} ${sale().interactiveError}`))
    // The IntPos client answers in its own time.
    await expect.poll(() => sale().saleStatus).not.toBe(is.STATUS_MANAGING_TEF)
    // The usual sale knew nothing of the row's own settings. They have to be gone before the
    // comparison, or their questions would come up in the sale that follows.
    await changeBack()
    // Without this a way that no longer reaches its status would still pass, as long as it leaves
    // nothing behind.
    expect([...seen], trail.join('\n')).toContain(status)

    const isPaying = sale().saleStatus === is.STATUS_WAITING_PAYMENT_METHOD
    // Tells how many keys of the usual sale are already done. Payment is asked for first, because
    // the product list is filled there as well. After PAYMENT and a detour it is 5, and #credit
    // and Enter remain; back at the lines it is 4, and F1 remains too; after a cancelled or
    // finished sale it is 0.
    const from = isPaying ? 5 : sale().productList.length > 0 ? 4 : 0
    const steps = await sell(checkout, from)
    // Step 0 of this sale stands against step from of the usual one. With 4, the look before any
    // key meets the one after 101 Enter, F1 meets index 5, and the outcome, here at index 4, meets
    // index 8. A step without a counterpart is compared with an empty map, so that it is reported
    // and not passed over.
    const differences = steps.flatMap(({ key, seen }, index) =>
      compare(usual[from + index]?.seen ?? new Map(), seen).map(text => `${key} ${text}`),
    )
    // The text that keeps is tried on begins with the key, followed by the difference. A pattern
    // must not have the g flag, since test would then remember its position from one text to the
    // next. Twenty differences are enough to read.
    expect(differences.filter(text => !keeps?.test(text)).slice(0, 20), trail.join('\n')).toEqual([])
  },
)
