import type { TransmissionTiming } from '@/fiscal/transmitFiscalDocument'

interface TimingRecord extends TransmissionTiming {
  finalizedAt: Date
  saveMs: number
  totalMs: number
}

/** Whole milliseconds on a clock that nobody sets. */
export const elapsedSince = (start: number): number => Math.max(0, Math.round(performance.now() - start))

/** How long the customer waited for what, as the store's owner reads it later. */
export function serializeTransmissionTiming({
  finalizedAt,
  saveMs,
  totalMs,
  transmit_ms,
  result,
  responded_at,
}: TimingRecord): string {
  return JSON.stringify({
    v: 1,
    finalized_at: finalizedAt.toISOString(),
    save_ms: saveMs,
    transmit_ms,
    result,
    total_ms: totalMs,
    responded_at,
  })
}
