import { readFileSync } from 'node:fs'
import path from 'node:path'
import type { PaymentConfiguration, ServiceAddresses } from './channels'
import type { Environment } from './environment'
import { getMessage } from './file/log'
import { retryWhileLockedSync } from './file/retryWhileLocked'
import { getErrorCode } from './file/writeFileWhole'

/** What an installation decides before the application runs. */
export type ShellConfiguration = ServiceAddresses &
  PaymentConfiguration & {
    title: string
    /** Where new versions are announced; null turns updates off. */
    updateFeed: string | null
    /** The public half of the key that signs new versions; it comes with the program, never from a file beside it. */
    updateKey: string | null
    /** The public half (PEM) of the key that signs the Portal's diagnostic commands; without it none is run. */
    diagnosticKey: string | null
    /** The browser that draws the window; the first one found when null. */
    browser: string | null
    /** The software house's 14 digits, which the card library asks for. */
    softwareHouseCnpj: string
    /** Whom the page may ask for fonts that the terminal doesn't carry: the service first, then the hosts of its files. */
    fontAddresses: string[]
  }

/** Compiled in by `npm run release`; no other build has one. */
declare const PUBLISHER_KEY: string | undefined

const DEFAULTS: ShellConfiguration = {
  title: 'Quenvar PDV',
  portalAddress: '',
  relayAddress: '',
  companyRegistryAddress: '',
  postalCodeAddress: '',
  updateFeed: null,
  updateKey: typeof PUBLISHER_KEY === 'string' ? PUBLISHER_KEY : null,
  diagnosticKey: null,
  browser: null,
  softwareHouseCnpj: '',
  tefRegistrationCode: '',
  pixProviderAddress: 'https://pix.example',
  pixPayerEmail: 'pagador@example.com',
  fontAddresses: [],
}

/** `QuenvarPDV/shell.json` in the machine's program data, over the defaults; what the command line names comes last. */
export function readConfiguration(
  { programDataFolder, log }: Environment,
  chosen: Partial<ShellConfiguration>,
): ShellConfiguration {
  const file = path.join(programDataFolder, 'QuenvarPDV', 'shell.json')
  let installed: Partial<ShellConfiguration> = {}
  try {
    installed = { ...JSON.parse(new TextDecoder().decode(retryWhileLockedSync(() => readFileSync(file)))) }
  } catch (error) {
    if (getErrorCode(error) !== 'ENOENT') log.error(`O arquivo ${file} não pôde ser lido: ${getMessage(error)}`)
  }
  const named = Object.fromEntries(Object.entries(chosen).filter(([, value]) => value !== undefined))
  const configuration = { ...DEFAULTS, ...installed, updateKey: DEFAULTS.updateKey, ...named }
  // The window would take any other text for the address of a page of its own, and ask that in place of the Portal.
  const hasPortal = /^https?:\/\/./i.test(String(configuration.portalAddress))
  return { ...configuration, portalAddress: hasPortal ? configuration.portalAddress : '' }
}
