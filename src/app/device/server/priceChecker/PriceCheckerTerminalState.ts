export interface PriceCheckerTerminal {
  id: string
  address: string
  /** The text with which the device identified itself. */
  model: string | null
}

/** What the settings show of the price checkers' server. */
export interface PriceCheckerTerminalState {
  listening: boolean
  port: number | null
  terminals: readonly PriceCheckerTerminal[]
  lastCode: string | null
  /** The `id` of the device that asked for `lastCode`. */
  lastTerminal: string | null
  error: string | null
}

type Listener = (state: PriceCheckerTerminalState) => void

// Outside the store: every query of every device changes it, and the counter has no use for that.
const status: { state: PriceCheckerTerminalState; listeners: Set<Listener> } = {
  state: { listening: false, port: null, terminals: [], lastCode: null, lastTerminal: null, error: null },
  listeners: new Set(),
}

export function getPriceCheckerTerminalState(): PriceCheckerTerminalState {
  return status.state
}

export function updatePriceCheckerTerminalState(fields: Partial<PriceCheckerTerminalState>): void {
  status.state = { ...status.state, ...fields }
  for (const listener of status.listeners) listener(status.state)
}

/** Answers the function that removes the listener. */
export function subscribePriceCheckerTerminalState(listener: Listener): () => void {
  status.listeners.add(listener)
  return () => status.listeners.delete(listener)
}
