import { setTimeout as sleep } from 'node:timers/promises'
import { findFreePort } from '../standins/findFreePort'
import { eanCode } from '../standins/portal/demo/eanCode'
import { connectPriceChecker, type PriceChecker } from '../standins/priceChecker/connectPriceChecker'
import { openTerminal } from '../test/terminal'
import { measureScan } from './measureScan'
import { type Figure, inMs, median, percentile } from './statistics'
import { waitForCatalogue } from './waitForCatalogue'

const DEVICES = 30
const ASK_EVERY_MS = 1000
const GOAL_MS = 50
/** Products lie this far from each other, so that each query meets one that was never read. */
const STRIDE = 7919

/** Price checkers ask all over a large catalogue while the counter scans. */
export async function measurePriceCheckers(products: number, tell: (figures: Figure[]) => void): Promise<void> {
  const port = await findFreePort()
  const settings = { priceCheckerTerminal: { serverActive: true, port } }
  const terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', operator: null, products, settings })
  const devices: PriceChecker[] = []
  try {
    await waitForCatalogue(terminal, products)
    await terminal.quit()
    // The supervisor: she may cancel a sale without asking anybody.
    await terminal.start({ operator: 'sup' })
    while (devices.length < DEVICES) devices.push(await connectPriceChecker(port))

    let asked = 0
    const nextCode = () => {
      asked += 1
      return eanCode(String(789000000001 + ((asked * STRIDE) % products)))
    }
    const scanning = new AbortController()
    const [answers, scans] = await Promise.all([
      Promise.all(devices.map((device, place) => keepAsking(device, place, nextCode, scanning.signal))),
      measureScan(terminal, products).finally(() => scanning.abort()),
    ])
    const times = answers.flat()
    tell([
      {
        name: `resposta a ${DEVICES} terminais de consulta (95 de 100)`,
        measured: inMs(percentile(times, 95)),
        limit: `mediana ${inMs(median(times))} em ${times.length} consultas`,
        goal: `< ${GOAL_MS} ms`,
        isMet: percentile(times, 95) < GOAL_MS,
      },
      ...scans.map(figure => ({ ...figure, name: `durante as consultas: ${figure.name}` })),
    ])
  } finally {
    for (const device of devices) device.close()
    await terminal.close()
  }
}

/** Answers how long each reply took. */
async function keepAsking(device: PriceChecker, place: number, nextCode: () => string, end: AbortSignal) {
  await device.read()
  await device.ask('#tc506#')
  await sleep((place * ASK_EVERY_MS) / DEVICES)
  const times: number[] = []
  while (!end.aborted) {
    const code = nextCode()
    const start = performance.now()
    // The second "#" ends the message; without it the protocol has the terminal wait 80 ms for more.
    const reply = await device.ask(`#${code}#`)
    const time = performance.now() - start
    if (!reply.includes('|')) throw new Error(`O código ${code} foi respondido com "${reply}".`)
    times.push(time)
    await sleep(Math.max(0, ASK_EVERY_MS - time))
  }
  return times
}
