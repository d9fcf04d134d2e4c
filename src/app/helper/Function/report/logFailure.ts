import { getErrorMessage } from '@/helper/Function/errors'
import { writeLocalLog } from './writeLocalLog'

/** Writes a failure that ends here into the day's `failure.log`: nobody reads the console of a shop's terminal. */
export function logFailure(text: string, error: unknown): void {
  console.error(text, error)
  writeLocalLog('failure', null, `${text} ${getErrorMessage(error)}`)
}
