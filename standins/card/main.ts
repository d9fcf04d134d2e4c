import { parseArgs } from 'node:util'
import { startCardTerminal } from './index'

/** `tsx standins/card/main.ts --port 4300`: a card machine in a process of its own. */
const { values } = parseArgs({ options: { port: { type: 'string' } } })
const card = await startCardTerminal({ port: values.port ? Number(values.port) : undefined, delayMs: 1500 })
console.log(card.url)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => card.close().then(() => process.exit(0)))
}
