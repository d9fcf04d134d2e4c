import { spawnSync } from 'node:child_process'

/** Installs Debian's packages when this user may. The caller looks again for what it needs, and says what is missing. */
export function installSystemPackages(...names: string[]): void {
  if (process.platform !== 'linux' || process.getuid?.() !== 0) return
  console.log(`Instalando ${names.join(', ')}…`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const run = (...options: string[]) => spawnSync('apt-get', options, { env, stdio: ['ignore', 'ignore', 'inherit'] })
  run('update')
  run('install', '--yes', '--no-install-recommends', ...names)
}
