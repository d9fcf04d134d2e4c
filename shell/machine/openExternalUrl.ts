import { spawn } from 'node:child_process'
import type { Environment } from '../environment'
import { findWindowsProgram } from './windowsProgram'

/** Opens a page in the system's browser. The address may come from outside, so only web pages are opened. */
export function openExternalUrl(environment: Environment, url: string): void {
  const address = new URL(url)
  if (address.protocol !== 'http:' && address.protocol !== 'https:') {
    throw new Error(`Endereço recusado: ${address.protocol}`)
  }
  const [program, ...options] = getOpener(environment)
  // An argument of its own, never part of a command line.
  const opener = spawn(program, [...options, address.href], { detached: true, stdio: 'ignore' })
  opener.once('error', error => environment.log.warn('Endereço não aberto:', error.message))
  opener.unref()
}

function getOpener(environment: Environment): [program: string, ...options: string[]] {
  switch (environment.platform) {
    case 'win32':
      return [findWindowsProgram(environment, 'rundll32.exe'), 'url.dll,FileProtocolHandler']
    case 'darwin':
      return ['/usr/bin/open']
    default:
      return ['xdg-open']
  }
}
