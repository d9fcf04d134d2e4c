import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppState } from '@/core/store'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { server } from '@/sync/client/PortalClient'

const LETTERS = 26
const FIRST_LETTER = 65

/** Tells the traces of one run of the application from those of another, and their order. */
const trace = { run: '', count: 0 }

/** Traces the way of a scan to the Portal, for the one contract under observation; without one, for nobody. */
export function sendScanDiagnostic(event: string, data: Record<string, unknown>): void {
  const contractId = import.meta.env.VITE_SCAN_DIAGNOSTICS_CONTRACT_ID
  if (!contractId || String(getLocalSettings().server?.contractId) !== contractId) return

  trace.run ||= Array.from({ length: 6 }, () => letter(Math.floor(Math.random() * LETTERS))).join('')
  trace.count += 1
  const line = `[${event}] ${JSON.stringify({ t: Date.now(), ...data })} #${trace.run}${countInLetters(trace.count)}`
  // A trace that gets lost is no reason to tell anybody.
  server
    .post(
      'logerror',
      { technicallevel: 'low', errortype: 'terminal-scan-diagnostic', errortext: line },
      { redundance: false },
    )
    .catch(() => {})
}

/** What the sale was doing when a scan came. */
export function getScanDiagnosticState(state: AppState) {
  return {
    saleStatus: state.SceneSale.saleStatus,
    loading: state.SceneSale.loading,
    dialog: hasDialogWithButtons(state),
    askPerm: state.HelperAskPermission?.visible ?? false,
    valGetter: state.HelperValueGetter?.visible ?? false,
  }
}

/** 1 is "A", 26 "Z", 27 "AA". */
export function countInLetters(count: number): string {
  return count > 0 ? countInLetters(Math.floor((count - 1) / LETTERS)) + letter((count - 1) % LETTERS) : ''
}

function letter(index: number): string {
  return String.fromCharCode(FIRST_LETTER + index)
}
