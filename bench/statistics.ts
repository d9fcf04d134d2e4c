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

export const inMs = (value: number) => `${value < 10 ? value.toFixed(1) : Math.round(value)} ms`
export const inTimes = (value: number) => `${value.toFixed(2)} ×`
