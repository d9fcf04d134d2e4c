/*
 * Gives the bench five ready-made shops and turns the goods of one into catalogue rows. A shop
 * pairs a partial settings patch with three goods, and each good carries both the input for the
 * till and the amount that has to come out. listRecords reads only the goods: it builds one
 * product row and one code row for each, tied together by a reference made from the code. The
 * expected cents are written by hand and computed nowhere here, so a change of price, quantity or
 * label has to be carried over to them.
 */
import type { SettingsPatch } from '../../src/app/type/HelperSettings'

/** Something that the shop sells: its record, how the cashier enters it, and what that comes to. */
export type Good = {
  name: string
  /**
   * Drives the flags in listRecords: KG, M and M3 may be sold in fractions, and KG is also
   * weighed. Other units, such as UN, PAR or FT, get neither flag.
   */
  unit: string
  /**
   * In reais for one whole unit, so for KG it is the price of a kilo and not of the labelled
   * piece.
   */
  price: number
  /**
   * What is entered at the till. It must be unique among the goods of a shop, because both
   * references in listRecords are made from it. A leading 2 marks a scale's label, so an ordinary
   * code must not begin with that digit.
   */
  code: string
  /** Typed before the code; what has none is scanned. */
  quantity?: string
  /**
   * The total of one entry in whole cents, rounded after multiplying. 3,7 m at 2.99 is 11.063, so
   * 1106; a label of 250 g at 21.90 a kilo is 5.475, so 548. Without a quantity or a weight it is
   * simply the price times 100.
   */
  cents: number
}

/** A shop as its owner has set it up. What the day itself needs is in the busy store's settings. */
export type Shop = { name: string; settings: SettingsPatch; goods: readonly Good[] }

/** Each day is worked in one of them. No promotion touches their goods. */
export const SHOPS: readonly Shop[] = [
  {
    name: 'loja de roupas',
    settings: {
      general: {
        activeSellerControl: true,
        userSellerIsRequired: true,
        showProductPhoto: false,
        enableLocateLastSale: true,
        enableMultiPromotionOnProduct: false,
        maxItemQuantity: 50,
      },
      printer: {
        printExchangeCoupon: true,
        askIfPrintExchangeCoupon: true,
        individualizeProductsOnExchangeCoupon: true,
        completeProductName: true,
        printProductCode: true,
        printProductDiscount: true,
        printStorePhone: true,
      },
      store: { saleMessage: 'Trocas em até 30 dias, com este cupom', maxDiscountPercent: 15 },
      cashier: { printDetailedPaymentMethods: true, showBalanceOnBleed: true },
      fiscal: { nfeOnSaleReturnMode: 'disabled', nfeOnDemandButton: false },
    },
    goods: [
      { name: 'Meia de Algodão Cano Curto', unit: 'PAR', price: 12.5, code: '7898100000012', cents: 1250 },
      { name: 'Lenço Estampado com Franjas', unit: 'UN', price: 19.9, code: '7898100000029', cents: 1990 },
      { name: 'Cadarço', unit: 'UN', price: 4.99, code: '7898100000036', cents: 499 },
    ],
  },
  {
    name: 'mercado com padaria',
    settings: {
      general: {
        autoAskCustumerCpfCnpj: true,
        paymentChangeLimit: 100,
        showComboParentOnSale: true,
        preferEanOverPlu: true,
        enableLiveSaleEvents: true,
        enableRecoverCancelledSale: true,
      },
      printer: { askBeforePrinting: true, printProductDiscount: true, guillotine: true, maginBeforeCut: 2 },
      balance: { warnDuplicateLabel: false },
      cashier: { maxCashForBleed: 5000, printProductsLimit: 10, printDetailedPaymentMethods: true },
      screenSaver: { active: true, idleMinutes: 10 },
      stock: { active: true, showStockOnProductConsult: true },
    },
    goods: [
      // The labels of the scale in the bakery: 400 g and 250 g.
      { name: 'Pão de Queijo', unit: 'KG', price: 39.9, code: '2000777004001', cents: 1596 },
      { name: 'Broa de Milho', unit: 'KG', price: 21.9, code: '2000776002503', cents: 548 },
      { name: 'Leite Integral 1 L', unit: 'UN', price: 5.29, code: '7898100000111', cents: 529 },
    ],
  },
  {
    name: 'material de construção',
    settings: {
      general: {
        useCommaForCents: true,
        enableDocumentNote: true,
        enableLocateLastSale: true,
      },
      printer: {
        columns: 56,
        printWithdrawVia: true,
        askIfPrintWithdrawVia: true,
        withdrawalPasswordEnabled: true,
        completeProductName: true,
        printProductCode: true,
        printPluInsteadEan: true,
        salePrintCopies: 2,
      },
      fiscal: { transmit55WhenCnpj: true, printDanfe55: true, nfeForCnpjMode: 'ask' },
      budget: { active: true, printPayments: false },
      cashier: { printMovementDetails: false, printViasNumberForBleed: 1 },
    },
    goods: [
      { name: 'Fio Flexível 2,5 mm', unit: 'M', price: 2.99, code: '901', quantity: '3,7', cents: 1106 },
      { name: 'Areia Média', unit: 'M3', price: 129.9, code: '902', quantity: '0,1', cents: 1299 },
      { name: 'Tijolo Baiano', unit: 'UN', price: 1.15, code: '903', quantity: '12', cents: 1380 },
    ],
  },
  {
    name: 'quiosque',
    settings: {
      general: { paymentChangeLimit: 50, showProductPrice: false, showCategoryIcon: false, removeAppAnimations: true },
      printer: {
        columns: 38,
        printStoreCnpj: false,
        printProductComplements: true,
        highlightInvertedBackground: false,
      },
      fiscal: { transmitSalesInContingency: true, nfeOnDemandButton: false, warningWhenTooMuchFiscalPendings: false },
      sound: { active: false },
      cashier: { printDetailedBleed: false, printDetailedReinforcement: false, blockClosingWithFiscalPending: false },
      tef: { receiptsToPrint: 'customer', usePixKeyWhenOffline: false },
    },
    goods: [
      { name: 'Caneca Pintada a Mão com Nome', unit: 'UN', price: 18, code: '7898100000210', cents: 1800 },
      { name: 'Chaveiro', unit: 'UN', price: 9.5, code: '7898100000227', cents: 950 },
      { name: 'Cartão-postal', unit: 'UN', price: 3.25, code: '7898100000234', cents: 325 },
    ],
  },
  {
    name: 'cantina da escola',
    settings: {
      general: { paymentChangeLimit: 100, selectProductBySequential: true, enableProductSurcharge: true },
      printer: { printProductNote: true, printProductComplements: true, compactCustomerData: true, lineSpacing: 4 },
      covenant: { active: true, printBalanceOnSale: true, printCustomerIdentification: false },
      presale: { term: 'ficha', printUserAndTerminalOnPayment: true, managerPreSalesLayout: 'card' },
      sound: { playOnInsertProduct: false },
      cashier: { printTefPaymentMethods: false, autoPrintOnClose: true },
    },
    goods: [
      { name: 'Coxinha', unit: 'UN', price: 7, code: '7898100000319', cents: 700 },
      { name: 'Suco de Uva', unit: 'UN', price: 6.5, code: '7898100000326', cents: 650 },
      { name: 'Bolo de Fubá', unit: 'FT', price: 5.75, code: '7898100000333', cents: 575 },
    ],
  },
]

/** The catalogue's records of the goods. */
export function listRecords({ goods }: Shop) {
  // Made once and looked up by index below, so that a product and its code get the same reference.
  // Both lists therefore have to keep the order of the goods.
  const references = goods.map(({ code }) => `bem-${code}`)
  // The keys are the names of the record sets. A flag that does not apply is left out of the row
  // altogether, not stored as 0, because spreading false adds nothing.
  return {
    product: goods.map(({ name, unit, price }, index) => ({
      reference: references[index],
      name,
      unit,
      price,
      ...(['KG', 'M', 'M3'].includes(unit) && { fractional_sale: 1 }),
      ...(unit === 'KG' && { weight_balance: 1 }),
    })),
    productcode: goods.map(({ code }, index) => {
      // A scale's label has the product's own code in it.
      const own = code.startsWith('2') ? code.slice(4, 7) : code
      // Judged by length alone: the 777 cut from 2000777004001 and a typed 901 are both plu, while
      // a code of 13 digits is ean13.
      const codetype = own.length > 3 ? 'ean13' : 'plu'
      // The code's reference keeps the full label but the code field holds only the product's
      // part: codigo-2000777004001 is stored with code 777. The weight in the label, 00400, is
      // thus left for the till to read.
      return { reference: `codigo-${code}`, idproduct: references[index], codetype, code: own }
    }),
  }
}
