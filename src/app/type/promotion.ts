/** Promotions and VIP prices, as the Portal defines them. */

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
