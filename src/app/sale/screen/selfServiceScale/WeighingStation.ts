/*
 * Runs a self-service scale from start to stop: it checks the setup, listens to the scale and
 * prints a ticket when the weighing rules ask for one. Each reading goes through
 * nextWeighingState, whose result carries a print flag; that flag starts an asynchronous print,
 * which moves the phase to printing and then to printed or error. All that the screen sees is one
 * state object, replaced in change and handed to the show callback. A stopped station stays
 * stopped: another start would end right after its setup check.
 */
import { ShellError } from '@/core/shell'
import type { AppStore } from '@/core/store'
import { printContent } from '@/device/print/printContent'
import { buildWeighingTicket, type WeighingTicket } from '@/device/printout/buildWeighingTicket'
import { startContinuousWeighing, stopContinuousWeighing } from '@/device/scale/continuousWeighing'
import { composeBalanceLabel, computeBalanceLabelValues } from '@/device/scale/scaleLabel'
import { INITIAL_WEIGHING, nextWeighingState, type WeighingState } from '@/device/scale/weighing'
import { getErrorMessage } from '@/helper/Function/errors'
import { parseNumber } from '@/helper/Function/numbers'
import { playSound } from '@/helper/Function/playSound'
import { checkSelfServiceScaleSetup, type Meal } from './checkSelfServiceScaleSetup'

const READING_PAUSE_MS = 200
const WATCHDOG_MS = 2000
const SILENCE_MS = 15_000

export interface StationState {
  weighing: WeighingState
  meal: Meal | null
  setupError: string | null
  isSilent: boolean
  grossGrams: number
  tareGrams: number
  ticket: WeighingTicket | null
  printError: string | null
}

export const IDLE_STATION: StationState = {
  weighing: INITIAL_WEIGHING,
  meal: null,
  setupError: null,
  isSilent: false,
  grossGrams: 0,
  tareGrams: 0,
  ticket: null,
  printError: null,
}

/** One run of the buffet's scale, from its start to its stop: one ticket for each plate that stands still on it. */
export class WeighingStation {
  private state = IDLE_STATION
  private isStopped = false
  private readAt = 0
  private watchdog: ReturnType<typeof setInterval> | undefined

  constructor(
    private readonly store: Pick<AppStore, 'dispatch' | 'getState'>,
    private readonly show: (state: StationState) => void,
  ) {}

  async start(): Promise<void> {
    // An empty change shows the idle state at once, before the awaited check has a result.
    this.change({})
    const setup = await this.checkSetup()
    // stop may have been called during the check. Going on would start a timer and a scale reading
    // after their cleanup had already run.
    if (this.isStopped) return
    if ('error' in setup) return this.change({ setupError: setup.error })
    this.change({ meal: setup })
    // Silence is counted from here. Left at 0, the first watchdog tick could report a silent scale
    // just because the page had been open for long.
    this.readAt = performance.now()
    this.watchdog = setInterval(() => {
      // Looked at every 2 seconds, so the flag comes up some 15 to 17 seconds after the last
      // reading; the next reading clears it.
      if (performance.now() - this.readAt > SILENCE_MS) this.change({ isSilent: true })
    }, WATCHDOG_MS)
    const { port, velocity, decimalsOnReading, protocol } = this.settings.balance
    const hear = (grams: number) => this.handleScaleReading(grams)
    startContinuousWeighing(port, velocity ?? 9600, decimalsOnReading ?? 0, protocol, hear, READING_PAUSE_MS)
  }

  stop(): void {
    // A print under way still runs to its end and updates the state, but change no longer calls
    // show.
    this.isStopped = true
    clearInterval(this.watchdog)
    stopContinuousWeighing()
  }

  /** Prints the kept ticket again after the printer failed. */
  reprint(): void {
    const { ticket, weighing } = this.state
    // Entering the printing phase happens before the first await, so a second press finds another
    // phase and does nothing.
    if (ticket && weighing.phase === 'error') void this.printWeighingTicket(async () => ticket)
  }

  private get settings() {
    return this.store.getState().HelperSettings
  }

  private checkSetup() {
    // A rejected lookup takes the same shape as a failed check, which leaves callers a single
    // error path.
    return checkSelfServiceScaleSetup(this.settings).catch(error => ({ error: getErrorMessage(error) }))
  }

  private handleScaleReading(grossGrams: number): void {
    const { selfServiceTareGrams, selfServiceMinNetGrams } = this.settings.balance
    const tareGrams = parseNumber(selfServiceTareGrams) ?? 0
    // At least 1 gram, even when the setting is missing or parses to 0.
    const minNetGrams = Math.max(1, parseNumber(selfServiceMinNetGrams) ?? 1)
    const weighing = nextWeighingState(this.state.weighing, { grossGrams, tareGrams, minNetGrams })
    this.readAt = performance.now()
    this.change({
      weighing,
      grossGrams,
      tareGrams,
      isSilent: false,
      ...(weighing.phase === 'idle' && { ticket: null, printError: null }),
    })
    // Weight and tare are captured here, so readings that arrive during the print cannot alter the
    // ticket.
    if (weighing.print) void this.printWeighingTicket(() => this.makeTicket(grossGrams, tareGrams))
  }

  /** The price may have changed since the start. */
  private async makeTicket(grossGrams: number, tareGrams: number): Promise<WeighingTicket> {
    const setup = await this.checkSetup()
    if ('error' in setup) throw new Error(setup.error)
    const { code, productName, unitPrice } = setup
    const { netGrams, totalCents } = computeBalanceLabelValues({ grossGrams, tareGrams, unitPrice })
    if (totalCents < 1) throw new Error('O valor do ticket ficou zerado. Confira o preço do kg do produto.')
    const barcode = composeBalanceLabel(this.settings.balance, { code, quantityGrams: netGrams, totalCents })
    this.change({ meal: setup })
    return { productName, netGrams, tareGrams, unitPrice, totalCents, barcode }
  }

  private async printWeighingTicket(getTicket: () => Promise<WeighingTicket>): Promise<void> {
    this.enterPhase('printing')
    try {
      const ticket = await getTicket()
      // Kept before printing, so that reprint has it if the printer fails.
      this.change({ ticket })
      await printContent(this.store.getState(), this.store.dispatch, buildWeighingTicket(this.settings, ticket))
      this.enterPhase('printed')
      playSound('positiveActionShort')
    } catch (error) {
      this.enterPhase('error', error instanceof ShellError ? 'Verifique a impressora.' : getErrorMessage(error))
    }
  }

  private enterPhase(phase: WeighingState['phase'], printError: string | null = null): void {
    // Builds on the weighing as it is now, since readings may have replaced it during an await,
    // and clears the flag so that the same order is not carried out twice.
    this.change({ weighing: { ...this.state.weighing, phase, print: false }, printError })
  }

  private change(fields: Partial<StationState>): void {
    this.state = { ...this.state, ...fields }
    if (!this.isStopped) this.show(this.state)
  }
}
