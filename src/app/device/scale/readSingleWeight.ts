import type { SerialPortHandle, SerialPortOptions } from '@shell/channels'
import { onShellMessage, requestShell } from '@/core/shell'
import { toHex } from '@/device/toHex'
import { parseScaleWeight } from './parseScaleWeight'
import { traceScale } from './traceScale'

declare global {
  /** Set in the console by the support: further options of the scale's serial port. */
  var _balanceConfig: Partial<SerialPortOptions> | undefined
}

const ENQ = '\x05'
const REQUEST_EVERY_MS = 250
const MAX_RECEIVED_LENGTH = 2500
const READ_FAILURE = 'Erro ao ler o peso da balança.'

export interface ScaleLine {
  port: string
  baudRate: number | string
  protocol: string
  /** For one reading. */
  timeoutMs: number
  acceptZero: boolean
}

/** Ends when the last reading has given its port back; the next one opens behind it. */
const lastPort: { returned: Promise<unknown> } = { returned: Promise.resolve() }

const isOnDemand = ({ protocol }: ScaleLine) => protocol === 'demand' || protocol === 'prt4'

/** Opens the port, waits for one weight in the scale's own measure and closes the port again; null when cancelled. */
export async function readSingleWeight(line: ScaleLine, cancellation: AbortSignal): Promise<number | null> {
  const options = {
    path: line.port,
    baudRate: Number.parseInt(String(line.baudRate), 10),
    ...globalThis._balanceConfig,
  }
  traceScale('Abrindo a porta', options)
  const opening = lastPort.returned.then(() => requestShell('serial_open', options))
  const reading = new AbortController()
  try {
    return await new Promise<number | null>((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error(describeTimeout(line))), line.timeoutMs)
      reading.signal.addEventListener('abort', () => clearTimeout(timer))
      cancellation.addEventListener('abort', () => resolve(null), { signal: reading.signal })
      opening.then(
        port => {
          if (!reading.signal.aborted) listenForWeight(port, line, reading.signal).then(resolve, reject)
        },
        cause => reject(new Error('Erro ao conectar com a balança.', { cause })),
      )
    })
  } finally {
    reading.abort()
    lastPort.returned = opening
      .then(port => requestShell('serial_close', { port }))
      .catch(error => traceScale('Erro na porta', error))
  }
}

/** Listens, and asks a scale that waits to be asked, until `end` is aborted. */
function listenForWeight(handle: SerialPortHandle, line: ScaleLine, end: AbortSignal): Promise<number> {
  return new Promise((resolve, reject) => {
    let received = ''
    const stopData = onShellMessage('serial_data', ({ port, bytes }) => {
      if (port !== handle) return
      received += bytes
      const { weight, isSpent } = parseScaleWeight(received, line.protocol)
      traceScale('Recebido', bytes, toHex(bytes), 'peso', weight)
      if (isSpent) received = ''
      if (weight !== null && (weight > 0 || line.acceptZero)) resolve(weight)
      else if (received.length > MAX_RECEIVED_LENGTH) reject(new Error(READ_FAILURE))
    })
    const stopClosed = onShellMessage('serial_closed', ({ port, error }) => {
      // The cable was pulled.
      if (port === handle) reject(new Error(READ_FAILURE, { cause: error }))
    })
    const ask = () => {
      traceScale('Pedindo o peso')
      requestShell('serial_write', { port: handle, bytes: ENQ }).catch(error => traceScale('Erro na porta', error))
    }
    const requests = isOnDemand(line) ? setInterval(ask, REQUEST_EVERY_MS) : undefined
    if (isOnDemand(line)) ask()
    end.addEventListener('abort', () => {
      stopData()
      stopClosed()
      clearInterval(requests)
    })
  })
}

function describeTimeout(line: ScaleLine): string {
  const mode = isOnDemand(line) ? 'Demanda' : 'Contínuo'
  return `Tempo limite esgotado.\nVerifique se a balança está conectada e configurada com o modo de leitura "${mode}".`
}
