import { readFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { ShellConfiguration } from './configuration'
import { CRASH_DUMP_FOLDER } from './crash'
import type { Environment } from './environment'
import { fitWindow } from './fitWindow'
import { type HostWindow, openWindow, type WindowOptions } from './host/openWindow'
import type { Rectangle } from './host/placeWindow'
import { ORIGIN } from './host/servePage'
import { getMessage } from './log'
import { writeFileWhole } from './writeFileWhole'

const WATCH_MS = 2_000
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

  /** Opens the window where it was and loads the application. */
  async init(): Promise<HostWindow> {
    const { environment, configuration, page } = this
    const saved = readRectangle(this.#placeFile)
    const place = { width: 1000, height: 800, ...saved }
    const window = await openWindow({
      ...page,
      switches: [
        `--window-size=${place.width},${place.height}`,
        `--window-position=${place.left ?? 0},${place.top ?? 0}`,
        ...page.switches,
      ],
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
    await this.#place(window, saved)
    if (window.browserVersion < OLDEST_BROWSER) {
      const text = `O navegador deste computador é antigo (versão ${window.browserVersion}). Atualize-o e abra o PDV de novo.\n\n${page.browser}`
      await window.showMessage('Atualize o navegador', text)
      return window
    }
    await window.load()
    this.#watchPlace(window).catch(error =>
      environment.log.warn('Posição da janela não acompanhada:', getMessage(error)),
    )
    return window
  }

  get #placeFile(): string {
    return path.join(this.environment.profileFolder, 'window.json')
  }

  async #place(window: HostWindow, saved: Partial<Rectangle>): Promise<void> {
    const place = fitWindow(saved, await window.getWorkAreas())
    const bounds = await window.getBounds()
    const isThere = (Object.keys(place) as (keyof Rectangle)[]).every(side => bounds[side] === place[side])
    if (!isThere) await window.setPlace(place)
  }

  /** The browser tells nobody when its window moves. */
  async #watchPlace(window: HostWindow): Promise<void> {
    let last = ''
    for (;;) {
      await sleep(WATCH_MS, undefined, { ref: false })
      if (!window.isOpen()) return
      const { windowState, ...place } = await window.getBounds()
      const text = JSON.stringify(place)
      if (windowState !== 'normal' || text === last) continue
      last = text
      await writeFileWhole(this.#placeFile, text)
    }
  }
}

function readRectangle(file: string): Partial<Rectangle> {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) ?? {}
  } catch {
    return {}
  }
}
