import { createConnection, type Socket } from 'node:net'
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

/** A laptop in the store's network: so many connections, and a byte on each of them this often. */
const STRANGERS = 2000
const STRANGER_BYTE_MS = 200
const STRANGER_REST_MS = 5000

/** Price checkers ask all over a large catalogue while the counter scans and a stranger floods their server. */
export async function measurePriceCheckers(products: number, tell: (figures: Figure[]) => void): Promise<void> {
  const port = await findFreePort()
  const settings = { priceCheckerTerminal: { serverActive: true, port } }
  const terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', operator: null, products, settings })
  const devices: PriceChecker[] = []
  let stopStrangers = () => {}
  try {
    await waitForCatalogue(terminal, products)
    await terminal.quit()
    // The supervisor: she may cancel a sale without asking anybody.
    await terminal.start({ operator: 'sup' })
    stopStrangers = holdConnections(port)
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
    stopStrangers()
    for (const device of devices) device.close()
    await terminal.close()
  }
}

/**
 * Floods the server with connections, until the answered function is called. One that is turned away comes back after a
 * rest.
 */
function holdConnections(port: number): () => void {
  const strangers = new Set<Socket>()
  const end = new AbortController()
  const hold = () => {
    if (end.signal.aborted) return
    const socket = createConnection({ port, host: '127.0.0.1', localAddress: '127.0.0.2', noDelay: true })
    strangers.add(socket)
    socket.on('error', () => {})
    socket.on('close', () => {
      strangers.delete(socket)
      setTimeout(hold, STRANGER_REST_MS)
    })
  }
  for (let count = 0; count < STRANGERS; count += 1) hold()
  const timer = setInterval(() => {
    for (const socket of strangers) if (!socket.pending) socket.write('7')
  }, STRANGER_BYTE_MS)
  return () => {
    end.abort()
    clearInterval(timer)
    for (const socket of strangers) socket.destroy()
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
