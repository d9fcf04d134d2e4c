import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { installPackages } from './installPackages.mjs'

/** `node scripts/run.mjs runBench …`: runs that TypeScript file of this folder, once its packages are there. */
const [name, ...options] = process.argv.slice(2)
installPackages()
const script = fileURLToPath(new URL(`./${name}.ts`, import.meta.url))
const child = spawn(process.execPath, ['--import', 'tsx', script, ...options], { stdio: 'inherit' })
// The child ends in its own way. Windows' console signals it by itself, and `kill` would end it at once there.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
  process.on(signal, () => process.platform === 'win32' || child.kill(signal))
child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)))
