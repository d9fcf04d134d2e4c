/*
 * Launches the browser, connects to it over its pipe and hands both back once a session with its
 * page stands. If the process ends before that, its end fails the command still waiting, and the
 * loop decides between another start and giving up. Afterwards the same `ended` promise tells the
 * caller when the browser is gone.
 */
import type { ChildProcess } from 'node:child_process'
import { setTimeout as sleep } from 'node:timers/promises'
import { connectDevTools, type DevTools } from './devTools'
import { type LaunchOptions, launchBrowser } from './launchBrowser'

const ANSWER_LIMIT_MS = 30_000
const ATTEMPTS = 4
const PAUSE_MS = 1_000

export type ProcessEnd = { reason: string; exitCode: number | null }

export type OpenBrowser = {
  child: ChildProcess
  devTools: DevTools
  ended: Promise<ProcessEnd>
  /** Its one page. */
  target: string
  sendToPage: DevTools['send']
}

/**
 * Starts the browser and attaches to its page. When an update of the browser waits, its next start puts that in place
 * and ends with 0 before it answers: then it is started again.
 */
export async function openBrowser(options: LaunchOptions, onFailure: (error: unknown) => void): Promise<OpenBrowser> {
  for (let attempt = 1; ; attempt += 1) {
    const child = launchBrowser(options)
    const devTools = connectDevTools(child, onFailure)
    const ended = new Promise<ProcessEnd>(resolve => {
      const end = (reason: string, exitCode: number | null) => {
        devTools.end(`o navegador terminou (${reason}): ${options.browser}`)
        resolve({ reason, exitCode })
      }
      // A program that cannot be started raises `error` and perhaps no `exit`, so both are heard;
      // the first one settles `ended`.
      child.once('error', error => end(error.message, null))
      child.once('exit', (code, signal) => end(signal ?? `código ${code}`, code))
    })
    try {
      return { child, devTools, ended, ...(await attachToPage(devTools, child)) }
    } catch (error) {
      child.kill()
      // A browser killed here or by the time limit has no exit code of 0, so it is not started
      // again. The pauses last 1, 2 and 3 seconds, and the fourth failure is final.
      if (child.exitCode !== 0 || attempt === ATTEMPTS) throw error
      await sleep(attempt * PAUSE_MS)
    }
  }
}

/** A browser that does not answer is ended. */
async function attachToPage(
  devTools: DevTools,
  child: ChildProcess,
): Promise<Pick<OpenBrowser, 'target' | 'sendToPage'>> {
  // The kill is what breaks the wait: the exit calls `devTools.end`, which rejects the command
  // below.
  const tooLate = setTimeout(() => child.kill('SIGKILL'), ANSWER_LIMIT_MS)
  const { targetInfos } = await devTools
    .send<{ targetInfos: { targetId: string; type: string }[] }>('Target.getTargets')
    .finally(() => clearTimeout(tooLate))
  const target = targetInfos.find(({ type }) => type === 'page')?.targetId
  if (!target) throw new Error('o navegador não abriu nenhuma janela')
  const { sessionId } = await devTools.send<{ sessionId: string }>('Target.attachToTarget', {
    targetId: target,
    flatten: true,
  })
  return { target, sendToPage: (method, data) => devTools.send(method, data, sessionId) }
}
