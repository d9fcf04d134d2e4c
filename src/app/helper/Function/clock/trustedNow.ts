import { unbuilt } from '../unbuilt'

export type ClockState = 'absolute-future' | 'implausible' | 'absolute-past' | 'jump'

/** The time for stored records: the machine's clock corrected by the Portal's, steady when somebody moves the clock. */
export function trustedNow(): Date {
  return unbuilt('trustedNow')
}
/** Learns the clock's offset from an answer of the Portal, whose `time` was sent between the two local instants. */
export function recordServerTime(_serverTime: unknown, _sentAt: number, _receivedAt: number): void {
  unbuilt('recordServerTime')
}
/** Seconds by which the machine's clock is ahead of the Portal's; null when not known of late. */
export function getClockOffsetSeconds(): number | null {
  return unbuilt('getClockOffsetSeconds')
}
export function isClockCorrectionActive(): boolean {
  return unbuilt('isClockCorrectionActive')
}
export function getClockDriftSeverity(): 0 | 1 | 2 {
  return unbuilt('getClockDriftSeverity')
}
export function getClockState(): ClockState | null {
  return unbuilt('getClockState')
}
export function hasClockProblem(): boolean {
  return unbuilt('hasClockProblem')
}
/** True at most once every four hours. */
export function shouldShowClockWarning(): boolean {
  return unbuilt('shouldShowClockWarning')
}
