/** The answer of the Portal; `data` is its JSON body and carries the Portal's time. */
export interface PortalResponse<Data = Record<string, unknown>> {
  status: number
  headers: Record<string, string | undefined>
  data: Data & { time?: string }
}

/**
 * A call answers `true` instead of an answer when an identical request is still in flight: nothing was sent and nothing
 * is known. Read as an answer it would book a payment that the Portal refused, so every caller has to tell them apart.
 */
export type PortalAnswer<Data = Record<string, unknown>> = PortalResponse<Data> | true

export type PortalFields = Record<string, unknown>

export interface PortalOptions {
  /** false: one attempt only. */
  redundance?: boolean
  /** Milliseconds for each attempt; a call with a time-out is never repeated. */
  timeout?: number
  headers?: Record<string, string>
  /** Which HTTP statuses are an answer; by default the 2xx. */
  validateStatus?: (status: number) => boolean
  /** A newer request to the same path cancels this one, which then fails with "aborted". */
  abortOnRepeat?: boolean
}

/** The Portal's device API: identity, form encoding, repetition and the Portal's clock for every call. */
export class PortalClient {
  get<Data = Record<string, unknown>>(
    _path: string,
    _data: PortalFields = {},
    _options: PortalOptions = {},
  ): Promise<PortalAnswer<Data>> {
    throw new Error('PortalClient: not built yet')
  }

  post<Data = Record<string, unknown>>(
    _path: string,
    _data: PortalFields = {},
    _options: PortalOptions = {},
  ): Promise<PortalAnswer<Data>> {
    throw new Error('PortalClient: not built yet')
  }
}

export const server = new PortalClient()
