import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'

export type Files = { [name: string]: string | Files }

export function writeFiles(folder: string, files: Files): void {
  mkdirSync(folder, { recursive: true })
  for (const [name, content] of Object.entries(files)) {
    if (typeof content === 'string') writeFileSync(path.join(folder, name), content)
    else writeFiles(path.join(folder, name), content)
  }
}

/** A folder as plain data, to be compared whole. */
export function readFiles(folder: string): Files {
  return Object.fromEntries(
    readdirSync(folder, { withFileTypes: true }).map(entry => {
      const place = path.join(folder, entry.name)
      return [entry.name, entry.isDirectory() ? readFiles(place) : readFileSync(place, 'utf8')]
    }),
  )
}
