/** The last job of each printer that has one under way. */
const lastJobs = new Map<string, Promise<unknown>>()

/** A printer that is off may take ten seconds to say so. */
const PATIENCE_MS = 15_000

/**
 * One job at a time for each printer, in the order of the calls: a network printer takes one connection and a serial
 * port one writer, and a job keeps its place while it is tried again. A job that has waited long for one that failed
 * fails with it: tried one by one, those of a whole outage would stand before the next customer's coupon.
 */
export function runPrinterJob<Result>(printer: string, job: () => Promise<Result>): Promise<Result> {
  const previous = lastJobs.get(printer) ?? Promise.resolve()
  const askedAt = performance.now()
  const current = previous.then(job, failure => {
    if (performance.now() - askedAt > PATIENCE_MS) throw failure
    return job()
  })
  lastJobs.set(printer, current)
  const forget = () => {
    if (lastJobs.get(printer) === current) lastJobs.delete(printer)
  }
  current.then(forget, forget)
  return current
}
