import type { Flag, ProductRecord, TaxFields } from './database'
import type { ReturnableProduct } from './SceneSale'

/** The product's tax classification, copied to the line when the product record has the field. */
export const PRODUCT_TAX_FIELDS = [
  'ncm',
  'origin',
  'cfop',
  'cest',
  'csosn',
  'ccs',
  'icms_cst',
  'icms_aliquota',
  'icms_reduction',
  'pis_cst',
  'pis_aliquota',
  'cofins_cst',
  'cofins_aliquota',
  'ibs_cst',
  'ibs_est_aliquota',
  'ibs_est_reduction',
  'ibs_mun_aliquota',
  'ibs_mun_reduction',
  'cbs_cst',
  'cbs_aliquota',
  'cbs_reduction',
  'cclasstrib',
  'is_cst',
  'is_cclasstrib',
  'is_aliquota',
  'is_aliquota_specific',
  'cbenef',
] as const satisfies readonly (keyof TaxFields)[]

/** How the code of a line reached the sale. */
export type EntryMethod = 'scale_label' | 'scanner' | 'typed' | 'manual' | 'imported'

export interface ComplementItem {
  price: number
  quantity: number
  name?: string
  idproduct?: string | null
  idcomplement?: string | null
  idcomplementgroup?: string | null
  [field: string]: unknown
}

/** Chosen complements: group by group, item by item. */
export type ProductComplementSelection = Record<string, Record<string, ComplementItem>>

/** What one sold combo writes on each of its lines; null outside combos. */
export interface ComboFields {
  /** The combo product. */
  idproductcombo: string | null
  /** Groups the lines of one combo sold. */
  comboInstanceUuid: string | null
  comboName: string | null
  comboUnitPrice: number | null
  comboQuantity: number | null
  /** The child's price before the combo discount. */
  comboBasePrice: number | null
  /** This line's share of the combo discount, in reais. */
  comboDiscount: number | null
}

/** A line of the sale. Money is in reais: prices have 2 decimals, shares per unit 8, line totals 4. */
export interface SaleProduct extends ComboFields, TaxFields {
  /** Identity of the line inside the sale; screens and live events address lines by it. */
  internal_uuid: string
  idproduct: string
  product_name: string
  /** The code the product was entered with; without one, its first code. */
  product_code: string | null
  product_plu: string | null
  product_ean: string | null
  product_unit: string
  unit?: string | null
  /** The product's tags as comma-separated text. */
  product_tags: string | null
  tags: string[] | null
  category_name: string | null
  idcategory?: string | null
  idproductionplace?: string | null
  variable_weight: Flag | null
  securityweightcheck: Flag | null
  securityweight: number | null
  alcoholic: Flag | null
  urlphoto: string | null
  idproductreturnable: string | null
  /** Units that returnable-packaging vouchers of this sale cover already. */
  returnableUsedQuantity?: number
  /** Those vouchers: an order that is paid in parts brings them along to its last payment, which tells the Portal of them. */
  returnableVouchers?: ReturnableProduct[]
  /** The part of its discount that vouchers for returnable packaging paid, in reais. */
  returnableDiscount?: number
  /** The parts that the CresceVendas club gave on this product, and on the whole sale. */
  clubDiscount?: number
  clubSaleDiscount?: number
  /** What the order of a marketplace gave on this line, in reais. */
  marketplaceDiscount?: number
  item_kind: string
  price: number
  /** The price before an operator lowered it: what the discount limit is measured against. */
  price_before_manual_edit: number | null
  /** The catalogue price when the line took a lower one from a price list. */
  price_before_price_list: number | null
  quantity: number
  cancelled: boolean
  cancelled_at?: string | null
  cancelled_by?: string | null
  note: string | null
  complements: ProductComplementSelection | null
  pizzasnapshot: object | null
  customer_name: string | null

  unit_discount: number
  total_discount: number
  /** The part of `total_discount` that comes from a discount on the whole sale. */
  prorated_discount?: number
  unit_surcharge: number
  total_surcharge: number
  /** The part of `total_surcharge` that comes from the whole sale: surcharge, delivery and service fee. */
  prorated_surcharge?: number
  prorated_surcharge_percent?: boolean
  prorated_delivery_fee: number
  prorated_service_fee: number
  prorated_paymentmethod_discount?: number
  prorated_paymentmethod_surcharge?: number
  /** Promotion discount, those of VIP prices and clubs included. */
  unit_promotion: number
  total_promotion: number
  /** Units of the line that a promotion used. */
  promotion_applied?: number
  /** Names of the promotions applied, one per text line. */
  applied_promotions?: string | null

  wholesale_price: number | null
  wholesale_quantity: number | null
  is_wholesale?: boolean
  price_before_wholesale?: number | null
  /** The product's VIP price rules: JSON text of a list. */
  vip_promotions: string | null
  vip_unit_discount?: number
  total_vip_discount?: number
  vip_quantity?: number
  id_vip_promotion?: string | null
  verantis_benefit_applied?: boolean
  verantis_discount_total?: number
  verantis_previous_unit_promotion?: number
  verantis_previous_total_promotion?: number
  verantis_previous_promotion_applied?: number
  verantis_previous_applied_promotions?: string | null

  iduserseller: string | null
  userseller_name: string | null
  /** The stored document this line came from. */
  iddocument?: string
  /** The presale this line came from: one bill may hold several. */
  idpresale?: string | null
  idpresaleproduct?: string | null
  /** From a service order: cannot be changed or cancelled alone. */
  from_service_order?: boolean
  id_service_order_item?: string | null
  /** Number of the line in the document being returned. */
  sequential_origin?: number | null
  vip_return_base?: { quantity: number; vip_quantity: number; total_vip_discount: number }
  registered_at: string
  entry_method: EntryMethod
}

/** A line as the Portal holds it in a presale. */
export interface PreSaleProduct extends SaleProduct {
  /** When it was added, in UTC. */
  creation?: string | null
  totalproduct?: number | string | null
  total_product?: number | string | null
}

/** What every way into a sale gives to make a line; only the product is required. */
export interface SaleEntry extends Partial<ComboFields> {
  product: ProductRecord
  code?: string | null
  entryMethod?: EntryMethod | null
  quantity?: number
  /** Unit price; absent means the product's price. */
  price?: number | null
  price_before_manual_edit?: number | null
  note?: string | null
  complements?: ProductComplementSelection | null
  pizzasnapshot?: object | null
  customer_name?: string | null
  /** Quantity to check against stock; absent means `quantity`, 0 skips the check. */
  stockCheckQuantity?: number
  idpresale?: string | null
  unit_discount?: number
  total_discount?: number
  unit_surcharge?: number
  total_surcharge?: number
  prorated_delivery_fee?: number
  prorated_service_fee?: number
  unit_promotion?: number
  total_promotion?: number
}
