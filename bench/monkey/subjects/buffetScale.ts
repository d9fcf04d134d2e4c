import { connect } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Monkey } from '../Monkey'
import { move, pause, powerCut, press, scan, touch } from '../moves'
import type { CreateSubject, Move } from '../Subject'
import { BARCODES } from './counter'

const [MEAL, TARE_GRAMS, CENTS_PER_KILO] = ['800', 300, 5990]
const TICKET_PATIENCE_MS = 20_000
/** The printer's command for a barcode of 13 digits, and where the amount stands in it. */
const BARCODE = '\x1dkC\x0d'
const AMOUNT = [7, 12] as const
/** Two weights that are closer than this count as the same plate. */
const APART_GRAMS = 10
/** Less is no meal: such a plate gets no ticket. */
const LEAST_GRAMS = 50

/** Guests who weigh their plates, some of them restless, at a printer that others use too. */
export const buffetScale: CreateSubject = (dice, saleModel) => {
  if (saleModel !== 'SALEMODEL_SELFSERVICESCALE') return null
  /** The net weights that each plate had. The last plate of a power cut may get a second ticket: better twice than never. */
  const plates: { grams: number[]; hadPowerCut?: true }[] = []
  const fill = ({ terminal }: Monkey, isNewPlate = true) => {
    const used = new Set(plates.flatMap(({ grams }) => grams))
    const free = Array.from({ length: 900 }, (_, step) => LEAST_GRAMS + step * APART_GRAMS).filter(
      grams => !used.has(grams),
    )
    const grams = dice.pick(free)
    if (isNewPlate) plates.push({ grams: [] })
    plates.at(-1)?.grams.push(grams)
    terminal.scale.put(TARE_GRAMS + grams)
  }
  const lift = async (monkey: Monkey) => {
    monkey.terminal.scale.put(0)
    await waitToRead(monkey, /coloque o prato/i, 'vazia')
  }
  const weigh: Move = {
    told: 'pesa um prato',
    serves: true,
    async play(monkey) {
      fill(monkey)
      if (dice.chance(0.3)) {
        await sleep(dice.between(0, 900))
        fill(monkey, false)
      }
      await waitToRead(monkey, /retire seu ticket/i, `com ${plates.at(-1)?.grams.join(', depois ')} g`)
      await sleep(dice.pick([0, 0, 1500]))
      await lift(monkey)
    },
  }
  const changeOnesMind: Move = {
    told: 'tira o prato antes do ticket',
    serves: true,
    async play(monkey) {
      fill(monkey)
      await sleep(dice.between(0, 700))
      await lift(monkey)
    },
  }
  const occupyPrinter = move('outro caixa usa a impressora', ({ printer }) => {
    const other = connect(printer.port, '127.0.0.1')
    other.on('error', () => other.destroy())
    setTimeout(() => other.destroy(), dice.between(200, 2500))
  })
  const balance = {
    active: true,
    selfServiceProductCode: MEAL,
    selfServiceTareGrams: TARE_GRAMS,
    ...{ codeQuantityStart: null, codeQuantityLength: null, codeTotalStart: 8, codeTotalLength: 5 },
  }
  return {
    store: { settings: { balance } },
    mischief: () => [
      [20, occupyPrinter],
      [10, scan(dice.pick(BARCODES))],
      [0.5, powerCut()],
    ],
    answers: {
      STATUS_WAITING_PRODUCT: view => [
        [view.isCovered ? 0 : 6, weigh],
        [view.isCovered ? 0 : 2, changeOnesMind],
        [view.isCovered ? 4 : 0, press('Escape')],
      ],
    },
    waysOut: { STATUS_WAITING_PRODUCT: view => [touch(view, /^(fechar|cancelar|voltar)/i), pause(500)] },
    aroundPowerCut: () => () => {
      const last = plates.at(-1)
      if (last) last.hadPowerCut = true
    },
    async check({ terminal }) {
      const paper = (await terminal.printer.jobs()).map(job => job.bytes.toString('latin1')).join('')
      const printed = paper
        .split(BARCODE)
        .slice(1)
        .map(code => Number(code.slice(...AMOUNT)))
      const toCents = (grams: number) => Math.round((grams * CENTS_PER_KILO) / 1000)
      const known = new Set(plates.flatMap(({ grams }) => grams.map(toCents)))
      const ticketsOf = ({ grams }: { grams: number[] }) => printed.filter(cents => grams.map(toCents).includes(cents))
      return [
        ...printed.filter(cents => !known.has(cents)).map(cents => `Saiu um ticket de ${cents} centavos sem prato.`),
        ...plates
          .filter(plate => !plate.hadPowerCut && ticketsOf(plate).length > 1)
          .map(plate => `O prato de ${plate.grams.join(', ')} g tem os tickets ${ticketsOf(plate).join(', ')}.`),
        ...(await terminal.rows('document')).map(() => 'A balança do buffet emitiu um documento.'),
      ]
    },
  }
}

/** Waits until the scale shows this text. A guest who is told to try again does so. */
async function waitToRead(monkey: Monkey, text: RegExp, load: string): Promise<void> {
  const screens = new Set<string>()
  for (const end = Date.now() + TICKET_PATIENCE_MS; Date.now() < end; await sleep(100)) {
    const view = await monkey.look()
    if (text.test(view.text)) return
    screens.add(view.text.replace(/\s+/g, ' ').slice(0, 120))
    await (touch(view, /^tentar/i) ?? touch(view, /^(fechar|cancelar|voltar)/i))?.play(monkey)
  }
  monkey.complain(`A balança, ${load}, não chegou a ${text}: ${[...screens].join(' → ')}`)
}
