import { type AddressInfo, createServer, type Socket } from 'node:net'
import { decodePrintout, type Printout } from './decodePrintout'

export type PrintJob = Printout & { bytes: Buffer; received: Date }

export type PrinterOptions = {
  /** A free one when absent; printers listen on 9100. */
  port?: number
  /** Hears of each finished job. */
  onJob?: (job: PrintJob) => void
}

export type Printer = {
  port: number
  /** What the terminal's settings name as the printer's address. */
  address: string
  /** Settings of the section `printer` that lead a terminal here. */
  settings(): { active: true; model: 'escpos'; connection: 'network'; address: string }
  /** The finished jobs, oldest first; with a count it waits until so many came, at most 10 s. */
  jobs(count?: number): Promise<PrintJob[]>
  /** Connections turned away because another job was being printed. */
  refused(): number
  clear(): void
  close(): Promise<void>
}

const PATIENCE_MS = 10_000

/** A network printer: it takes one connection at a time, and each connection is one job. */
export async function startPrinter(options: PrinterOptions = {}): Promise<Printer> {
  let jobs: PrintJob[] = []
  let refused = 0
  const sockets = new Set<Socket>()

  const server = createServer(socket => {
    const chunks: Buffer[] = []
    sockets.add(socket)
    socket.on('data', chunk => chunks.push(chunk))
    socket.on('error', () => socket.destroy()) // what came until then is still on the paper
    socket.on('close', () => {
      sockets.delete(socket)
      const bytes = Buffer.concat(chunks)
      if (bytes.length === 0) return
      const job = { bytes, received: new Date(), ...decodePrintout(bytes) }
      jobs.push(job)
      options.onJob?.(job)
    })
  })
  server.maxConnections = 1
  server.on('drop', () => {
    refused += 1
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(options.port ?? 0, '127.0.0.1', resolve)
  })
  const { port } = server.address() as AddressInfo
  const address = `127.0.0.1:${port}`

  return {
    port,
    address,
    settings: () => ({ active: true, model: 'escpos', connection: 'network', address }),
    async jobs(count = 0) {
      const deadline = performance.now() + PATIENCE_MS
      while (jobs.length < count && performance.now() < deadline) await new Promise(resolve => setTimeout(resolve, 20))
      return [...jobs]
    },
    refused: () => refused,
    clear() {
      jobs = []
    },
    close: () =>
      new Promise(resolve => {
        server.close(() => resolve())
        for (const socket of sockets) socket.destroy()
      }),
  }
}
