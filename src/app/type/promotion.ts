/** Promotions and VIP prices, as the Portal defines them. */

import type { SaleProduct } from './SaleProduct'

/** One condition of a promotion, or one of its results. The inputs mostly arrive as text. */
export interface PromotionRule {
  rule?: unknown
  way?: unknown
  inputs?: Record<string, unknown> | null
  /** Of a result: what it gives, for people. */
  description?: unknown
}

/** Conditions and nested lists with "and" or "or" between them; checked while it is evaluated. */
export type ConditionList = readonly unknown[]

export interface Verdict {
  result: boolean
  /** How many times the conditions hold; -1 when they don't count. */
  each: number
}

export interface ConditionOutcome extends Verdict {
  /** Beginnings of the card numbers with which the promotion holds. */
  promotionBinList: string[]
  /** The products that the quantity conditions looked at. */
  conditionProductIds: string[]
}

export interface PromotionOutcome extends ConditionOutcome {
  /** The list could not be evaluated. */
  isFaulty: boolean
}

/** A promotion that a payment method brought: it goes with that method, or with the payment that it led to. */
export interface MethodPromotion {
  idpromotion: string
  name: string
  /** For the summary and the coupon. */
  texts: string[]
  /** What each line got, by the line's `internal_uuid`. */
  lines: Record<string, PromotionShare>
}

export type PromotionShare = Pick<SaleProduct, 'price' | 'total_promotion' | 'promotion_applied'>

/** Units that a promotion lacks; without a name when any product of a group will do. */
export interface MissingItem {
  productName: string | null
  missing: number
}

/** How many units a customer may still buy at a limited VIP price. */
export interface VipLimit {
  idvippromotion: string
  remaining: number
}
