import { pause } from '@/device/pause'
import { roundDecimals } from '@/helper/Function/numbers'
import { isDesktopShell } from '@/helper/Function/platform'
import { readSingleWeight, type ScaleLine } from './readSingleWeight'

const EQUAL_READINGS = 3
const PAUSE_BETWEEN_READINGS_MS = 200

/** One call reads at a time in the whole application; `calls` holds those of `readScaleWeight`, oldest first. */
const queue = { calls: new Set<AbortController>(), last: Promise.resolve<unknown>(null) }

/**
 * The stable weight on the scale in kilograms; null when the reading was cancelled or there is no desktop. `decimals`
 * is 3 for a scale that sends grams, and `timeoutMs` limits each of the single readings.
 */
export function readScaleWeight(
  port: string,
  baudRate: number | string,
  decimals: number | string = 0,
  timeoutMs = 30_000,
  protocol = 'continuous',
  acceptZero = false,
): Promise<number | null> {
  const call = new AbortController()
  queue.calls.add(call)
  const line = { port, baudRate, protocol, timeoutMs, acceptZero }
  return readScaleInTurn(line, decimals, call).finally(() => queue.calls.delete(call))
}

/** Ends the oldest call of `readScaleWeight`, which answers null. A loop on another scale goes on. */
export function cancelScaleReading(): void {
  const running = [...queue.calls].find(({ signal }) => !signal.aborted)
  running?.abort()
}

/** `readScaleWeight` for a caller that cancels its own reading and no other, also while that still waits its turn. */
export async function readScaleInTurn(
  line: ScaleLine,
  decimals: number | string,
  call: AbortController,
): Promise<number | null> {
  if (!isDesktopShell()) return null
  const reading = queue.last.then(() => readUntilStable(line, call.signal))
  queue.last = reading.catch(() => null) // The failure goes to its own caller, below.
  const weight = await reading
  return weight === null ? null : roundDecimals(weight / 10 ** Number(decimals), 3)
}

async function readUntilStable(line: ScaleLine, cancellation: AbortSignal): Promise<number | null> {
  let run: number[] = []
  while (!cancellation.aborted) {
    const weight = await readSingleWeight(line, cancellation).catch(error => {
      if (cancellation.aborted) return null
      throw error
    })
    if (weight === null || cancellation.aborted) break
    // A weight that differs was read while the plate moved: it does not start the next run.
    run = run.every(earlier => earlier === weight) ? [...run, weight] : []
    if (run.length === EQUAL_READINGS) return weight
    await pause(PAUSE_BETWEEN_READINGS_MS, cancellation)
  }
  return null
}
