import { storage } from '@/core/storage'
import type { AppState } from '@/core/store'
import { dateLibrary } from '@/helper/Function/dates'
import { isCounter } from '@/type/saleModels'

const SHOWN_KEY = 'rejectedSalesGateLastShownDate'

/**
 * Whether the notice of sales that the tax authority rejected is due: at most once a day, while the Portal answers. A
 * "yes" counts as shown.
 */
export function shouldShowRejectedSalesGate({ HelperSettings, HelperDiagnostic }: AppState): boolean {
  const { fiscal, general } = HelperSettings
  const isOn = isCounter(general) && fiscal.rejectedSalesAlertEnabled === true && HelperDiagnostic.statusServer
  if (!isOn || !(Number(fiscal.rejectedSalesAlertLevel) >= 1)) return false

  const today = dateLibrary().format('YYYY-MM-DD')
  if (storage.getItem(SHOWN_KEY) === today) return false
  storage.setItem(SHOWN_KEY, today)
  return true
}
