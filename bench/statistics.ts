/** The value that so many of a hundred stay below. */
export function percentile(values: readonly number[], share: number): number {
  const sorted = [...values].sort((a, b) => a - b)
  return sorted[Math.min(sorted.length - 1, Math.ceil((share / 100) * sorted.length) - 1)] ?? Number.NaN
}

export const median = (values: readonly number[]) => percentile(values, 50)

export type Figure = {
  name: string
  measured: string
  /** What the same machine needs for the bare work, measured in the same run. */
  limit: string
  goal: string
  isMet: boolean
}

/** The time from a key to its picture, of which 95 in 100 stay below the goal. */
export function toKeyFigure(name: string, times: readonly number[], goalMs: number): Figure {
  const measured = percentile(times, 95)
  return {
    name: `${name} até a tela pintada (95 de 100)`,
    measured: inMs(measured),
    limit: `mediana ${inMs(median(times))}, ${times.length} teclas`,
    goal: `< ${goalMs} ms`,
    isMet: measured < goalMs,
  }
}

export const inMs = (value: number) => `${value < 10 ? value.toFixed(1) : Math.round(value)} ms`
export const inTimes = (value: number) => `${value.toFixed(2)} ×`
