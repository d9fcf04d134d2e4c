import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import puppeteer, { type Browser, type Page } from 'puppeteer-core'
import { getPortalOptions } from '../../standins/portal/getPortalOptions'

const PATIENCE_MS = 30_000
/** Some compilers call `__name` in every function. A test's functions run in the page too, which does not know it. */
export const KEEP_NAMES = 'globalThis.__name = work => work'
/** The usual screen at a counter. */
export const SCREEN = { width: 1366, height: 768 }
const ORIGIN = 'http://terminal.localhost/'

export type ShellOptions = {
  /** What `buildTerminal` answered. */
  build: string
  dataFolder: string
  portalAddress: string
  platform: string | undefined
  /** Further options of the shell's command line. */
  more?: string[]
}

/** The real shell as a process of its own, and a second line into its window. */
export class ShellProcess {
  readonly #process: ChildProcess
  readonly #portFile: string
  #browser: Browser | undefined
  #page: Page | undefined
  #errors = ''

  private constructor(process: ChildProcess, portFile: string) {
    this.#process = process
    this.#portFile = portFile
    process.stderr?.on('data', text => {
      this.#errors += text
    })
  }

  static async start({ build, dataFolder, portalAddress, platform, more = [] }: ShellOptions): Promise<ShellProcess> {
    const profile = path.join(dataFolder, 'profile')
    const portFile = path.join(profile, 'DevToolsActivePort')
    rmSync(portFile, { force: true })
    const options = [
      `--data=${dataFolder}`,
      ...getPortalOptions(portalAddress),
      '--headless',
      '--switch=--remote-debugging-port=0',
      `--switch=--screen-info={${SCREEN.width}x${SCREEN.height}}`,
      `--switch=--window-size=${SCREEN.width},${SCREEN.height}`,
      ...(platform ? [`--platform=${platform}`] : []),
      ...more,
    ]
    // A process group of its own, so that a power cut takes shell and browser at once.
    const child = spawn(process.execPath, [path.join(build, 'shell', 'index.js'), ...options], {
      detached: true,
      stdio: ['ignore', 'ignore', 'pipe'],
    })
    const killGroup = () => child.pid && child.exitCode === null && process.kill(-child.pid, 'SIGKILL')
    process.once('exit', killGroup) // a test that breaks off leaves no terminal behind
    child.once('exit', () => process.removeListener('exit', killGroup))
    const shell = new ShellProcess(child, portFile)
    await shell.attach()
    return shell
  }

  /** Finds the window. To be called again after the program restarted by itself. */
  async attach(): Promise<void> {
    const last = this.#browser?.wsEndpoint()
    const address = await waitFor(() => {
      if (!this.isRunning) throw new Error(`O PDV terminou ao abrir: ${this.#errors}`)
      const [port, way] = existsSync(this.#portFile) ? readFileSync(this.#portFile, 'utf8').split('\n') : []
      const found = port && way && `ws://127.0.0.1:${port}${way}`
      return found !== last && found
    })
    const browser = await puppeteer.connect({ browserWSEndpoint: address, defaultViewport: null })
    const page = await waitFor(async () => (await browser.pages()).find(found => found.url().startsWith(ORIGIN)))
    await page.evaluateOnNewDocument(KEEP_NAMES)
    await page.evaluate(KEEP_NAMES)
    this.#browser = browser
    this.#page = page
  }

  get page(): Page {
    if (!this.#page) throw new Error('A janela não está aberta.')
    return this.#page
  }

  /** false while the program restarts by itself. */
  get isAttached(): boolean {
    return this.#browser?.connected === true
  }

  /** Quits as the operating system asks it to. */
  async quit(): Promise<void> {
    this.#process.kill('SIGTERM')
    await this.ended()
  }

  /** The plug is pulled: shell and browser are gone. One that still died would write into what the next start reads. */
  async kill(): Promise<void> {
    if (this.#process.pid && this.isRunning) process.kill(-this.#process.pid, 'SIGKILL')
    await waitFor(() => !this.isAttached)
    await this.ended()
  }

  get isRunning(): boolean {
    return this.#process.exitCode === null && this.#process.signalCode === null
  }

  async ended(): Promise<number | null> {
    if (this.isRunning) await new Promise(resolve => this.#process.once('exit', resolve))
    await this.#browser?.disconnect()
    return this.#process.exitCode
  }
}

/** Asks again until there is an answer. */
export async function waitFor<Result>(
  ask: () => Result | Promise<Result>,
  patience = PATIENCE_MS,
): Promise<NonNullable<Exclude<Result, false | ''>>> {
  const deadline = performance.now() + patience
  for (;;) {
    const result = await ask()
    if (result) return result as NonNullable<Exclude<Result, false | ''>>
    if (performance.now() > deadline) throw new Error(`Nada em ${patience} ms.`)
    await sleep(20)
  }
}
