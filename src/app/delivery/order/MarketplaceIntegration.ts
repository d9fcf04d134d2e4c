import { type FastMessageType, showFastMessage } from '@/core/notice/showFastMessage'
import { type DialogRequest, dialogShow } from '@/core/slices/dialogQueue'
import type { AppDispatch, AppState } from '@/core/store'
import { isDatabaseUnavailableError } from '@/helper/Database/databaseErrors'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { playSound } from '@/helper/Function/playSound'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import type { DeliveryProvider } from './DeliveryOrder'

const FAILURE_REPORT_PAUSE_MS = 30 * 60_000

const OF_MARKETPLACE: Record<DeliveryProvider, string> = { ifood: 'do iFood', food99: 'da 99Food' }

/** What both marketplaces have in common: notices that ring, a log of their own, and the store. */
export abstract class MarketplaceIntegration {
  abstract readonly provider: DeliveryProvider
  /** Which of the stuck orders is looked at next. */
  stuckOrderCursor = 0
  private lastFailureReportAt = 0

  constructor(
    readonly dispatch: AppDispatch,
    readonly getState: () => AppState,
  ) {}

  dialog(request: DialogRequest): void {
    this.dispatch(dialogShow(request))
    playSound('notificationLong')
  }

  /** The text is markup. */
  fastMessage(text: string, type: FastMessageType = 'info', duration = 5000, toastId?: string): void {
    showFastMessage(text, type, duration, toastId)
    playSound('notificationPop')
  }

  log(text: string): void {
    writeLocalLog(this.provider, null, text)
  }

  /** A loop that fails twice a minute is reported once in half an hour. */
  logSynchronizationFailure(error: unknown): void {
    const text = `Falha na sincronização de pedidos ${OF_MARKETPLACE[this.provider]}:`
    // Only the message: the failure of a request carries the request, with its token.
    const message = getErrorMessage(error)
    console.error(text, message)
    const now = trustedNow().getTime()
    if (now - this.lastFailureReportAt < FAILURE_REPORT_PAUSE_MS) return
    this.lastFailureReportAt = now
    const level = isDatabaseUnavailableError(error) ? 'low' : 'medium'
    reportCaughtError(level, `${this.provider}-sync`, `${text} ${message}`, error)
  }
}
