/** Service orders, customer orders, earlier purchases and returnable packaging, as the Portal keeps them. Money is in reais. */

import type { ProductRecord } from './database'

export interface ServiceOrderItem {
  idserviceorderitem: string | null
  idproduct: string | null
  sequential: number
  productname: string | null
  productreference: string | null
  itemkind: string | null
  quantity: number
  /** NaN when the Portal sent no price. */
  unitprice: number
  totaldiscount: number
  totalsurcharge: number
  totalitem: number
}

/** What the sale keeps of the service order that it bills. */
export interface ServiceOrder {
  idserviceorder: string
  code: string | number
  customername?: string | null
  customeritemdescription?: string | null
  totalserviceorder?: number
  iduserseller?: string | null
}

export interface WholeServiceOrder extends Required<ServiceOrder> {
  usersellername: string | null
  customer: Record<'idcustomer' | 'name' | 'cpfcnpj' | 'persontype', string | null> | null
  items: ServiceOrderItem[]
}

export interface CustomerOrderProduct {
  productname: string
  /** An estimate. */
  quantity: number | null
  saleunit: string | null
}

/** Goods that a customer collects later. */
export interface CustomerOrder {
  idcustomerorder: string
  code: string
  customername: string
  customerphone: string
  forecastdate: string
  forecasttime: string
  note: string
  products: CustomerOrderProduct[]
  productsummary: string
  /** The deposit held. */
  balance: number
}

export type CustomerOrderView = 'list' | 'new' | 'deposit' | 'cancel'

/** The part of a deposit that the sale did not need, and that goes back in cash. */
export interface DepositRefund {
  idcustomerorder: string
  code: string
  amount: number
  /** The id of its cashier movement. */
  reference: string
}

export interface CustomerPurchase {
  iddocument: string
  realizeddate: string | null
  totaldocument: number
  items: {
    idproduct: string | null
    productreference: string | null
    productname: string | null
    quantity: number
    unit: string | null
    price: number
  }[]
}

/** Units of one packaging that were received ("in") or handed back ("out") under a receipt's number. */
export interface ReturnableRecord {
  idreturnablecontrol: string
  sequential: string
  movetype: string | null
  created: string | null
  plucode: string | null
  productname: string | null
  quantity: number
  used: number
  returned: number
  note: string | null
}

/** A line of the reception that is being typed. */
export interface ReturnableLine {
  product: ProductRecord
  plucode: string
  productname: string
  quantity: number
  note: string
}
