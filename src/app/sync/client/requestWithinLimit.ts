import axios, { AxiosError, type AxiosRequestConfig, type AxiosResponse } from 'axios'

/** How long an attempt without a `timeout` may hear nothing. A slow answer that keeps coming is never cut. */
const SILENCE_LIMIT_MS = 60_000
/** A very poor line. The Portal cannot answer before the request has gone up. */
const SLOWEST_UPLOAD_BYTES_PER_MS = 8
/** No content, reset content, not modified. */
const STATUSES_WITHOUT_BODY = [204, 205, 304]

type LimitedRequest = AxiosRequestConfig<string> & { signal?: AbortSignal }

/** One attempt that always ends: at its `timeout` or, without one, after a long silence. No answer is cached. */
export async function requestWithinLimit<Data>({
  timeout,
  signal,
  ...request
}: LimitedRequest): Promise<AxiosResponse<Data>> {
  const attempt = new AbortController()
  const abort = () => attempt.abort()
  const uploadTime = Math.round((request.data?.length ?? 0) / SLOWEST_UPLOAD_BYTES_PER_MS)
  let timer = setTimeout(abort, timeout || SILENCE_LIMIT_MS + uploadTime)
  const restartSilence = () => {
    clearTimeout(timer)
    timer = setTimeout(abort, SILENCE_LIMIT_MS)
  }
  if (signal?.aborted) abort()
  signal?.addEventListener('abort', abort)
  try {
    return await axios.request<Data>({
      ...request,
      // Answers hold the certificate and tokens, and only `fetch` can keep them out of the browser's cache on disk.
      adapter: 'fetch',
      fetchOptions: { cache: 'no-store' },
      env: { fetch: fetchWithoutEmptyBody },
      signal: attempt.signal,
      onDownloadProgress: timeout ? undefined : restartSilence,
    })
  } catch (error) {
    if (!axios.isAxiosError(error) || error.response || signal?.aborted) throw error
    // The browser has other words for every kind of abort; callers know these two messages.
    throw attempt.signal.aborted
      ? new AxiosError(`timeout of ${timeout || SILENCE_LIMIT_MS}ms exceeded`, AxiosError.ECONNABORTED, error.config)
      : new AxiosError('Network Error', AxiosError.ERR_NETWORK, error.config)
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }
}

/**
 * The browser gives even a "not modified" an empty stream for a body. To follow a download, axios builds the answer anew
 * around that stream, which the browser refuses for such a status: unchanged settings would read as a network failure.
 */
async function fetchWithoutEmptyBody(input: URL | Request | string, options?: RequestInit): Promise<Response> {
  const response = await fetch(input, options)
  const { status, statusText, headers } = response
  return STATUSES_WITHOUT_BODY.includes(status) ? new Response(null, { status, statusText, headers }) : response
}
