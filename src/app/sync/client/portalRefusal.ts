/** What a failed call tells about the Portal. */

import { toError } from '@/helper/Function/errors'

const getCause = (error: unknown) => String(toError(error).cause)

/** The Portal answered: the message is its own. */
export function isPortalMessage(error: unknown): boolean {
  return getCause(error).startsWith('http-')
}

/** The Portal recorded nothing. After any other failure nobody knows whether it did. */
export function isPortalRefusal(error: unknown): boolean {
  return /^http-4\d\d$/.test(getCause(error))
}
