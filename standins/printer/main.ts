import { parseArgs } from 'node:util'
import { startPrinter } from './index'

/** `tsx standins/printer/main.ts --port 9100`: shows on the console what a printer would print. */
const { values } = parseArgs({ options: { port: { type: 'string' } } })
const printer = await startPrinter({
  port: values.port ? Number(values.port) : undefined,
  onJob: job => console.log(`\n${job.lines.join('\n')}`),
})
console.log(printer.address)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => printer.close().then(() => process.exit(0)))
}
