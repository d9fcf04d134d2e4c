import type { AppDispatch, AppState, AppThunk } from '@/core/store'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { type FiscalData, findNumbering, readDocument, type WrittenDocument } from './fiscalNumbering'
import { issueInContingency } from './issueInContingency'
import { type RequestTiming, transmitToPortal } from './transmitToPortal'

const RESULT_OF_ERROR = {
  terminal_timeout: 'timeout',
  network_error: 'offline',
  http_error: 'error',
  unknown_error: 'error',
} as const

export interface TransmissionTiming extends RequestTiming {
  result: 'answered' | 'forced' | (typeof RESULT_OF_ERROR)[keyof typeof RESULT_OF_ERROR]
}

export interface FiscalResult {
  updateData: FiscalData
  timing: TransmissionTiming
}

/**
 * Makes a stored document a fiscal one: through the Portal when it answers in time, else in contingency, with a number
 * and a key of the terminal's own. Where only the tax office is silent, the Portal answers without a protocol,
 * which follows later. Throws only when no contingency can be issued either.
 */
export async function transmitFiscalDocument(
  state: Pick<AppState, 'HelperSettings'>,
  dispatch: AppDispatch,
  iddocument: string,
  written?: WrittenDocument,
): Promise<FiscalResult> {
  const timing: RequestTiming = { transmit_ms: null, responded_at: null }
  if (state.HelperSettings.fiscal.transmitSalesInContingency) {
    const updateData = await dispatch(issueForcedContingency(iddocument))
    if (updateData) return { updateData, timing: { ...timing, result: 'forced' } }
  }
  try {
    const updateData = await dispatch(transmitToPortal(iddocument, timing, written))
    return { updateData, timing: { ...timing, result: 'answered' } }
  } catch (error) {
    const updateData = await dispatch(issueInContingency(iddocument, error))
    return { updateData, timing: { ...timing, result: RESULT_OF_ERROR[classifyRequestError(error)] } }
  }
}

/** An NFC-e that is not transmitted at once, as the store asked for; null when it has to be transmitted after all. */
function issueForcedContingency(iddocument: string): AppThunk<Promise<FiscalData | null>> {
  return async (dispatch, getState) => {
    try {
      const { model } = await findNumbering(await readDocument(iddocument), getState().HelperSettings)
      return model === '65' ? await dispatch(issueInContingency(iddocument, null, true)) : null
    } catch (error) {
      reportError('medium', 'forced-contingency', getErrorMessage(error))
      return null
    }
  }
}
