/*
 * Watches the bar's options for an added escape and reports it once it has stayed for 1.5 seconds.
 * A change in what the effect depends on clears the timer and starts the wait again, so an exit
 * that is missing for a moment goes unreported. The set of told keys lives outside the hook and
 * outlasts the component.
 */
import { useEffect } from 'react'
import { useAppState } from '@/core/store'
import { reportError } from '@/helper/Function/report/reportError'
import type { ActionBarOption } from './getActionBarOptions'
import { listBarCovers } from './getActionBarOptions'

const REPORT_DELAY_MS = 1500

/** What was told once in this run need not be told again. */
const reported = new Set<string>()

/** Tells the makers when a status offered no way out and the bar had to add one. */
export function useMissingExitReport(options: readonly ActionBarOption[]) {
  const exit = options.find(option => option.isEmptyActionsEscape)
  const isStuck = exit?.isStuckOverlayEscape ?? false
  const status = useAppState(state => state.SceneSale.saleStatus)
  const saleModel = useAppState(state => state.HelperSettings.general.saleModel)
  const covers = useAppState(state => listBarCovers(state).join(' + '))
  const isMissing = exit !== undefined

  useEffect(() => {
    // Sale model and covers are not part of the key: a status is told once for each of the two
    // reasons, whatever stands over the bar.
    const key = `${status}|${isStuck ? 'overlay' : 'status'}`
    if (!isMissing || reported.has(key)) return
    const timer = window.setTimeout(() => {
      // Marked only when the timer fires, so a wait cut short leaves the key free for a later
      // report.
      reported.add(key)
      const reason = isStuck
        ? `Barra suprimida por janela presa (${covers}) sem relacao com o status; escape (Cancelar) exibido para liberar a tela.`
        : 'Escape (Cancelar) exibido automaticamente para nao prender o operador.'
      reportError(
        'medium',
        'sale-empty-actions',
        `Barra de acoes sem saida no status "${status}" (modelo "${saleModel}"). ${reason}`,
      )
    }, REPORT_DELAY_MS)
    return () => window.clearTimeout(timer)
  }, [isMissing, isStuck, status, saleModel, covers])
}
