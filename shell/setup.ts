import path from 'node:path'
import type { ShellConfiguration } from './configuration'
import { CRASH_DUMP_FOLDER } from './crash'
import type { Environment } from './environment'
import { type HostWindow, openWindow, type WindowOptions } from './host/openWindow'
import { ORIGIN } from './host/servePage'

/** The oldest browser that draws the application; `vite.config.ts` builds for it. */
const OLDEST_BROWSER = 120

type PageOptions = Pick<
  WindowOptions,
  'browser' | 'switches' | 'source' | 'writeStartScript' | 'receive' | 'onPageDied' | 'onServiceDied'
>

/** Owns the one window: where it stands, and the application in it. */
export class DesktopShellApp {
  #window: HostWindow | undefined

  constructor(
    private readonly environment: Environment,
    private readonly configuration: ShellConfiguration,
    private readonly page: PageOptions,
  ) {}

  getMainWindow(): HostWindow | undefined {
    return this.#window
  }

  /** The application's own address, the same at every start: its data belong to it. */
  getCustomURLScheme(): string {
    return ORIGIN
  }

  async loadMainWindow(): Promise<void> {
    await this.#window?.load()
  }

  /** Opens the window and loads the application. */
  async init(): Promise<HostWindow> {
    const { environment, configuration, page } = this
    const window = await openWindow({
      ...page,
      profileFolder: environment.profileFolder,
      crashFolder: path.join(environment.userDataFolder, CRASH_DUMP_FOLDER),
      title: configuration.title,
      fontAddresses: configuration.fontAddresses,
      log: environment.log.warn,
    })
    this.#window = window
    window.ended.then(() => {
      this.#window = undefined
    })
    if (window.browserVersion < OLDEST_BROWSER) {
      const text = `O navegador deste computador é antigo (versão ${window.browserVersion}). Atualize-o e abra o PDV de novo.\n\n${page.browser}`
      await window.showMessage('Atualize o navegador', text)
      return window
    }
    await window.load()
    return window
  }
}
