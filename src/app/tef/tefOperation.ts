/** One card operation at a time: the card machine serves one customer. */
let running = 0

export function isTefBusy(): boolean {
  return running > 0
}

/** Runs an operation of the card machine; it counts as running until it has ended, however it ends. */
export async function runTefOperation<Result>(operation: () => Promise<Result>): Promise<Result> {
  running += 1
  try {
    return await operation()
  } finally {
    running -= 1
  }
}
