interface Request {
  method?: string
  url?: string
}

/** What an error tells of the request that it came from: as the HTTP library says it, or as `nameRequest` noted it. */
interface RequestFailure {
  config?: Request
  response?: { status?: number }
  failedRequest?: string
}

/** "POST https://portal/api/device/status -> 500"; empty for an error of another kind. What was asked stays out. */
export function describeRequest(error: unknown): string {
  const { config, response, failedRequest } = (error ?? {}) as RequestFailure
  if (failedRequest) return failedRequest
  if (!config?.method && !config?.url) return ''
  const address = (config.url ?? '').replace(/\?.*$/, '')
  const status = response?.status ? ` -> ${response.status}` : ''
  return `${(config.method ?? '').toUpperCase()} ${address}${status}`.trim()
}

/** An error in our own words, which still tells the log what request it came from. */
export function nameRequest(error: Error, config: Request | undefined, status: number | undefined): Error {
  return Object.assign(error, { failedRequest: describeRequest({ config, response: { status } }) })
}
