import { readFile } from 'node:fs/promises'
import path from 'node:path'

type Place = { dataFolder: string }

/** Where a terminal keeps a value of its local storage on the disk. */
export function storedFile({ dataFolder }: Place, key: string): string {
  return path.join(dataFolder, 'profile', 'Default', 'terminal-storage', `${encodeURIComponent(key)}.txt`)
}

/** The value as it lies on the disk; null when there is none. */
export async function readStored(terminal: Place, key: string): Promise<string | null> {
  try {
    return await readFile(storedFile(terminal, key), 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null
    throw error
  }
}
