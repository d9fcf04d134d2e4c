import { spawnSync } from 'node:child_process'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildTerminal } from './buildTerminal'
import { findJourneysToSkip } from './findJourneysToSkip'
import { requireBrowser } from './requireBrowser'

const project = fileURLToPath(new URL('..', import.meta.url))
// The build below calls itself a production; the tests must not inherit that.
const environment = { ...process.env }

/** Words after `npm test --` choose the test files; without any, types and style are checked too. */
const chosen = process.argv.slice(2)
const CHECKS = [['tsc', '--noEmit'], ['biome', 'check', '.'], ['knip']]
requireBrowser()
const failedChecks = chosen.length > 0 ? [] : CHECKS.filter(check => !run(check))
const build = await buildTerminal()
const isGreen = run(['vitest', 'run', ...chooseGroups(), ...chosen], {
  ...environment,
  TERMINAL_BUILD: build,
  SKIPPED_JOURNEYS: findJourneysToSkip().join(','),
})
for (const [tool] of failedChecks) console.error(`${tool} found errors, see above.`)
process.exit(isGreen && failedChecks.length === 0 ? 0 : 1)

function chooseGroups(): string[] {
  if (process.platform !== 'win32') return []
  console.warn('The journeys were skipped: their scale and their power cuts need Linux.')
  return ['--project=parts']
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
