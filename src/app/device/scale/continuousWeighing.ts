import { pause } from '@/device/pause'
import { isDesktopShell } from '@/helper/Function/platform'
import { readScaleInTurn } from './readScaleWeight'
import type { ScaleLine } from './readSingleWeight'
import { traceScale } from './traceScale'

const START_PAUSE_MS = 300
const READING_LIMIT_MS = 5000

/** There is one weighing loop at a time; aborting its controller ends it. */
const weighing: { loop: AbortController | null } = { loop: null }

/** Reports the stable weight in whole grams, 0 too, again and again. It replaces a loop that runs already. */
export function startContinuousWeighing(
  port: string | null | undefined,
  baudRate: number | string,
  decimals: number | string,
  protocol: string,
  onWeight: (grams: number) => unknown,
  intervalMs: number,
): void {
  if (!isDesktopShell() || !port) return
  stopContinuousWeighing()
  weighing.loop = new AbortController()
  const stop = weighing.loop.signal
  const line = { port, baudRate, protocol, timeoutMs: READING_LIMIT_MS, acceptZero: true }

  const weighUntilStopped = async () => {
    await pause(START_PAUSE_MS, stop)
    while (!stop.aborted) {
      try {
        const kilograms = await readUnlessStopped(line, decimals, stop)
        if (kilograms !== null && !stop.aborted) onWeight(Math.round(kilograms * 1000))
      } catch (error) {
        // The scale may be off or unplugged for a while; the loop goes on when it is back.
        traceScale('Falha na pesagem contínua', error)
      }
      await pause(intervalMs, stop)
    }
  }
  void weighUntilStopped()
}

/** Ends the loop and its own reading; it reports nothing more. */
export function stopContinuousWeighing(): void {
  weighing.loop?.abort()
  weighing.loop = null
}

export function isContinuousWeighingActive(): boolean {
  return weighing.loop !== null
}

/** Each reading has a controller of its own, so that a long loop collects no listeners. */
function readUnlessStopped(line: ScaleLine, decimals: number | string, stop: AbortSignal): Promise<number | null> {
  const call = new AbortController()
  const cancel = () => call.abort()
  stop.addEventListener('abort', cancel)
  return readScaleInTurn(line, decimals, call).finally(() => stop.removeEventListener('abort', cancel))
}
