/** One weighing at the self-service scale. */
export interface WeighingState {
  phase: 'idle' | 'weighing' | 'printing' | 'printed' | 'error'
  /** The last gross reading. */
  lastGrams: number | null
  stableCount: number
  /** The gross weight of the plate that was given the last ticket. */
  ticketGrams: number | null
  /** True exactly once, when printing must start. */
  print: boolean
}

export const INITIAL_WEIGHING: WeighingState = {
  phase: 'idle',
  lastGrams: null,
  stableCount: 0,
  ticketGrams: null,
  print: false,
}

const STABLE_READINGS = 2
const STABLE_GRAMS = 2
/** A plate that somebody touches, or that steams, remains the same one. */
const SAME_PLATE_GRAMS = 20

/** Follows the gross readings: prints once the plate stands still, then waits until it is gone or another is there. */
export function nextWeighingState(
  state: WeighingState,
  { grossGrams, tareGrams, minNetGrams }: { grossGrams: number; tareGrams: number; minNetGrams: number },
): WeighingState {
  if (state.phase === 'printing') return state.print ? { ...state, print: false } : state
  if (!(grossGrams - tareGrams >= minNetGrams)) return INITIAL_WEIGHING
  const { ticketGrams } = state
  const hasTicket = state.phase === 'printed' || state.phase === 'error'
  if (hasTicket && ticketGrams !== null && Math.abs(grossGrams - ticketGrams) <= SAME_PLATE_GRAMS) {
    return { ...state, lastGrams: null }
  }

  const isSteady = state.lastGrams !== null && Math.abs(grossGrams - state.lastGrams) <= STABLE_GRAMS
  const stableCount = isSteady ? state.stableCount + 1 : 1
  if (stableCount >= STABLE_READINGS) {
    return { phase: 'printing', lastGrams: grossGrams, stableCount, ticketGrams: grossGrams, print: true }
  }
  // Quick hands swap two plates without leaving the scale empty: the ticket stays in sight until the next one is due.
  return { ...state, phase: hasTicket ? state.phase : 'weighing', lastGrams: grossGrams, stableCount }
}
