import type { AppThunk } from '@/core'
import type { PromotionTrigger } from '@/type/sale'

/** Applies the promotions in force that this moment of the sale triggers. */
export function applyPromotions(_done?: () => unknown, _trigger?: PromotionTrigger): AppThunk<Promise<void>> {
  throw new Error('applyPromotions is not filled in yet')
}
