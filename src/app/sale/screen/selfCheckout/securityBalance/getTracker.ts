/*
 * Keeps one weight tracker for each sale and reads the settings that the weight checks share.
 */
import type { AppState } from '@/core/store'
import { parseNumber } from '@/helper/Function/numbers'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { SecurityBalanceTracker } from './SecurityBalanceTracker'

/** Every sale begins with empty bags. */
export const getTracker = defineSaleMemory(() => new SecurityBalanceTracker())

export function isSecurityBalanceActive({ HelperSettings }: AppState): boolean {
  return HelperSettings.general.enableSecurityBalance && HelperSettings.securityBalance.active
}

/**
 * A tolerance that parses to 0 stays 0; the 15 percent applies only when parsing gives null or
 * undefined.
 */
export function getTolerancePercent({ HelperSettings }: AppState): number {
  return parseNumber(HelperSettings.securityBalance.tolerance) ?? 15
}
