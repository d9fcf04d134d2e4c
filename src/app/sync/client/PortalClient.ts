import axios, { AxiosError, type AxiosResponse } from 'axios'
import { startRecord } from '@/core/shell'
import { recordServerTime } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { safeStringify } from '@/helper/Function/json'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { getAppVersion } from '@/helper/Function/platform'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { sleep } from '@/helper/Function/sleep'
import { encodeForm, encodeQuery } from './encodeFields'
import { requestWithinLimit } from './requestWithinLimit'

/** The answer of the Portal; `data` is its JSON body and carries the Portal's time. */
export interface PortalResponse<Data = Record<string, unknown>> {
  status: number
  headers: AxiosResponse['headers']
  data: Data & { time?: string }
}

/**
 * A call answers `true` instead of an answer when an identical request is still in flight: nothing was sent and nothing
 * is known. Read as an answer it would book a payment that the Portal refused, so every caller has to tell them apart.
 */
export type PortalAnswer<Data = Record<string, unknown>> = PortalResponse<Data> | true

export type PortalFields = Record<string, unknown>

export interface PortalOptions {
  /** Whether it is tried again while the network is down; by default only without a `timeout`. */
  redundance?: boolean
  /** Milliseconds that an attempt may take. Without one, only a long silence ends it. */
  timeout?: number
  headers?: Record<string, string>
  /** Which HTTP statuses are an answer; by default the 2xx. */
  validateStatus?: (status: number) => boolean
  /** A newer request to the same path cancels this one, which then fails with "aborted". */
  abortOnRepeat?: boolean
}

type Method = 'get' | 'post' | 'put' | 'delete'

export const NO_PORTAL_ADDRESS = 'Falta o endereço do Portal na configuração deste computador.'
const ATTEMPTS = 5
const PAUSE_BETWEEN_ATTEMPTS_MS = 2_500

/** The Portal's device API: identity, form encoding, repetition and the Portal's clock for every call. */
export class PortalClient {
  private readonly inFlight = new Set<string>()
  /** The newest request to each address that a next one may cancel. */
  private readonly cancellable = new Map<string, AbortController>()

  get<Data = Record<string, unknown>>(path: string, data: PortalFields = {}, options: PortalOptions = {}) {
    return this.call<Data>('get', path, data, options)
  }

  post<Data = Record<string, unknown>>(path: string, data: PortalFields = {}, options: PortalOptions = {}) {
    return this.call<Data>('post', path, data, options)
  }

  put<Data = Record<string, unknown>>(path: string, data: PortalFields = {}, options: PortalOptions = {}) {
    return this.call<Data>('put', path, data, options)
  }

  delete<Data = Record<string, unknown>>(path: string, data: PortalFields = {}, options: PortalOptions = {}) {
    return this.call<Data>('delete', path, data, options)
  }

  isAbsoluteUrl(path: string): boolean {
    return path.includes('http://') || path.includes('https://')
  }

  mountUrl(path: string): string {
    if (this.isAbsoluteUrl(path)) return path
    return `${startRecord.portalAddress.replace(/\/+$/, '')}/api/device/${path.replace(/^\//, '')}`
  }

  /** Who is asking, read afresh so that a call right after a login or a registration already says so. */
  async defaultData(): Promise<PortalFields> {
    const { server } = getLocalSettings()
    const user = getLoggedUser()
    const identity = {
      iddevice: server?.deviceId,
      idcontract: server?.contractId,
      iduser: user?.reference || user?.iduser,
      version: await getAppVersion(),
    }
    return Object.fromEntries(Object.entries(identity).filter(([, value]) => value))
  }

  private async call<Data>(
    method: Method,
    path: string,
    data: PortalFields,
    options: PortalOptions,
  ): Promise<PortalAnswer<Data>> {
    // The window itself would answer, with a 404, and that means that a record is gone.
    if (!startRecord.portalAddress && !this.isAbsoluteUrl(path))
      throw new AxiosError(NO_PORTAL_ADDRESS, AxiosError.ERR_NETWORK)
    // Built once: every attempt asks the same Portal. The same question to another one is another request.
    const url = this.mountUrl(path)
    const cancellation = options.abortOnRepeat ? this.replaceRequest(url) : undefined
    const key = safeStringify([url, data, options.abortOnRepeat])
    if (!cancellation && this.inFlight.has(key)) return true

    this.inFlight.add(key)
    try {
      return await this.repeat(
        () => this.send<Data>(method, { path, url }, data, options, cancellation?.signal),
        options,
        cancellation,
      )
    } finally {
      this.inFlight.delete(key)
      // A newer request may have taken the place meanwhile.
      if (this.cancellable.get(url) === cancellation) this.cancellable.delete(url)
    }
  }

  private replaceRequest(url: string): AbortController {
    this.cancellable.get(url)?.abort()
    const cancellation = new AbortController()
    this.cancellable.set(url, cancellation)
    return cancellation
  }

  /** Tries again while the network is down; gives every other failure to the caller in the Portal's own words. */
  private async repeat<Result>(
    send: () => Promise<Result>,
    { timeout, redundance = !timeout }: PortalOptions,
    cancellation: AbortController | undefined,
  ): Promise<Result> {
    const attempts = redundance ? ATTEMPTS : 1
    for (let attempt = 1; ; attempt++) {
      try {
        return await send()
      } catch (error) {
        if (cancellation?.signal.aborted) throw new Error('aborted')
        if (attempt === attempts || !isNetworkFailure(error)) throw asPortalRefusal(error)
      }
      await sleep(PAUSE_BETWEEN_ATTEMPTS_MS)
      if (cancellation?.signal.aborted) throw new Error('aborted')
    }
  }

  private async send<Data>(
    method: Method,
    { path, url }: { path: string; url: string },
    data: PortalFields,
    { timeout, headers, validateStatus }: PortalOptions,
    signal: AbortSignal | undefined,
  ): Promise<PortalResponse<Data>> {
    const fields = { ...(await this.defaultData()), ...data }
    const hasBody = method === 'post' || method === 'put'
    const sentAt = Date.now()
    const response = await requestWithinLimit<Data & { time?: string }>({
      method,
      url: hasBody ? url : `${url}${url.includes('?') ? '&' : '?'}${encodeQuery(fields)}`,
      data: hasBody ? encodeForm(fields) : undefined,
      headers: { ...(hasBody && { 'Content-Type': 'application/x-www-form-urlencoded' }), ...headers },
      timeout,
      ...(validateStatus && { validateStatus }),
      signal,
    })
    if (!this.isAbsoluteUrl(path)) recordServerTime(response.data?.time, sentAt, Date.now())
    return response
  }
}

/** No answer came: the line is down, the server is gone, or the time was up. */
export function isNetworkFailure(error: unknown): boolean {
  if (!axios.isAxiosError(error)) return getErrorMessage(error).includes('fetch')
  return (
    !error.response ||
    error.message === 'Network Error' ||
    error.message.includes('fetch') ||
    error.code === 'ERR_NETWORK' ||
    error.code === 'ECONNABORTED'
  )
}

/** The Portal refuses with a text for the operator and an HTTP status, which callers read from the cause. */
function asPortalRefusal(error: unknown): unknown {
  if (!axios.isAxiosError<{ message?: unknown } | null>(error)) return error
  const message = error.response?.data?.message
  if (typeof message !== 'string' || !message) return error
  return new Error(message, { cause: `http-${error.response?.status ?? null}` })
}

export const server = new PortalClient()
