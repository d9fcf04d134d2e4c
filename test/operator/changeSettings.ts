import { isDeepStrictEqual } from 'node:util'
import type { Terminal } from '../terminal'
import { waitFor } from './ShellProcess'

type Sections = Record<string, Record<string, unknown>>

const PATIENCE_MS = 30_000

/** A synchronization that is already under way has read the old settings: it is asked for until the new ones are there. */
export async function changeSettings(terminal: Terminal, settings: Sections): Promise<void> {
  const haveArrived = async () => {
    await terminal.portal.settings(settings)
    await terminal.synchronize()
    const current = (await terminal.state('HelperSettings')) as unknown as Sections
    return Object.entries(settings).every(([name, section]) =>
      isDeepStrictEqual(current[name], { ...current[name], ...section }),
    )
  }
  await waitFor(haveArrived, PATIENCE_MS)
}
