/*
 * Plays one simulated day from a seed and sums it up in a single figure. The seed settles the shop
 * and the dice of both checkouts, which go through the table of hours, leave one order unbilled
 * and close. Then the figures of the closings, the store and the cards are checked, and each
 * disagreement becomes a line of text. The tills share one Portal and one list of events, from
 * which the result takes its counts.
 */
import { sumBy } from '../../src/app/helper/Function/lists'
import { formatMoney } from '../../src/app/helper/Function/numbers'
import { openTerminal } from '../../test/terminal'
import { findCardFaults } from '../findCardFaults'
import { Dice } from '../monkey/Dice'
import type { Figure } from '../statistics'
import { openCheckouts } from './busyStore'
import { closeTill, type LeftOrder } from './closeTill'
import { compareDay, compareStore } from './compareDay'
import { type Comparison, describeDifference } from './comparePrintout'
import { acceptOrder } from './errands'
import { HOURS } from './hours'
import { SHOPS } from './shops'
import { Tally } from './Tally'
import { DAY_EVENTS, type DayEvent, type Till } from './Till'

const USUAL_MINUTES = 4

/** Two checkouts of one store work a day full of mishaps, and close. Everybody's figures must be those of the tally. */
export async function measureLongDay(): Promise<Figure> {
  const seed = Number(process.env.LONG_DAY_SEED) || Date.now() % 100_000
  // A value of 0 is kept, and makes the day a single round of the hours.
  const minutes = Number(process.env.LONG_DAY_MINUTES ?? USUAL_MINUTES)
  const shop = SHOPS[seed % SHOPS.length]
  console.log(`O dia se repete com LONG_DAY_SEED=${seed}: ${shop.name}.`)
  const events: DayEvent[] = []
  const count = (event: DayEvent) => void events.push(event)
  const tills: Till[] = []
  try {
    for (const [index, { options, cards }] of openCheckouts(shop).entries()) {
      const terminal = await openTerminal({ ...options, portal: tills[0]?.terminal.portal })
      // Two seeds for each day keep the dice apart: day 7 rolls with 14 and 15, day 8 with 16 and
      // 17.
      const dice = new Dice(seed * 2 + index)
      tills.push({
        name: `Caixa ${index + 1}`,
        shop,
        terminal,
        dice,
        tally: new Tally(),
        cards,
        pendingCards: new Set(),
        count,
      })
    }
    await workHours(tills, minutes)
    console.log('  fechando os caixas')
    const { comparisons, faults } = await closeStore(tills)
    for (const fault of faults) console.log(fault)
    const sold = formatMoney(sumBy(tills, ({ tally }) => tally.sold) / 100)
    const counts = DAY_EVENTS.map(name => `${events.filter(event => event === name).length} ${name}`)
    return {
      name: `Um dia em dois caixas (${shop.name}): ${counts.join(', ')}`,
      measured: faults.length === 0 ? `os ${comparisons.length} números conferem` : `${faults.length} divergências`,
      limit: `a soma da própria medição, ${sold} vendidos`,
      goal: 'gaveta, fechamento, relatórios, cartões e Portal iguais no centavo',
      isMet: faults.length === 0,
    }
  } catch (error) {
    for (const { name, terminal } of tills) {
      // A terminal that cannot answer must not replace the error that is on its way out.
      console.log(`${name} mostra:\n${await terminal.text().catch(() => '(a tela não responde)')}`)
    }
    throw error
  } finally {
    // Backwards, so that the first till, whose Portal the other uses, closes last.
    for (const { terminal } of tills.reverse()) await terminal.close()
  }
}

/** However short the day, it has each kind of hour once; LONG_DAY_HOURS names the only ones. */
async function workHours(tills: readonly Till[], minutes: number): Promise<void> {
  const wanted = process.env.LONG_DAY_HOURS?.split(',')
  const hours = Object.entries(HOURS).filter(([name]) => !wanted || wanted.includes(name))
  const start = performance.now()
  const getSeconds = () => Math.round((performance.now() - start) / 1000)
  // The time is looked at between hours only, so an hour once begun is worked to its end. With all
  // nine in the table, `done` = 9 starts again at the first.
  for (let done = 0; done < hours.length || getSeconds() < minutes * 60; done += 1) {
    const [name, work] = hours[done % hours.length]
    const sales = sumBy(tills, ({ tally }) => tally.sales)
    console.log(`  ${getSeconds()} de ${minutes * 60} s, ${sales} vendas: ${name}`)
    // The number goes on rising from round to round, which keeps a comanda's card from being used
    // twice.
    await work(tills, done + 1)
    await tills[0].terminal.portal.script()
  }
}

/** An order of 99Food that nobody has billed: both closings try to, and the first to claim it does. */
async function leaveOrder(tills: readonly Till[]): Promise<LeftOrder> {
  const { portal } = tills[0].terminal
  const id = await acceptOrder(tills, 'food99', 'Paulo, por último')
  return {
    method: 'food99',
    // Who bills the order is settled only during the closings, so this is a question for later: it
    // is the till whose device id stands on the Portal's record.
    isBilledBy: async ({ terminal }) => {
      const order = (await portal.records('food99order')).find(({ orderId }) => orderId === id)
      return order?.documentDevice === (await terminal.state('HelperSettings')).server.deviceId
    },
  }
}

async function closeStore(tills: readonly Till[]): Promise<{ comparisons: Comparison[]; faults: string[] }> {
  const order = await leaveOrder(tills)
  // Both close at once, so that they compete for the order left over. No figure is compared before
  // both are done.
  const closings = await Promise.all(tills.map(till => closeTill(till, order)))
  const comparisons = (await Promise.all(tills.map((till, index) => compareDay(till, closings[index])))).flat()
  comparisons.push(...(await compareStore(tills)))
  const cardFaults = await Promise.all(
    tills.map(({ terminal, pendingCards }) => findCardFaults(terminal, pendingCards)),
  )
  // Two figures that agree give null, which becomes an empty list and so drops out.
  const faults = comparisons.flatMap(comparison => describeDifference(comparison) ?? [])
  return { comparisons, faults: [...faults, ...cardFaults.flat()] }
}
