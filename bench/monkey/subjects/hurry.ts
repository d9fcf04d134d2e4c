import { setTimeout as sleep } from 'node:timers/promises'
import type { SaleProduct } from '../../../src/app/type/SaleProduct'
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
const CODES = ['101', '103', '108']
/** A product without a price, and what the cashier asks for it. */
const PRICED = ['104', '1500']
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
  const serveNextAtOnce = (view: View) => {
    if (dice.chance(0.5)) return payAndGoOn(view, scan(dice.pick(BARCODES)), expectLine)
    const texts = [...(dice.chance(0.4) && !view.typesComma ? PRICED : []), ...CODES.slice(0, dice.between(1, 3))]
    // A practised cashier, or a hurried one.
    const keyMs = dice.chance(0.7) ? dice.between(130, 170) : dice.between(80, 129)
    return payAndGoOn(view, inOrder(...texts.map(text => typeOn(text, keyMs))), sale => expectTexts(texts, sale))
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

/** What the next customer's sale has, and what the cashier reads beside it. Answers what is wrong. */
type Judge = (next: { lines: readonly SaleProduct[]; notices: string }) => string | null

const expectLine: Judge = ({ lines, notices }) =>
  lines.length === 1 || REFUSAL.test(notices)
    ? null
    : `Um produto lido atrás do último Enter, e a venda seguinte tem ${lines.length}.`

/** Each text counts whole, as a product or as its price, or the cashier reads that it does not. */
function expectTexts(texts: readonly string[], { lines, notices }: Parameters<Judge>[0]): string | null {
  const counted = lines.flatMap(({ product_plu, price }) => [product_plu, String(Math.round(price * 100))])
  // What may have been a password is not named.
  const isTold = (text: string) => notices.includes(text) || notices.includes('O que foi digitado não entrou')
  const lost = texts.filter(text => !counted.includes(text) && !isTold(text))
  const strange = lines.filter(({ product_plu }) => !texts.includes(String(product_plu)))
  if (lost.length + strange.length === 0) return null
  const sold = lines.map(({ product_name, price }) => `${product_name} a ${price}`).join(', ')
  return `Digitado atrás do último Enter: ${texts.join(', ')}. Na venda seguinte: ${sold || 'nada'}.`
}

/** Whatever is entered while the last sale is still being stored belongs to the next one. */
function payAndGoOn({ saleKey }: View, enterProducts: Move, judge: Judge): Move {
  const slowDown = move('a SEFAZ demora', ({ portal }) =>
    portal.script({ path: '/fiscal/transmit', times: 1, delayMs: STORING_MS }),
  )
  const steps = inOrder(slowDown, press('Enter'), enterProducts)
  return {
    told: steps.told,
    async play(monkey) {
      await steps.play(monkey)
      let fault: string | null = null
      for (const end = Date.now() + NEXT_SALE_PATIENCE_MS; Date.now() < end; await sleep(50)) {
        const view = await monkey.look()
        const isAtRest = view.scene === 'Sale' && view.status === view.firstStatus && !view.isBusy
        // It was not the last payment, a question follows it, or the marketplace's orders: a full drawer comes first too.
        if (!view.isBusy && (!isAtRest || view.isCovered || view.needsBleed)) return
        if (!isAtRest || view.saleKey === saleKey) continue
        const { productList } = await monkey.terminal.state('SceneSale')
        fault = judge({ lines: productList, notices: view.text })
        if (!fault) return
      }
      if (fault) monkey.complain(fault)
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
