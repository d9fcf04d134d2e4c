import { setTimeout as sleep } from 'node:timers/promises'
import type { KeyInput } from 'puppeteer-core'
import type { AppState } from '../src/app/core/store'
import { openTerminal, type Terminal } from '../test/terminal'
import { timeToPaint } from './paintClock'
import { type Figure, inMs, median, percentile } from './statistics'
import { waitForCatalogue } from './waitForCatalogue'

const GOAL_MS = 25
/** A quick cashier's time between two letters. */
const TYPING_MS = 80
const GOODS = ['bis', 'arr', 'sab', 'suc', 'iog', 'mac', 'cho', 'caf', 'ter', 'mol']
const KINDS = ['tr', 'in', 'mor', 'li', 'co', 'ba', 'er', 'su', 'ex', 'cas']
const WARM_UP_NAME = 'mara 1'

/** What a cashier types until the product is in view; each `round` asks for other products. */
const listNames = (round: number) =>
  [0, 1, 2].flatMap(turn =>
    GOODS.map((goods, place) => `${goods} ${KINDS[(place + 3 * round + turn) % KINDS.length]} ${turn ? '5' : '2'}`),
  )

/** The search by name in a large catalogue, at the keyboard counter and at the touch counter. */
export async function measureSearch(products: number, tell: (figures: Figure[]) => void): Promise<void> {
  const terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', operator: null, products })
  try {
    await waitForCatalogue(terminal, products)
    await terminal.quit()
    await terminal.start({ operator: 'ana' })
    const shownLists = new Set<string>()
    tell([await measureLetters(terminal, 'teclado', listNames(0), shownLists)])

    await terminal.portal.settings({ general: { saleModel: 'SALEMODEL_CATEGORIZED' } })
    await terminal.synchronize()
    await terminal.page.waitForSelector('.CategoryTile')
    tell([await measureLetters(terminal, 'tela de toque', listNames(1), shownLists)])
  } finally {
    await terminal.close()
  }
}

/** Each letter until its list is painted. A list that was shown before comes from memory, and does not count. */
async function measureLetters(
  terminal: Terminal,
  counter: string,
  names: string[],
  shownLists: Set<string>,
): Promise<Figure> {
  const times: number[] = []
  for (const name of [WARM_UP_NAME, ...names]) {
    for (const letter of name) {
      const key = (letter === ' ' ? 'Space' : letter) as KeyInput
      const time = await timeToPaint(terminal, () => terminal.page.keyboard.press(key), 'search')
      const list = await terminal.evaluate(readTopOfList)
      if (name !== WARM_UP_NAME && list !== '' && !shownLists.has(list)) times.push(time)
      shownLists.add(list)
      await sleep(Math.max(0, TYPING_MS - time))
    }
    await terminal.press('Escape')
    await terminal.reach(
      'SceneSale',
      sale => sale.saleStatus === 'STATUS_WAITING_PRODUCT' && sale.interactiveHumanIn === '',
    )
  }
  return {
    name: `${counter}: letra da busca até uma lista nova pintada (95 de 100)`,
    measured: inMs(percentile(times, 95)),
    limit: `mediana ${inMs(median(times))}, ${times.length} listas`,
    goal: `< ${GOAL_MS} ms`,
    isMet: percentile(times, 95) < GOAL_MS,
  }
}

/** Runs in the page: the products in view. */
function readTopOfList(): string {
  const { searchProductResult } = (window as unknown as { getState: () => AppState }).getState().SceneSale
  return searchProductResult
    .slice(0, 10)
    .map(({ idproduct }) => idproduct)
    .join()
}
