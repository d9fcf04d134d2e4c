/** The shell's own tests, run by Node.js for Windows. */

import { cpSync, existsSync, mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, onTestFinished, test } from 'vitest'
import { dependencies } from '../../package.json'
import { installWindowsPackages } from '../../scripts/release/installWindowsPackages'
import { makeForwardingLibrary } from './makeForwardingLibrary'
import { startWine } from './startWine'

const project = fileURLToPath(new URL('../..', import.meta.url))
/**
 * The installed packages are not in this list: they are put in place separately for Windows, so
 * this machine's own are never copied over them.
 */
const SOURCES = ['shell', 'standins', 'scripts', 'src', 'README.md', 'package.json', 'tsconfig.json', 'vite.config.ts']
const TOOLS = ['vitest', 'vite', '@vitejs/plugin-react', 'tsx', 'fake-indexeddb', 'fast-check']

test("the shell's tests pass on Windows", async () => {
  const wine = await startWine()
  // Registered before any further step, so that Wine is closed even when installing or copying
  // throws.
  onTestFinished(wine.close)
  // The test tools draw their random numbers from a library that Debian's Wine lacks; an older one does the same.
  const library = path.join(wine.drive, 'windows/system32/bcryptprimitives.dll')
  if (!existsSync(library)) writeFileSync(library, makeForwardingLibrary('ProcessPrng', 'advapi32.SystemFunction036'))

  // The space in the name makes the shell's tests run from a path that has one.
  const folder = path.join(wine.drive, 'meu projeto')
  mkdirSync(folder)
  installWindowsPackages(folder, [...Object.keys(dependencies), ...TOOLS])
  for (const name of SOURCES) cpSync(path.join(project, name), path.join(folder, name), { recursive: true })

  // Of the two projects in vite.config.ts, `parts` needs no browser; `shell/` narrows it to the
  // shell's tests.
  const vitest = [
    'node_modules/vitest/vitest.mjs',
    'run',
    '--project=parts',
    '--maxWorkers=2',
    '--testTimeout=180000',
    'shell/',
  ]
  const exitCode = await wine.run(['node.exe', ...vitest], folder)
  // Printed before the check, because a failed expectation ends the test and the output would be
  // lost.
  console.log(wine.readOutput())
  expect(exitCode).toBe(0)
})
