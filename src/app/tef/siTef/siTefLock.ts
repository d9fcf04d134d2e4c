/** One SiTef operation at a time. After an approved card the lock stays held, until the sale confirms or undoes it. */

import { TefError } from '@/tef/TefCardResult'
import { hasOpenCharges } from './fiscalRecords'

const WAIT_MS = 120_000
const HOLD_MS = 1_800_000
const BUSY = 'O TEF está ocupado com outra operação. Aguarde alguns instantes e tente novamente.'

type Release = () => void

let lastPlace: Promise<void> = Promise.resolve()
let lastOfSale: Promise<unknown> = Promise.resolve()
let heldSiTefLock: { release: Release; timer: ReturnType<typeof setTimeout> } | null = null

/** First come, first served. A place that gave up passes itself on when its turn comes. */
export function acquireSiTefLock(): Promise<Release> {
  const before = lastPlace
  return new Promise((resolve, reject) => {
    lastPlace = new Promise(release => {
      let hasGivenUp = false
      const timer = setTimeout(() => {
        hasGivenUp = true
        reject(new TefError(BUSY))
      }, WAIT_MS)
      void before.then(() => {
        clearTimeout(timer)
        if (hasGivenUp) release()
        else resolve(release)
      })
    })
  })
}

/** Refused while a sale holds the lock: the sale can't go on before the task has ended. */
export async function runWithSiTefLock<Result>(task: () => Promise<Result>): Promise<Result> {
  if (heldSiTefLock) throw new TefError(BUSY)
  const release = await acquireSiTefLock()
  try {
    return await task()
  } finally {
    release()
  }
}

/**
 * Runs inside the lock that the sale holds, if it holds one. A payment begins the hold, the sale's end ends it, and
 * whatever else leaves it as it is; it never outlasts the sale's open charges.
 */
export function runWithSiTefSaleLock<Result>(
  task: () => Promise<Result>,
  hold: 'begin' | 'keep' | 'end',
): Promise<Result> {
  const run = lastOfSale.then(async () => {
    const held = heldSiTefLock
    clearTimeout(held?.timer)
    // A hold that goes on stays in sight: nobody may begin to wait for its end.
    if (hold === 'end') heldSiTefLock = null
    const release = held?.release ?? (await acquireSiTefLock())
    const letGo = () => {
      heldSiTefLock = null
      release()
    }
    try {
      return await task()
    } finally {
      if (hasOpenCharges() && (hold === 'begin' || (hold === 'keep' && held))) {
        heldSiTefLock = { release, timer: setTimeout(letGo, HOLD_MS) }
      } else letGo()
    }
  })
  lastOfSale = Promise.allSettled([run])
  return run
}

export function isSiTefLockHeld(): boolean {
  return heldSiTefLock !== null
}
