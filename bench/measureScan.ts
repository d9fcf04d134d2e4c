import { eanCode } from '../standins/portal/demo/eanCode'
import { typeAtOnce } from '../test/operator/keys'
import type { Terminal } from '../test/terminal'
import { measureFrame, type Sight, timeToPaint } from './paintClock'
import { type Figure, inMs, inTimes, median, percentile } from './statistics'

const WARM_UP_LINES = 30
const FIRST_LINES = 20
const LONG_SALE = 300
const SAMPLES = 100
/** Products lie this far from each other, so that each scan meets one that was never read. */
const STRIDE = 137

/** The scanner's Enter until its line is painted, at the beginning of a sale and in a long one. */
export async function measureScan(terminal: Terminal, products: number): Promise<Figure[]> {
  let scanned = 0
  const scanNext = (line: number) => {
    scanned += 1
    return scanLine(terminal, line, 1 + ((scanned * STRIDE) % products))
  }
  for (let line = 1; line <= WARM_UP_LINES; line += 1) await scanNext(line)
  await cancelSale(terminal)

  const frame = await terminal.evaluate(measureFrame)
  const repaints = await measureRepaints(terminal)
  const lookUps = await terminal.evaluate(measureLookUps, SAMPLES)

  const times: number[] = []
  for (let line = 1; line <= LONG_SALE + SAMPLES; line += 1) times.push(await scanNext(line))
  await cancelSale(terminal)
  const first = median(times.slice(0, FIRST_LINES))
  const long = times.slice(LONG_SALE)
  const describeLimit = (share: number) =>
    `${inMs(percentile(repaints, share))} repintura + ${inMs(percentile(lookUps, share))} consulta; quadro ${inMs(frame)}`
  return [
    {
      name: `leitura até a linha pintada, ${LONG_SALE} linhas (mediana)`,
      measured: `${inMs(median(long))} = ${(median(long) / frame).toFixed(1)} quadros`,
      limit: describeLimit(50),
      goal: '< 2 quadros',
      isMet: median(long) < 2 * frame,
    },
    {
      name: 'a mesma (99 de 100)',
      measured: `${inMs(percentile(long, 99))} = ${(percentile(long, 99) / frame).toFixed(1)} quadros`,
      limit: describeLimit(99),
      goal: '< 4 quadros',
      isMet: percentile(long, 99) < 4 * frame,
    },
    {
      name: 'a mesma, comparada às primeiras linhas da venda',
      measured: inTimes(median(long) / first),
      limit: `${inMs(first)} nas primeiras ${FIRST_LINES}`,
      goal: '≤ 1,5 ×',
      isMet: median(long) <= 1.5 * first,
    },
  ]
}

/** Answers how long the line took, from Enter to the painted picture. */
export function scanLine(terminal: Terminal, line: number, product: number, sight: Sight = 'line'): Promise<number> {
  const scan = async () => {
    await typeAtOnce(terminal.page, eanCode(String(789000000000 + product)))
    // A scanner leaves a few ms between its keys: the digits are taken before Enter comes.
    await terminal.page.keyboard.press('Enter')
  }
  return timeToPaint(terminal, scan, sight, line)
}

export async function cancelSale(terminal: Terminal): Promise<void> {
  await terminal.action('CANCEL_OPEN_SALE')
  await terminal.reachStatus('STATUS_CONFIRMING_CURRENT_SALE_CANCELATION')
  await terminal.press('Enter')
  await terminal.reachLines(0)
}

/** A key that changes nothing, until the next picture. */
async function measureRepaints(terminal: Terminal): Promise<number[]> {
  const times: number[] = []
  for (let sample = 0; sample < SAMPLES; sample += 1) {
    times.push(await timeToPaint(terminal, () => terminal.press('Shift'), 'frame'))
  }
  return times
}

/** Runs in the page: code to product, straight from the browser's database. */
async function measureLookUps(samples: number): Promise<number[]> {
  const settle = <Result>(request: IDBRequest<Result>) =>
    new Promise<Result>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result)
      request.onerror = () => reject(request.error)
    })
  const database = await settle(indexedDB.open('quenvar'))
  const codes = database.transaction('productcode').objectStore('productcode')
  const keys = await settle(codes.index('code').getAllKeys(null, samples * 50))
  const rows = await Promise.all(
    keys
      .filter((_, place) => place % 50 === 0)
      .map(key => settle(database.transaction('productcode').objectStore('productcode').get(key))),
  )
  const times: number[] = []
  for (const { code } of rows) {
    const start = performance.now()
    const stores = database.transaction(['productcode', 'product'])
    const found = await settle(stores.objectStore('productcode').index('code').get(code))
    await settle(stores.objectStore('product').get(found.idproduct))
    times.push(performance.now() - start)
  }
  database.close()
  return times
}
