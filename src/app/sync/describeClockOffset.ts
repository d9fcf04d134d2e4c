const MINUTES_OF_DAY = 24 * 60

/** 200 → "3 minuto(s) adiantado": how far the computer's clock is from the real time. Without its battery it is years. */
export function describeClockOffset(offsetSeconds: number): string {
  const minutes = Math.floor(Math.abs(offsetSeconds) / 60)
  const distance =
    minutes < 2 * MINUTES_OF_DAY ? `${minutes} minuto(s)` : `${Math.floor(minutes / MINUTES_OF_DAY)} dia(s)`
  return `${distance} ${offsetSeconds > 0 ? 'adiantado' : 'atrasado'}`
}
