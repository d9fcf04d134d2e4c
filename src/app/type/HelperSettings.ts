import { DEFAULT_HOTKEYS, type KeyAction } from './keyActions'
import type { SaleModel } from './sale'

/**
 * The settings object of the terminal: its sections with their defaults, from which the types follow, so that a
 * misspelt setting does not compile. Money is in reais; times are in the unit their name tells.
 */

/** A number as lists and fields store it: 48, "48", "" or null. Readers convert it before they compare or count. */
export type NumberSetting = number | string | null
/** A setting that is true or false only as the Portal said in this run of the application. */
export type PortalFlag = boolean | null
export type ThemeName = 'light' | 'dark' | 'highContrast'
export type NfeMode = 'disabled' | 'always' | 'ask'

const NO_TEXT = null as string | null
const NO_NUMBER = null as NumberSetting
const number = (value: NumberSetting) => value

const system = {
  /** The settings were read in this run; scenes wait for it. */
  loaded: false,
  /** The terminal is registered at the Portal. */
  initialized: false,
  lastUpdateCommand: 20240002,
  debug: false,
  enableDbAutoClean: true,
  enableBackupRecovery: false,
  disableHardwareAcceleration: false,
}

const general = {
  theme: 'light' as ThemeName,
  terminalNickname: '',
  terminalNumber: NO_NUMBER,
  fullScreen: true,
  applicationZoom: number(1),
  sceneAfterLogin: '/Home',
  saleModel: 'SALEMODEL_CATEGORIZED' as SaleModel,
  autoAskCustumerCpfCnpj: false,
  askCustomerCpfCnpjOnStartSale: false,
  validadeCustomerCpfCnpj: true,
  askCustomerNameOnStartSale: false,
  accumulateProductQuantity: false,
  moveAccumulatedProductToEnd: false,
  alwaysAskQuantity: false,
  activeVirtualKeyboard: false,
  enableDocumentNote: false,
  askForProductNote: false,
  showCategoryIcon: true,
  showProductPhoto: true,
  showProductPrice: true,
  showOnlyCatalogProducts: false,
  forceCustomerCpfCnpjOnSale: false,
  forceCustomerCpfCnpjWhenAlcoolic: false,
  active10PercentButton: false,
  autoAplly10Percent: false,
  autoApply10PercentOnlyPreSale: false,
  activeSellerControl: false,
  userSellerIsRequired: false,
  activeCameraBarcode: false,
  showIncraseDecraseButtons: true,
  showComboParentOnSale: false,
  selectProductBySequential: false,
  /** Letters start no search by name and are free for hotkeys. */
  disableAutoProductNameSearch: false,
  showProductsCategorized: false,
  showPlaceProductAsideMessage: false,
  showFinishSaleButtonOnSumaryPanel: true,
  enableProductSurcharge: false,
  paymentChangeLimit: number(200),
  maxItemQuantity: number(''),
  maxItemTotal: number(''),
  paymentChangeAutoCloseSeconds: number(''),
  keyboardModel: '' as '' | 'smak',
  secondsToCancelSaleWithProducts: number(''),
  secondsToCancelSaleWithoutProducts: number(30),
  showResellerPanel: false,
  preferEanOverPlu: false,
  activeReturnableControl: false,
  askUserSellerOnStartSale: false,
  applyWholesalePriceUsingProductTags: false,
  removeAppAnimations: false,
  allowAnyTimeCustomerSearch: false,
  allowInsertProductOnPriceConsult: false,
  copyCustomerCpfCnpjToSaleOnPayment: true,
  enableMultiPromotionOnProduct: true,
  enableBalanceProductOnSelfCheckout: false,
  enableSecurityBalance: false,
  enableBalanceLabelWeightCheck: false,
  allowOfflinePresalePayment: false,
  enableLocateLastSale: false,
  enableRecoverCancelledSale: false,
  /** Amounts are typed with a comma before the cents; otherwise they fill up from the cents. */
  useCommaForCents: false,
  requireRegisteredCustomerOnAlcoholic: false,
  miscProductIds: [] as readonly (string | number)[],
  requireCancelReasonItem: false,
  requireCancelReasonSale: false,
  requireCancelReasonDocument: false,
  hidePresetCancelReasons: false,
  promotionMissingAlertValue: number(0),
  promotionMissingAlertQuantity: number(0),
  requireQuantityReductionPermission: false,
  enableLiveSaleEvents: false,
  requireBadgeScanOnLogin: false,
  requireBadgeScanOnPermission: false,
  /** "only_wholesale" keeps lines at the wholesale price out of product promotions. */
  wholeSalePromotionBehavior: 'apply_both',
}

const sound = {
  active: true,
  /** In percent. */
  volume: number(1),
  playOnInsertProduct: false,
}

const server = {
  contractId: NO_TEXT,
  deviceId: NO_TEXT,
  token: NO_TEXT,
}

const store = {
  portalReference: NO_TEXT,
  socialName: NO_TEXT,
  fancyName: NO_TEXT,
  cnpj: NO_TEXT,
  ie: NO_TEXT,
  cep: NO_TEXT,
  stateCode: NO_NUMBER,
  stateName: NO_TEXT,
  stateAbbreviation: NO_TEXT,
  cityCode: NO_NUMBER,
  cityName: NO_TEXT,
  neighborhood: NO_TEXT,
  address: NO_TEXT,
  addressNumber: NO_TEXT,
  addressComplement: NO_TEXT,
  logoImage: NO_TEXT,
  saleMessage: NO_TEXT,
  budgetMessage: NO_TEXT,
  pixKey: NO_TEXT,
  maxDiscountPercent: NO_NUMBER,
  terminalBranding: false,
  brandColor: NO_TEXT,
  brandSecondaryColor: NO_TEXT,
}

const screenSaver = {
  active: false,
  idleMinutes: number(3),
  imageSeconds: number(10),
  images: [] as readonly { id: string; update: string | number }[],
}

const stock = {
  active: false,
  preventOutOfStockSale: false,
  showStockOnProductConsult: false,
}

const fiscal = {
  active: true,
  taxRegime: NO_NUMBER,
  certificateContent: NO_TEXT,
  certificatePemContent: NO_TEXT,
  certificatePassword: NO_TEXT,
  federalAverageTax: NO_NUMBER,
  stateAverageTax: NO_NUMBER,
  cscId: NO_TEXT,
  cscValue: NO_TEXT,
  mainTransmitter: NO_TEXT,
  allowNonFiscalSale: false,
  warningWhenTooMuchFiscalPendings: true,
  /** 1 production, 2 tests. */
  fiscalEnvironment: number(1),
  printDanfe55: false,
  documentSeries55: NO_NUMBER,
  documentSeries65: NO_NUMBER,
  nextDocumentNumber55: NO_NUMBER,
  nextDocumentNumber65: NO_NUMBER,
  transmit55WhenCnpj: false,
  transmitSalesInContingency: false,
  nfeForCpfMode: 'disabled' as NfeMode,
  nfeForCnpjMode: 'store' as 'store' | 'ask',
  nfeOnDemandButton: true,
  nfeOnSaleReturnMode: 'disabled' as NfeMode,
  rejectedSalesAlertEnabled: false,
  rejectedSalesAlertLevel: number(0),
  rejectedSalesCount: number(0),
  rejectedSalesOldestDays: NO_NUMBER,
}

const developer = {
  cnpj: NO_TEXT,
  signature: NO_TEXT,
}

const reseller = {
  phone: NO_TEXT,
  website: NO_TEXT,
  socialName: NO_TEXT,
  fancyName: NO_TEXT,
  cnpj: NO_TEXT,
  logoImage: NO_TEXT,
  whiteLabel: false,
  appName: NO_TEXT,
}

const pricelist = {
  active: false,
  askPriceListEverySale: false,
}

const pizza = {
  enabled: false,
  priceRule: 'average' as 'average' | 'highest',
}

const printer = {
  active: false,
  model: 'escpos' as 'screen' | 'escpos' | 'escdaruma' | 'inkjet',
  connection: 'localport' as 'system' | 'localport' | 'bluetooth' | 'network' | 'manufacturer',
  /** A system printer's name, a port such as "com1", an IP address or the maker of the device. */
  address: 'com1',
  fontSize: number(12),
  columns: number(48),
  guillotine: false,
  lineSpacing: number(2),
  maginBeforeCut: number(1),
  maginAfterCut: number(1),
  completeProductName: false,
  printProductComplements: false,
  printProductCode: false,
  printPluInsteadEan: false,
  allowDrawerOpening: false,
  openDrawerOnPartialPayment: false,
  drawerPin: 'auto' as 'auto' | '2' | '5' | 'both',
  askBeforePrinting: false,
  printWithdrawVia: false,
  withdrawalPasswordEnabled: false as PortalFlag,
  individualizeProductsOnWithdrawVia: false,
  askIfPrintWithdrawVia: false,
  printExchangeCoupon: false,
  askIfPrintExchangeCoupon: false,
  hideProductsOnExchangeCoupon: false,
  individualizeProductsOnExchangeCoupon: false,
  printStoreCnpj: true,
  printStorePhone: false,
  salePrintCopies: number(1),
  printProductDiscount: false,
  printProductNote: false,
  highlightInvertedBackground: true,
  compactCustomerData: false,
}

const balance = {
  active: false,
  parseLabel: true,
  port: 'com1',
  velocity: number(9600),
  model: 'toledo',
  protocol: 'continuous' as 'continuous' | 'demand' | 'prt4',
  /** 3: the scale sends grams; 0: kilograms. */
  decimalsOnReading: number(0),
  codeProductStart: number(2),
  codeProductLength: number(6),
  codeQuantityStart: number(8),
  codeQuantityLength: number(6),
  codeTotalStart: NO_NUMBER,
  codeTotalLength: NO_NUMBER,
  preferEanOverPlu: false,
  warnDuplicateLabel: true,
  /** In percent. */
  labelWeightTolerance: number(10),
  labelWeightToleranceMinGrams: number(20),
  selfServiceProductCode: '',
  selfServiceTareGrams: number(0),
  selfServiceMinNetGrams: number(50),
}

const securityBalance = {
  active: false,
  port: 'com1',
  velocity: number(9600),
  protocol: 'default' as 'default' | 'demand' | 'prt4',
  decimalsOnReading: number(0),
  /** In percent. */
  tolerance: number(15),
  checkIntervalSeconds: number(2),
}

const tef = {
  active: false,
  model: null as '' | 'elgin' | 'getnet' | 'paygo' | 'scope' | 'sitef' | 'sitefclover' | null,
  receiptsToPrint: 'all' as '' | 'all' | 'customer' | 'store',
  sitefCompanyId: NO_TEXT,
  sitefAddress: NO_TEXT,
  sitefCnpj: NO_TEXT,
  sitefToken: NO_TEXT,
  collectCpfOnPinPad: false,
  collectPinOnPinPad: false,
  cancelPaymentOnCancelSale: true,
  usePixKeyWhenOffline: false,
  forcePixKeyPayment: false,
  cardInvoicePaymentFunction: NO_NUMBER,
  cardBalanceInquiryFunction: NO_NUMBER,
  askCardInvoicePaymentValue: false,
}

const budget = {
  active: false,
  enablePayment: false,
  nextBudgetNumber: number(1),
  printBudgetNumber: true,
  keepOnlyBudgetWorking: false,
  startOperation: 'last' as 'last' | 'sale' | 'budget',
  printViasNumber: number(1),
  printPayments: true,
}

const cashier = {
  active: false,
  activePortal: false,
  printProductsLimit: number(0),
  blockClosingWithFiscalPending: true,
  printDetailedBleed: true,
  printDetailedReinforcement: true,
  printDetailedExpense: true,
  printDetailedIncome: true,
  printDetailedPaymentMethods: false,
  printSaleTotals: true,
  printTefPaymentMethods: true,
  printMovementDetails: true,
  maxCashForBleed: NO_NUMBER,
  blockOnBleedLimit: false,
  mergeSaleAndBudget: false,
  printViasNumberForBleed: number(2),
  printViasNumberForClosing: number(1),
  blockMovementOutWithoutCashAvailable: true,
  askMovementConfirmation: false,
  showBalanceOnBleed: false,
  /** Operators may change while the cashier is open; each then has a cashier of their own. */
  enableOperatorChange: false,
  blockCancelSaleOutsideOpenedCashier: true,
  enableCloseCorrection: false,
  askOperatorPasswordForCorrection: true,
  askShutdownAfterClose: false,
  autoPrintOnClose: true,
}

const presale = {
  active: false,
  /** The word the screens use for a presale. */
  term: 'comanda',
  askCustomerName: false as false | 'product' | 'presale',
  askUserSeller: false,
  neverAskSellerAtCashier: false,
  askUserSellerEveryOpening: false,
  activeRemotePrinter: false,
  ticketGateModel: '' as '' | 'henry',
  ticketGateDirName: '',
  keepOnlyPreSaleWorking: false,
  closeOnEmptyEnter: false,
  showOnlyOpenedPreSales: false,
  externalControl: false,
  sellerByProduct: false,
  requireSellerPassword: false,
  filterListByDevice: false,
  printUserAndTerminalOnPayment: false,
  generatePreSaleOnFinalizeSale: false,
  generatePreSaleOnlyWithProductionItem: false,
  askConsumptionTypeOnSelfCheckout: false,
  askPriorityType: false,
  activePlaceControl: false,
  placeTerm: 'mesa',
  fixedPresaleIdentificator: NO_TEXT,
  managerPreSalesLayout: 'list' as 'list' | 'card',
  productionPlacePrintMoment: NO_TEXT,
  /** "presale_confirmation" prints for the kitchen when a presale is saved. */
  printProductionPlace: NO_TEXT,
  sharedAutonumber: null as PortalFlag,
  microTerminalServer: false,
  microTerminalBalanceActive: false,
  microTerminalBalanceBaudRate: number(9600),
  microTerminalBalanceDataBits: number(8),
  /** 0 none, 1 odd, 2 even, 3 mark, 4 space. */
  microTerminalBalanceParity: number(0),
  microTerminalBalanceStopBits: number(1),
  autoImportCustomerCpfCnpj: true,
  /** Kept as the Portal sends it; the promotions read the key of the same name in `general`. */
  wholeSalePromotionBehavior: 'apply_both',
}

const priceCheckerTerminal = {
  serverActive: false,
  port: number(6500),
}

const delivery = {
  active: false,
  feeActive: false,
}

const saleReturn = {
  active: false,
  searchDocumentsOnPortal: false,
  exchangeVoucherUseMode: 'document' as 'document' | 'value',
  enableCashReturn: false,
}

const serviceOrder = {
  active: false,
  posSale: false,
}

const customerOrder = {
  active: false,
}

const waitsale = {
  active: false,
  activePortal: false,
  filterListByDevice: false,
}

const finance = {
  active: false,
  idpaymentmethodOfflinePix: NO_NUMBER,
}

const covenant = {
  active: false,
  printBalanceOnSale: false,
  printCustomerIdentification: true,
  enableOnSelfCheckout: false,
  requirePinOnSelfCheckout: false,
  printCustomerAddressOnSale: false,
  salePrintCopies: NO_NUMBER,
}

const fidelity = {
  active: false,
}

const vip = {
  active: false,
  askCpf: false,
}

const catalog = {
  active: false,
  showProductPhoto: false,
  fontDefault: NO_TEXT,
  colorBackground: NO_TEXT,
  colorBackgroundCategoriesSumary: NO_TEXT,
  colorFontCategoriesSumary: NO_TEXT,
  colorFontCategoryName: NO_TEXT,
  colorFontProductName: NO_TEXT,
  colorFontProductPrice: NO_TEXT,
  colorFontProductExtras: NO_TEXT,
  fontShadow: false,
}

const ifood = {
  active: false,
  activePortal: false,
  clientId: NO_TEXT,
  clientSecret: NO_TEXT,
  authorizationCode: NO_TEXT,
  authorizationCodeVerifier: NO_TEXT,
  accessToken: NO_TEXT,
  refreshToken: NO_TEXT,
  /** Seconds since the epoch. */
  accessTokenValidity: NO_NUMBER,
  authorizationExpired: false,
  merchantId: NO_TEXT,
  paymentMethodReference: NO_TEXT,
  lastSynchronization: NO_TEXT,
  generateDocumentsOnCloseCashier: false,
  idproductDefault: NO_TEXT,
  autoPrintOrderOnConfirm: true,
  sumDiscountsOnSale: true,
  searchProductByGtin: false,
  operationType: 'restaurant' as 'restaurant' | 'grocery',
  printProductionPlaceOnAccept: false,
}

const food99 = {
  active: false,
  activePortal: false,
  paymentMethodReference: NO_TEXT,
  idproductDefault: NO_TEXT,
  autoConfirm: true,
  lastSynchronization: NO_TEXT,
  generateDocumentsOnCloseCashier: false,
  sumDiscountsOnSale: true,
  autoPrintOrderOnReceive: false,
  searchProductByGtin: false,
}

const pedizap = {
  active: false,
}

const scanntech = {
  active: false,
  askCustomerCpfCnpj: false,
}

const mercafacil = {
  active: false,
  serverUrl: NO_TEXT,
  token: NO_TEXT,
  idpaymentmethodCashback: NO_NUMBER,
}

const mercadopago = {
  active: false,
  accessToken: NO_TEXT,
}

const crescevendas = {
  active: false,
  serverUrl: NO_TEXT,
  authEmail: NO_TEXT,
  authToken: NO_TEXT,
  idpaymentmethodCashback: NO_NUMBER,
}

const synchronization = {
  active: true,
  /** Seconds between automatic passes. */
  interval: number(300),
  blockSyncWhenOperating: true,
  // The Portal's time of the last accepted upload of each kind of record.
  cashierControlSynchronizedAt: NO_TEXT,
  documentSynchronizedAt: NO_TEXT,
  uselessNumberSynchronizedAt: NO_TEXT,
  // The Portal's time of the last complete download of each table; null asks for everything again.
  categorySynchronizedAt: NO_TEXT,
  productSynchronizedAt: NO_TEXT,
  productCodeSynchronizedAt: NO_TEXT,
  priceListProductSynchronizedAt: NO_TEXT,
  deletedSynchronizedAt: NO_TEXT,
  paymentMethodSynchronizedAt: NO_TEXT,
  promotionSynchronizedAt: NO_TEXT,
  documentTriggerSynchronizedAt: NO_TEXT,
  userSynchronizedAt: NO_TEXT,
  documentCancellationSynchronizedAt: NO_TEXT,
  // Full downloads that happen once, for terminals older than a field of the table.
  dun14BackfillDone: false,
  comboPriceAdjustmentBackfillDone: false,
  paymentMethodRequireNsuBackfillDone: false,
  serviceSaleBackfillDone: false,
  pizzaSaleBackfillDone: false,
  userBillingBackfillDone: false,
  userSupportStaffBackfillDone: false,
  userVariablePriceBackfillDone: false,
  userConsultPriceBackfillDone: false,
  settingsEtag: NO_TEXT,
}

/** A section that the Portal replaces whole: any key may be missing, and so may the section. */
type Replaced<Section> = Partial<Section> | null

export interface HelperSettings {
  system: typeof system
  general: typeof general
  sound: typeof sound
  server: typeof server & { serialNumber?: string | null }
  store: typeof store & { phone?: string | null }
  screenSaver: typeof screenSaver
  stock: typeof stock
  /** `transmit55WhenCpf` is of earlier versions; an update command turns it into `nfeForCpfMode`. */
  fiscal: typeof fiscal & { transmit55WhenCpf?: boolean }
  developer: typeof developer
  reseller: Replaced<typeof reseller>
  pricelist: typeof pricelist
  pizza: typeof pizza
  printer: typeof printer
  balance: typeof balance
  securityBalance: typeof securityBalance
  tef: typeof tef
  budget: typeof budget
  cashier: typeof cashier
  presale: typeof presale
  priceCheckerTerminal: typeof priceCheckerTerminal
  delivery: typeof delivery
  saleReturn: typeof saleReturn
  serviceOrder: typeof serviceOrder
  customerOrder: typeof customerOrder
  waitsale: typeof waitsale
  finance: Replaced<typeof finance>
  covenant: typeof covenant
  fidelity: Replaced<typeof fidelity>
  vip: typeof vip
  catalog: typeof catalog
  ifood: typeof ifood
  food99: typeof food99
  pedizap: Replaced<typeof pedizap>
  scanntech: typeof scanntech
  mercafacil: Replaced<typeof mercafacil>
  mercadopago: typeof mercadopago
  crescevendas: Replaced<typeof crescevendas>
  hotkey: typeof DEFAULT_HOTKEYS
  /** True takes the action's button off the action bar; the key goes on working. */
  hotkeyHidden: Partial<Record<KeyAction, boolean>>
  synchronization: typeof synchronization & { suspiciousactionSynchronizedAt?: string | null }

  // Known to the Portal only: here once it sent them.
  nfce?: NumberingOfOldTerminals
  nfe?: NumberingOfOldTerminals
  verantis?: { active?: boolean } | null
}

/** Where earlier versions kept the fiscal numbering; an update command moves it to `fiscal`. */
export interface NumberingOfOldTerminals {
  invoiceSeries?: NumberSetting
  nextInvoiceNumber?: NumberSetting
}

export type SettingsSection = keyof HelperSettings

/** One setting, such as 'stock.active'; a misspelt one does not compile. */
export type SettingsKey = {
  [Section in SettingsSection]-?: `${Section}.${keyof NonNullable<HelperSettings[Section]> & string}`
}[SettingsSection]

/** Some settings of some sections: what `saveSettings` takes. One key of one section is enough. */
export type SettingsPatch = { [Section in SettingsSection]?: Partial<HelperSettings[Section]> | null }

/** Settings read from local storage, where every section and every key may be missing. */
export type StoredSettings = {
  readonly [Section in SettingsSection]?: Readonly<Partial<NonNullable<HelperSettings[Section]>>> | null
}

export const DEFAULT_SETTINGS: HelperSettings = {
  system,
  general,
  sound,
  server,
  store,
  screenSaver,
  stock,
  fiscal,
  developer,
  reseller,
  pricelist,
  pizza,
  printer,
  balance,
  securityBalance,
  tef,
  budget,
  cashier,
  presale,
  priceCheckerTerminal,
  delivery,
  saleReturn,
  serviceOrder,
  customerOrder,
  waitsale,
  finance,
  covenant,
  fidelity,
  vip,
  catalog,
  ifood,
  food99,
  pedizap,
  scanntech,
  mercafacil,
  mercadopago,
  crescevendas,
  hotkey: DEFAULT_HOTKEYS,
  hotkeyHidden: {},
  synchronization,
}

/** The settings that hold secrets: encrypted wherever settings are stored, masked wherever they are shown or logged. */
export const SECRET_SETTINGS = {
  server: ['token'],
  fiscal: ['certificateContent', 'certificatePemContent', 'certificatePassword', 'cscValue'],
  tef: ['sitefToken'],
  ifood: ['clientSecret', 'authorizationCode', 'authorizationCodeVerifier', 'accessToken', 'refreshToken'],
  mercafacil: ['token'],
  mercadopago: ['accessToken'],
  crescevendas: ['authToken'],
} as const satisfies { [Section in SettingsSection]?: readonly (keyof NonNullable<HelperSettings[Section]>)[] }
