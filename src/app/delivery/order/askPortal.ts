import { isAxiosError } from 'axios'
import { getErrorMessage } from '@/helper/Function/errors'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { type PortalFields, server } from '@/sync/client/PortalClient'
import { isPortalMessage } from '@/sync/client/portalRefusal'
import { requireAnswer } from '@/sync/client/requireAnswer'

/**
 * One attempt of a Portal call about an order; answers its body. An identical call that is still in flight is no answer
 * and fails with the given text.
 */
export async function askPortal(path: string, fields: PortalFields, noAnswerText?: string): Promise<unknown> {
  return requireAnswer(await server.post(path, fields, { redundance: false }), noAnswerText).data
}

/** The same for a call that the operator waits for: it fails in the Portal's words, or else with the given text. */
export async function askPortalInWords(path: string, fields: PortalFields, failureText: string): Promise<unknown> {
  try {
    return await askPortal(path, fields, failureText)
  } catch (error) {
    const status = getHttpStatus(error)
    throw new Error(portalErrorText(error, failureText), status ? { cause: `http-${status}` } : undefined)
  }
}

function portalErrorText(error: unknown, defaultText: string): string {
  if (isPortalMessage(error)) return getErrorMessage(error)
  const body: unknown = isAxiosError(error) ? error.response?.data : undefined
  return typeof body === 'string' && body.trim() ? body : defaultText
}
