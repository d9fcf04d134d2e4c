/*
 * Fills a terminal with open pre-sales, opens their manager and times single keys until the list
 * is painted: first arrows down the list, then digits typed into the search and deleted again. At
 * regular intervals a page function is armed to force a refresh of the list, so that the times
 * include keys that compete with it.
 */
import type { KeyInput } from 'puppeteer-core'
import { openTerminal, type Terminal } from '../test/terminal'
import { timeToPaint } from './paintClock'
import { type Figure, toKeyFigure } from './statistics'

const GOAL_MS = 50
const COMANDAS = 500
/**
 * All lie between 1000 and 1499, the range of the identifiers given below, so that each full
 * number matches a record.
 */
const NUMBERS = ['1234', '1087', '1411', '1350', '1499', '1002', '1176', '1263']

/** Walking and searching the manager of a full house, while its list is read again and again. */
export async function measurePreSaleManager(): Promise<Figure[]> {
  const presale = Array.from({ length: COMANDAS }, (_, index) => ({
    idpresale: `bench-${index}`,
    identificator: String(1000 + index),
    presaletype: 'default',
    status: 'open',
    creation: '2026-01-10 22:00:00',
    customername: `Cliente ${index}`,
    totalpresale: 45.9,
    totalquantity: 3,
    products: [],
    payments: [],
  }))
  const terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    settings: { presale: { active: true } },
    records: { presale },
  })
  try {
    await terminal.action('MANAGE_PRESALE_DEFAULT')
    await terminal.see('Cliente 0')
    const arrows = await timeKeys(terminal, Array(100).fill('ArrowDown'))
    // As many Backspaces as digits empty the search before the next number: 8 numbers of 4 digits
    // make 64 timed keys.
    const keys = NUMBERS.flatMap(number => [...number, ...Array(number.length).fill('Backspace')])
    const digits = await timeKeys(terminal, keys)
    return [
      toKeyFigure('seta entre 500 comandas', arrows, GOAL_MS),
      toKeyFigure('dígito na busca de 500 comandas', digits, GOAL_MS),
    ]
  } finally {
    await terminal.close()
  }
}

async function timeKeys(terminal: Terminal, keys: readonly KeyInput[]): Promise<number[]> {
  const times: number[] = []
  for (const [index, key] of keys.entries()) {
    // Arms the refresh again at keys 0, 16, 32 and so on, because each arming serves one timer
    // only.
    if (index % 16 === 0) await terminal.evaluate(hastenRefresh)
    times.push(await timeToPaint(terminal, () => terminal.page.keyboard.press(key), 'presale'))
  }
  return times
}

/** Runs in the page: the next timer of the list fires at once, so that a refresh falls between the keys. */
function hastenRefresh(): void {
  const { setInterval } = window
  window.setInterval = ((work: () => void, delay?: number) => {
    // Only a timer with exactly this delay is taken as the list's; if the list's interval changes,
    // this must change too. The real function is put back before the work runs, and the timer is
    // still set as usual.
    if (delay === 15_000) {
      window.setInterval = setInterval
      work()
    }
    return setInterval(work, delay)
  }) as typeof setInterval
}
