/** What an error tells of the request that it came from. */
interface RequestFailure {
  config?: { method?: string; url?: string }
  response?: { status?: number }
}

/** "POST https://portal/api/device/status -> 500"; empty for an error of another kind. What was asked stays out. */
export function describeRequest(error: unknown): string {
  const { config, response } = (error ?? {}) as RequestFailure
  if (!config?.method && !config?.url) return ''
  const address = (config.url ?? '').replace(/\?.*$/, '')
  const status = response?.status ? ` -> ${response.status}` : ''
  return `${(config.method ?? '').toUpperCase()} ${address}${status}`.trim()
}
