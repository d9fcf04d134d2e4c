import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { installPackages } from './installPackages.mjs'

/** Runs a TypeScript file of this folder with the arguments of this process, once its packages are there. */
export function runScript(name) {
  installPackages()
  const script = fileURLToPath(new URL(name, import.meta.url))
  const child = spawn(process.execPath, ['--import', 'tsx', script, ...process.argv.slice(2)], { stdio: 'inherit' })
  // The terminal's Ctrl+C reaches the child too, which ends in its own way.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal))
  child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)))
}
