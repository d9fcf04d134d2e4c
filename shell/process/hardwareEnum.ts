import { answerParent } from './childScript'
import { requireNative } from './functions'
import { listPrinters } from './spooler'

/** A throw-away process that lists serial ports or printers: some drivers crash or hang while they are asked. */
async function list(kind: string | undefined): Promise<unknown[]> {
  switch (kind) {
    case 'serial': {
      const { SerialPort } = requireNative<typeof import('serialport')>('serialport')
      const ports: { path: string; friendlyName?: string }[] = await SerialPort.list()
      return ports.map(({ path, friendlyName }) => ({ path, friendlyName }))
    }
    case 'printers':
      return listPrinters()
    default:
      return []
  }
}

list(process.argv[2]).then(
  data => answerParent({ ok: true, data }),
  () => answerParent({ ok: false, data: [] }),
)
