import { parseArgs } from 'node:util'
import { startPortal } from './index'

/** `tsx standins/portal/main.ts --port 4100 --products 1000`: a Portal in a process of its own. */
const { values } = parseArgs({
  options: { port: { type: 'string' }, products: { type: 'string' }, file: { type: 'string' } },
})
const portal = await startPortal({
  port: values.port ? Number(values.port) : undefined,
  file: values.file,
  products: values.products ? Number(values.products) : undefined,
})
// The first line is the address, for whoever started this process.
console.log(portal.url)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => portal.close().then(() => process.exit(0)))
}
