import { isAxiosError } from 'axios'
import { startRecord } from '@/core/shell'
import { getErrorMessage } from '@/helper/Function/errors'

/** A failed call for the operator: in the Portal's own words, or in ours when it said nothing. */
export function describePortalFailure(error: unknown): string {
  if (!isAxiosError(error) || error.message === startRecord.configurationFailure) return getErrorMessage(error)
  return error.response
    ? `O Portal respondeu com o erro ${error.response.status}. Tente novamente em instantes.`
    : 'O Portal não respondeu. Verifique a internet e tente novamente.'
}
