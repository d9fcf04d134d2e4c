/*
 * Runs a series of short cash sales and times the last key of each payment, then sets those times
 * beside the cost of a bare database write on the same machine. Right after each timed payment it
 * also looks for the sale's document in the database, so the first figure is met only if the
 * change is quick and the sale was already stored. The first sales only warm the terminal up and
 * are not counted.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { openTerminal, type Terminal } from '../test/terminal'
import { scanLine } from './measureScan'
import { timeToPaint } from './paintClock'
import { type Figure, inMs, median, percentile } from './statistics'
import { waitForCatalogue } from './waitForCatalogue'

const GOAL_MS = 60
const GOAL_95_MS = 100
const PRODUCTS = 20_000
const WARM_UP_SALES = 10
const SALES = 60
const LINES = 3
/** The operator reads the change. */
const READING_MS = 200

/** The last payment's Enter until the change is painted; by then the sale is on the disk. */
export async function measurePayment(): Promise<Figure[]> {
  const terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', operator: 'sup', products: PRODUCTS })
  try {
    await waitForCatalogue(terminal, PRODUCTS)
    return await measureSales(terminal)
  } finally {
    await terminal.close()
  }
}

async function measureSales(terminal: Terminal): Promise<Figure[]> {
  const times: number[] = []
  let stored = 0
  for (let sale = 1; sale <= WARM_UP_SALES + SALES; sale += 1) {
    // Product numbers never repeat between sales: sale 1 scans 4, 5 and 6, sale 2 scans 7, 8 and
    // 9, and sale 70 ends at 213.
    for (let line = 1; line <= LINES; line += 1) await scanLine(terminal, line, sale * LINES + line)
    const time = await payInCash(terminal)
    if (sale > WARM_UP_SALES) {
      times.push(time)
      // The document is looked for before the reading pause and the closing Enter. Later on, a
      // slow write would have had time to finish and `stored` would prove nothing.
      const { idDocument } = await terminal.state('SceneSale')
      const documents = await terminal.rows('document')
      if (documents.some(({ iddocument }) => iddocument === idDocument)) stored += 1
    }
    await sleep(READING_MS)
    // Leaves the change and waits for the next sale to be ready; otherwise the next scan could
    // reach a screen that does not take products.
    await terminal.press('Enter')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  }
  const writes = await terminal.evaluate(measureWrites, SALES)
  return [
    {
      name: 'último pagamento até o troco pintado (mediana)',
      measured: `${inMs(median(times))}; gravadas antes: ${stored} de ${SALES}`,
      limit: `${inMs(median(writes))} uma gravação no disco`,
      goal: `< ${GOAL_MS} ms`,
      isMet: median(times) < GOAL_MS && stored === SALES,
    },
    {
      name: 'o mesmo (95 de 100)',
      measured: inMs(percentile(times, 95)),
      limit: `${inMs(percentile(writes, 95))} uma gravação no disco`,
      goal: `< ${GOAL_95_MS} ms`,
      isMet: percentile(times, 95) < GOAL_95_MS,
    },
  ]
}

/** Pays the open sale with R$ 100,00. Answers the time from the last Enter to the painted change. */
export async function payInCash(terminal: Terminal): Promise<number> {
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  // The digits are typed without a separator, the last two being cents: 10000 is 100,00.
  await terminal.type('10000')
  return timeToPaint(terminal, () => terminal.press('Enter'), 'change')
}

/** Runs in the page: one small record, until the disk has it. */
async function measureWrites(samples: number): Promise<number[]> {
  const opening = indexedDB.open('bench')
  opening.onupgradeneeded = () => opening.result.createObjectStore('sale', { keyPath: 'id' })
  const database = await new Promise<IDBDatabase>((resolve, reject) => {
    opening.onsuccess = () => resolve(opening.result)
    opening.onerror = () => reject(opening.error)
  })
  const times: number[] = []
  for (let id = 0; id < samples; id += 1) {
    const start = performance.now()
    await new Promise<void>((resolve, reject) => {
      // With strict durability the browser reports completion only after it has asked for the data
      // to be flushed to the disk, so this is a floor for a stored sale.
      const writing = database.transaction('sale', 'readwrite', { durability: 'strict' })
      writing.objectStore('sale').put({ id, total: 10 })
      writing.oncomplete = () => resolve()
      writing.onabort = () => reject(writing.error)
    })
    times.push(performance.now() - start)
  }
  // An open connection would hold up the deletion that follows.
  database.close()
  indexedDB.deleteDatabase('bench')
  return times
}
