import { storage } from '@/core/storage'
import { type ClockState, TrustedClock } from './TrustedClock'

/** The terminal's one clock, which learns as long as the application runs. */
let clock: TrustedClock | undefined

function terminalClock(): TrustedClock {
  clock ??= new TrustedClock({
    wallNow: () => Date.now(),
    monotonicNow: () => performance.now(),
    read: key => storage.getItem(key),
    write: (key, value) => storage.setItem(key, value),
  })
  return clock
}

/** The time for stored records: the machine's clock corrected by the Portal's, steady when somebody sets the clock. */
export function trustedNow(): Date {
  return terminalClock().now()
}

/** Waits until the Portal has said in this run what time it is. */
export function waitForPortalTime(): Promise<void> {
  return terminalClock().portalAnswer
}

/** Learns the clock's offset from an answer of the Portal, whose `time` was written between the two local instants. */
export function recordServerTime(serverTime: unknown, sentAt: number, receivedAt: number): void {
  terminalClock().recordServerTime(serverTime, sentAt, receivedAt)
}

/** Seconds by which the machine's clock is ahead of the right time; null when unknown. */
export function getClockOffsetSeconds(): number | null {
  return terminalClock().getOffsetSeconds()
}

export function isClockCorrectionActive(): boolean {
  return terminalClock().isCorrectionActive()
}

/** 0 for a clock that will do, 1 from three minutes off, 2 from five. */
export function getClockDriftSeverity(): 0 | 1 | 2 {
  return terminalClock().getDriftSeverity()
}

/** What is wrong with the machine's clock at this moment; null when all is well. */
export function getClockState(): ClockState | null {
  return terminalClock().getState()
}

export function hasClockProblem(): boolean {
  return getClockState() !== null
}

/** Whether the operator is to be warned of the clock: at most once every four hours. */
export function shouldShowClockWarning(): boolean {
  return terminalClock().shouldShowWarning()
}
