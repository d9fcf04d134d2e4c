/*
 * Checks the keyboard display with child processes that show a text, report a failure or die on
 * receiving one. The child scripts are written by `connectDisplay`, which also counts how many
 * processes were started. Between them the tests cover the order of texts, the reuse of one child,
 * and the rule that repeated deaths within ten minutes end the attempts. Where the display library
 * can be built, the real child script is run against it.
 */
import { fork } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { canBuildDisplayLibrary, installDisplayLibrary } from '../../standins/keyboardDisplay/installDisplayLibrary'
import { readPendingCrashes } from '../crash'
import { createTestEnvironment } from '../testing/createTestEnvironment'
import { driveKeyboardDisplay } from './keyboardDisplay'

/** A display whose library shows a text in a file, or ends its process as it does without a keyboard. */
function connectDisplay(script: string) {
  const environment = createTestEnvironment()
  const [file, shown] = ['display.cjs', 'shown'].map(name => path.join(environment.productFolder, name)) as [
    string,
    string,
  ]
  // The script runs once per message and sees its `text`; the file to write to is its first
  // argument.
  writeFileSync(file, `process.on('message', ({ text }) => { ${script} })`)
  let starts = 0
  const display = driveKeyboardDisplay(environment, '1.0.0', () => {
    starts += 1
    return fork(file, [shown], { execArgv: [], stdio: ['ignore', 'ignore', 'ignore', 'ipc'] })
  })
  // Ends a child that is still running after its test, without counting that as a death.
  onTestFinished(() => void display.stop())
  return {
    environment,
    write: (text: string) => display.onKeyboardScreenWrite({ text }),
    countStarts: () => starts,
    shown: () => (existsSync(shown) ? readFileSync(shown, 'utf8') : ''),
  }
}
const SHOW = `require('fs').appendFileSync(process.argv[2], '[' + text + ']')`
/** Ends the process at once. An abort would first write its stack, which takes a busy Windows many seconds. */
const DIE = `process.kill(process.pid, 'SIGKILL')`

test('texts reach the display in their order, through one process', async () => {
  const { write, shown, countStarts } = connectDisplay(SHOW)
  // The empty text must arrive as well, as a message of its own.
  for (const text of ['Informe o produto', '1 x Café', '']) write(text)
  await expect.poll(shown).toBe('[Informe o produto][1 x Café][]')
  expect(countStarts()).toBe(1)
})

test.runIf(canBuildDisplayLibrary)('the library gets one byte for each letter', async () => {
  const environment = createTestEnvironment()
  const library = installDisplayLibrary(environment.programDataFolder)
  const display = driveKeyboardDisplay(environment, '1.0.0', () =>
    fork('shell/process/keyboardScreen.ts', [environment.programDataFolder], { execArgv: ['--import', 'tsx'] }),
  )
  onTestFinished(() => void display.stop())
  for (const text of ['Nº 1 – 5°', '']) display.onKeyboardScreenWrite({ text })
  // `º` and `°` each fit in one byte, while the dash does not and arrives as a space, which makes
  // three spaces in a row. The long wait covers starting the child through `tsx`.
  await expect.poll(library.shown, { timeout: 20_000 }).toBe('[Nº 1   5°][]')
})

test('a keyboard that kills the process three times in ten minutes is left alone', async () => {
  const { write, countStarts, environment } = connectDisplay(DIE)
  for (const deaths of [1, 2, 3]) {
    write('x')
    // Waiting for the crash report makes sure the exit was handled; a text written earlier would
    // go to the dying child instead of starting the next one.
    await expect.poll(() => readPendingCrashes(environment).length).toBe(deaths)
  }
  write('x')
  // Can be checked without waiting, since a start happens during the write itself.
  expect(countStarts()).toBe(3)
  expect(readPendingCrashes(environment)[0]).toMatchObject({
    kind: 'child',
    serviceName: 'keyboard-smak',
    reason: process.platform === 'win32' ? 'exit' : 'SIGKILL',
  })
})

test('deaths more than ten minutes apart never add up', async () => {
  const { write, countStarts, environment } = connectDisplay(DIE)
  for (const deaths of [1, 2, 3, 4]) {
    write('x')
    await expect.poll(() => readPendingCrashes(environment).length).toBe(deaths)
    // One millisecond past the window. A death exactly 600,000 ms old would still count, so each
    // exit here finds just itself in the list.
    environment.time += 600_001
  }
  expect(countStarts()).toBe(4)
})

test('a failure that the process survives is only logged', async () => {
  const { write, environment, countStarts } = connectDisplay(`process.send({ ok: false, error: 'sem biblioteca' })`)
  write('x')
  await expect.poll(() => environment.lines).toEqual([expect.stringContaining('sem biblioteca')])
  write('y')
  await expect.poll(() => environment.lines).toHaveLength(2)
  // The second text reached the same child, and a reported failure leaves no crash behind.
  expect([countStarts(), readPendingCrashes(environment)]).toEqual([1, []])
})
