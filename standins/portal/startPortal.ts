import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { Refusal } from './answer'
import { answerDevice } from './answerDevice'
import { answerLookup } from './answerLookup'
import { createControls, type PortalControls } from './controls'
import { answerPicture } from './demo/pictures'
import type { ResetOptions } from './demo/store'
import { keepState } from './keepState'
import { PortalState } from './PortalState'
import type { Row } from './tables'

export type PortalOptions = ResetOptions & {
  /** A free one when absent. */
  port?: number
  /** Keeps what the terminals did in this file, so that they are known at the next start. */
  file?: string
  /** What the store's terminals are set to besides: `{ printer: printer.settings(), tef: card.settings() }`. */
  settings?: Record<string, Row>
}

export type Portal = PortalControls & {
  /** The base address; the device API lies below it in /api/device/. */
  url: string
  /** What a terminal checks the signatures of diagnostic commands against (PEM). */
  diagnosticKey: string
  close(): Promise<void>
}

/** Starts a back office on this machine, with the demo store in it. */
export async function startPortal(options: PortalOptions = {}): Promise<Portal> {
  const state = new PortalState()
  const controls = createControls(state)
  const sockets = new Set<Socket>()

  const server = createServer((request, response) => {
    route(state, request, response).catch(error => {
      // The terminal went down while it was sending.
      if (request.destroyed && !request.complete) return
      const status = error instanceof Refusal ? error.status : 500
      if (status === 500) console.error('[PORTAL]', error)
      if (!response.headersSent) response.writeHead(status)
      response.end()
    })
  })
  server.on('connection', socket => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(options.port ?? 0, '127.0.0.1', resolve)
  })

  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  state.url = url
  state.besides = options.settings ?? {}
  state.reset(options)
  const saveLast = options.file ? keepState(state, options.file) : () => {}

  return {
    ...controls,
    url,
    diagnosticKey: state.diagnosticKeys.publicKey.export({ type: 'spki', format: 'pem' }).toString(),
    close: () =>
      new Promise(resolve => {
        saveLast()
        server.close(() => resolve())
        for (const socket of sockets) socket.destroy()
      }),
  }
}

async function route(state: PortalState, request: IncomingMessage, response: ServerResponse): Promise<void> {
  // A browser repeats by itself what broke off on a used connection; each request gets a new one.
  response.setHeader('Connection', 'close')
  const address = new URL(request.url ?? '/', 'http://portal')
  if (address.pathname.startsWith('/api/device/')) return answerDevice(state, address, request, response)
  if (/^\/(relay|v1|ws)\//.test(address.pathname)) return answerLookup(state, address, request, response)
  if (address.pathname.startsWith('/pictures/')) return answerPicture(address, response)
  response.writeHead(404).end()
}
