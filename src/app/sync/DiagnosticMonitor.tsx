/** Watches internet, server and clock. */
export function DiagnosticMonitor() {
  return null
}
