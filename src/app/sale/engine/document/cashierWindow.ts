/*
 * Decides whether a document falls in the open cashier's shift or in the gap before it. The state
 * first tells whether the rule applies at all. The open cashier then yields the closing before it,
 * and that date is handed back in as the start of the gap when a document is judged. No state is
 * kept here between calls.
 */
import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { isCashierControlActive } from '@/helper/Function/cashier/openCashier'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import type { CashierControlRecord, DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { OPERATION_BUDGET } from '@/type/sale'

/** Where a cashier is in use, only his own shift, and the gap before it, may be undone. */

type CashierSettings = HelperSettings['cashier']
const DAY_MS = 24 * 60 * 60 * 1000

/** Cancellations are bound to the open cashier. */
export function isCashierRuleActive({ SceneSale, HelperSettings }: AppState): boolean {
  const { cashier } = HelperSettings
  const countsOperation = SceneSale.operation !== OPERATION_BUDGET || cashier.mergeSaleAndBudget
  return isCashierControlActive({ HelperSettings }) && cashier.blockCancelSaleOutsideOpenedCashier && countsOperation
}

/** When the cashier before this one closed; without one, the midnight before this one opened. */
export async function getPreviousCashierClose(
  openCashier: CashierControlRecord | null | undefined,
  { enableOperatorChange }: CashierSettings,
): Promise<Date | null> {
  if (!openCashier) return null
  // Read backwards from the opening, the first hit is the latest closing. Where operators change,
  // a colleague's closing is passed over.
  const previous = await db.cashiercontrol
    .where('closed')
    .belowOrEqual(openCashier.opened)
    .reverse()
    .filter(cashier => !enableOperatorChange || cashier.iduser === openCashier.iduser)
    .first()
  if (previous?.closed) return previous.closed
  // A copy, because setHours changes a date in place and would move the cashier's own opening.
  const midnight = new Date(openCashier.opened)
  midnight.setHours(0, 0, 0, 0)
  return midnight
}

const isOfOperator = (document: DocumentRecord, openCashier: CashierControlRecord, settings: CashierSettings) =>
  !settings.enableOperatorChange || document.iduser === openCashier.iduser

export function isInCurrentCashier(
  document: DocumentRecord,
  openCashier: CashierControlRecord | null | undefined,
  settings: CashierSettings,
): boolean {
  // Stands before the check for an open cashier, so a budget that is kept apart from sales passes
  // even with none open.
  if (document.operation === 'budget' && !settings.mergeSaleAndBudget) return true
  if (!openCashier) return false
  const created = document.created.getTime()
  // The end leaves a day's grace: at 10:00, a document stamped 09:00 tomorrow still counts, one
  // stamped 11:00 tomorrow does not.
  const isInTime = created >= openCashier.opened.getTime() && created <= trustedNow().getTime() + DAY_MS
  return isInTime && isOfOperator(document, openCashier, settings)
}

/** The open cashier's documents, and those made since the last one closed. */
export function isInCashierWindow(
  document: DocumentRecord,
  openCashier: CashierControlRecord | null | undefined,
  settings: CashierSettings,
  previousClose: Date | null,
): boolean {
  if (isInCurrentCashier(document, openCashier, settings)) return true
  if (!openCashier || !previousClose) return false
  // The opening instant itself is left out, as it already belongs to the shift.
  const isInGap = document.created >= previousClose && document.created < openCashier.opened
  return isInGap && isOfOperator(document, openCashier, settings)
}
