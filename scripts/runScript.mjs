import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { installPackages } from './installPackages.mjs'

/** Runs a TypeScript file of this folder with the arguments of this process, once its packages are there. */
export function runScript(name) {
  installPackages()
  const script = fileURLToPath(new URL(name, import.meta.url))
  const child = spawn(process.execPath, ['--import', 'tsx', script, ...process.argv.slice(2)], { stdio: 'inherit' })
  // The child ends in its own way. Windows' console signals it by itself, and `kill` would end it at once there.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
    process.on(signal, () => process.platform === 'win32' || child.kill(signal))
  child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)))
}
