import type { KeyInput } from 'puppeteer-core'
import type { Terminal } from '../test/terminal'
import { timeToPaint } from './paintClock'
import { type Figure, inMs, median, percentile } from './statistics'

const GOAL_MS = 50
const WARM_UP_NAMES = 1
/** What a cashier types until the product is in view. */
const NAMES = [
  'arroz',
  'cafe extra',
  'suco de',
  'choco mor',
  'sabonete',
  'molho ervas',
  'iogurte 1',
  'biscoito integral',
]

/** Each letter of a name until the list for it is painted. */
export async function measureSearch(terminal: Terminal): Promise<Figure[]> {
  const times: number[] = []
  for (const [place, name] of [...NAMES.slice(0, WARM_UP_NAMES), ...NAMES, ...NAMES].entries()) {
    for (const letter of name) {
      const key = (letter === ' ' ? 'Space' : letter) as KeyInput
      const time = await timeToPaint(terminal, () => terminal.page.keyboard.press(key), 'search')
      if (place >= WARM_UP_NAMES) times.push(time)
    }
    await terminal.press('Escape')
    await terminal.reach(
      'SceneSale',
      sale => sale.saleStatus === 'STATUS_WAITING_PRODUCT' && sale.interactiveHumanIn === '',
    )
  }
  return [
    {
      name: 'letra da busca até a lista pintada (95 de 100)',
      measured: inMs(percentile(times, 95)),
      limit: `mediana ${inMs(median(times))}, ${times.length} letras`,
      goal: `< ${GOAL_MS} ms`,
      isMet: percentile(times, 95) < GOAL_MS,
    },
  ]
}
