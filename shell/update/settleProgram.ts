import { closeSync, fsyncSync, openSync, readdirSync } from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * The installer runs this from a new version before the launcher may open that. Windows keeps new files in its memory
 * for a while, and a power cut would leave them full of zeros.
 */
const program = path.dirname(path.dirname(fileURLToPath(import.meta.url)))
for (const entry of readdirSync(program, { recursive: true, withFileTypes: true })) {
  const name = path.join(entry.parentPath, entry.name)
  // Windows opens no running program for writing: the installer has seen to this one.
  if (!entry.isFile() || name === process.execPath) continue
  const file = openSync(name, 'r+')
  fsyncSync(file)
  closeSync(file)
}
