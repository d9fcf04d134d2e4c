import { readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { createEnvironment } from './environment'
import { getMessage } from './file/log'
import { takeInstanceLock } from './instanceLock'
import { runTerminal, type Terminal } from './runTerminal'

const { values: options } = parseArgs({
  options: {
    /** Keeps everything in this folder instead of the user's own. */
    data: { type: 'string' },
    portal: { type: 'string' },
    /** The relay in front of outside services. */
    relay: { type: 'string' },
    /** Who answers the look-ups of companies and postal codes. */
    lookups: { type: 'string' },
    /** The web-font service, then the hosts of its files. */
    fonts: { type: 'string', multiple: true },
    browser: { type: 'string' },
    /** Runs the branches of another system: "win32". */
    platform: { type: 'string' },
    /** Another port for micro terminals, where several terminals run on one machine. */
    'micro-terminal-port': { type: 'string' },
    headless: { type: 'boolean' },
    /** Where new versions are announced, and the file with the public key that signs them. */
    feed: { type: 'string' },
    'feed-key': { type: 'string' },
    /** The file with the public key that signs the Portal's diagnostic commands. */
    'diagnostic-key': { type: 'string' },
    /** A development server in place of the built page. */
    page: { type: 'string' },
    /** The launcher on Windows has no console: it shows what it finds in this file in a message box. */
    'failure-file': { type: 'string' },
    /** Further switches of the browser. */
    switch: { type: 'string', multiple: true },
  },
})

function tellLauncher(text: string): void {
  if (options['failure-file']) writeFileSync(options['failure-file'], text.replace(/\s*\n\s*/g, ' '), 'utf16le')
}

function tellFailure(text: string): void {
  console.error(text)
  tellLauncher(text)
}

// Without the file the launcher takes this version for damaged, and opens the one before.
tellLauncher('')

const environment = createEnvironment({
  dataFolder: options.data && path.resolve(options.data),
  platform: options.platform as NodeJS.Platform | undefined,
  microTerminalPort: Number(options['micro-terminal-port']) || undefined,
})
const { log } = environment
process.on('uncaughtException', error => log.error('[CRASH] uncaughtException', error))
process.on('unhandledRejection', error => log.error('[CRASH] unhandledRejection', error))

let terminal: Terminal | undefined
const lock = await takeInstanceLock(environment, () => terminal?.comeForward())
if (!lock) {
  console.error('O Quenvar PDV já está aberto.')
  process.exit(1)
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => terminal?.quit())

try {
  do {
    terminal = runTerminal(environment, {
      // This file lies in `shell`, beside `app`.
      programFolder: path.dirname(path.dirname(fileURLToPath(import.meta.url))),
      pageServer: options.page,
      configuration: {
        portalAddress: options.portal,
        relayAddress: options.relay,
        companyRegistryAddress: options.lookups,
        postalCodeAddress: options.lookups,
        fontAddresses: options.fonts,
        browser: options.browser,
        updateFeed: options.feed,
        updateKey: options['feed-key'] && readFileSync(options['feed-key'], 'utf8'),
        diagnosticKey: options['diagnostic-key'] && readFileSync(options['diagnostic-key'], 'utf8'),
      },
      switches: [...(options.headless ? ['--headless=new'] : []), ...(options.switch ?? [])],
      tellFailure,
    })
  } while ((await terminal.ended) === 'restart')
  // The exit waits for a write that hangs at a printer without paper: the next start must not wait with it.
  lock.close()
  process.exit(0)
} catch (error) {
  log.error('O PDV não abriu:', error)
  tellFailure(`O PDV não abriu: ${getMessage(error)}`)
  process.exit(1)
}
