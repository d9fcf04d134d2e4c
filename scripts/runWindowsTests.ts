/*
 * Runs the Windows tests on Linux through Wine. Wine and a browser are made sure of first, then
 * vitest runs with its own configuration and its exit code becomes that of this process.
 */
import { spawnSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { installSystemPackages } from './installSystemPackages'
import { requireBrowser } from './requireBrowser'

const project = fileURLToPath(new URL('..', import.meta.url))
/**
 * A function, because the answer is needed again after the installation. When there is no `wine`
 * to start, spawnSync throws nothing and its status is null, which gives false.
 */
const hasWine = () => spawnSync('wine', ['--version']).status === 0

if (!hasWine()) installSystemPackages('wine', 'wine64')
if (!hasWine()) {
  console.error('Falta o Wine: estes testes rodam no Linux, com os pacotes wine e wine64.')
  process.exit(1)
}
requireBrowser()

/** Words after `npm run test:windows --` choose the test files. */
const options = ['run', '--config=test/windows/vitest.config.ts', '--bail=1', ...process.argv.slice(2)]
const { status } = spawnSync(process.execPath, ['node_modules/vitest/vitest.mjs', ...options], {
  cwd: project,
  stdio: 'inherit',
})
// The status is null when a signal ended vitest or it never started; that counts as a failure.
process.exit(status ?? 1)
