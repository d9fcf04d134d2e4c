import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

const project = fileURLToPath(new URL('..', import.meta.url))

/** Installs the packages that the lock file names, when one is missing. Runs on a machine that has only Node.js. */
export function installPackages() {
  if (Number(process.versions.node.split('.')[0]) < 20) stop('O Quenvar PDV precisa do Node.js 20 ou mais novo.')
  if (!isPackageMissing()) return
  console.log('Instalando os pacotes do projeto…')
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm'
  const options = { cwd: project, stdio: 'inherit', shell: process.platform === 'win32' }
  const quietly = ['--no-audit', '--no-fund', '--loglevel=error']
  if (spawnSync(npm, ['ci', '--ignore-scripts', ...quietly], options).status !== 0)
    stop('Os pacotes não foram instalados.')
}

/** Packages for other systems are marked optional and may be absent. */
function isPackageMissing() {
  const installed = readPackages('node_modules/.package-lock.json')
  return Object.entries(readPackages('package-lock.json')).some(
    ([place, { version, optional }]) =>
      place !== '' && !optional && (installed[place]?.version !== version || !existsSync(`${project}/${place}`)),
  )
}

function readPackages(file) {
  try {
    return JSON.parse(readFileSync(`${project}/${file}`, 'utf8')).packages ?? {}
  } catch {
    return {}
  }
}

function stop(reason) {
  console.error(reason)
  process.exit(1)
}
