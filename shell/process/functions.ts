import { mkdirSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import type { KoffiFunc, LibraryHandle } from 'koffi'
import { getMessage } from '../file/log'

export const APPLICATION_CONTROL_MESSAGE =
  'O Windows bloqueou um componente do PDV (Controle Inteligente de Aplicativos). Peça ao suporte para liberar o PDV neste computador.'

/** The types of C that the libraries of devices use; a star marks an address whose content the library changes. */
export type NativeType = 'void' | 'bool' | 'int' | 'long' | 'short' | 'string' | 'pointer' | 'int*' | 'long*' | 'short*'
/** For each function of a library its result and its arguments. */
export type NativeTable = Record<string, { result: NativeType; arguments: readonly NativeType[] }>
export type NativeLibrary<Table extends NativeTable> = Record<keyof Table, NativeFunction>
type NativeFunction = KoffiFunc<(...values: unknown[]) => unknown>

const load = createRequire(import.meta.url)
const C_TYPES: Record<NativeType, string> = {
  void: 'void',
  bool: 'bool',
  int: 'int',
  long: 'long',
  short: 'short',
  string: 'const char *',
  pointer: 'void *',
  'int*': '_Inout_ int *',
  'long*': '_Inout_ long *',
  'short*': '_Inout_ short *',
}

/** Whether Windows refused an unsigned component (error 4551). */
export function isApplicationControlBlock(error: unknown): boolean {
  return /\b4551\b|Controle de Aplicativo|Application Control|App Control/i.test(getMessage(error ?? ''))
}

/** Loads a native module when a feature first needs it: a block then costs that feature, not the start of the program. */
export function requireNative<Module>(name: string): Module {
  try {
    return load(name)
  } catch (error) {
    if (!isApplicationControlBlock(error)) throw error
    throw new Error(`${APPLICATION_CONTROL_MESSAGE} (${name}: ${getMessage(error)})`)
  }
}

/** Binds a device's library, from the program's own folder or from the one where support installs it. */
export function loadDll<Table extends NativeTable>(
  name: string,
  table: Table,
  programDataFolder: string,
): NativeLibrary<Table> {
  const koffi = requireNative<typeof import('koffi')>('koffi')
  const installed = path.join(programDataFolder, 'QuenvarPDV')
  mkdirSync(installed, { recursive: true })

  let block: unknown
  for (const folder of [path.dirname(fileURLToPath(import.meta.url)), installed]) {
    try {
      setLibraryFolder(koffi, folder)
      return bind(koffi.load(path.join(folder, `${name}${getEnding()}`)), table)
    } catch (error) {
      if (isApplicationControlBlock(error)) block = error
    }
  }
  if (block) throw new Error(`${APPLICATION_CONTROL_MESSAGE} (${name}: ${getMessage(block)})`)
  throw new Error(`Não foi possível carregar a biblioteca ${name} nos diretórios especificados.`)
}

/** Where Windows looks for the libraries that this one needs. */
function setLibraryFolder(koffi: typeof import('koffi'), folder: string): void {
  if (process.platform === 'win32') koffi.load('kernel32').func('bool SetDllDirectoryA(const char *folder)')(folder)
}

function getEnding(): string {
  switch (process.platform) {
    case 'win32':
      return '.dll'
    case 'darwin':
      return '.dylib'
    default:
      return '.so'
  }
}

function bind<Table extends NativeTable>(library: LibraryHandle, table: Table): NativeLibrary<Table> {
  const functions = Object.entries(table).map(([name, { result, arguments: types }]) => {
    const values = types.map((type, position) => `${C_TYPES[type]} value${position}`)
    return [name, library.func(`${C_TYPES[result]} ${name}(${values.join(', ') || 'void'})`)]
  })
  return Object.fromEntries(functions)
}
