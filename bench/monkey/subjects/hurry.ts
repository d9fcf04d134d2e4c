import { setTimeout as sleep } from 'node:timers/promises'
import type { Monkey } from '../Monkey'
import { action, amount, inOrder, move, press, rush, scan, touch, typeOn } from '../moves'
import type { View } from '../readView'
import type { CreateSubject, Move } from '../Subject'
import { BARCODES, COUNTERS } from './counter'

/** What must be on screen, and what is done then. */
type Step = [isReached: (view: View) => boolean, choose: (view: View) => Move | undefined]

const STEP_PATIENCE_MS = 2500
const STORING_MS = 700
/** A busy machine takes its time. */
const NEXT_SALE_PATIENCE_MS = 12_000
/** The notices that something did not enter. So quick a hand also reads one product twice within the time of a double read. */
const REFUSAL = /não lançada|não foi lançado|leitura repetida|não entrou/i
/** Each makes a line of its own. */
const TYPED = ['101', '103', '108']
/** As many digits as an amount's prompt takes; no hand of this game types the same. */
const SCANNED_AMOUNTS = new Set(BARCODES.map(code => code.slice(0, 8)))

const isAt = (status: View['status']) => (view: View) => view.status === status && !view.isBusy
const isChoosing = isAt('STATUS_WAITING_PAYMENT_METHOD')
const isAskingAmount = isAt('STATUS_WAITING_PAYMENT_VALUE')
/** The touch counter asks in a keypad over the scene. A notice from before would hide that the next scan is lost. */
const mayPay = (view: View) =>
  isAskingAmount(view) && !view.typed && (view.asksValue || !view.isCovered) && !REFUSAL.test(view.text)

/** The moments at which a key costs money. They are too narrow for chance alone to meet them. */
export const hurry: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel)) return null
  const cancelCardBehindLastPayment = stepByStep('paga parte no cartão', [
    [isChoosing, view => touch(view, /^crédito/i)],
    [isAskingAmount, view => amount(view, view.remaining / 3)],
    [view => isChoosing(view) && view.payments > 0, view => touch(view, /^dinheiro/i)],
    [isAskingAmount, () => rush('Enter', 'Escape', 'F3', 'Enter')],
  ])
  const scanOverSurcharge = () =>
    stepByStep('lê um produto no acréscimo', [
      [isChoosing, () => action('APPLY_SURCHARGE')],
      [isAt('STATUS_WAITING_SALE_SURCHARGE'), () => inOrder(scan(dice.pick(BARCODES)), press('Escape'))],
    ])
  const typeProducts = (count: number) => {
    const keyMs = dice.between(80, 150)
    return inOrder(...TYPED.slice(0, count).map(code => typeOn(code, keyMs)))
  }
  const serveNextAtOnce = (view: View) => {
    if (dice.chance(0.5)) return payAndGoOn(view, scan(dice.pick(BARCODES)), 1)
    const count = dice.between(1, 3)
    return payAndGoOn(view, typeProducts(count), count)
  }
  return {
    answers: {
      STATUS_WAITING_PAYMENT_METHOD: view => [
        [view.payments === 0 && !view.isCovered ? 5 : 0, cancelCardBehindLastPayment],
        [2, scanOverSurcharge()],
      ],
      STATUS_WAITING_PAYMENT_VALUE: view => [[mayPay(view) ? 8 : 0, serveNextAtOnce(view)]],
    },
    sells: view => (mayPay(view) ? serveNextAtOnce(view) : undefined),
    // What became of the card is for the cards' invariant to say.
    async check({ terminal }) {
      const audit = await terminal.rows<{ details: string }>('suspiciousaction')
      return audit
        .map(({ details }) => String(Math.round(Number(/"value":([\d.]+)/.exec(details)?.[1]) * 100)))
        .filter(cents => SCANNED_AMOUNTS.has(cents))
        .map(cents => `Um código de barras valeu como ${cents} centavos.`)
    },
  }
}

/** Whatever is entered while the last sale is still being stored belongs to the next one, once, or the cashier reads that it does not. */
function payAndGoOn({ saleKey }: View, enterProducts: Move, count: number): Move {
  const slowDown = move('a SEFAZ demora', ({ portal }) =>
    portal.script({ path: '/fiscal/transmit', times: 1, delayMs: STORING_MS }),
  )
  const steps = inOrder(slowDown, press('Enter'), enterProducts)
  return {
    told: steps.told,
    async play(monkey) {
      await steps.play(monkey)
      let view = await monkey.look()
      for (const end = Date.now() + NEXT_SALE_PATIENCE_MS; Date.now() < end; await sleep(50)) {
        view = await monkey.look()
        // The cashier was told to scan it again.
        if (REFUSAL.test(view.text)) return
        // It was not the last payment, a question follows it, or the marketplace's orders: a full drawer comes first too.
        const isElsewhere =
          view.scene !== 'Sale' || view.status !== view.firstStatus || view.isCovered || view.needsBleed
        if (!view.isBusy && (isElsewhere || view.lines >= count)) break
      }
      const isServed = view.scene === 'Sale' && view.saleKey !== saleKey && view.status === view.firstStatus
      if (!isServed || view.isCovered || view.needsBleed || view.lines === count) return
      monkey.complain(`${count} produto(s) atrás do último Enter, e a venda seguinte tem ${view.lines}.`)
    },
  }
}

/** Gives up where the terminal goes another way. */
function stepByStep(told: string, steps: readonly Step[]): Move {
  return {
    told,
    async play(monkey) {
      for (const step of steps) if (!(await playWhenReached(monkey, step))) return
    },
  }
}

async function playWhenReached(monkey: Monkey, [isReached, choose]: Step): Promise<boolean> {
  for (const end = Date.now() + STEP_PATIENCE_MS; Date.now() < end; await sleep(20)) {
    const view = await monkey.look()
    const next = isReached(view) && choose(view)
    if (!next) continue
    await monkey.play(next, view)
    return true
  }
  return false
}
