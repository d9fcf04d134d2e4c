import { readFile } from 'node:fs/promises'
import path from 'node:path'

/** What a terminal keeps in its local storage under this name, as it lies on the disk; null when there is nothing. */
export async function readStored({ dataFolder }: { dataFolder: string }, key: string): Promise<string | null> {
  const folder = path.join(dataFolder, 'profile', 'Default', 'terminal-storage')
  try {
    return await readFile(path.join(folder, `${encodeURIComponent(key)}.txt`), 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null
    throw error
  }
}
