import type { CardCharge } from './CardCharge'

/** One payment of the sale. Amounts are in reais. */
export interface SalePayment extends CardCharge {
  idpaymentmethod: string
  name: string
  /** Type of the method, or that of the card the machine identified: "cash", "pix", "covenant", "credit-card", … */
  type: string
  /** The part of the sale this payment pays; never more than remained. */
  value: number
  /** What the customer handed over. */
  received: number
  change: number
  installments?: number
  acquirer?: string | null

  customer_print?: string | null
  store_print?: string | null
  /** How far the reversal of the charge got. */
  tef_reversal?: TefReversal | null

  idcustomer?: string | null
  customer_cpf_cnpj?: string | null
  customer_name?: string | null
  customer_reference?: string | null
  customer_enterprise?: string | null
  covenant_balance?: number | null
  covenant_limit?: number | null
  /** The return whose exchange voucher pays. */
  iddocumentreturn?: string | null
  /** 1 when the voucher's remainder was paid out with this payment. */
  exchange_voucher_closed?: number
  /** The customer order whose deposit pays. */
  id_customer_order?: string | null
  customer_order_code?: string | number | null

  /** Discount or surcharge of the method that this payment earned. */
  paymentmethod_discount?: number
  paymentmethod_surcharge?: number
  paymentmethod_adjustment_line?: string | null
  /** The drawer opened for this payment while the sale was still due. */
  drawer_opened?: boolean

  /** The presale it was made on: one bill may hold several. */
  idpresale?: string | null
  /**
   * What it pays of each presale, where it is worth more than the one it was made on. `earned` is what its method gave there,
   * or took when it is negative.
   */
  shares?: { idpresale: string; value: number; earned?: number }[]
  /** Tells the parts of one charge apart, once they lie on several presales. */
  split_reference?: string | null
  /** Its identity, on whatever presale it comes to lie: two guests may pay the same amount at two checkouts. */
  idcashierpayment?: string
  /** It came with its presale: giving up the changes to that presale does not undo it. */
  from_presale?: boolean
  /** That presale still owed something, or had too much paid, when it was opened. */
  of_open_bill?: boolean
  /** Only of a payment that came back from a stored document. */
  iddocument?: string | null
  iddocumentpayment?: string
  paymentmethod_name?: string | null
  paymentmethod_type?: string | null
  total_payment?: number
  total_transaction?: number | null
}

/** "owed" while nobody has heard whether the card went back. */
export type TefReversal = 'owed' | 'requested' | 'done' | 'skipped' | 'failed'
