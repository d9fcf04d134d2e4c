/** Traces the way of a scan to the Portal, for the one contract under observation. */
export function sendScanDiagnostic(_event: string, _data: Record<string, unknown>): void {
  throw new Error('sendScanDiagnostic is not built yet')
}
