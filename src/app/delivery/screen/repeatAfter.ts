/** Runs the work again and again, each time so long after the end of the last. Answers the function that stops it. */
export function repeatAfter(
  pauseMs: number,
  work: () => Promise<void>,
  onFailure: (error: unknown) => void,
): () => void {
  let isStopped = false
  const run = async () => {
    await work().catch(onFailure)
    if (!isStopped) timer = setTimeout(run, pauseMs)
  }
  let timer = setTimeout(run, pauseMs)
  return () => {
    isStopped = true
    clearTimeout(timer)
  }
}
