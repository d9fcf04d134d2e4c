/** The last job of each printer that has one under way. */
const lastJobs = new Map<string, Promise<unknown>>()

/**
 * One job at a time for each printer, in the order of the calls: a network printer takes one connection and a serial
 * port one writer, and a job keeps its place while it is tried again.
 */
export function runPrinterJob<Result>(printer: string, job: () => Promise<Result>): Promise<Result> {
  const previous = lastJobs.get(printer) ?? Promise.resolve()
  const current = previous.then(job, job)
  lastJobs.set(printer, current)
  const forget = () => {
    if (lastJobs.get(printer) === current) lastJobs.delete(printer)
  }
  current.then(forget, forget)
  return current
}
