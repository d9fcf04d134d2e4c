import { setTimeout as sleep } from 'node:timers/promises'
import type { KeyInput } from 'puppeteer-core'
import { waitFor } from '../test/operator/ShellProcess'
import { openTerminal, type Terminal, type TerminalOptions } from '../test/terminal'
import { findCardFaults } from './findCardFaults'
import { findRecordFaults, type ShownSale } from './findRecordFaults'
import { lookAtSale, type SaleInView } from './lookAtSale'
import { randomFrom } from './randomFrom'
import { type DiskWatch, watchDisk } from './watchDisk'

export type PowerCutReport = {
  /** Sales whose change was shown. */
  sales: number
  cuts: number
  /** Charges that the bank approved. */
  cards: number
  /** What was lost, doubled or numbered twice, in words. */
  faults: string[]
  /** How long the oldest entry that a cut took from an open sale had been in view. */
  lostMs: number
}

/** Two that take turns: a code read twice at once counts as one reading. */
const CODES = ['7896000110015', '7896000110022'] as const
const MOST_LINES = 4
const MOST_PAYMENTS = 3
const SHARE_BY_CARD = 1 / 3
/**
 * Shares of the sales in a shop with cards: some are given up half paid, some are cancelled when the next customer
 * comes.
 */
const SHARE_GIVEN_UP = 1 / 8
const SHARE_CANCELLED = 1 / 6
/** Without the Portal no finished sale is cancelled: the next customer waits. */
const MOST_TRIES = 3
const SMALL_NOTE = '500'
/** More than any of these sales costs: there is change. */
const LARGE_NOTE = '20000'
/** A person who sees nothing happen tries again. */
const PATIENCE_MS = 2_000

/** How often a long measurement tells how far it is. */
const CUTS_PER_NEWS = 10

/** One cut in so many meets the program before it sells; the others come while it does. */
const CUTS_PER_EARLY_ONE = 8
const LONGEST_START_MS = 3_000
const LONGEST_SELLING_MS = 6_000
/** A busy machine sells as much slower as it starts: else each cut would come before the first sale is through. */
const SELLING_PER_START = 1.5
/** The tax office and the TEF client answer one after the other: one cut in two comes while they do. */
const LONGEST_CANCELLING_MS = 2_000
/** What was in view for this long has to be on the disk, unless the disk itself was slower: a write may wait for another. */
const SETTLED_MS = 200
const WRITES_IN_LINE = 2
const START_MS = 60_000
/** The network fails with the power, or the Portal is slow, or all is well. */
const NETWORKS = ['fine', 'fine', 'slow', 'gone'] as const
const SLOW_ANSWER_MS = 300

/**
 * Sells without pause while shell and window die at random moments, and tells what did not survive. The same seed cuts
 * after the same times.
 */
export async function sellThroughPowerCuts(
  wanted: number,
  seed: number,
  options: TerminalOptions = {},
  cardModel: 'sitef' | 'paygo' | null = null,
): Promise<PowerCutReport> {
  const cardStore = cardModel && {
    card: true,
    settings: { tef: { model: cardModel, cancelPaymentOnCancelSale: true } },
    records: {
      paymentmethod: [{ reference: 'debito', tefmodel: cardModel }],
      user: [{ reference: 'ana', can_cancel_finished_document: 1, can_cancel_unfinished_document: 1 }],
    },
  }
  const terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', ...cardStore, ...options })
  const disk = watchDisk(terminal.dataFolder)
  const shop = new UnluckyShop(terminal, disk, randomFrom(seed), cardModel ? SHARE_BY_CARD : 0)
  try {
    while (shop.shown.size < wanted) {
      await shop.sellUntilDark()
      if (shop.cuts % CUTS_PER_NEWS === 0) console.log(`  ${shop.shown.size} de ${wanted} vendas, ${shop.cuts} quedas`)
    }
    await shop.openAgain()
    shop.faults.push(...(await findRecordFaults(terminal, [...shop.shown.values()])))
    if (cardModel) shop.faults.push(...(await findCardFaults(terminal, shop.pendingCards)))
    return {
      cards: terminal.card.ledger().length,
      sales: shop.shown.size,
      cuts: shop.cuts,
      faults: shop.faults,
      lostMs: shop.lostMs,
    }
  } finally {
    await disk.stop()
    await terminal.close()
  }
}

const CANCELLING = ['STATUS_SEARCHING_DOCUMENT_CANCELATION', 'STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION']

class UnluckyShop {
  readonly shown = new Map<string, ShownSale>()
  readonly faults: string[] = []
  readonly pendingCards = new Set<string>()
  cuts = 0
  lostMs = 0
  #isDark = false
  /** The first cut since the sale was last compared: another one may come before it is back in view. */
  #cut: { at: number; settledMs: number } | null = null
  #isSelling = false
  #startMs = 0
  #plan = { lines: 1, payments: 1, byCard: false, isGivenUp: false }
  /** How often the operator still tries to cancel the last sale. */
  #cancelling = 0
  #noteCancelling = () => {}
  #openSale: { attempt: string | null; since: Map<string, number> } = { attempt: null, since: new Map() }

  constructor(
    private readonly terminal: Terminal,
    private readonly disk: DiskWatch,
    private readonly random: () => number,
    private readonly shareByCard: number,
  ) {}

  async sellUntilDark(): Promise<void> {
    await this.#changeNetwork()
    this.#isDark = false
    this.#isSelling = false
    const isEarly = this.random() < 1 / CUTS_PER_EARLY_ONE
    const longestSellingMs = Math.max(LONGEST_SELLING_MS, SELLING_PER_START * this.#startMs)
    const afterMs = this.random() * (isEarly ? LONGEST_START_MS : longestSellingMs)
    const isCancelling = new Promise<void>(resolve => {
      if (this.random() < 1 / 2) this.#noteCancelling = resolve
    })
    const cancelledMs = this.random() * LONGEST_CANCELLING_MS
    const untilCut = () => Promise.race([sleep(afterMs), isCancelling.then(() => sleep(cancelledMs))])
    await Promise.all([this.#cutPower(isEarly ? 'isOn' : 'isSelling', untilCut), this.#work()])
    this.cuts += 1
  }

  /** After the last cut all is well, and the operator ends what he had begun to cancel. */
  async openAgain(): Promise<void> {
    await this.terminal.portal.script()
    await this.terminal.start()
    await this.#compareWithReturnedSale()
    await waitFor(async () => {
      const sale = await this.#look()
      // The check of the cards has ended.
      if (sale.isBusy) return false
      const isCancelling = this.#cancelling > 0 || CANCELLING.includes(sale.status ?? '')
      if (!sale.question && !isCancelling) return true
      await this.#doNext(sale)
      return false
    }, START_MS)
  }

  async #changeNetwork(): Promise<void> {
    const { portal } = this.terminal
    await portal.script()
    const network = NETWORKS[Math.floor(this.random() * NETWORKS.length)]
    if (network === 'gone') await portal.script({ path: '*', times: Number.POSITIVE_INFINITY, drop: true })
    if (network === 'slow') {
      await portal.script({ path: '/fiscal/transmit', times: Number.POSITIVE_INFINITY, delayMs: SLOW_ANSWER_MS })
    }
  }

  async #cutPower(since: 'isOn' | 'isSelling', untilCut: () => Promise<unknown>): Promise<void> {
    await waitFor(() => (since === 'isOn' ? this.terminal.isOn : this.#isSelling), START_MS)
    await untilCut()
    this.#isDark = true
    this.#cut ??= { at: performance.now(), settledMs: SETTLED_MS + WRITES_IN_LINE * this.disk.slowestWrite() }
    await this.terminal.kill()
  }

  async #work(): Promise<void> {
    try {
      if (!this.terminal.isOn) {
        const startedAt = performance.now()
        await this.terminal.start()
        this.#startMs = performance.now() - startedAt
        await this.#compareWithReturnedSale()
        if (!this.#isDark) this.#cut = null
      }
      this.#isSelling = true
      await this.#sell()
    } catch (error) {
      if (!this.#isDark) throw error
    }
  }

  /** Looks at the screen and does the next thing, until the screen is gone. */
  async #sell(): Promise<never> {
    let last = ''
    let lastChange = performance.now()
    for (;;) {
      const sale = await this.#look()
      const inView = JSON.stringify(sale)
      if (inView !== last) {
        last = inView
        lastChange = performance.now()
        if (!sale.isBusy) await this.#doNext(sale)
      } else if (performance.now() - lastChange > PATIENCE_MS) {
        last = ''
        if (sale.dialog === null && !sale.isBusy) await this.terminal.press('Escape')
      }
    }
  }

  async #look(): Promise<SaleInView> {
    const sale = await lookAtSale(this.terminal)
    if (sale.attempt !== this.#openSale.attempt) {
      this.#openSale = { attempt: sale.attempt, since: new Map() }
      const byCard = this.shareByCard > 0 && this.random() < this.shareByCard
      const isGivenUp = this.shareByCard > 0 && this.random() < SHARE_GIVEN_UP
      this.#plan = { lines: this.#upTo(MOST_LINES), payments: this.#upTo(MOST_PAYMENTS), byCard, isGivenUp }
      const hasSold = this.terminal.card.ledger().some(({ state }) => state === 'confirmed')
      if (hasSold && this.random() < SHARE_CANCELLED) this.#cancelling = MOST_TRIES
    }
    // A card that was to go back is settled by the next answers, and the bank has the last word.
    if (!sale.question?.title.startsWith('Estorno')) for (const nsu of sale.pendingCards) this.pendingCards.add(nsu)
    const { since } = this.#openSale
    // A sale that is being given up may be there or not.
    const entries = sale.status === 'STATUS_CONFIRMING_CURRENT_SALE_CANCELATION' ? [] : sale.entries
    this.#openSale.since = new Map(entries.map(entry => [entry, since.get(entry) ?? performance.now()]))
    if (sale.change !== null && sale.iddocument) {
      const { iddocument, attempt, total, lines, payments } = sale
      this.shown.set(iddocument, { iddocument, attempt, total, lines, payments })
    }
    return sale
  }

  #upTo(most: number): number {
    return 1 + Math.floor(this.random() * most)
  }

  async #doNext(sale: SaleInView): Promise<void> {
    const { terminal } = this
    if (sale.question) return this.#answer(sale.question)
    switch (sale.status) {
      case 'STATUS_CONFIRMING_CURRENT_SALE_CANCELATION':
      case 'STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION':
        this.#noteCancelling()
        this.#cancelling = 0
        return terminal.press('Enter')
      case 'STATUS_SEARCHING_DOCUMENT_CANCELATION':
        this.#cancelling -= 1
        return terminal.press(this.#cancelling < 0 ? 'Escape' : 'Enter')
      case 'STATUS_WAITING_PRODUCT':
        if (this.#cancelling > 0 && sale.lines === 0) return terminal.action('CANCEL_SALE')
        if (sale.lines >= this.#plan.lines) return terminal.action('FINISH_SALE')
        return terminal.scan(CODES[sale.lines % CODES.length] ?? CODES[0])
      case 'STATUS_WAITING_PAYMENT_METHOD':
        if (this.#plan.isGivenUp && sale.payments > 0 && sale.isUnpaid) return terminal.action('CANCEL_SALE')
        return this.#plan.byCard && !sale.isCard && sale.isUnpaid ? terminal.click('DÉBITO') : terminal.press('Enter')
      case 'STATUS_WAITING_PAYMENT_VALUE':
        // A card gives no change: the last one pays the proposed rest.
        if (sale.isCard && sale.payments + 1 >= this.#plan.payments) return terminal.press('Enter')
        // Quicker than a hand: a cut shall meet the terminal at work, not waiting for the next digit.
        for (const digit of sale.payments + 1 < this.#plan.payments ? SMALL_NOTE : LARGE_NOTE) {
          await terminal.page.keyboard.press(digit as KeyInput)
        }
        return terminal.press('Enter')
    }
  }

  /** Whoever is asked what became of a card looks it up at the bank. */
  async #answer({ title, text }: { title: string; text: string }): Promise<void> {
    const { terminal } = this
    const nsu = /NSU:? (\d+)/.exec(text)?.[1]
    const isReversed = terminal.card.ledger().some(row => row.nsu === nsu && row.state === 'reversed')
    if (/^Estorno (interrompido|do cartão não concluído)$/.test(title) && isReversed) {
      return terminal.click('Cartão já estornado')
    }
    return title === 'Estorno interrompido' ? terminal.click('Não foi estornado') : terminal.press('Enter')
  }

  /** The sale that was open stands there again, but for what came in the very moment of the cut. */
  async #compareWithReturnedSale(): Promise<void> {
    const { attempt, since } = this.#openSale
    // The scene is drawn a moment before the sale is back in it.
    await this.terminal.reach('SceneSale', ({ saleStatus }) => saleStatus !== null)
    const returned = await lookAtSale(this.terminal)
    if (!this.#cut || attempt === null || returned.dialog === 'Venda já registrada') return
    if (returned.attempt !== attempt && (await this.#isStored(attempt))) return
    for (const [entry, inViewSince] of since) {
      if (returned.entries.includes(entry)) continue
      since.delete(entry)
      // SiTef undoes the cards of an unfinished sale; the bank's ledger is compared at the end.
      if (entry.endsWith('(sitef)')) continue
      const ageMs = this.#cut.at - inViewSince
      this.lostMs = Math.max(this.lostMs, ageMs)
      if (ageMs > this.#cut.settledMs) {
        const found = `voltou ${returned.status} com ${returned.entries.length} lançamentos`
        this.faults.push(`Corte ${this.cuts}: ${entry}, em tela havia ${Math.round(ageMs)} ms, falta (${found}).`)
      }
    }
  }

  async #isStored(attempt: string): Promise<boolean> {
    const documents = await this.terminal.rows<{ sale_attempt_id?: string }>('document')
    return documents.some(document => document.sale_attempt_id === attempt)
  }
}
