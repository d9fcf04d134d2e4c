import { findBrowser } from '../shell/host/findBrowser'
import { installSystemPackages } from './installSystemPackages'

/** The browser that draws the window. Debian's package is installed when there is none and this user may. */
export function requireBrowser(): string {
  const found = findBrowser(process.env.BROWSER_PATH)
  if (found) return found
  installSystemPackages('chromium')
  const installed = findBrowser(process.env.BROWSER_PATH)
  if (installed) return installed
  console.error(
    'Falta um navegador: instale o Chromium, o Google Chrome ou o Microsoft Edge, ou indique o seu em BROWSER_PATH.',
  )
  process.exit(1)
}
