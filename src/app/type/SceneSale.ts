import type { CresceVendasDiscounts } from './clubs'
import type { CustomerBills, CustomerStatement } from './customerBills'
import type {
  CategoryRecord,
  DocumentProductRecord,
  DocumentRecord,
  PaymentMethodRecord,
  PreSaleRecord,
  PriceListRecord,
  ProductRecord,
  UserRecord,
  VerantisTransaction,
} from './database'
import type { CustomerOrder, CustomerOrderView, CustomerPurchase, DepositRefund, ServiceOrder } from './orders'
import type { PizzaDraft } from './pizza'
import type { MissingItem, VipLimit } from './promotion'
import type { SalePayment } from './SalePayment'
import type { EntryMethod, ProductComplementSelection, SaleProduct } from './SaleProduct'
import {
  ACTIVEPANEL_SELECTION,
  type ActivePanel,
  type CancelTarget,
  OPERATION_SALE,
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  type PreSaleType,
  type PromotionTrigger,
  type ReturnType,
  type SaleOperation,
  type SaleStatus,
} from './sale'

/** Model of the fiscal document: "55" NF-e, "65" NFC-e. */
export type DocumentModel = '55' | '65'

export type PromotionSummary = Record<PromotionTrigger, string[]>

/** Discount or surcharge of the chosen payment method, until its payment is added. */
export interface PaymentMethodAdjustment {
  idpaymentmethod: string
  name: string
  type: 'discount' | 'surcharge'
  /** Percentage of the method. */
  rate: number
  /** The rate as a fraction, times the share of the sale that it may touch. */
  fraction: number
  cents: number
  /** Its text in the promotion summary. */
  line: string
}

/** A promotion that a small addition would reach. */
export interface NearPromotion {
  idpromotion: string
  name: string
  missing: number
  items: MissingItem[]
  missingValue: number
  benefit: string | null
}

/** A child of a combo on its way into the sale. */
export interface ComboQueueItem {
  product: ProductRecord
  quantity: number
  price: number
  totalDiscount: number
  idproductcombo: string
  comboInstanceUuid: string
  comboName: string
  comboUnitPrice: number
  comboQuantity: number
  note: string | null
  complements: ProductComplementSelection | null
  stockCheckQuantity: number
}

/** A cancellation while its reason is being chosen. */
export interface CancellationRequest {
  target: CancelTarget
  index?: number | null
  productInternalUuid?: string | null
  /** The cancelled line stays in the list, struck through. */
  keepCancelled?: boolean
  comboInstanceUuid?: string | null
  comboGroupIndexes?: number[] | null
  /** What lowers the quantity: a step, a typed quantity, a combo's step. */
  kind?: 'decrease' | 'edit' | 'combo'
  delta?: number
  document?: DocumentRecord
  iduserpermission?: string | null
  returnStatus?: SaleStatus | null
}

/** A presale, comanda or delivery order as the Portal lists it. */
export type PreSale = Partial<PreSaleRecord> & {
  idpresale: string
  /** How the open sale has read it: given up, the sale leaves it so. */
  asRead?: { lines: SaleProduct[]; update: PreSaleRecord['update'] }
  [field: string]: unknown
}

/** A product as a search lists it, with the code to show beside it. */
export type FoundProduct = ProductRecord & { code?: string | null }

/** A document as a search lists it; one found on the Portal carries its id there. */
export type FoundDocument = DocumentRecord & { __iddocument?: string }

/** A line offered for a return. */
export type ReturnProduct = Omit<DocumentProductRecord, 'complements'> & {
  complements?: object | null
  selected?: boolean
  /** What the customer bought, of which `quantity` comes back. */
  sold_quantity: number
}

/** What a return keeps of the sale it gives back. */
export type ReturnOriginDocument = {
  [Field in
    | 'iddocument'
    | 'document_number'
    | 'model'
    | 'status'
    | 'cancelled'
    | 'sale_key'
    | 'sale_protocol'
    | 'fiscal_status'
    | 'customer_cpf_cnpj']: NonNullable<DocumentRecord[Field]> | null
}

/** A sale whose lines are offered for a new one: a stored document, or the summary of a cancelled sale. */
export type ReloadDocument =
  | (DocumentRecord & { source?: undefined })
  | {
      source: 'cancelled-sale'
      idsuspiciousaction: string
      created: Date | string
      status: 'cancelled'
      total_document: number
    }

export interface Customer {
  idcustomer?: string | null
  /** The code on his card. */
  reference?: string | null
  name?: string | null
  cpfcnpj?: string | null
  /** State registration, or "ISENTO". */
  rgie?: string | null
  /** Begins with YYYY-MM-DD. */
  birthday?: string | null
  phone?: string | null
  phone2?: string | null
  email?: string | null
  cep?: string | null
  statename?: string | null
  stateabbr?: string | null
  cityname?: string | null
  neighborhood?: string | null
  address?: string | null
  addressnumber?: string | null
  addresscomplement?: string | null
  addressreference?: string | null
  enterprise?: string | null
  /** "active", "inactive" or "blocked". */
  status?: string | null
  statuscode?: string | null
  statusdescription?: string | null
  statusnotice?: string | null
  idpricelist?: string | null
  covenantactive?: boolean
  covenantlimit?: number | null
  covenantdebt?: number | null
  cashback?: number | null
}

/** A returnable-packaging voucher product, as the Portal gives it; `used` grows by what this sale takes. */
export interface ReturnableProduct {
  idreturnablecontrol?: string
  sequential: string | number
  idproduct: string
  productname?: string
  quantity: number
  used?: number | null
  returned?: number | null
  price: number
}

/** What was left on a voucher and went to the customer in cash. */
export interface CashRefund {
  /** The return that the voucher came from. */
  iddocument: string
  amount: number
  documentNumber: DocumentRecord['document_number']
}

/** A voucher that is worth more than what is left to pay, until the operator decides about the rest. */
export interface ExchangeVoucherRemainder {
  document: DocumentRecord
  /** What it pays of this sale. */
  paymentValue: number
  remainder: number
  /** Its worth before this sale. */
  balance: number
}

/** A line to bring back: of a stored document, or of a cancelled sale. */
export type ReloadProduct = (DocumentProductRecord | SaleProduct) & { total_item?: number }

/** The 99Food order that a sale bills. */
export interface Food99SaleLink {
  idfood99order: string
  /** The id under which the sale's document is to be written. */
  documentAttempt?: string
}

/** The state of the sale on screen. Money is in reais with two decimals, quantities have up to three. */
export interface SceneSaleState {
  // Status and flow
  saleStatus: SaleStatus | null
  /** Where to return after a side step; the reducer keeps it. */
  lastSaleStatus: SaleStatus | null
  /** What follows a question to the customer. */
  nextSaleStatus: SaleStatus | null
  /** Both, as they stood in the question that a side step interrupts; the reducer gives them back with it. */
  interruptedFlow: { lastSaleStatus: SaleStatus | null; nextSaleStatus: SaleStatus | null }
  /** First status of a new sale of this sale model. */
  initialSaleStatus: SaleStatus | null
  operation: SaleOperation
  activePanel: ActivePanel
  /** The sale has had a line or a CPF/CNPJ: it must be finished or cancelled. */
  saleInitialized: boolean
  /** Which sale this is: a new one with every reset. The key of its fiscal document is another. */
  saleKey: string
  /** Corrected time of the first line; its ISO text after a restart. */
  saleStartedAt: Date | string | null
  /** Identity of this attempt to sell: its document keeps it, so that no sale is registered twice. */
  saleAttemptId: string | null
  loading: boolean
  loadingText: string
  loadingIcon: boolean
  finalizeFailed: boolean
  /** Questions still to be shown after the finalization. */
  finalizeStatusEvents: SaleStatus[]
  verifyingRequestsOnFirstProduct: boolean
  customerCpfCnpjAskedOnStart: boolean
  /** The operator wants the bill of the comanda on paper; it is printed once its payment has begun. */
  billPrintAsked: boolean
  consumptionTypeAsked: boolean
  priorityTypeAsked: boolean
  priorityTypeResumeAction: 'save' | null
  promotionMissingAlertList: NearPromotion[]
  promotionMissingAlertedIds: string[]

  // Prompt and input line
  interactiveMachine: string | null
  interactiveHumanIn: string
  interactiveHumanOut: string
  /** May hold simple markup. */
  interactiveError: string
  interactiveIsActive: boolean
  typeOfValueEntered: 'value' | 'percent'
  deliveryFeeMode: boolean

  // Screens and gates over the sale
  showingAdminMenu: boolean
  /** An attendant is about to open it: the sale must not be reset under his fingers. */
  askingAdminPassword: boolean
  showingDocumentFinder: boolean
  /** The cash in the drawer reached its limit: the sale waits for a withdrawal. */
  bleedGate: { cashAmount: number; limit: number; [field: string]: unknown } | null
  showRejectedSalesGate: boolean
  /** A card or Pix wait that Esc may end; never stored as true. */
  tefCancelableWaiting: boolean
  printerScreenContent: string | null
  /** The document whose coupon that is; null for any other printout. */
  printerScreenDocument: DocumentRecord | null
  /** What a printout on screen interrupted and gives back; null for the coupon of a finished sale, which ends it. */
  statusBehindPrintout: {
    saleStatus: SaleStatus | null
    lastSaleStatus: SaleStatus | null
    nextSaleStatus: SaleStatus | null
  } | null

  // Lines
  productList: SaleProduct[]
  /** Lines and quantities taken out, kept for the audit and the live events. */
  removedProductList: SaleProduct[]
  alteredProductIndexList: number[]
  selectedProductListIndex: number | null
  selectedProductInternalUuid: string | null
  selectedProductListEditingIndex: number | null
  selectedProductEditingPermissionUser: UserRecord | null
  lastProductAdded: SaleProduct | null

  // The product being entered
  product: ProductRecord | null
  productCode: string | null
  /** Null when it must still be asked. */
  productPrice: number | null
  /** Typed quantities are text: read it through `parseNumber`. */
  productQuantity: number | string | null
  productQuantityInformed: boolean
  productTotalValue: number | null
  productTotalValuePermissionUser: UserRecord | null
  productSplitQuantity: number | null
  productPriceBeforeManualEdit: number | null
  productEntryMethod: EntryMethod | null
  productNote: string | null
  /** For whom this item is; an empty name is an answer too. */
  productCustomerName: string | null
  productComplements: ProductComplementSelection | null
  pizzaDraft: PizzaDraft | null
  comboQueue: ComboQueueItem[]
  comboCurrentItem: ComboQueueItem | null
  askQuantity: boolean
  labelWeight: number | null
  labelWeightChecked: boolean
  labelWeightRead: number | null
  labelWeightError: string | null
  labelWeightReleaseActionIds: string[]

  // Searches, catalogue and price lists
  searchProductResult: FoundProduct[]
  searchProductSelectedIndex: number | null
  /** Quantity typed before a search by name. */
  searchQuantity?: number | string | null
  priceConsultReleasedBy: UserRecord | null
  priceConsultUsed: boolean
  categoryList: CategoryRecord[]
  selectedCategory: CategoryRecord | null
  filteredProductList: FoundProduct[]
  searchDocumentResult: FoundDocument[]
  searchDocumentSelectedIndex: number | null
  /** What the question asked now would cancel; null stands for the open presale. */
  documentToCancel: FoundDocument | null
  selectedPriceList: PriceListRecord | null
  availablePriceListIds: string[]
  customerPriceListId: string | null

  // Totals
  totalItems: number
  totalDiscount: number
  totalSurcharge: number
  totalPromotion: number
  totalDeliveryFee: number
  totalServiceFee: number
  totalVipDiscount: number
  totalFinal: number
  totalReceived: number
  totalRemaining: number
  totalChange: number
  totalQuantity: number
  surchargeWaived: boolean

  // Payments
  paymentMethodList: PaymentMethodRecord[]
  selectedPaymentMethodIndex: number | null
  paymentList: SalePayment[]
  selectedPaymentListIndex?: number | null
  paymentValue: number
  paymentInstallments: number
  paymentCardNsu: string
  paymentQrCodeAddress: string | null
  paymentQrCodeContent: string | null
  paymentQrCodeId: string | null
  paymentMethodAdjustment: PaymentMethodAdjustment | null
  selectedPaymentCancellationIndex: number | null
  allowPrintPaymentChange: boolean
  covenantPaymentData: Partial<SalePayment> | null
  covenantPinCpfCnpj: string | null
  exchangeVoucherRemainder: ExchangeVoucherRemainder | null
  exchangeVoucherCashRefundList: CashRefund[]
  customerOrderRefundList: DepositRefund[]

  // Promotions and clubs
  promotionApplyedIds: string[]
  promotionSumary: PromotionSummary
  promotionBinList: string[]
  returnableProductList: ReturnableProduct[]
  cresceVendasPromotions: CresceVendasDiscounts | null
  customerCpfCnpjPromotion: string | null
  customerCpfCnpjPromotionAsked: boolean | null
  verantisIdentifier: string | null
  verantisTransaction: VerantisTransaction | null
  customerFidelity: boolean
  fidelityParticipant: boolean
  fidelityCpfCnpj: string | null
  fidelityCustomerName: string | null
  vipCustomer: boolean
  vipCpfCnpj: string | null
  vipCustomerName: string | null
  idVipMember: string | null
  vipLimits: VipLimit[]

  // Customer and fiscal document
  /** Always masked. */
  customerCpfCnpj: string | null
  customerNfeRequested: boolean
  customerCnpjModel: DocumentModel | null
  saleNoteModel: DocumentModel | null
  /** Null until it is asked: an empty one is an answer, too. */
  customerName: string | null
  customerEmail: string | null
  customerPhone: string | null
  customerId: string | null
  customerReference: string | null
  selectedCustomer: Customer | null
  customerSearchReason: 'delivery' | null
  createCustomerPrefill: { name?: string; phone?: string; cpfcnpj?: string } | null
  createCustomerModalReason: 'product' | 'payment' | 'saleTotal' | 'delivery' | null
  alcoholicCheckedCpfCnpj: string | null
  customerBillPaymentData: Partial<CustomerBills>
  customerStatementData: Partial<CustomerStatement>
  customerLastPurchases: CustomerPurchase[]
  customerLastPurchasesSelectedIndex: number

  // Seller
  userSeller: UserRecord | null
  userSellerAsked: boolean
  askingPreSaleSeller: boolean
  sellerLoginError: string
  sellerAuthenticated: boolean

  // Presales, comandas, customer orders, service orders, marketplaces
  preSaleIdentificator: string
  preSaleType: PreSaleType | null
  preSaleTerm: string
  preSalePlaceTerm: string
  preSalePlace: string | null
  preSaleSearch: string
  preSaleList: PreSale[]
  /** What the cashier's search in the manager leaves of it. */
  preSaleListFiltered: PreSale[]
  /** What the number typed on the waiter's pad leaves of it. */
  filteredPreSaleList: PreSale[]
  preSaleListForPayment: PreSale[]
  selectedPreSale: PreSale | null
  preSaleCacheOffline: boolean
  preSaleCounterDefault: number | null
  preSaleCounterDelivery: number | null
  preSaleCounterErp: number | null
  preSaleCounterWait: number | null
  preSaleDeletionPermissionUser: UserRecord | null
  cancellationPermissionUser: UserRecord | null
  mergeSourcePreSale: PreSale | null
  mergeTargetPreSale: PreSale | null
  saleNote: string | null
  salePriority: boolean
  deliveryForecast: string
  inStorePickup: boolean
  origin: string | null
  ifoodOrder: { idifoodorder: string } | null
  food99Order: Food99SaleLink | null
  serviceOrder: ServiceOrder | null
  serviceOrderSupervisorId: string | null
  customerOrderView: CustomerOrderView
  customerOrderList: CustomerOrder[]
  customerOrderSelectedIndex: number
  customerOrderSelected: CustomerOrder | null
  customerOrderPendingReceipt: CustomerOrder | null

  // Documents and cancellation
  idDocument: string | null
  idDocumentService: string | null
  idDocumentReference: string | null
  /** The budget being billed. The name is that of the stored sale. */
  budgetOringinId: string | null
  ignoreDocumentPrint: boolean
  documentReprintPermissionUser: UserRecord | null
  cancellationRequest: CancellationRequest | null
  cancellationReasonCode: string | null
  cancellationReasonText: string

  // Returns and reloads
  returnOriginDocument: ReturnOriginDocument | null
  productListForReturn: ReturnProduct[]
  returnIdVipMember: string | null
  returnType: ReturnType | null
  returnNfeRequested: boolean
  reloadDocument: ReloadDocument | null
  reloadDocumentProducts: ReloadProduct[]
}

/** Who buys: written by `saleCustomer.ts` alone. */
export type CustomerField = 'selectedCustomer' | 'customerId' | 'customerReference' | 'customerCpfCnpj' | 'customerName'

/** They follow from the lines and the payments. The discount and the surcharge of the sale are also typed there. */
type SumField =
  | 'totalItems'
  | 'totalPromotion'
  | 'totalDeliveryFee'
  | 'totalServiceFee'
  | 'totalVipDiscount'
  | 'totalFinal'
  | 'totalReceived'
  | 'totalRemaining'
  | 'totalChange'
  | 'totalQuantity'

/** What may be changed in a sale. Nobody can write half a customer, or a sum. */
export type SaleChange = Partial<Omit<SceneSaleState, CustomerField | SumField>> & {
  [Field in CustomerField | SumField]?: never
}

/** A sale without anything in it. The reset builds every new sale from this record. */
export const INITIAL_SALE_STATE: SceneSaleState = {
  saleStatus: null,
  lastSaleStatus: null,
  nextSaleStatus: null,
  interruptedFlow: { lastSaleStatus: null, nextSaleStatus: null },
  initialSaleStatus: null,
  operation: OPERATION_SALE,
  activePanel: ACTIVEPANEL_SELECTION,
  saleInitialized: false,
  saleKey: '',
  saleStartedAt: null,
  saleAttemptId: null,
  loading: false,
  loadingText: '',
  loadingIcon: true,
  finalizeFailed: false,
  finalizeStatusEvents: [],
  verifyingRequestsOnFirstProduct: false,
  customerCpfCnpjAskedOnStart: false,
  billPrintAsked: false,
  consumptionTypeAsked: false,
  priorityTypeAsked: false,
  priorityTypeResumeAction: null,
  promotionMissingAlertList: [],
  promotionMissingAlertedIds: [],

  interactiveMachine: null,
  interactiveHumanIn: '',
  interactiveHumanOut: '',
  interactiveError: '',
  interactiveIsActive: false,
  typeOfValueEntered: 'value',
  deliveryFeeMode: false,

  showingAdminMenu: false,
  askingAdminPassword: false,
  showingDocumentFinder: false,
  bleedGate: null,
  showRejectedSalesGate: false,
  tefCancelableWaiting: false,
  printerScreenContent: null,
  printerScreenDocument: null,
  statusBehindPrintout: null,

  productList: [],
  removedProductList: [],
  alteredProductIndexList: [],
  selectedProductListIndex: null,
  selectedProductInternalUuid: null,
  selectedProductListEditingIndex: null,
  selectedProductEditingPermissionUser: null,
  lastProductAdded: null,

  product: null,
  productCode: null,
  productPrice: 0,
  productQuantity: null,
  productQuantityInformed: false,
  productTotalValue: null,
  productTotalValuePermissionUser: null,
  productSplitQuantity: null,
  productPriceBeforeManualEdit: null,
  productEntryMethod: null,
  productNote: null,
  productCustomerName: null,
  productComplements: null,
  pizzaDraft: null,
  comboQueue: [],
  comboCurrentItem: null,
  askQuantity: false,
  labelWeight: null,
  labelWeightChecked: false,
  labelWeightRead: null,
  labelWeightError: null,
  labelWeightReleaseActionIds: [],

  searchProductResult: [],
  searchProductSelectedIndex: null,
  priceConsultReleasedBy: null,
  priceConsultUsed: false,
  categoryList: [],
  selectedCategory: null,
  filteredProductList: [],
  searchDocumentResult: [],
  searchDocumentSelectedIndex: null,
  documentToCancel: null,
  selectedPriceList: null,
  availablePriceListIds: [],
  customerPriceListId: null,

  totalItems: 0,
  totalDiscount: 0,
  totalSurcharge: 0,
  totalPromotion: 0,
  totalDeliveryFee: 0,
  totalServiceFee: 0,
  totalVipDiscount: 0,
  totalFinal: 0,
  totalReceived: 0,
  totalRemaining: 0,
  totalChange: 0,
  totalQuantity: 0,
  surchargeWaived: false,

  paymentMethodList: [],
  selectedPaymentMethodIndex: null,
  paymentList: [],
  paymentValue: 0,
  paymentInstallments: 1,
  paymentCardNsu: '',
  paymentQrCodeAddress: null,
  paymentQrCodeContent: null,
  paymentQrCodeId: null,
  paymentMethodAdjustment: null,
  selectedPaymentCancellationIndex: null,
  allowPrintPaymentChange: false,
  covenantPaymentData: null,
  covenantPinCpfCnpj: null,
  exchangeVoucherRemainder: null,
  exchangeVoucherCashRefundList: [],
  customerOrderRefundList: [],

  promotionApplyedIds: [],
  promotionSumary: {
    [PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]: [],
    [PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]: [],
  },
  promotionBinList: [],
  returnableProductList: [],
  cresceVendasPromotions: null,
  customerCpfCnpjPromotion: null,
  customerCpfCnpjPromotionAsked: null,
  verantisIdentifier: null,
  verantisTransaction: null,
  customerFidelity: false,
  fidelityParticipant: false,
  fidelityCpfCnpj: null,
  fidelityCustomerName: null,
  vipCustomer: false,
  vipCpfCnpj: null,
  vipCustomerName: null,
  idVipMember: null,
  vipLimits: [],

  customerCpfCnpj: null,
  customerNfeRequested: false,
  customerCnpjModel: null,
  saleNoteModel: null,
  customerName: null,
  customerEmail: null,
  customerPhone: null,
  customerId: null,
  customerReference: null,
  selectedCustomer: null,
  customerSearchReason: null,
  createCustomerPrefill: null,
  createCustomerModalReason: null,
  alcoholicCheckedCpfCnpj: null,
  customerBillPaymentData: {},
  customerStatementData: {},
  customerLastPurchases: [],
  customerLastPurchasesSelectedIndex: 0,

  userSeller: null,
  userSellerAsked: false,
  askingPreSaleSeller: false,
  sellerLoginError: '',
  sellerAuthenticated: false,

  preSaleIdentificator: '',
  preSaleType: null,
  preSaleTerm: '',
  preSalePlaceTerm: '',
  preSalePlace: null,
  preSaleSearch: '',
  preSaleList: [],
  preSaleListFiltered: [],
  filteredPreSaleList: [],
  preSaleListForPayment: [],
  selectedPreSale: null,
  preSaleCacheOffline: false,
  preSaleCounterDefault: null,
  preSaleCounterDelivery: null,
  preSaleCounterErp: null,
  preSaleCounterWait: null,
  preSaleDeletionPermissionUser: null,
  cancellationPermissionUser: null,
  mergeSourcePreSale: null,
  mergeTargetPreSale: null,
  saleNote: null,
  salePriority: false,
  deliveryForecast: '',
  inStorePickup: false,
  origin: null,
  ifoodOrder: null,
  food99Order: null,
  serviceOrder: null,
  serviceOrderSupervisorId: null,
  customerOrderView: 'list',
  customerOrderList: [],
  customerOrderSelectedIndex: 0,
  customerOrderSelected: null,
  customerOrderPendingReceipt: null,

  idDocument: null,
  idDocumentService: null,
  idDocumentReference: null,
  budgetOringinId: null,
  ignoreDocumentPrint: false,
  documentReprintPermissionUser: null,
  cancellationRequest: null,
  cancellationReasonCode: null,
  cancellationReasonText: '',

  returnOriginDocument: null,
  productListForReturn: [],
  returnIdVipMember: null,
  returnType: null,
  returnNfeRequested: false,
  reloadDocument: null,
  reloadDocumentProducts: [],
}
