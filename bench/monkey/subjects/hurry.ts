import { setTimeout as sleep } from 'node:timers/promises'
import type { Monkey } from '../Monkey'
import { action, amount, inOrder, press, rush, scan, touch } from '../moves'
import type { View } from '../readView'
import type { CreateSubject, Move } from '../Subject'
import { BARCODES, COUNTERS } from './counter'

/** What must be on screen, and what is done then. */
type Step = [isReached: (view: View) => boolean, choose: (view: View) => Move | undefined]

const STEP_PATIENCE_MS = 2500
/** As many digits as an amount's prompt takes; no hand of this game types the same. */
const SCANNED_AMOUNTS = new Set(BARCODES.map(code => code.slice(0, 8)))

const isAt = (status: View['status']) => (view: View) => view.status === status && !view.isBusy
const isChoosing = isAt('STATUS_WAITING_PAYMENT_METHOD')
const isAskingAmount = isAt('STATUS_WAITING_PAYMENT_VALUE')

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
  return {
    answers: {
      STATUS_WAITING_PAYMENT_METHOD: view => [
        [view.payments === 0 && !view.isCovered ? 5 : 0, cancelCardBehindLastPayment],
        [2, scanOverSurcharge()],
      ],
    },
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

/** Takes the steps one after the other, and gives up where the terminal goes another way. */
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
