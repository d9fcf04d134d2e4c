/** One weighing at the self-service scale. */
export interface WeighingState {
  phase: 'idle' | 'weighing' | 'printing' | 'printed' | 'error'
  /** The last gross reading. */
  lastGrams: number | null
  stableCount: number
  /** True exactly once, when printing must start. */
  print: boolean
}

export const INITIAL_WEIGHING: WeighingState = { phase: 'idle', lastGrams: null, stableCount: 0, print: false }

const STABLE_READINGS = 2
const STABLE_GRAMS = 2

/** Follows the gross readings: prints once the plate stands still, then waits until it is lifted. */
export function nextWeighingState(
  state: WeighingState,
  { grossGrams, tareGrams, minNetGrams }: { grossGrams: number; tareGrams: number; minNetGrams: number },
): WeighingState {
  if (state.phase === 'printing') return state.print ? { ...state, print: false } : state
  if (!(grossGrams - tareGrams >= minNetGrams)) return INITIAL_WEIGHING
  if (state.phase === 'printed' || state.phase === 'error') return state

  const isSteady = state.lastGrams !== null && Math.abs(grossGrams - state.lastGrams) <= STABLE_GRAMS
  const stableCount = isSteady ? state.stableCount + 1 : 1
  const print = stableCount >= STABLE_READINGS
  return { phase: print ? 'printing' : 'weighing', lastGrams: grossGrams, stableCount, print }
}
