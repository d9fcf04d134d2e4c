import { existsSync } from 'node:fs'
import { cp, mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Portal } from '../../standins/portal'

type Devices = Record<string, unknown>[]

/**
 * Gives a terminal the data folder of one that has just been registered, and tells its Portal of the device. That
 * spares each journey the first start. The folder is made once for a build, by `register`.
 */
export async function copyRegistration(
  { dataFolder, portal }: { dataFolder: string; portal: Portal },
  build: string,
  register: (dataFolder: string) => Promise<Devices>,
): Promise<void> {
  const kept = path.join(build, 'registered')
  if (!existsSync(kept)) {
    const unfinished = await mkdtemp(`${kept}-`)
    try {
      const devices = await register(path.join(unfinished, 'data'))
      await writeFile(path.join(unfinished, 'devices.json'), JSON.stringify(devices))
      await rename(unfinished, kept).catch(error => {
        if (!existsSync(kept)) throw error // else another journey made it meanwhile
      })
    } finally {
      await rm(unfinished, { recursive: true, force: true })
    }
  }
  await cp(path.join(kept, 'data'), dataFolder, { recursive: true })
  await portal.records('device', JSON.parse(await readFile(path.join(kept, 'devices.json'), 'utf8')))
}
