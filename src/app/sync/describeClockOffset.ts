/** 200 → "3 minuto(s) adiantado": how far the computer's clock is from the real time. */
export function describeClockOffset(offsetSeconds: number): string {
  const minutes = Math.floor(Math.abs(offsetSeconds) / 60)
  return `${minutes} minuto(s) ${offsetSeconds > 0 ? 'adiantado' : 'atrasado'}`
}
