import { approveCharge, type ChargeRequest } from './approveCharge'

/** One thing the card machine did: a charge, its reversal, or the end of the charges it held open. */
export type CardOperation = {
  operation: 'charge' | 'reverse' | 'finalize'
  request: Record<string, unknown>
  /** What became of it; a lost one was done, but the terminal never heard of it. */
  outcome: 'approved' | 'refused' | 'lost'
  result: Record<string, unknown>
}

/** How the machine treats the next operation of a kind. */
export type CardBehaviour = {
  /** A charge when absent. */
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

type Charge = { card_nsu: string; value: number; coupon: string | null; state: 'held' | 'charged' | 'undone' }

/** The card machine itself: what it charged, what it holds open, and how it was told to behave. */
export function createCardMachine(usualDelayMs = 0) {
  const charges = new Map<string, Charge>()
  const operations: CardOperation[] = []
  let behaviours: CardBehaviour[] = []

  const findHeld = () => [...charges.values()].filter(({ state }) => state === 'held')

  function takeBehaviour(operation: CardOperation['operation']): CardBehaviour {
    const next = behaviours.find(behaviour => (behaviour.operation ?? 'charge') === operation)
    behaviours = behaviours.filter(behaviour => behaviour !== next)
    return next ?? {}
  }

  function charge(request: ChargeRequest, changes: Record<string, unknown> = {}) {
    const result = { ...approveCharge(request, charges.size + 1), ...changes }
    const { value, coupon } = request
    charges.set(result.card_nsu, { card_nsu: result.card_nsu, value, coupon, state: coupon ? 'held' : 'charged' })
    return result
  }

  function reverse({ card_nsu }: { card_nsu: string }) {
    const known = charges.get(card_nsu)
    if (!known || known.state === 'undone') throw new Error('Transação não encontrada na maquininha.')
    known.state = 'undone'
    const receipt = `REDE MODELO\nESTORNO\nNSU ${card_nsu}\nVALOR: R$ ${known.value.toFixed(2).replace('.', ',')}`
    return { customer_print: receipt, store_print: receipt }
  }

  /** Ends the held charges: those named are confirmed, the others undone. */
  function finalize({ confirm }: { confirm: string[] | 'all' }) {
    const held = findHeld()
    for (const known of held) {
      known.state = confirm === 'all' || confirm.includes(known.card_nsu) ? 'charged' : 'undone'
    }
    return { undone: held.filter(({ state }) => state === 'undone').map(({ card_nsu }) => card_nsu) }
  }

  const perform = (operation: CardOperation['operation'], request: never, changes?: Record<string, unknown>) => {
    switch (operation) {
      case 'charge':
        return charge(request, changes)
      case 'reverse':
        return reverse(request)
      case 'finalize':
        return finalize(request)
    }
  }

  return {
    async run(operation: CardOperation['operation'], request: Record<string, unknown>): Promise<CardOperation> {
      const { message, code, result: changes, delayMs = usualDelayMs, lose } = takeBehaviour(operation)
      if (delayMs) await new Promise(resolve => setTimeout(resolve, delayMs))
      const done: CardOperation = { operation, request, outcome: lose ? 'lost' : 'approved', result: {} }
      try {
        if (message !== undefined) throw new Error(message)
        done.result = perform(operation, request as never, changes)
      } catch (error) {
        done.outcome = 'refused'
        done.result = { message: error instanceof Error ? error.message : String(error), ...(code && { code }) }
      }
      operations.push(done)
      return done
    },
    next(behaviour: CardBehaviour) {
      behaviours.push(behaviour)
    },
    operations: () => structuredClone(operations),
    held: () => findHeld().map(({ card_nsu, value, coupon }) => ({ card_nsu, value, CupomFiscal: coupon })),
    /** What the customers paid in the end, in reais. */
    charged() {
      const paid = [...charges.values()].filter(({ state }) => state === 'charged')
      return Math.round(paid.reduce((sum, { value }) => sum + value, 0) * 100) / 100
    },
  }
}
