import { isAxiosError } from 'axios'
import { getErrorMessage } from '@/helper/Function/errors'
import { NO_PORTAL_ADDRESS } from './PortalClient'

/** A failed call for the operator: in the Portal's own words, or in ours when it said nothing. */
export function describePortalFailure(error: unknown): string {
  if (!isAxiosError(error) || error.message === NO_PORTAL_ADDRESS) return getErrorMessage(error)
  return error.response
    ? `O Portal respondeu com o erro ${error.response.status}. Tente novamente em instantes.`
    : 'O Portal não respondeu. Verifique a internet e tente novamente.'
}
