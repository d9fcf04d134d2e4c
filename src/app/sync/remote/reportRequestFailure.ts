import { getErrorMessage } from '@/helper/Function/errors'
import { parseJson } from '@/helper/Function/json'
import { reportError } from '@/helper/Function/report/reportError'
import { SECRET_SETTINGS } from '@/type/HelperSettings'
import { ExpectedRequestFailure, type TerminalRemoteRequest } from './remoteRequest'

const CREDENTIAL_KEYS = new Set<string>(Object.values(SECRET_SETTINGS).flat())

/** Reports a failed request with its input, credentials masked: a settings patch carries new ones. */
export function reportRequestFailure(
  { idrequest, input }: TerminalRemoteRequest,
  error: unknown,
  output: object,
): void {
  // In a text that is no JSON the credentials can't be found, so none of it is sent.
  const record = typeof input === 'string' ? parseJson<unknown>(input, '(ilegível)') : input
  const masked = JSON.stringify(record ?? null, (key, value) => (CREDENTIAL_KEYS.has(key) && value ? '***' : value))
  reportError(
    error instanceof ExpectedRequestFailure ? 'low' : 'high',
    'terminal-request',
    `${getErrorMessage(error)}\n\nID request: ${idrequest}\nInput: ${masked}\nOutput: ${JSON.stringify(output)}`,
  )
}
