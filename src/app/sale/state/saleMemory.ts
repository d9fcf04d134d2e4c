import type { AppState } from '@/core/store'

type GetState = () => AppState

/** What the open sale of each store remembers, and how to let go of it. */
const memories = new WeakMap<GetState, Map<unknown, { value: unknown; release: () => void }>>()

/**
 * A place for what belongs to one sale and can't be stored with it: a callback, a reading under way. Each sale starts
 * with a new `create()`; when it ends, `release` gets what it left there.
 */
export function defineSaleMemory<Memory extends object>(
  create: () => Memory,
  release: (memory: Memory) => void = () => {},
): (getState: GetState) => Memory {
  return getState => {
    const ofSale = memories.get(getState) ?? new Map()
    memories.set(getState, ofSale)
    if (!ofSale.has(create)) {
      const value = create()
      ofSale.set(create, { value, release: () => release(value) })
    }
    return ofSale.get(create).value
  }
}

/** The sale has ended. */
export function releaseSaleMemories(getState: GetState): void {
  const ofSale = memories.get(getState)
  memories.delete(getState)
  for (const { release } of ofSale?.values() ?? []) release()
}
