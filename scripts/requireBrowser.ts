import { spawnSync } from 'node:child_process'
import { findBrowser } from '../shell/host/findBrowser'

/** The browser that draws the window. Debian's package is installed when there is none and this user may. */
export function requireBrowser(): string {
  const found = findBrowser(process.env.BROWSER_PATH)
  if (found) return found
  if (process.platform === 'linux' && process.getuid?.() === 0) {
    console.log('Instalando o navegador Chromium…')
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
    const run = (...options: string[]) => spawnSync('apt-get', options, { env, stdio: ['ignore', 'ignore', 'inherit'] })
    run('update')
    run('install', '--yes', '--no-install-recommends', 'chromium')
  }
  const installed = findBrowser(process.env.BROWSER_PATH)
  if (installed) return installed
  console.error('Falta um navegador: instale o Chromium ou o Google Chrome, ou indique o seu em BROWSER_PATH.')
  process.exit(1)
}
