import { constants } from 'node:fs'
import { type FileHandle, open } from 'node:fs/promises'
import path from 'node:path'
import type { ShellAnswers } from '../answers'
import type { Environment } from '../environment'
import { askChild, startChild } from '../process/childScript'
import { connect } from './networkAnswers'
import { printPage } from './printPage'

const NETWORK_PORT = 9100
const STUCK_MS = 30_000
const FAREWELL_MS = 2_000
const SPOOLER_LIMIT_MS = 30_000
const PORT_NAME = /^(com|lpt)\d+$/i
const SHARE_PATH = /^\\\\[\p{L}\p{N}_ .$-]+\\[\p{L}\p{N}_ .$-]+$/u

type PrinterAnswers = Pick<ShellAnswers, 'print_raw' | 'print_page'>

/** Printouts for the printers of this machine and its network: one job at a time each, in the order of the calls. */
export function answerPrinters(environment: Environment, browser: string): PrinterAnswers {
  const queues = new Map<string, Promise<void>>()

  const queue = (printer: string, print: () => Promise<void>): Promise<void> => {
    const job = (queues.get(printer) ?? Promise.resolve()).then(print)
    const done = job
      .catch(() => {}) // told to whoever asked for it
      .then(() => {
        if (queues.get(printer) === done) queues.delete(printer)
      })
    queues.set(printer, done)
    return job
  }

  return {
    print_page: ({ printer, html }) =>
      queue(`system ${printer.toLowerCase()}`, () => printPage(browser, printer, html)),

    print_raw: ({ connection, address, bytes }) => {
      const content = Buffer.from(bytes, 'latin1')
      return queue(`${connection} ${address.toLowerCase()}`, () => {
        switch (connection) {
          case 'network':
            return printOnNetwork(address, content)
          case 'system':
            return printOnSystem(address, bytes)
          case 'localport':
            return printOnPort(environment, address, content)
          default:
            throw new Error(`Conexão de impressora desconhecida: ${connection satisfies never}`)
        }
      })
    },
  }
}

/** Completes when the printer has taken all of it: the next job may find a printer that takes one connection. */
async function printOnNetwork(address: string, content: Buffer): Promise<void> {
  const [host = '', port] = address.replace(/^tcp:\/\//, '').split(':')
  const socket = await connect(host, port ? Number(port) : NETWORK_PORT)
  await new Promise<void>((resolve, reject) => {
    const giveUp = () => socket.destroy(new Error(`A impressora ${address} parou de receber.`))
    socket.setTimeout(STUCK_MS, giveUp)
    socket.once('error', reject)
    socket.once('close', () => resolve())
    socket.resume()
    // Some printers never close their side.
    socket.end(content, () => setTimeout(() => socket.destroy(), FAREWELL_MS))
  })
}

async function printOnSystem(printer: string, bytes: string): Promise<void> {
  const answer = await askChild(startChild('systemPrinter'), { printer, bytes }, SPOOLER_LIMIT_MS)
  const { ok, error } = answer as { ok: boolean; error?: string }
  if (!ok) throw new Error(error)
}

/** Writes to the port as to a file, by its path: no command line ever sees the name. */
async function printOnPort(environment: Environment, name: string, content: Buffer): Promise<void> {
  const port = await openPort(environment, name.replaceAll('/', '\\'))
  try {
    await port.writeFile(content)
  } finally {
    await port.close()
  }
}

function openPort({ driveFolder }: Environment, name: string): Promise<FileHandle> {
  const port = name.replace(/^\\\\\.\\/, '')
  if (PORT_NAME.test(port)) {
    const device = driveFolder === null ? `\\\\.\\${port}` : path.join(driveFolder, port.toLowerCase())
    // Never created: a port that is missing is a failed print, not a new file.
    return open(device, constants.O_WRONLY)
  }
  // Only Windows knows shares by such names; the printer takes each job as a new file.
  if (driveFolder === null && port === name && SHARE_PATH.test(name)) return open(name, 'w')
  throw new Error(`Porta de impressora inválida: ${name}`)
}
