import { spawnSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { startVitest } from 'vitest/node'
import { buildTerminal } from './buildTerminal'
import { requireBrowser } from './requireBrowser'

const project = fileURLToPath(new URL('..', import.meta.url))
process.chdir(project)
requireBrowser()

/** Words after `npm test --` choose the test files; without any, types and style are checked too. */
const chosen = process.argv.slice(2)
const failedChecks =
  chosen.length > 0
    ? []
    : [
        ['tsc', '--noEmit'],
        ['biome', 'check', '.'],
      ].filter(isFailing)

process.env.TERMINAL_BUILD = await buildTerminal()

const tests = await startVitest('test', chosen, { watch: false })
const results = tests.state
  .getTestModules()
  .flatMap(module => [...module.children.allTests()].map(test => test.result()))
const count = (state: string) => results.filter(result => result.state === state).length
// A file that could not even be loaded has no tests to count.
const brokenFiles = tests.state.getTestModules().filter(module => module.errors().length > 0).length
const failed = count('failed') + brokenFiles + tests.state.getUnhandledErrors().length + failedChecks.length
await tests.close()

for (const [tool] of failedChecks) console.error(`${tool} found errors, see above.`)
console.log(`\n${count('passed')} passed, ${failed} failed`)
process.exit(failed > 0 || count('passed') === 0 ? 1 : 0)

function isFailing([tool, ...options]: string[]): boolean {
  const found = fileURLToPath(new URL(`../node_modules/.bin/${tool}`, import.meta.url))
  return spawnSync(found, options, { stdio: 'inherit', shell: process.platform === 'win32' }).status !== 0
}
