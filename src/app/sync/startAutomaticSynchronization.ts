import type { AppDispatch, AppState } from '@/core/store'
import { isDatabaseOpen } from '@/helper/Database/openDatabase'
import { getErrorMessage } from '@/helper/Function/errors'
import { isLoggedIn } from '@/helper/Function/loggedUser'
import { reportError } from '@/helper/Function/report/reportError'
import { isHeldBack } from './isHeldBack'
import { synchronizeAll } from './synchronizeAll'
import { synchronizePendingDocuments } from './synchronizePendingDocuments'

const RETRY_MS = 15_000
const DATABASE_RETRY_MS = 1_000

/**
 * Synchronizes now and then at the interval of the settings, sooner after a pass that gave way to a sale. The answered
 * function stops it; a run in progress finishes.
 */
export function startAutomaticSynchronization(
  dispatch: AppDispatch,
  getState: () => AppState,
  intervalSeconds: number,
): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isStopped = false

  async function loop(): Promise<void> {
    // The settings are there before the boot has opened the database.
    const pause = isDatabaseOpen() ? await runOnce(dispatch, getState, intervalSeconds) : DATABASE_RETRY_MS
    if (!isStopped) timer = setTimeout(loop, pause)
  }
  void loop()

  return () => {
    isStopped = true
    clearTimeout(timer)
  }
}

/** Answers the pause until the next run. */
async function runOnce(dispatch: AppDispatch, getState: () => AppState, intervalSeconds: number): Promise<number> {
  const interval = intervalSeconds * 1_000
  try {
    if (!getState().HelperSettings.synchronization.active) return interval
    if (isHeldBack(getState())) return RETRY_MS
    const { completed } = await (isLoggedIn()
      ? dispatch(synchronizeAll(false, false))
      : dispatch(synchronizePendingDocuments()))
    return completed ? interval : RETRY_MS
  } catch (error) {
    console.error('Erro no ciclo de sincronização automática', error)
    reportError(
      'medium',
      'synchronizer-interval',
      `Falha no ciclo de sincronização automática: ${getErrorMessage(error)}`,
    )
    return interval
  }
}
