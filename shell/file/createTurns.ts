/** Work on one file runs in the order in which it was asked for; other files don't wait for it. */
export function createTurns() {
  const lastWork = new Map<string, Promise<unknown>>()
  return async function inTurn<Result>(file: string, work: () => Promise<Result>): Promise<Result> {
    const working = (lastWork.get(file) ?? Promise.resolve()).then(work)
    const ended = working.catch(() => {})
    lastWork.set(file, ended)
    try {
      return await working
    } finally {
      if (lastWork.get(file) === ended) lastWork.delete(file)
    }
  }
}
