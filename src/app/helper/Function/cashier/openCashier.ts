import type { AppThunk } from '@/core'
import type { CashierControlRecord, UserRecord } from '@/type/database'
import type { StoredSettings } from '@/type/HelperSettings'
import { unbuilt } from '../unbuilt'

interface WithSettings {
  readonly HelperSettings: StoredSettings
}

/** Whether this checkout opens and closes a cashier: switched on here and at the Portal, and the sale model has one. */
export function isCashierControlActive(_state: WithSettings): boolean {
  return unbuilt('isCashierControlActive')
}

/**
 * The open cashier, the oldest when there are several. Where operators may change, only the given user's, by default
 * the logged one's; without a state anybody's.
 */
export async function getOpenCashierControl(
  _state?: WithSettings,
  _user?: Pick<UserRecord, 'iduser'> | null,
): Promise<CashierControlRecord | null> {
  return unbuilt('getOpenCashierControl')
}

export async function hasOpenCashier(
  _state?: WithSettings,
  _user?: Pick<UserRecord, 'iduser'> | null,
): Promise<boolean> {
  return unbuilt('hasOpenCashier')
}

/** The cash in the drawer of the open cashier, in reais. */
export async function getCashBalance(): Promise<number> {
  return unbuilt('getCashBalance')
}

/** Tells the operator that the cashier is closed and leads to its opening. */
export function dialogCashierClosed(): AppThunk<void> {
  return () => unbuilt('dialogCashierClosed')
}
