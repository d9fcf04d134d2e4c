import { readFileSync } from 'node:fs'
import { open, readdir } from 'node:fs/promises'
import path from 'node:path'
import type { SnapshotEntry } from '../channels'
import type { Environment } from '../environment'
import { writeFileWhole } from '../file/writeFileWhole'

/** Names the newest snapshot whose data are known to be sound. */
export const SOUND_SNAPSHOT_FILE = '.sound-snapshot'

export function readSoundSnapshot({ productFolder }: Environment): string | null {
  try {
    return readFileSync(path.join(productFolder, SOUND_SNAPSHOT_FILE), 'utf8').trim() || null
  } catch {
    return null
  }
}

/** A snapshot counts as sound only once all of it is on the disk: a power cut right after the copy would empty it. */
export async function rememberSoundSnapshot({ productFolder }: Environment, snapshot: SnapshotEntry): Promise<void> {
  await syncTree(snapshot.path)
  await writeFileWhole(path.join(productFolder, SOUND_SNAPSHOT_FILE), snapshot.name)
}

export async function syncTree(folder: string): Promise<void> {
  for (const entry of await readdir(folder, { withFileTypes: true })) {
    const target = path.join(folder, entry.name)
    if (entry.isDirectory()) await syncTree(target)
    else await syncFile(target)
  }
}

/** Windows syncs only what is open for writing. */
export async function syncFile(file: string): Promise<void> {
  const handle = await open(file, 'r+')
  try {
    await handle.sync()
  } finally {
    await handle.close()
  }
}
