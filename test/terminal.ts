import { mkdtempSync, rmSync } from 'node:fs'
import { mkdir, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { KeyInput, Page } from 'puppeteer-core'
import { buildTerminal } from '../scripts/buildTerminal'
import type { AppState } from '../src/app/core/store'
import type { SaleStatus } from '../src/app/type/sale'
import { type AndroidDevice, startDevice } from '../standins/android/startDevice'
import { type CardTerminal, createCardTerminal } from '../standins/card/createCardTerminal'
import { DEMO_REGISTRATION, type Portal, startPortal } from '../standins/portal'
import { type Printer, startPrinter } from '../standins/printer'
import { type Scale, startScale } from '../standins/scale'
import { copyRegistration } from './operator/copyRegistration'
import { DeviceWindow } from './operator/DeviceWindow'
import { Hands } from './operator/Hands'
import { findControl, readScreen, readSlice, readTable, waitForFrame } from './operator/inPage'
import { getKeyOfCode } from './operator/keys'
import { ShellProcess, waitFor } from './operator/ShellProcess'

const SCREENSHOTS = path.resolve(process.env.BUILD_FOLDER ?? 'build', 'screenshots')
const PATIENCE_MS = 20_000

const DEMO_PASSWORDS: Record<string, string> = { ana: '1234', caio: '5555', sup: '9999' }

export type TerminalOptions = {
  saleModel?: string
  /** Changes to the store's settings, section by section. */
  settings?: Record<string, Record<string, unknown>>
  /** false stops at the registration. */
  registered?: boolean
  /** The checkout's number; without it the next free one of the store. */
  number?: number
  /** A login of the demo store; null stops at the login. */
  operator?: string | null
  /** false stops at the home menu. */
  cashierOpen?: boolean
  /** Table by table, added to the demo store before the first synchronization. */
  records?: Record<string, Record<string, unknown>[]>
  /** Adds so many products to the catalogue. */
  products?: number
  /**
   * Cards are charged on `terminal.card`; otherwise the operator charges them on a machine of its own. true is SiTef,
   * whose library takes a C compiler; an IntPos client takes none.
   */
  card?: boolean | 'elgin' | 'paygo' | 'scope'
  /** "win32" runs the branches of Windows. */
  platform?: string
  /** The page on a pretended Android device, without the shell. */
  android?: boolean
  /** Another terminal's: two checkouts of one store. */
  portal?: Portal
  /** Background loops run so many times faster. */
  pace?: number
  dataFolder?: string
  /** Further options of the shell's command line: an update feed, a diagnostic key. */
  shellOptions?: string[]
}

/** Starts the real terminal with its partners and works it like a person at the counter. */
export async function openTerminal(options: TerminalOptions = {}): Promise<Terminal> {
  const build = await buildTerminal()
  const partners = { printer: await startPrinter(), card: createCardTerminal(), scale: startScale() }
  const settings = options.card
    ? { tef: partners.card.settings(options.card === true ? 'sitef' : options.card) }
    : undefined
  const portal = options.portal ?? (await startPortal({ moreProducts: options.products, settings }))
  const device = options.android ? await startDevice(path.join(build, 'app'), portal.url) : undefined
  const terminal = new Terminal(options, portal, { ...partners, device }, build)
  try {
    if (isUsualRegistration(options)) await copyRegistration(terminal, build, register)
    if (options.card) terminal.card.installIntPosClients(terminal.dataFolder)
    if (options.card === true) await terminal.card.installLibrary(terminal.dataFolder)
    if (!options.portal) await terminal.prepareStore()
    await terminal.start()
    return terminal
  } catch (error) {
    await terminal.close()
    throw error
  }
}

/** The only checkout of its store, with nothing special about its registration. */
function isUsualRegistration({ registered = true, ...options }: TerminalOptions): boolean {
  const { number, portal, platform, android, dataFolder } = options
  return registered && [number, portal, platform, android, dataFolder].every(option => option === undefined)
}

/** Registers a terminal in this folder, and lets it fetch nothing: each journey's store is another. */
async function register(dataFolder: string): Promise<Record<string, unknown>[]> {
  const terminal = await openTerminal({ dataFolder, registered: false })
  try {
    for (const path of ['/settings', '/device/settings', '/synchronize/*']) {
      await terminal.portal.script({ path, times: Number.POSITIVE_INFINITY, drop: true })
    }
    await terminal.register()
    return await terminal.portal.records('device')
  } finally {
    await terminal.close()
  }
}

type Partners = { printer: Printer; card: CardTerminal; scale: Scale; device?: AndroidDevice }

export class Terminal {
  readonly printer: Printer
  /** The card machine of a terminal opened with `card`. */
  readonly card: CardTerminal
  readonly scale: Scale
  /** What stands behind a terminal opened with `android`. */
  readonly device: AndroidDevice | undefined
  readonly dataFolder: string
  readonly hands = new Hands(() => this.page)
  #shell: ShellProcess | DeviceWindow | undefined

  constructor(
    private options: TerminalOptions,
    readonly portal: Portal,
    partners: Partners,
    private readonly build: string,
  ) {
    this.printer = partners.printer
    this.card = partners.card
    this.scale = partners.scale
    this.device = partners.device
    this.dataFolder = options.dataFolder ?? mkdtempSync(path.join(tmpdir(), 'quenvar-'))
  }

  /** What the store's back office decides for its terminals, or for this one of several. */
  async prepareStore(iddevice?: string): Promise<void> {
    const { settings = {}, saleModel, records = {} } = this.options
    for (const [table, rows] of Object.entries(records)) await this.portal.records(table, rows)
    const printer = { active: true, connection: 'network', address: this.printer.address, ...settings.printer }
    const balance = { port: this.scale.path, ...settings.balance }
    const general = { ...(saleModel && { saleModel }), ...settings.general }
    await this.portal.settings({ ...settings, printer, balance, general }, iddevice)
  }

  /** Starts the program and goes on to where the options end; after a kill or a quit, on the same data. */
  async start(changes: Pick<TerminalOptions, 'operator' | 'cashierOpen'> = {}): Promise<void> {
    this.options = { ...this.options, ...changes }
    const { platform, pace } = this.options
    this.#shell = this.device
      ? await DeviceWindow.open(this.device, this.dataFolder)
      : await ShellProcess.start({
          build: this.build,
          dataFolder: this.dataFolder,
          portalAddress: this.portal.url,
          platform,
          more: this.options.shellOptions,
        })
    if (pace) await this.#hurry(pace)
    try {
      await this.#getReady().catch(async error => {
        // A recovery restarts the program on the way.
        if (this.#shell?.isAttached) throw error
        await this.reattach()
        await this.#getReady()
      })
    } catch (error) {
      const screen = await this.text().catch(() => '(a tela não responde)')
      throw new Error(`O terminal não ficou pronto: ${(error as Error).message}\nNa tela:\n${screen}`)
    }
  }

  get isOn(): boolean {
    return this.#shell !== undefined
  }

  get page(): Page {
    if (!this.#shell) throw new Error('O terminal está desligado.')
    return this.#shell.page
  }

  /** Like a keyboard scanner: a few ms between the keys, then Enter. */
  async scan(code: string): Promise<void> {
    await this.hands.scan(code)
  }

  /** Like a person. */
  async type(text: string): Promise<void> {
    await this.hands.type(text)
  }

  /** A key by its DOM name. */
  async press(key: KeyInput): Promise<void> {
    await this.hands.press(key)
  }

  /** The key that the settings bind to this action. */
  async action(name: string): Promise<void> {
    const { hotkey } = await this.state('HelperSettings')
    const code = (hotkey as Record<string, unknown>)[name]
    if (!code) throw new Error(`Nenhuma tecla para ${name}.`)
    await this.press(getKeyOfCode(Number(code)))
  }

  /** The visible control with this text; it waits until there is one. */
  async click(text: string): Promise<void> {
    const point = await waitFor(() => this.#findResting(text), PATIENCE_MS).catch(async () => {
      throw new Error(`Nada com o texto "${text}" na tela:\n${await this.text()}`)
    })
    await this.hands.click(point)
  }

  /** A control that stands at the same place a picture later: the state may be ahead of what is drawn. */
  async #findResting(text: string): Promise<{ x: number; y: number } | null> {
    const before = await this.page.evaluate(findControl, text)
    if (!before) return null
    await this.page.evaluate(waitForFrame)
    const after = await this.page.evaluate(findControl, text)
    return after?.x === before.x && after.y === before.y ? after : null
  }

  /** What the operator reads now. */
  text(): Promise<string> {
    return this.page.evaluate(readScreen)
  }

  /** Waits until the operator reads this. */
  async see(text: string | RegExp, patience = PATIENCE_MS): Promise<void> {
    const isThere = async () => {
      const screen = await this.text()
      return typeof text === 'string' ? screen.includes(text) : text.test(screen)
    }
    await waitFor(isThere, patience).catch(async () => {
      throw new Error(`"${text}" não apareceu na tela:\n${await this.text()}`)
    })
  }

  state<Name extends keyof AppState>(slice: Name): Promise<AppState[Name]> {
    return this.page.evaluate(readSlice, slice) as Promise<AppState[Name]>
  }

  /** Waits until a slice is as the test expects it. */
  async reach<Name extends keyof AppState>(slice: Name, isReached: (state: AppState[Name]) => boolean): Promise<void> {
    await waitFor(async () => isReached(await this.state(slice)), PATIENCE_MS).catch(async () => {
      throw new Error(`${slice} não chegou ao estado esperado (${isReached}). Na tela:\n${await this.text()}`)
    })
  }

  reachStatus(status: SaleStatus): Promise<void> {
    return this.reach('SceneSale', ({ saleStatus }) => saleStatus === status)
  }

  /** Waits until the sale has so many lines. */
  reachLines(count: number): Promise<void> {
    return this.reach('SceneSale', ({ productList }) => productList.length === count)
  }

  rows<Row = Record<string, unknown>>(table: string): Promise<Row[]> {
    return this.page.evaluate(readTable, table) as Promise<Row[]>
  }

  evaluate: Page['evaluate'] = (...call) => this.page.evaluate(...call)

  /** Answers where the picture is. */
  async screenshot(name: string): Promise<string> {
    const file = path.resolve(SCREENSHOTS, name)
    await mkdir(path.dirname(file), { recursive: true })
    await writeFile(file, await this.page.screenshot())
    return file
  }

  /** Fetches what the store changed and sends what waits. */
  async synchronize(): Promise<void> {
    const isRunning = ([name, value]: [string, unknown]) => name.startsWith('synchronizing') && value === true
    const rest = () => this.reach('HelperSynchronizer', steps => !Object.entries(steps).some(isRunning))
    // What was under way already may have asked before the store changed it.
    await rest()
    await this.page.evaluate(() => (window as unknown as { synchronizeAll: () => Promise<unknown> }).synchronizeAll())
    await rest()
  }

  /** Quits properly; `start` opens it again on the same data. */
  async quit(): Promise<void> {
    await this.#shell?.quit()
    this.#shell = undefined
  }

  async restart(): Promise<void> {
    await this.quit()
    await this.start()
  }

  /** Loads the page anew while the shell goes on, and returns to where the options end. */
  async reload(): Promise<void> {
    await this.page.reload()
    await this.#getReady()
  }

  /** From the login or the menu, goes on to where the options end. */
  resume(): Promise<void> {
    return this.#getReady()
  }

  /** Finds the window again after the program restarted by itself. */
  async reattach(): Promise<void> {
    await this.#shell?.attach()
  }

  /** A power cut. */
  async kill(): Promise<void> {
    await this.#shell?.kill()
    this.#shell = undefined
  }

  /** The process that draws the window dies, as it does with a faulty video driver; shell and browser go on. */
  async killScreen(): Promise<void> {
    const browser = await this.page.browser().target().createCDPSession()
    const { processInfo } = await browser.send('SystemInfo.getProcessInfo')
    for (const { type, id } of processInfo) if (type === 'renderer') process.kill(id, 'SIGKILL')
    await browser.detach()
  }

  async close(): Promise<void> {
    await this.quit()
    await Promise.all([this.printer.close(), this.card.close(), this.device?.close()])
    this.scale.close()
    if (!this.options.portal) await this.portal.close()
    if (!this.options.dataFolder) rmSync(this.dataFolder, { recursive: true, force: true, maxRetries: 5 })
  }

  async #hurry(pace: number): Promise<void> {
    await this.page.evaluateOnNewDocument(speed => {
      const { setInterval, setTimeout } = window
      // A time limit of 20 s that is over after 0.3 s gives up a Portal that a busy machine lets answer later.
      const SHORTEST_MS = 1000
      const shorten = (delay = 0) => Math.min(delay, Math.max(SHORTEST_MS, delay / speed))
      window.setInterval = ((work: TimerHandler, delay?: number, ...rest: unknown[]) =>
        setInterval(work, shorten(delay), ...rest)) as typeof setInterval
      window.setTimeout = ((work: TimerHandler, delay?: number, ...rest: unknown[]) =>
        setTimeout(work, shorten(delay), ...rest)) as typeof setTimeout
    }, pace)
    await this.page.reload()
  }

  async #getReady(): Promise<void> {
    const { registered = true, operator = 'ana', cashierOpen = true } = this.options
    await this.#reachScene('InitialSetting', 'Login', 'Home', 'Sale')
    // The scene's own code is still on its way.
    await this.see(/\S/)
    if (!registered) return
    if (this.#isAt('InitialSetting')) await this.register()
    if (operator === null) return
    if (this.#isAt('Login')) await this.#logIn(operator)
    if (cashierOpen && this.#isAt('Home')) await this.#startSelling()
  }

  #isAt(...scenes: string[]): boolean {
    return scenes.includes(this.page.url().split('/').at(-1) ?? '')
  }

  async #reachScene(...scenes: string[]): Promise<void> {
    await waitFor(() => this.#isAt(...scenes), PATIENCE_MS)
  }

  /** Fills in the form of the first start. */
  async register(): Promise<void> {
    await this.#fill('CNPJ da loja', DEMO_REGISTRATION.cnpj)
    await this.#fill('Token de acesso', DEMO_REGISTRATION.token)
    // Two terminals of one store need numbers of their own.
    const devices = (await this.portal.records('device')).filter(device => device.number)
    const number = this.options.number ?? devices.length + 1
    await this.#fill('Número do terminal', String(number))
    await this.#fill('Apelido do terminal', `Caixa ${number}`)
    await this.click('Confirmar')
    await this.#reachScene('Login', 'Home')
    if (!this.options.portal) return
    const { server } = await this.state('HelperSettings')
    await this.prepareStore(String(server.deviceId))
    await this.synchronize()
  }

  async #logIn(operator: string): Promise<void> {
    // A person types longer than the users take to arrive.
    await waitFor(async () => (await this.rows('user')).length > 0, PATIENCE_MS)
    await this.reach('SceneLogin', ({ initialized }) => initialized)
    // Whoever has a cashier open stands there already.
    if (!(await this.state('SceneLogin')).cashierIsOpen) await this.#fill('Usuário de acesso', operator)
    await this.#fill('Senha de acesso', DEMO_PASSWORDS[operator] ?? '')
    await this.press('Enter')
    await this.#reachScene('Home', 'Sale')
  }

  /** The menu's large tile leads to the sale, by way of the opening when no cashier is open. */
  async #startSelling(): Promise<void> {
    // A new terminal may sell before its prices and settings have come; a large catalogue takes minutes.
    if (!this.options.products) {
      await this.reach('HelperSettings', ({ synchronization: { priceListProductSynchronizedAt: time } }) =>
        Boolean(time),
      )
    }
    // No cashier is opened before the first payment methods are there.
    await this.reach('HelperSettings', ({ synchronization: { paymentMethodSynchronizedAt: time } }) => Boolean(time))
    const tile = await this.page.waitForSelector('.HomeMenuTile.large:enabled', { timeout: PATIENCE_MS })
    // After a power cut the orders of the marketplaces are asked about first.
    for (const _order of (await this.state('HelperDialog')).dialogs) {
      await this.press('Escape')
    }
    await tile?.click()
    await this.#reachScene('CashierOpenClose', 'Sale')
    if (this.#isAt('CashierOpenClose')) {
      await this.reach(
        'SceneCashierOpenClose',
        ({ loading, paymentMethodList }) => !loading && paymentMethodList.length > 0,
      )
      const { general } = await this.state('HelperSettings')
      await this.type(general.useCommaForCents ? '100' : '10000') // R$ 100,00 of change in the drawer
      await this.click('Confirmar abertura')
      await this.#reachScene('Sale')
      const { printer } = await this.state('HelperSettings')
      if (printer.active && printer.model === 'screen') {
        await this.see('ABERTURA DE CAIXA')
        await this.press('Enter')
      }
    }
    await waitFor(async () => !/Confirmar abertura|Sincronizar tudo/.test(await this.text()), PATIENCE_MS)
    await this.reach('HelperLoading', ({ show }) => !show)
  }

  async #fill(label: string, text: string): Promise<void> {
    // The window may still be on its way to its place: then the first click misses.
    await waitFor(async () => {
      await this.click(label)
      return this.page.evaluate(() => document.activeElement instanceof HTMLInputElement)
    }, PATIENCE_MS)
    // A suggestion that stands there is typed over.
    await this.page.evaluate(() => (document.activeElement as HTMLInputElement).select())
    await this.page.keyboard.type(text)
  }
}
