import type {
  ShellBridge,
  ShellEventName,
  ShellEvents,
  ShellMessageName,
  ShellMessages,
  ShellRequestName,
  ShellRequests,
  StartRecord,
} from '@shell/channels'
import { readBrowserStorage } from './browserStorage'

declare global {
  /** Put into the page by the shell; absent in a plain browser and in unit tests. */
  var shell: ShellBridge | undefined
}

/** The facts known before the first script ran: addresses, platform, version, the stored values. */
export const startRecord: StartRecord = (globalThis.shell ?? globalThis.android)?.start ?? {
  productFolder: '',
  userDataFolder: '',
  platform: 'web',
  systemVersion: '',
  deviceModel: '',
  deviceManufacturer: '',
  version: '0.0.0',
  portalAddress: '',
  relayAddress: '',
  companyRegistryAddress: '',
  postalCodeAddress: '',
  tefRegistrationCode: '',
  pixProviderAddress: '',
  pixPayerEmail: '',
  secretKey: '',
  storage: readBrowserStorage(),
}

/** A request that the shell refused; `code` is the system's ("ECONNREFUSED", "EADDRINUSE"), when it has one. */
export class ShellError extends Error {
  override name = 'ShellError'
  readonly code: string | undefined

  constructor(message: string, code?: string) {
    super(message)
    this.code = code
  }
}

/** Whether the application runs in its own window, with the machine behind it. */
export function hasShell(): boolean {
  return globalThis.shell !== undefined
}

/** Asks the shell and waits for its answer. Rejects with a `ShellError`, also where there is no shell. */
export async function requestShell<Name extends ShellRequestName>(
  name: Name,
  ...data: Parameters<ShellRequests[Name]>
): Promise<ReturnType<ShellRequests[Name]>> {
  if (!globalThis.shell) throw new ShellError(`"${name}" precisa do aplicativo instalado.`, 'ENOSHELL')
  try {
    return (await globalThis.shell.request(name, data[0])) as ReturnType<ShellRequests[Name]>
  } catch (error) {
    const { message, code } = error as { message: string; code?: string }
    throw new ShellError(message, code)
  }
}

/** Tells the shell something; does nothing where there is no shell. */
export function sendToShell<Name extends ShellMessageName>(
  name: Name,
  ...data: ShellMessages[Name] extends undefined ? [] : [ShellMessages[Name]]
): void {
  globalThis.shell?.send(name, data[0])
}

/** Listens to the shell until the function it answers is called. */
export function onShellMessage<Name extends ShellEventName>(
  name: Name,
  listener: (data: ShellEvents[Name]) => void,
): () => void {
  return globalThis.shell?.on(name, listener) ?? (() => {})
}
