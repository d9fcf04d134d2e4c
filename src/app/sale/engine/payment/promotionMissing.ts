import type { AppThunk } from '@/core'

/** Announces promotions that a small addition would reach; true when there are some. */
export function checkPromotionMissing(): AppThunk<Promise<boolean>> {
  throw new Error('checkPromotionMissing is not filled in yet')
}

export function showPromotionMissingAlert(): AppThunk<Promise<void>> {
  throw new Error('showPromotionMissingAlert is not filled in yet')
}
