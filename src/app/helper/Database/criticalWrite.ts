let running = 0

/** Runs a write that the synchronizer and the background senders must not get in the way of. */
export async function runCriticalWrite<Result>(write: () => PromiseLike<Result> | Result): Promise<Result> {
  running += 1
  try {
    return await write()
  } finally {
    running -= 1
  }
}

export function isCriticalWriteInProgress(): boolean {
  return running > 0
}
