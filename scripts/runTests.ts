import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildTerminal } from './buildTerminal'
import { requireBrowser } from './requireBrowser'

type Report = {
  numPassedTests: number
  numFailedTests: number
  testResults: { assertionResults: unknown[]; status: string }[]
}

const project = fileURLToPath(new URL('..', import.meta.url))
// The build below calls itself a production; the tests must not inherit that.
const environment = { ...process.env }

/** Runs a tool of the project; what it says is shown as it comes. */
function run([tool, ...options]: string[], env = environment): boolean {
  const file = path.join(project, 'node_modules', '.bin', String(tool))
  return (
    spawnSync(file, options, { cwd: project, env, stdio: 'inherit', shell: process.platform === 'win32' }).status === 0
  )
}

/** Words after `npm test --` choose the test files; without any, types and style are checked too. */
const chosen = process.argv.slice(2)
const CHECKS = [
  ['tsc', '--noEmit'],
  ['biome', 'check', '.'],
]
requireBrowser()
const failedChecks = chosen.length > 0 ? [] : CHECKS.filter(check => !run(check))

const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-tests-'))
const file = path.join(folder, 'report.json')
const isGreen = run(
  ['vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile.json=${file}`, ...chosen],
  {
    ...environment,
    TERMINAL_BUILD: await buildTerminal(),
  },
)
const { numPassedTests, numFailedTests, testResults } = readReport()
rmSync(folder, { recursive: true })

for (const [tool] of failedChecks) console.error(`${tool} found errors, see above.`)
// A file that could not even be loaded has no tests to count, and a run can break off without a failed test.
const brokenFiles = testResults.filter(
  ({ status, assertionResults }) => status === 'failed' && assertionResults.length === 0,
)
const found = numFailedTests + brokenFiles.length + failedChecks.length
const failed = found || (isGreen ? 0 : 1)
console.log(`\n${numPassedTests} passed, ${failed} failed`)
process.exit(failed > 0 || numPassedTests === 0 ? 1 : 0)

function readReport(): Report {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    return { numPassedTests: 0, numFailedTests: 0, testResults: [] }
  }
}
