import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type CardBehaviour, type CardOperation, createCardMachine } from './createCardMachine'
import { createPinPad } from './createPinPad'

export type CardTerminalOptions = {
  /** A free one when absent. */
  port?: number
  /** How long a customer takes with the card. */
  delayMs?: number
}

export type CardTerminal = {
  url: string
  /** Settings of the section `tef` that lead a terminal here. */
  settings(model?: string): { active: true; model: string; simulatorAddress: string }
  /** How the next operation of a kind is treated; the machine approves what it is not told to refuse. */
  next(behaviour: CardBehaviour): void
  /** All that was asked of it, oldest first. */
  operations(): CardOperation[]
  /** NSUs of the charges that wait for the terminal's word. */
  held(): string[]
  /** What the customers paid in the end, in reais. */
  charged(): number
  /** Where the customer types his CPF, or the PIN of his account. */
  pinPad: Pick<PinPad, 'asked' | 'type'>
  close(): Promise<void>
}

type Machine = ReturnType<typeof createCardMachine>
type PinPad = ReturnType<typeof createPinPad>

/** A card machine for demo and tests, reached over HTTP. */
export async function startCardTerminal({ port = 0, delayMs }: CardTerminalOptions = {}): Promise<CardTerminal> {
  const machine = createCardMachine(delayMs)
  const pinPad = createPinPad()
  const server = createServer((request, response) => {
    answer(machine, pinPad, request, response).catch(error => {
      console.error('[CARD]', error)
      response.destroy()
    })
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, '127.0.0.1', resolve)
  })
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  return {
    url,
    settings: (model = 'sitef') => ({ active: true, model, simulatorAddress: url }),
    next: machine.next,
    operations: machine.operations,
    held: () => machine.held().map(({ card_nsu }) => card_nsu),
    charged: machine.charged,
    pinPad,
    close: () =>
      new Promise(resolve => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}

async function answer(
  machine: Machine,
  pinPad: PinPad,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  response.setHeader('Access-Control-Allow-Origin', request.headers.origin ?? '*')
  response.setHeader('Access-Control-Allow-Headers', 'Content-Type')
  response.setHeader('Connection', 'close')
  const send = (status: number, body: object) =>
    response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body))

  const operation = request.url?.slice(1)
  if (request.method === 'OPTIONS') response.writeHead(204).end()
  else if (operation === 'held') send(200, { held: machine.held() })
  else if (operation === 'read') {
    const { field } = JSON.parse(await readText(request))
    response.once(
      'close',
      pinPad.ask(field, digits => send(200, { digits })),
    )
  } else if (operation === 'charge' || operation === 'reverse' || operation === 'finalize') {
    const { outcome, result } = await machine.run(operation, JSON.parse(await readText(request)))
    if (outcome === 'lost') response.destroy()
    else send(outcome === 'refused' ? 422 : 200, result)
  } else send(404, { message: 'Operação desconhecida.' })
}

async function readText(request: IncomingMessage): Promise<string> {
  let text = ''
  for await (const chunk of request) text += chunk
  return text
}
