/** What the promotion clubs give a sale. */

export interface CresceVendasDiscounts {
  products: { code: string | number; discount_value: number; quantity: number }[]
  /** A discount on the whole sale; 0 for none. */
  subtotal: number
}

/** Mercafacil's answer to a cart. Amounts are in reais, 0 for none. */
export interface MercafacilBenefit {
  isLoyal: boolean
  saleDiscount: number
  /** For the lines that are not cancelled, in their order. */
  lineDiscounts: number[]
  cashback: number
}

/** The transaction that a sale has open at Mercafacil. */
export interface MercafacilTransaction {
  isSaleOnScreen(): boolean
  readonly transactionId: string | null
  /** What the club wants on the coupon. */
  readonly printerLines: unknown[]
  cancelTransaction(queue?: boolean): Promise<boolean>
  confirmTransaction(queue?: boolean): Promise<boolean>
  /** Ends once the benefit is given, or when the club has a message for the operator: then the benefit comes after that. */
  sendItemsToPreApply(onBenefit: (benefit: MercafacilBenefit) => Promise<void>): Promise<void>
}
