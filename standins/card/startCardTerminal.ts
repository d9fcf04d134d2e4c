import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { approveCharge, type CardResult, type ChargeRequest } from './approveCharge'

/** One thing the card machine did: a charge, its reversal, or the end of the charges it held open. */
export type CardOperation = {
  operation: 'charge' | 'reverse' | 'finalize'
  request: Record<string, unknown>
  /** What became of it. */
  outcome: 'approved' | 'refused' | 'lost'
  result: Record<string, unknown>
}

/** How the machine treats the next operation of a kind. */
export type CardBehaviour = {
  operation?: CardOperation['operation']
  /** Refuses with this text. */
  message?: string
  /** The client's code of the refusal, as "PIX_TRANSACTION_CANCELLED". */
  code?: string
  /** Changes fields of an approved charge, as `card_institution_name`. */
  result?: Record<string, unknown>
  /** The customer takes so long. */
  delayMs?: number
  /** It is done, but the terminal never hears of it. */
  lose?: boolean
}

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
  next(behaviour: CardBehaviour): void
  /** All that was asked of it, oldest first. */
  operations(): CardOperation[]
  /** NSUs of the charges that wait for the terminal's word. */
  held(): string[]
  /** What the customers' cards were charged in the end, in reais. */
  charged(): number
  close(): Promise<void>
}

type Charge = { value: number; coupon: string | null; state: 'held' | 'charged' | 'undone' }

/** A card machine for demo and tests: it approves, and refuses when told so. */
export async function startCardTerminal(options: CardTerminalOptions = {}): Promise<CardTerminal> {
  const charges = new Map<string, Charge>()
  const operations: CardOperation[] = []
  let behaviours: CardBehaviour[] = []

  const takeBehaviour = (operation: CardOperation['operation']): CardBehaviour => {
    const next = behaviours.find(behaviour => (behaviour.operation ?? 'charge') === operation)
    behaviours = behaviours.filter(behaviour => behaviour !== next)
    return next ?? {}
  }

  const perform = {
    charge(request: ChargeRequest, changes: Record<string, unknown> = {}): CardResult {
      const result = { ...approveCharge(request, charges.size + 1), ...changes }
      const { value, coupon } = request
      charges.set(result.card_nsu, { value, coupon, state: coupon ? 'held' : 'charged' })
      return result
    },
    reverse({ card_nsu }: { card_nsu: string }) {
      const charge = charges.get(card_nsu)
      if (!charge || charge.state === 'undone') throw new Error('Transação não encontrada na maquininha.')
      charge.state = 'undone'
      const print = `REDE MODELO\nESTORNO\nNSU ${card_nsu}\nVALOR: R$ ${charge.value.toFixed(2).replace('.', ',')}`
      return { customer_print: print, store_print: print }
    },
    /** Ends the held charges: those named are confirmed, the others undone. */
    finalize({ confirm }: { confirm: string[] | 'all' }) {
      const held = [...charges].filter(([, charge]) => charge.state === 'held')
      for (const [nsu, charge] of held) charge.state = confirm === 'all' || confirm.includes(nsu) ? 'charged' : 'undone'
      return { undone: held.filter(([, charge]) => charge.state === 'undone').map(([nsu]) => nsu) }
    },
  }

  const server = createServer((request, response) => {
    answer(request, response).catch(error => {
      console.error('[CARD]', error)
      response.destroy()
    })
  })

  async function answer(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    response.setHeader('Access-Control-Allow-Origin', incoming.headers.origin ?? '*')
    response.setHeader('Access-Control-Allow-Headers', 'Content-Type')
    response.setHeader('Connection', 'close')
    if (incoming.method === 'OPTIONS') {
      response.writeHead(204).end()
      return
    }
    const send = (status: number, body: object) =>
      response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body))
    if (incoming.method === 'GET' && incoming.url === '/held') {
      send(200, {
        held: heldCharges().map(([card_nsu, { value, coupon }]) => ({ card_nsu, value, CupomFiscal: coupon })),
      })
      return
    }
    const operation = incoming.url?.slice(1) as CardOperation['operation']
    if (incoming.method !== 'POST' || !(operation in perform)) {
      send(404, { message: 'Operação desconhecida.' })
      return
    }

    const request = JSON.parse(await readText(incoming))
    const { message, code, result: changes, delayMs = options.delayMs, lose } = takeBehaviour(operation)
    if (delayMs) await new Promise(resolve => setTimeout(resolve, delayMs))
    let result: Record<string, unknown>
    try {
      if (message !== undefined) throw new Error(message)
      result = operation === 'charge' ? perform.charge(request, changes) : perform[operation](request)
    } catch (error) {
      result = { message: error instanceof Error ? error.message : String(error), ...(code && { code }) }
      operations.push({ operation, request, outcome: 'refused', result })
      send(422, result)
      return
    }
    operations.push({ operation, request, outcome: lose ? 'lost' : 'approved', result })
    if (lose) response.destroy()
    else send(200, result)
  }

  const heldCharges = () => [...charges].filter(([, charge]) => charge.state === 'held')

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(options.port ?? 0, '127.0.0.1', resolve)
  })
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  return {
    url,
    settings: (model = 'sitef') => ({ active: true, model, simulatorAddress: url }),
    next: behaviour => {
      behaviours.push(behaviour)
    },
    operations: () => structuredClone(operations),
    held: () => heldCharges().map(([nsu]) => nsu),
    charged: () =>
      Math.round(
        [...charges.values()].reduce((sum, { value, state }) => sum + (state === 'charged' ? value : 0), 0) * 100,
      ) / 100,
    close: () =>
      new Promise(resolve => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}

async function readText(request: IncomingMessage): Promise<string> {
  let text = ''
  for await (const chunk of request) text += chunk
  return text
}
