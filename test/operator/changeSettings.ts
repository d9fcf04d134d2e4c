import { expect } from 'vitest'
import type { Terminal } from '../terminal'

/** A synchronization that is already under way has read the old settings: it is asked for until the new ones are there. */
export async function changeSettings(
  terminal: Terminal,
  settings: Record<string, Record<string, unknown>>,
): Promise<void> {
  const fetchSettings = async () => {
    await terminal.portal.settings(settings)
    await terminal.synchronize()
    return terminal.state('HelperSettings')
  }
  await expect.poll(fetchSettings, { timeout: 20_000, interval: 500 }).toMatchObject(settings)
}
