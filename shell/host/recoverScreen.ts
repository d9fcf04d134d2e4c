import { reportDeadProcess } from '../crash'
import { forceDisableHardwareAcceleration, isHardwareAccelerationDisabled } from '../data/appConfig'
import { type Environment, isWindows } from '../environment'
import { getMessage } from '../file/log'

export const CRASH_LIMIT = 3
export const CRASH_WINDOW_MS = 600_000
export const CRASH_RELOAD_DELAY_MS = 1_500

const GIVE_UP_TITLE = 'Quenvar PDV'
const GIVE_UP_TEXT = `A tela do sistema fechou sozinha várias vezes seguidas e não foi possível recuperá-la.

Feche e abra o programa novamente. Se o problema continuar, acione o suporte.`

type Death = { reason: string; exitCode: number | null; url: string }

export type ScreenActions = {
  isOpen: () => boolean
  /** Loads the application from its beginning: the inner scenes rely on what its start prepares. */
  reload: () => Promise<void>
  /** Starts the program again without the quit path. */
  restart: () => void
  showError: (title: string, text: string) => Promise<void>
  wait: (ms: number) => Promise<unknown>
}

/**
 * Brings the screen back when its process dies. One that keeps dying gets a start without video acceleration, the usual
 * cause, and after that only a message.
 */
export function recoverScreen(environment: Environment, version: string, actions: ScreenActions) {
  const { log } = environment
  let crashCount = 0
  let crashWindowStartedAt = 0

  /** The window of a burst starts at its first crash and does not slide. */
  const countCrash = () => {
    const now = environment.now()
    if (now - crashWindowStartedAt > CRASH_WINDOW_MS) {
      crashWindowStartedAt = now
      crashCount = 0
    }
    crashCount += 1
  }

  return async function onRenderProcessGone(death: Death): Promise<void> {
    log.error('[CRASH] render-process-gone', death)
    countCrash()
    const count = crashCount
    await reportDeadProcess(environment, { kind: 'renderer', ...death }, version)
    if (!actions.isOpen()) return

    if (count < CRASH_LIMIT) {
      log.warn(`[CRASH] Recarregando a tela (queda ${count} de ${CRASH_LIMIT})`)
      await actions.wait(CRASH_RELOAD_DELAY_MS)
      if (!actions.isOpen()) return
      await actions.reload().catch(error => log.error('[CRASH] Falha ao recarregar a tela:', getMessage(error)))
      return
    }

    // The message itself died: there is nothing left to try.
    if (count > CRASH_LIMIT) return
    log.error(`[CRASH] ${count}a queda da tela na mesma rajada, recarregar de novo nao resolve`)
    const canTryWithoutVideo = isWindows(environment) && !isHardwareAccelerationDisabled(environment)
    if (canTryWithoutVideo && forceDisableHardwareAcceleration(environment)) {
      log.warn('[CRASH] Religando o PDV com a aceleracao de video desligada')
      actions.restart()
      return
    }
    await actions.showError(GIVE_UP_TITLE, GIVE_UP_TEXT)
  }
}
