import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { dependencies } from '../../package.json'

/**
 * The packages that the built shell loads. Some it asks for by name only when a feature first needs them, where no
 * bundler sees it: so every dependency counts whose name stands in quotes in its code.
 */
export function findShellPackages(shellFolder: string): string[] {
  const code = readdirSync(shellFolder, { recursive: true, encoding: 'utf8' })
    .filter(file => file.endsWith('.js'))
    .map(file => readFileSync(path.join(shellFolder, file), 'utf8'))
    .join('\n')
  return Object.keys(dependencies).filter(name => new RegExp(`["'\`]${name}["'\`/]`).test(code))
}
