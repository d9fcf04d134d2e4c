/**
 * The records of the local database, table by table.
 * Flags are the numbers 1 and 0 (a boolean cannot be an index), lists inside a record are JSON text, money is in reais.
 * What the Portal sends may lack any field but the key, so those fields are optional.
 */

import type { CardCharge } from './CardCharge'
import type { SalePayment } from './SalePayment'
import type { SaleProduct } from './SaleProduct'

/** 1 for yes, 0 for no. */
export type Flag = number

/** Where a record that the terminal produces stands on its way to the Portal. */
export const SYNCHRONIZATION_HELD = 0
export const SYNCHRONIZATION_WAITING = 1
export const SYNCHRONIZATION_SENT = 2
/** Refused by the Portal or withdrawn by the terminal; only documents come here. */
export const SYNCHRONIZATION_REFUSED = 3

/** The tax fields that a product hands to every line of it. */
export interface TaxFields {
  ncm?: string | null
  origin?: string | number | null
  cfop?: string | null
  cest?: string | null
  csosn?: string | null
  ccs?: string | null
  icms_cst?: string | null
  icms_aliquota?: number | null
  icms_reduction?: number | null
  pis_cst?: string | null
  pis_aliquota?: number | null
  cofins_cst?: string | null
  cofins_aliquota?: number | null
  ibs_cst?: string | null
  ibs_est_aliquota?: number | null
  ibs_est_reduction?: number | null
  ibs_mun_aliquota?: number | null
  ibs_mun_reduction?: number | null
  cbs_cst?: string | null
  cbs_aliquota?: number | null
  cbs_reduction?: number | null
  cclasstrib?: string | null
  is_cst?: string | null
  is_cclasstrib?: string | null
  is_aliquota?: number | null
  is_aliquota_specific?: number | null
  cbenef?: string | null
}

/** What a document and each of its lines owe, by tax. */
export interface TaxTotals {
  total_icms_base?: number
  total_icms?: number
  total_pis_base?: number
  total_pis?: number
  total_cofins_base?: number
  total_cofins?: number
  total_ibs_est_base?: number
  total_ibs_est?: number
  total_ibs_mun_base?: number
  total_ibs_mun?: number
  total_cbs_base?: number
  total_cbs?: number
}

// ---------------------------------------------------------------- what the store's back office owns

export const USER_PERMISSIONS = [
  'can_accept_negative_covenant',
  'can_apply_discount_document',
  'can_apply_discount_item',
  'can_apply_surcharge_document',
  'can_bill_service_order',
  'can_cancel_finished_document',
  'can_cancel_item',
  'can_cancel_payment',
  'can_cancel_unfinished_document',
  'can_close_cashier',
  'can_consult_price',
  'can_delete_cashier_movement',
  'can_delete_presale',
  'can_edit_product_on_sale',
  'can_multiply_product',
  'can_open_cash_drawer',
  'can_open_terminal_reports',
  'can_open_terminal_settings',
  'can_perform_bleed',
  'can_perform_customer_bill_payment',
  'can_perform_payment',
  'can_proceed_not_found_product',
  'can_release_alcoholic_without_customer_check',
  'can_release_card_brand_mismatch',
  'can_release_security_balance',
  'can_reprint_document',
  'can_sell_variable_price_product',
] as const
export type UserPermission = (typeof USER_PERMISSIONS)[number]

/** They serve the login alone: no copy of a user's record carries them. */
export const USER_SECRETS = ['password', 'badgecode'] as const

export interface UserRecord extends Partial<Record<UserPermission, Flag | boolean | null>> {
  iduser: string
  /** Absent in the local table, where it became `iduser`. */
  reference?: string
  name: string
  email?: string | null
  identificator?: string | null
  /** CPF, with or without punctuation. */
  identification?: string | null
  /** MD5, lower-case hexadecimal; encrypted in the local table. */
  password?: string | null
  /** SHA-256, lower-case hexadecimal; encrypted in the local table. */
  badgecode?: string | null
  usertype?: string | null
  support_staff?: Flag | null
  active?: Flag | null
  can_login_terminal?: Flag | boolean | null
  max_discount_percent?: number | null
}

export interface CategoryRecord {
  idcategory: string
  active: Flag
  name: string
  fancyname?: string | null
  color?: string | null
  catalogorder?: number | null
  idproductionplace?: string | null
}

export interface ProductRecord extends TaxFields {
  idproduct: string
  active: Flag
  name: string
  fancyname?: string | null
  description?: string | null
  idcategory?: string | null
  unit?: string | null
  price: number
  offer_price?: number | null
  variable_price?: Flag | null
  wholesale_price?: number | null
  wholesale_quantity?: number | null
  /** Sold by weight. */
  weight_balance?: Flag | null
  fractional_sale?: Flag | null
  variable_weight?: Flag | null
  securityweight?: number | null
  securityweightcheck?: Flag | null
  favorite?: Flag | null
  /** "active" shows the product in the catalogue. */
  statuscatalog?: string | null
  /** "combo" for combos. */
  product_type?: string | null
  /** JSON text. */
  comboitems?: string | null
  /** JSON text. */
  complementgroups?: string | null
  /** JSON text. */
  vip_promotions?: string | null
  /** Separated by commas. */
  tags?: string | null
  alcoholic?: Flag | null
  /** Ask for a note whenever it is sold. */
  add_note_on_sale?: Flag | null
  /** "product" or "service". */
  item_kind?: string | null
  idproductionplace?: string | null
  idproductreturnable?: string | null
  urlphoto?: string | null
  color?: string | null
  vegetarian?: Flag | null
  vegan?: Flag | null
  organic?: Flag | null
  glutenfree?: Flag | null
  sugarfree?: Flag | null
}

/** One word of a product's name. Older versions wrote and read it; the table stays in the schema. */
export interface ProductNameRecord {
  idproduct: string
  partname: string
  name: string
}

export type ProductCodeType = 'plu' | 'ean13' | 'dun14'

export interface ProductCodeRecord {
  idproductcode: string
  idproduct: string
  codetype: ProductCodeType | (string & {})
  code: string
  /** The leading digits of `code` without leading zeros. */
  normalizedcode?: string
  /** Units that one reading stands for; absent means 1. */
  quantity?: number | null
  created?: string | Date | null
}

export interface PaymentMethodRecord {
  idpaymentmethod: string
  active: Flag
  name: string
  sequence?: number | null
  /** "cash", "debit", "credit", "pix", "covenant", "cashback", "customer-order", … */
  type?: string | null
  tefmodel?: string | null
  acquirer?: string | null
  installments?: number | null
  identifybycard?: Flag | null
  requirevalueentry?: Flag | null
  allowchange?: Flag | null
  allowchangeprint?: Flag | null
  requirensu?: Flag | null
  requirecustomer?: Flag | null
  mercadopago?: Flag | null
  discountpercentage?: number | null
  surchargepercentage?: number | null
  allowedcardbrands?: string | null
  opencashdrawer?: Flag | null
  cashiercontrol?: Flag | null
  cashieropen?: Flag | null
  cashierclose?: Flag | null
  cashierincome?: Flag | null
  cashierexpense?: Flag | null
  autofilloncashierclose?: Flag | null
  enablesale?: Flag | null
  enablebudget?: Flag | null
  enableselfcheckout?: Flag | null
  enableselfcheckoutinstallments?: Flag | null
  requireselfcheckoutinstallmentpermission?: Flag | null
  hotkey?: string | number | null
}

export interface PromotionRecord {
  idpromotion: string
  name: string
  /** "active" while in force. */
  status: string
  priority?: number | null
  limitpersale?: number | null
  /** JSON text of a condition list. */
  conditions?: string | null
  /** JSON text of a result list. */
  results?: string | null
}

export interface DocumentTriggerRecord {
  iddocumenttrigger: string
  status: string
  triggerlocation: string
  store_reference?: string | null
  actiontype?: string | null
  /** JSON text. */
  actionvalue?: string | null
}

export interface PriceListRecord {
  idpricelist: string
  status: string
  name: string
}

export interface PriceListProductRecord {
  idpricelistproduct: string
  idpricelist: string
  idproduct: string
  price: number
}

export interface PizzaSizeRecord {
  idproduct: string
  maxflavors: number
  displayorder: number
}

export interface PizzaFlavorRecord {
  idpizzaflavor: string
  name: string
  description?: string | null
  displayorder: number
  active: Flag
}

export interface PizzaFlavorPriceRecord {
  idproduct: string
  idpizzaflavor: string
  price: number
}

// ---------------------------------------------------------------- what the terminal produces

/** A line that was cancelled before the sale was finished. */
export interface CancelledItem {
  id: string
  idproduct: string
  product_code?: string | null
  product_name: string
  unit?: string | null
  quantity: number
  original_price: number
  price: number
  total_discount: number
  total_surcharge: number
  total_item: number
  registered_at: string | null
  entry_method: string | null
  cancelled_at: string | null
  cancellation_user: string | null
}

/** A finished sale, budget, return or service receipt. */
export interface DocumentRecord extends TaxTotals {
  iddocument: string
  created: Date
  status: 'active' | 'cancelled'
  /** "sale", "budget", "sale-return", "buy-return" or "service". */
  operation: string
  /** "default" or "delivery". */
  operation_type?: string
  synchronization: number
  contingency: Flag
  document_number?: string | number | null
  document_series?: string | number | null
  /** "55" or "65". */
  model?: string | null
  sale_key?: string | null
  sale_qrcode?: string | null
  sale_protocol?: string | null
  sale_xml?: string | null
  xml?: string | null
  fiscal_status?: string | null
  fiscal_reason?: string | null
  fiscal_error?: string | null
  fiscal_key_reference?: string | null
  /** Of a return: the sale whose goods came back. */
  returned_iddocument?: string | null
  /** JSON text of the transmission's times. */
  transmission_timing?: string | null
  withdrawal_number?: number | null
  /** "erp" for a sale loaded from the store's ERP. */
  origin?: string | null
  terminal_number?: string | number | null

  customer_cpf_cnpj?: string | null
  customer_cpf_cnpj_promotion?: string | null
  idcustomer?: string | null
  customer_email?: string | null
  customer_name?: string | null
  customer_reference?: string | null
  customer_fidelity?: string | number | boolean | null
  /** JSON text. */
  customer_address_data?: string | null
  verantis_transaction_id?: string | null
  verantis_key?: string | null

  total_gross: number
  total_discount: number
  total_surcharge: number
  total_delivery_fee?: number
  total_service_fee?: number
  total_promotion?: number
  total_vip_discount?: number
  id_vip_member?: string | null
  total_document: number
  total_received: number
  total_change: number
  total_quantity: number

  iduser?: string | null
  iduserseller?: string | null
  userseller_name?: string | null
  promotion_sumary?: string | null
  /** Of a budget: JSON text of the ids of the promotions that its lines carry. */
  promotion_applied_ids?: string | null
  presale_identificator?: string | null
  pedizapid?: string | null
  mercafaciltransactionid?: string | null
  mercafacilprinterlines?: string | null
  crescevendas_promotions?: string | null
  note?: string | null
  /** JSON text of a list. */
  returnable_data?: string | null
  return_type?: string | null
  /** "S" once the voucher was used up. */
  exchange_voucher_used?: string | null
  exchange_voucher_used_value?: number | null
  id_service_order?: string | null
  service_order_code?: string | number | null
  service_order_item_description?: string | null
  id_customer_order?: string | null
  customer_order_code?: string | number | null
  customer_order_refund?: number | null
  customer_order_refund_reference?: string | null
  sale_started_at?: string | null
  sale_attempt_id?: string | null
  cancelled_items?: CancelledItem[]
  suspicious_action_ids?: string[]
  /** Shared by the two documents of a sale of goods and services. */
  document_group?: string | null

  cancelled?: Date | string | null
  cancellation_key?: string | null
  cancellation_xml?: string | null
  cancellation_protocol?: string | null

  synchronization_server_time?: Date | null
  synchronization_fiscal_pending?: number | null
  rejection_reason?: string | null
}

export interface DocumentProductRecord extends TaxFields, TaxTotals {
  /** Of a budget only: the line's part of what the methods of its payments gave. */
  prorated_paymentmethod_discount?: number
  /** The line's part of what the methods of its payments took; an older line does not tell it. */
  prorated_paymentmethod_surcharge?: number
  /** Of a budget only: whether its part of the sale's surcharge leaves with the line. */
  prorated_surcharge_percent?: boolean
  iddocumentproduct: string
  created: Date
  iddocument: string
  sequential: number
  idproduct: string
  product_name: string
  product_code?: string | null
  product_plu?: string | null
  product_ean?: string | null
  category_name?: string | null
  unit?: string | null
  original_price?: number
  price: number
  quantity: number
  /** JSON text. */
  complements?: string | null
  /** JSON text. */
  pizzasnapshot?: string | null
  total_gross: number
  unit_discount?: number
  total_discount?: number
  prorated_discount?: number
  /** What a club and returned bottles gave of the discount. */
  clubDiscount?: number
  clubSaleDiscount?: number
  returnableDiscount?: number
  unit_surcharge?: number
  total_surcharge?: number
  prorated_surcharge?: number
  prorated_delivery_fee?: number
  prorated_service_fee?: number
  unit_promotion?: number
  total_promotion?: number
  vip_unit_discount?: number
  id_vip_promotion?: string | null
  vip_quantity?: number | null
  total_vip_discount?: number
  total_item: number
  applied_promotions?: string | null
  iduserseller?: string | null
  userseller_name?: string | null
  note?: string | null
  idproductcombo?: string | null
  /** "service" or "product". */
  item_kind?: string | null
  registered_at?: string | null
  entry_method?: string | null
  id_service_order_item?: string | null
  sequential_origin?: number
  total_is_base?: number | null
  total_is?: number | null
}

export interface DocumentPaymentRecord extends CardCharge {
  /** Of a budget only: what its method gave or took, which goes with the payment if that is cancelled at the billing. */
  paymentmethod_discount?: number
  paymentmethod_surcharge?: number
  iddocumentpayment: string
  created: Date
  updated?: Date | null
  iddocument: string
  idpaymentmethod: string
  paymentmethod_name: string
  paymentmethod_type?: string | null
  total_payment: number
  total_received: number
  total_change: number
  acquirer?: string | null
  installments?: number | null
  idcustomer?: string | null
  customer_cpf_cnpj?: string | null
  customer_name?: string | null
  customer_reference?: string | null
  customer_enterprise?: string | null
  covenant_balance?: number | null
  covenant_limit?: number | null
  iddocumentreturn?: string | null
  exchange_voucher_closed?: Flag
  id_customer_order?: string | null
  split_reference?: string | null
  total_transaction?: number
  /** "owed" from the cancellation of its document until the charge is back: "done", and never reversed again. */
  tef_reversal?: 'owed' | 'done' | null
}

/** A fiscal number that was given to no document and has to be declared void. */
export interface UselessNumberRecord {
  iduselessnumber: string
  created: Date
  synchronization: number
  contingency?: Flag | null
  sale_protocol?: string | null
  model?: string | null
  document_number?: string | number | null
  document_series?: string | number | null
}

/** One shift of one checkout, from its opening to its closing. */
export interface CashierControlRecord {
  idcashiercontrol: string
  created: Date
  opened: Date
  /** Absent or null while the cashier is open. */
  closed?: Date | null
  iduser?: string | null
  user_name?: string | null
  observation?: string | null
  updated?: Date | null
  synchronization: number
  /** Documents of earlier shifts that a clock that was ahead dated after `opened`. */
  earlierDocuments?: string[]
}

/** The amount stated for a payment method at an opening or a closing. */
export interface CashierControlPaymentMethodRecord {
  idcashiercontrolpaymentmethod: string
  created: Date
  updated?: Date | null
  idcashiercontrol: string
  idpaymentmethod: string
  paymentmethod_name: string
  operation: 'open' | 'close'
  amount: number
}

/** Money that entered or left the drawer besides sales. */
export interface CashierControlMovementRecord {
  idcashiercontrolmovement: string
  created: Date
  updated?: Date | null
  idcashiercontrol: string
  iduser?: string | null
  user_name?: string | null
  idpaymentmethod: string
  paymentmethod_name: string
  /** "bleed", "reinforcement", "expense", "income" or "cash-refund". */
  operation: string
  movetype: 'in' | 'out'
  amount: number
  description?: string | null
  idcustomerorder?: string | null
}

/** An act that the store's owner wants to know about. */
export interface SuspiciousAction {
  idsuspiciousaction: string
  created: Date
  iduser?: string | null
  actiontype: string
  /** JSON text. */
  details: string
  synchronization: number
}

/** One validation at the Verantis club and its life. */
export interface VerantisTransaction {
  idverantistransaction: string
  iddocument: string | null
  idempotencyKey: string
  requestFingerprint: string
  cartFingerprint: string
  sessionKey: string | null
  /** Whose benefit it is; older records lack it. */
  identifier?: string
  identifierType: 'cnpj_cpf' | 'voucher'
  portalTransactionId: string | null
  externalKey: string | null
  /** JSON text. */
  benefitData: string | null
  state: 'validating' | 'validated' | 'rejected' | 'unavailable' | 'linked' | 'abandoned'
  operation: 'validate' | 'cancel' | null
  attemptCount: number
  nextAttempt: Date | null
  synchronization: number
  created: Date
  updated: Date
}

// ---------------------------------------------------------------- orders and local bookkeeping

/** An order of the Portal to be billed at a cashier, as last seen here. */
export interface PreSaleRecord {
  idpresale: string
  identificator: string
  presaletype?: string | null
  status?: string | null
  creation?: string | null
  /** The Portal's stamp of the last write. */
  update?: string | number | null
  totalpresale?: number | null
  totalquantity?: number | null
  surchargewaived?: Flag | boolean | string | null
  iduserseller?: string | null
  usersellername?: string | null
  note?: string | null
  priority?: Flag | boolean | string | null
  place?: string | null
  customername?: string | null
  customerphone?: string | null
  customercpfcnpj?: string | null
  customerreference?: string | null
  idcustomer?: string | null
  forecastdeliverydate?: string | null
  instorepickup?: Flag | boolean | string | null
  devicename?: string | null
  pedizapid?: string | null
  servicerequestid?: string | null
  servicerequeststatus?: string | null
  servicerequesttype?: string | null
  servicerequestpeoplecount?: number | null
  ticketgateupdated?: Flag | boolean | null
  /** 1 for a presale paid here while the Portal was out of reach. */
  reconcileStatus: number
  /** The document that paid it. */
  consumedByDocument?: string | null
  productList?: SaleProduct[] | null
  paymentList?: SalePayment[] | null
  /** The stamp under which these lines and payments were read; a list may have brought a newer one since. */
  itemsUpdate?: string | number | null
  cachedAt: number
}

/** Set before the order's sale is stored, so that the same order never becomes two sales. */
interface BilledOrder {
  saleAttemptId?: string | null
  /** ISO text. */
  saleStartedAt?: string | null
  /** The kitchen got it when this terminal accepted it, or with a sale that billed it. */
  senttoproduction?: boolean
}

export interface IFoodOrderRecord extends BilledOrder {
  idifoodorder: string
  created: Date
  status: string
  substatus?: string | null
  /** JSON text. */
  detail?: string | null
  iddocument?: string | null
  cancellationreason?: string | null
  externaldriver_available?: boolean
  externaldriver_value?: number | null
  externaldriver_confirmed?: boolean
  locallyconcluded?: boolean
}

export interface Food99OrderRecord extends BilledOrder {
  idfood99order: string
  created: Date
  updated: Date
  status: string | null
  confirmation?: string | null
  confirmationdeadline?: string | null
  deliverytype?: string
  cashondelivery?: boolean
  pickupcode?: string | null
  /** JSON text. */
  cancelrequest?: string | null
  /** JSON text. */
  refundrequest?: string | null
  cancellationreason?: string | null
  errormessage?: string | null
  /** JSON text. */
  detail: string
  locallyconcluded: boolean
  iddocument?: string | null
  documentdevice?: string | null
  documentinformpending?: boolean
  documentattempttransmitting?: string | null
}

/** A range of withdrawal passwords reserved for a day. */
export interface WithdrawalReservationRecord {
  idwithdrawalreservation: string
  idempotency_key: string
  created: Date
  updated: Date
  /** YYYY-MM-DD. */
  localdate: string
  next_number: number
  last_number: number
}

export interface WithdrawalAssignmentRecord {
  iddocument: string
  created: Date
  localdate: string
  withdrawal_number: number
}

export interface WithdrawalReservationPendingRecord {
  localdate: string
  idempotency_key: string
  created: Date
  updated: Date
}

/** Either the fiscal number reserved for a document or the next number of a series. */
export interface FiscalReservationRecord {
  /** "document:<iddocument>" or "sequence:<model>:<series>". */
  id: string
  iddocument?: string
  sequence_key: string
  model: string
  document_series: number
  document_number?: number
  next_number: number
  updated: Date
}

/** A small named value. */
export interface MetaRecord {
  key: string
  value: unknown
}

/** Every table with its record. */
export interface DatabaseRecords {
  user: UserRecord
  category: CategoryRecord
  product: ProductRecord
  productname: ProductNameRecord
  productcode: ProductCodeRecord
  paymentmethod: PaymentMethodRecord
  document: DocumentRecord
  documentproduct: DocumentProductRecord
  documentpayment: DocumentPaymentRecord
  uselessnumber: UselessNumberRecord
  cashiercontrol: CashierControlRecord
  cashiercontrolpaymentmethod: CashierControlPaymentMethodRecord
  cashiercontrolmovement: CashierControlMovementRecord
  promotion: PromotionRecord
  ifoodorder: IFoodOrderRecord
  documenttrigger: DocumentTriggerRecord
  pricelist: PriceListRecord
  pricelistproduct: PriceListProductRecord
  suspiciousaction: SuspiciousAction
  meta: MetaRecord
  presale: PreSaleRecord
  verantistransaction: VerantisTransaction
  withdrawalreservation: WithdrawalReservationRecord
  withdrawalassignment: WithdrawalAssignmentRecord
  withdrawalreservationpending: WithdrawalReservationPendingRecord
  fiscalreservation: FiscalReservationRecord
  food99order: Food99OrderRecord
  pizzasize: PizzaSizeRecord
  pizzaflavor: PizzaFlavorRecord
  pizzaflavorprice: PizzaFlavorPriceRecord
}

export type TableName = keyof DatabaseRecords
