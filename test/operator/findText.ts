import { execFileSync } from 'node:child_process'

/** The files below the folder that hold the text. */
export function findText(text: string, folder: string): string {
  try {
    return execFileSync('grep', ['-rl', text, folder], { encoding: 'utf8' })
  } catch {
    return '' // grep fails when it finds nothing
  }
}
