/*
 * Passes texts to a child process that writes them to the keyboard's display, starting it at the
 * first text and using it until it exits. Each exit is reported as a crash and its time
 * remembered; three within ten minutes switch the display off for the life of this driver.
 * Failures in writing are logged and not thrown, so the caller's work goes on without the display.
 */
import type { ChildProcess } from 'node:child_process'
import { reportDeadProcess } from '../crash'
import type { Environment } from '../environment'
import { getMessage } from '../file/log'
import { startChild } from '../process/childScript'

export const KEYBOARD_SCREEN_DEATH_LIMIT = 3
export const KEYBOARD_SCREEN_DEATH_WINDOW_MS = 600_000

/** The text display of a point-of-sale keyboard, driven through a process that may die. */
export function driveKeyboardDisplay(
  environment: Environment,
  version: string,
  start: () => ChildProcess = () => startChild('keyboardScreen', [environment.programDataFolder]),
) {
  const { log } = environment
  let keyboardScreenChild: ChildProcess | undefined
  let keyboardScreenDeaths: number[] = []
  let keyboardScreenGaveUp = false

  const getKeyboardScreenChild = (): ChildProcess => {
    if (keyboardScreenChild) return keyboardScreenChild
    const child = start()
    child.on('message', ({ ok, error }: { ok: boolean; error?: string }) => {
      if (!ok) log.error('[KEYBOARD] Falha ao escrever no visor do teclado:', error)
    })
    // An `error` event without a listener would be thrown in this process.
    child.on('error', error => log.error('[KEYBOARD] Erro no processo do visor do teclado:', error.message))
    child.on('exit', (exitCode, signal) => {
      // Clearing the reference lets the next text start a new child.
      if (keyboardScreenChild === child) keyboardScreenChild = undefined
      const now = environment.now()
      // Deaths older than the window drop out here, before this one is added. Exits at 0, 4 and 9
      // minutes reach the limit; at 0, 4 and 11 minutes the first no longer counts, and two
      // remain.
      keyboardScreenDeaths = [
        ...keyboardScreenDeaths.filter(time => now - time <= KEYBOARD_SCREEN_DEATH_WINDOW_MS),
        now,
      ]
      log.warn('[KEYBOARD] Processo do visor do teclado encerrou', exitCode, signal)
      const death = { kind: 'child', reason: signal ?? 'exit', exitCode, serviceName: 'keyboard-smak' } as const
      void reportDeadProcess(environment, death, version)
      if (keyboardScreenDeaths.length < KEYBOARD_SCREEN_DEATH_LIMIT) return
      keyboardScreenGaveUp = true
      log.error('[KEYBOARD] Visor do teclado desativado ate reiniciar o PDV (mortes repetidas do processo)')
    })
    keyboardScreenChild = child
    return child
  }

  return {
    onKeyboardScreenWrite: ({ text }: { text?: string }): void => {
      if (keyboardScreenGaveUp) return
      // Catches what is thrown at once, such as a failed start; the callback of `send` gets the
      // errors that come later.
      try {
        // A child that is dying loses the text; its exit does the counting.
        getKeyboardScreenChild().send({ text: String(text ?? '') }, error => {
          if (error) log.warn('[KEYBOARD] Falha ao enviar texto ao visor do teclado:', error.message)
        })
      } catch (error) {
        log.warn('[KEYBOARD] Falha ao enviar texto ao visor do teclado:', getMessage(error))
      }
    },
    stop: () => {
      // The listener goes first, so that this intended end is neither reported nor counted.
      keyboardScreenChild?.removeAllListeners('exit')
      keyboardScreenChild?.kill()
    },
  }
}
