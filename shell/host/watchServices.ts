import { setTimeout as sleep } from 'node:timers/promises'
import type { DevTools } from './devTools'

const LOOK_EVERY_MS = 15_000
/** These run as long as the window. Others, such as the one for sounds, end when idle and come back when needed. */
const LASTING_SERVICE = /^(GPU|network|storage)\b/

type ProcessInfo = { type: string; id: number }

/**
 * Tells of each process that the browser had to start anew: video, network, storage. The terminal goes on without
 * noticing, but something on the machine is killing its processes. The browser reports none of these deaths itself.
 */
export async function watchServices(
  devTools: DevTools,
  isOpen: () => boolean,
  onDeath: (serviceName: string) => void,
  lookEveryMs = LOOK_EVERY_MS,
): Promise<void> {
  let known = new Map<string, number>()
  for (;;) {
    await sleep(lookEveryMs, undefined, { ref: false })
    if (!isOpen()) return
    const { processInfo } = await devTools.send<{ processInfo: ProcessInfo[] }>('SystemInfo.getProcessInfo')
    const services = new Map(
      processInfo.filter(({ type }) => LASTING_SERVICE.test(type)).map(({ type, id }) => [type, id]),
    )
    for (const [type, id] of services) {
      const last = known.get(type)
      if (last !== undefined && last !== id) onDeath(type)
    }
    known = new Map([...known, ...services])
  }
}
