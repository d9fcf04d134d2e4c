/** One operation at a time: a TEF client serves one customer. */
let running = 0

export function isTefBusy(): boolean {
  return running > 0
}

/** Runs an operation of a TEF client; it counts as running until it has ended, however it ends. */
export async function runTefOperation<Result>(operation: () => Promise<Result>): Promise<Result> {
  running += 1
  try {
    return await operation()
  } finally {
    running -= 1
  }
}

export interface TefPinPadReading {
  /** The digits that the customer typed; fails when the reading was given up. */
  promise: Promise<string>
  cancel(): void
}

let reading: TefPinPadReading | null = null

/** A reading counts as an operation for as long as the PinPad waits for the customer. */
export function trackPinPadReading(started: TefPinPadReading): TefPinPadReading {
  reading = started
  const promise = runTefOperation(() => started.promise).finally(() => {
    if (reading === started) reading = null
  })
  return { promise, cancel: started.cancel }
}

export function cancelPinPadReading(): void {
  reading?.cancel()
}
