export type DeliveryProvider = 'ifood' | 'food99'

export interface DeliveryOrderItem {
  /** The store's own code of the product, normally its PLU. */
  externalCode: string | null
  options: readonly { externalCode?: string | null; name: string; quantity: number }[]
  ean: string | null
  name: string
  /** Units, or kilograms. */
  quantity: number
  /** In reais, without the options. */
  unitPrice: number
  /** In reais, options included. */
  totalPrice: number
  /** What the kitchen must know: the options, also those with a price, and the customer's remark. */
  note: string
}

export interface DeliveryOrderTotal {
  /** The value of the sale's one payment. */
  orderAmount: number
  deliveryFee: number
  additionalFees: number
  /** Discounts that the store bills as its own. */
  benefits: number
}

/** An order of either marketplace, as the billing reads it. Amounts are in reais. */
export interface DeliveryOrder {
  provider: DeliveryProvider
  id: string | null
  /** The short number that people call the order by. */
  displayId: string
  items: readonly DeliveryOrderItem[]
  total: DeliveryOrderTotal
  /** The part of the benefits that is aimed at the delivery fee. */
  benefitsOnDeliveryFee: number
  customer: { name: string | null; documentNumber: string | null }
  /** A person must check the order before its coupon. */
  requiresReview: boolean
  reviewMessage: string
}
