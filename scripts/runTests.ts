import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildTerminal } from './buildTerminal'
import { requireBrowser } from './requireBrowser'

const project = fileURLToPath(new URL('..', import.meta.url))
const packages = path.join(project, 'node_modules')
const filters = process.argv.slice(2)

/** Runs a tool of the project; its own output says what is wrong. */
function run(script: string, ...options: string[]): boolean {
  return (
    spawnSync(process.execPath, [path.join(packages, script), ...options], { cwd: project, stdio: 'inherit' })
      .status === 0
  )
}

requireBrowser()
const checks = [run('typescript/bin/tsc', '--noEmit'), run('@biomejs/biome/bin/biome', 'check', '.')]
// Built once here, so that no journey waits for it.
await buildTerminal()

const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-tests-'))
const report = path.join(folder, 'report.json')
const isGreen = run(
  'vitest/vitest.mjs',
  'run',
  '--reporter=default',
  '--reporter=json',
  `--outputFile.json=${report}`,
  ...filters,
)
const { numPassedTests = 0, numFailedTests = 0 } = readReport()
rmSync(folder, { recursive: true })

// Types and style count as a test each; a run that broke off without a failed test has failed all the same.
const passed = numPassedTests + checks.filter(Boolean).length
const failed = numFailedTests + checks.filter(isWell => !isWell).length || (isGreen ? 0 : 1)
console.log(`${passed} passed, ${failed} failed`)
process.exit(failed === 0 ? 0 : 1)

function readReport(): { numPassedTests?: number; numFailedTests?: number } {
  try {
    return JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    return {}
  }
}
