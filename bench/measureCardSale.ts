/*
 * Times card sales twice in one terminal, first before and then after a month of payments is
 * written straight into the page's IndexedDB, and compares the medians. The order matters, because
 * the stored payments are not removed again. Each sale is driven from outside, while its clock
 * runs inside the page and hands its result over through a promise on window.
 */
import type { AppState } from '../src/app/core/store'
import { openTerminal, type Terminal } from '../test/terminal'
import { type Figure, inMs, inTimes, median } from './statistics'

/**
 * With the payments stored, the median may be at most one and a half times that of the first
 * round.
 */
const GOAL = 1.5
/**
 * These sales are made and timed like the others, but their times are dropped before the median.
 */
const WARM_UP_SALES = 3
const SALES = 15
/** 400 a day. */
const MONTH_OF_PAYMENTS = 12_000
const PRODUCTS = ['7896000110015', '7891000000304']

type TimedWindow = { getState: () => AppState; saleEnded: Promise<number> }

/** From the Enter on a card's amount to the next sale, with an empty database and with a month of payments. */
export async function measureCardSale(): Promise<Figure[]> {
  const terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', card: true })
  try {
    const empty = await timeCardSales(terminal)
    await terminal.evaluate(storePayments, MONTH_OF_PAYMENTS)
    const full = await timeCardSales(terminal)
    return [
      {
        name: 'venda no cartão com um mês de pagamentos gravados (mediana)',
        measured: `${inMs(full)} = ${inTimes(full / empty)}`,
        limit: `${inMs(empty)} com o banco vazio`,
        goal: `≤ ${inTimes(GOAL)}`,
        isMet: full <= empty * GOAL,
      },
    ]
  } finally {
    await terminal.close()
  }
}

async function timeCardSales(terminal: Terminal): Promise<number> {
  const times: number[] = []
  for (let sale = 0; sale < WARM_UP_SALES + SALES; sale += 1) {
    // The two products take turns: even sales scan the first, odd ones the second.
    await terminal.scan(PRODUCTS[sale % PRODUCTS.length])
    await terminal.reachLines(1)
    await terminal.action('FINISH_SALE')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
    await terminal.click('CRÉDITO')
    await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
    // Has to come before the Enter, since the clock starts with the next keydown that the page
    // receives.
    await terminal.evaluate(startSaleClock)
    await terminal.press('Enter')
    times.push(await terminal.evaluate(() => (window as unknown as TimedWindow).saleEnded))
  }
  return median(times.slice(WARM_UP_SALES))
}

/** Runs in the page, like the next one: nothing from outside may be used in them. */
function startSaleClock(): void {
  const page = window as unknown as TimedWindow
  const pressed = new Promise<KeyboardEvent>(resolve =>
    addEventListener('keydown', resolve, { once: true, capture: true }),
  )
  // The event's own timestamp shares its time base with performance.now(), so any wait before the
  // handler ran is counted too.
  page.saleEnded = pressed.then(async ({ timeStamp }) => {
    // An emptied product list is the sign that the sale is over. It is polled every 2 ms, which is
    // also about the precision of the result.
    while (page.getState().SceneSale.productList.length > 0) {
      if (performance.now() - timeStamp > 20_000) throw new Error('A venda no cartão não terminou.')
      await new Promise(resolve => setTimeout(resolve, 2))
    }
    return performance.now() - timeStamp
  })
}

async function storePayments(count: number): Promise<void> {
  const opening = indexedDB.open('quenvar')
  const database = await new Promise<IDBDatabase>((resolve, reject) => {
    opening.onsuccess = () => resolve(opening.result)
    opening.onerror = () => reject(opening.error)
  })
  const writing = database.transaction('documentpayment', 'readwrite')
  // Spreads the rows evenly over 29 days: 12,000 payments lie 208.8 seconds apart, going back from
  // now.
  const step = (29 * 24 * 60 * 60 * 1000) / count
  for (let index = 0; index < count; index += 1) {
    writing.objectStore('documentpayment').add({
      iddocumentpayment: crypto.randomUUID(),
      iddocument: crypto.randomUUID(),
      created: new Date(Date.now() - index * step),
      idpaymentmethod: index % 2 ? 'credito' : 'dinheiro',
      total_payment: 10,
      ...(index % 2 && { tefmodel: 'sitef', card_nsu: String(900_000_000 + index) }),
    })
  }
  // Waits for the commit, so that the second round does not compete with the writing.
  await new Promise((resolve, reject) => {
    writing.oncomplete = resolve
    writing.onabort = () => reject(writing.error)
  })
  database.close()
}
