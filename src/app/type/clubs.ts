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

/** What Mercafacil says and asks on one way to the payment. */
export interface ClubTalk {
  /** The operator's keys wait for its end. */
  isWaitedFor: boolean
  /** When the club last answered, had a message that waited to be shown, or got its reply. */
  heardAt: number
  onReply: () => void
}

/** The transaction that a sale has open at Mercafacil. */
export interface MercafacilTransaction {
  isSaleOnScreen(): boolean
  readonly transactionId: string | null
  /** What the club wants on the coupon. */
  readonly printerLines: unknown[]
  cancelTransaction(queue?: boolean): Promise<boolean>
  confirmTransaction(queue?: boolean): Promise<boolean>
  /** Ends with the talk: with the benefit, or without one when it was broken off. */
  sendItemsToPreApply(talk: ClubTalk): Promise<MercafacilBenefit | undefined>
}
