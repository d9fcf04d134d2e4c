import axios from 'axios'
import * as v from 'valibot'
import { getErrorMessage } from '@/helper/Function/errors'
import { numberOrNull, recordOf, text } from '@/helper/Function/lenientFields'
import { corsRelayUrl } from '@/helper/Function/lookup/corsRelayUrl'
import { encodeForm } from '@/sync/client/encodeFields'

const MERCHANT_API = 'https://merchant-api.ifood.com.br'
const TIMEOUT_MS = 30_000

export type MerchantApiGroup = 'authentication' | 'merchant' | 'order' | 'shipping'

export interface MerchantApiResponse {
  status: number
  data: unknown
}

/**
 * Sends one request to iFood, with `data` as the body of a post. Every HTTP status is an answer; only a request without an
 * answer fails.
 */
export async function sendToMerchantApi(
  method: 'get' | 'post',
  group: MerchantApiGroup,
  path: string,
  data?: object,
  headers: Record<string, string> = {},
): Promise<MerchantApiResponse> {
  const isForm = group === 'authentication'
  try {
    const response = await axios.request({
      method,
      url: corsRelayUrl(`${MERCHANT_API}/${group}/v1.0/${path}`),
      data: method === 'get' ? undefined : isForm ? encodeForm(data ?? {}) : (data ?? {}),
      headers: { ...(isForm && { 'Content-Type': 'application/x-www-form-urlencoded' }), ...headers },
      timeout: TIMEOUT_MS,
      validateStatus: () => true,
    })
    return { status: response.status, data: response.data }
  } catch (error) {
    // The library's error carries the request, with the token or the client secret in it.
    throw new Error(`O iFood não respondeu. Verifique a internet e tente novamente. (${getErrorMessage(error)})`)
  }
}

export function errorWithCause(message: string, cause: MerchantApiResponse | string): Error {
  return new Error(message, { cause })
}

const Refusal = recordOf({
  status: numberOrNull,
  data: recordOf({ message: text, error: recordOf({ code: text, message: text }) }),
})

/** Why iFood refused, from its response; without a response the status is null. */
export function readRefusal(response: unknown): { status: number | null; code: string; message: string } {
  const { status, data } = v.parse(Refusal, response)
  return { status, code: data.error.code, message: data.message || data.error.message }
}

/** The response behind the failure of an operation, where there was one. */
export function getRefusalOf(error: unknown) {
  return readRefusal(error instanceof Error ? error.cause : null)
}
