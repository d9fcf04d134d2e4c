/** Sends one report to the Portal. The way there is loaded with the first one: the start itself seldom has any. */
export async function postReport(report: Record<string, unknown>) {
  const { server } = await import('@/sync/client/PortalClient')
  return server.post('/logerror', report)
}
