import { readdirSync, readFileSync } from 'node:fs'
import { findCompiler } from './findCompiler'

/** The journeys with SiTef compile their card library. Where no compiler can be had they are left out, but not in CI. */
export function findJourneysToSkip(): string[] {
  if (findCompiler() || process.env.CI) return []
  const skipped = readdirSync('test')
    .map(name => `test/${name}`)
    .filter(file => file.endsWith('.test.ts') && /\bcard: true\b/.test(readFileSync(file, 'utf8')))
  console.warn(`Skipped for want of a C compiler (install gcc and libc6-dev): ${skipped.join(', ')}`)
  return skipped
}
