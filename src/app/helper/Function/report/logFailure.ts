import { getErrorMessage } from '@/helper/Function/errors'
import { describeRequest } from './describeRequest'
import { writeLocalLog } from './writeLocalLog'

/**
 * Writes a failure that ends here into the day's `failure.log`, with the request it came from: nobody reads the console
 * of a shop's terminal.
 */
export function logFailure(text: string, error: unknown): void {
  console.error(text, error)
  const request = describeRequest(error)
  writeLocalLog('failure', null, `${text} ${getErrorMessage(error)}${request && ` (${request})`}`)
}
