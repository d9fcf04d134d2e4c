/*
 * Drives a terminal that only tells prices, with scans, typed searches and cards of a code it may
 * not know, and complains when the panel does not settle on the price of the last code asked. The
 * answers choose by what the view shows, and a price question waits on the screen itself before
 * its move ends. Once the play is over, a single row in the document table is a fault, since
 * nothing may be sold here.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Monkey } from '../Monkey'
import { enter, press, scan, touch } from '../moves'
import type { CreateSubject, Move } from '../Subject'

/** What the demo store asks for a scanned code, and for a typed one. */
const SCANNED: Record<string, string> = {
  '7891000000304': '10,00',
  '7891000000106': '4,50',
  '7896000110015': '18,90',
  '7896000110022': '9,49',
}
const TYPED = ['101', '103', '45', '0', '3*103', 'caf', 'feij', 'xyz']
const PRICE_PATIENCE_MS = 10_000

/** Customers who ask for prices, faster than they read them. */
export const priceChecker: CreateSubject = (dice, saleModel) => {
  if (saleModel !== 'SALEMODEL_PRICECHECKER') return null
  const codes = Object.keys(SCANNED)
  const askPrice = (): Move => {
    const hurried = dice.chance(0.3) ? dice.several(3, codes) : []
    // The last code must differ from the one scanned just before it, or the price of that earlier
    // scan would pass for the answer. With no hurried scans nothing is filtered out.
    const code = dice.pick(codes.filter(other => other !== hurried.at(-1)))
    return {
      told: `pergunta o preço de ${[...hurried, code].join(', ')}`,
      serves: true,
      async play(monkey) {
        for (const asked of [...hurried, code]) await scan(asked).play(monkey)
        // Only the last code is waited for; the hurried ones before it go by without a look at the
        // panel.
        await waitForPrice(monkey, SCANNED[code] ?? '')
      },
    }
  }
  return {
    mischief: () => [[20, scan(dice.pick([...codes, '7890000000017', 'CRACHA-07']))]],
    answers: {
      // A covered screen or half-typed text puts all the weight of the first two moves on Escape
      // (20 to 0); on a free screen it goes to the question (0 to 6), so that a scan does not land
      // in leftovers.
      STATUS_WAITING_CONSULT_PRICE: view => [
        [view.isCovered || view.typed ? 20 : 0, press('Escape')],
        [view.isCovered || view.typed ? 0 : 6, askPrice()],
        [2, enter(dice.pick(TYPED))],
      ],
      STATUS_SEARCHING_PRODUCT_CONSULTING: () => [
        [3, press('ArrowDown', 'Enter')],
        [2, press('Escape')],
        [1, scan(dice.pick(codes))],
      ],
    },
    waysOut: { STATUS_WAITING_CONSULT_PRICE: view => [touch(view, /^(fechar|cancelar|voltar)/i)] },
    async check({ terminal }) {
      return (await terminal.rows('document')).map(() => 'O consulta-preços emitiu um documento.')
    },
  }
}

/** The last product asked for is the one on the panel. */
async function waitForPrice(monkey: Monkey, price: string): Promise<void> {
  let shown = ''
  for (const end = Date.now() + PRICE_PATIENCE_MS; Date.now() < end; await sleep(30)) {
    const view = await monkey.look()
    // Runs of white space, non-breaking ones too, become one plain space, so that "R$" and the
    // amount match however the page sets them apart.
    shown = view.text.replace(/\s+/g, ' ')
    if (view.status === view.firstStatus && shown.includes(`R$ ${price}`)) return
  }
  monkey.complain(`O preço é ${price}, e o painel mostra "${shown.slice(0, 200)}".`)
}
