import { isUtf8 } from 'node:buffer'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { PaymentConfiguration, ServiceAddresses } from './channels'
import type { Environment } from './environment'
import { getMessage } from './log'
import { retryWhileLockedSync } from './retryWhileLocked'
import { getErrorCode } from './writeFileWhole'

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
    /** Why the terminal lacks what the installation should have said, for whoever installs it; null when all is well. */
    configurationFailure: string | null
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
  configurationFailure: null,
}

/** `QuenvarPDV/shell.json` in the machine's program data, over the defaults; what the command line names comes last. */
export function readConfiguration(
  { programDataFolder, log }: Environment,
  chosen: Partial<ShellConfiguration>,
): ShellConfiguration {
  const file = path.join(programDataFolder, 'QuenvarPDV', 'shell.json')
  let installed: Partial<ShellConfiguration> = {}
  let failure: string | null = null
  try {
    installed = readInstallation(file)
  } catch (error) {
    if (getErrorCode(error) !== 'ENOENT') failure = `O arquivo ${file} não pôde ser lido: ${getMessage(error)}`
  }
  const named = Object.fromEntries(Object.entries(chosen).filter(([, value]) => value !== undefined))
  const configuration = { ...DEFAULTS, ...installed, updateKey: DEFAULTS.updateKey, ...named }
  // The window would take any other text for the address of a page of its own, and ask that in place of the Portal.
  const hasPortal = /^https?:\/\/./i.test(String(configuration.portalAddress))
  if (!hasPortal) failure ??= describeMissingPortal(file)
  if (failure) log.error(failure)
  return {
    ...configuration,
    portalAddress: hasPortal ? configuration.portalAddress : '',
    configurationFailure: failure,
  }
}

function readInstallation(file: string): Partial<ShellConfiguration> {
  const text = decodeText(retryWhileLockedSync(() => readFileSync(file)))
  try {
    return { ...JSON.parse(text) }
  } catch (error) {
    const place = /position (\d+)/.exec(getMessage(error))?.[1] ?? text.length
    const line = text.slice(0, Number(place)).split('\n').length
    throw new Error(
      `há um erro na linha ${line}. Confira chaves, aspas e vírgulas, e escreva cada \\ de um caminho como \\\\.`,
    )
  }
}

/** Notepad and PowerShell write UTF-8 or UTF-16 with a byte-order mark, or in Windows' older set of letters. */
function decodeText(bytes: Buffer): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  return new TextDecoder(isUtf8(bytes) ? 'utf-8' : 'windows-1252').decode(bytes)
}

function describeMissingPortal(file: string): string {
  if (existsSync(file)) return `Falta o endereço do Portal, "portalAddress", com https:// no começo, em ${file}.`
  // Notepad adds its ending, and Windows hides it: whoever renames the file in its folder sees the right name already.
  const hint = existsSync(`${file}.txt`)
    ? `O Bloco de Notas o chamou de ${path.basename(file)}.txt. Digite no Prompt de Comando: ren "${file}.txt" ${path.basename(file)}`
    : 'Escreva nele { "portalAddress": "https://…" }.'
  return `Falta o endereço do Portal: o arquivo ${file} não existe. ${hint}`
}
