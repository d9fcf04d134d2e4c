/** Answers true once in so many milliseconds. Somebody who sets the computer's clock back silences nothing by it. */
export function oncePer(intervalMs: number): () => boolean {
  let last = Number.NEGATIVE_INFINITY
  return () => {
    const now = performance.now()
    if (now - last < intervalMs) return false
    last = now
    return true
  }
}
