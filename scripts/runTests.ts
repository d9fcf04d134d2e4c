import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildTerminal } from './buildTerminal'
import { findJourneysToSkip } from './findJourneysToSkip'
import { requireBrowser } from './requireBrowser'

interface TestReport {
  status: string
  fullName: string
  failureMessages: string[]
}
type FileReport = { name: string; status: string; message: string; assertionResults: TestReport[] }
/** A run can break off without a failed test. */
type TestRun = { files: FileReport[]; hasBrokenOff: boolean }

const project = fileURLToPath(new URL('..', import.meta.url))
// The build below calls itself a production; the tests must not inherit that.
const environment = { ...process.env }

/** Words after `npm test --` choose the test files; without any, types and style are checked too. */
const chosen = process.argv.slice(2)
const CHECKS = [['tsc', '--noEmit'], ['biome', 'check', '.'], ['knip']]
requireBrowser()
const failedChecks = chosen.length > 0 ? [] : CHECKS.filter(check => !run(check))
const build = await buildTerminal()
/** What went wrong in a first run: told at the end, where it is still read when the beginning is cut off. */
const notes: string[] = []
const runs = [runTwice('parts'), runJourneys()]

for (const note of notes) console.warn(note)
for (const [tool] of failedChecks) console.error(`${tool} found errors, see above.`)
const files = runs.flatMap(({ files }) => files)
const passed = files.reduce((sum, file) => sum + countTests(file, 'passed'), 0)
// A file that could not even be loaded has no failed test to count.
const failedTests = files.filter(hasFailed).reduce((sum, file) => sum + (countTests(file, 'failed') || 1), 0)
const failed = failedTests + runs.filter(({ hasBrokenOff }) => hasBrokenOff).length + failedChecks.length
console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed > 0 || passed === 0 ? 1 : 0)

function runJourneys(): TestRun {
  if (process.platform === 'win32') {
    console.warn('The journeys were skipped: their scale and their power cuts need Linux.')
    return { files: [], hasBrokenOff: false }
  }
  environment.SKIPPED_JOURNEYS = findJourneysToSkip().join(',')
  return runTwice('window')
}

/**
 * On a busy machine a key can come too late for a scanner, so a file that failed gets a second run, and is named. The tests of
 * a journey share one terminal and go on from each other: only the whole file can begin again.
 */
function runTwice(group: 'parts' | 'window'): TestRun {
  const first = runTests(group, chosen)
  const failed = first.files.filter(hasFailed)
  if (failed.length === 0) return first

  const names = failed.map(({ name }) => path.relative(project, name))
  const second = runTests(group, names)
  notes.push(`Needed a second run: ${names.join(', ')}`, ...failed.flatMap(describeFailures))
  const isBroken = second.files.some(hasFailed)
  if (isBroken) notes.push('In the second run:', ...second.files.filter(hasFailed).flatMap(describeFailures))
  return { ...second, files: [...first.files.filter(file => !hasFailed(file)), ...second.files] }
}

/** Each failed test with the beginning of what it said. */
function describeFailures({ name, message, assertionResults }: FileReport): string[] {
  const tests = assertionResults.filter(({ status }) => status === 'failed')
  if (tests.length === 0) return [`- ${path.relative(project, name)}: ${message.slice(0, 500)}`]
  return tests.map(({ fullName, failureMessages }) => `- ${fullName}: ${failureMessages.join('\n').slice(0, 500)}`)
}

function runTests(group: 'parts' | 'window', words: string[]): TestRun {
  const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-tests-'))
  const report = path.join(folder, 'report.json')
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`]
  const isGreen = run(['vitest', 'run', `--project=${group}`, '--passWithNoTests', ...reporters, ...words], {
    ...environment,
    TERMINAL_BUILD: build,
  })
  const files = readReport(report)
  rmSync(folder, { recursive: true })
  return { files, hasBrokenOff: !isGreen && !files.some(hasFailed) }
}

/** Runs a tool of the project; what it says is shown as it comes. */
function run([tool, ...options]: string[], env = environment): boolean {
  const file = path.join(project, 'node_modules', '.bin', String(tool))
  const settings = { cwd: project, env, stdio: 'inherit' } as const
  if (process.platform !== 'win32') return spawnSync(file, options, settings).status === 0
  // There a tool is a command file, which only the command interpreter starts; it splits paths at their blanks.
  const command = [`${file}.cmd`, ...options].map(word => `"${word}"`).join(' ')
  return spawnSync(command, { ...settings, shell: true }).status === 0
}

function readReport(file: string): FileReport[] {
  try {
    return JSON.parse(readFileSync(file, 'utf8')).testResults
  } catch {
    return []
  }
}

function hasFailed({ status }: FileReport): boolean {
  return status === 'failed'
}

function countTests({ assertionResults }: FileReport, outcome: string): number {
  return assertionResults.filter(({ status }) => status === outcome).length
}
