import type { AppDispatch, AppState, AppThunk } from '@/core/store'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { type FiscalData, findNumbering, readDocument } from './fiscalNumbering'
import { issueInContingency } from './issueInContingency'
import { type RequestTiming, transmitToPortal } from './transmitToPortal'

const TRANSMISSION_RESULT_ANSWERED = 'answered'
const TRANSMISSION_RESULT_TIMEOUT = 'timeout'
const TRANSMISSION_RESULT_OFFLINE = 'offline'
const TRANSMISSION_RESULT_ERROR = 'error'
const TRANSMISSION_RESULT_FORCED = 'forced'

export interface TransmissionTiming extends RequestTiming {
  result:
    | typeof TRANSMISSION_RESULT_ANSWERED
    | typeof TRANSMISSION_RESULT_TIMEOUT
    | typeof TRANSMISSION_RESULT_OFFLINE
    | typeof TRANSMISSION_RESULT_ERROR
    | typeof TRANSMISSION_RESULT_FORCED
}

export interface FiscalResult {
  updateData: FiscalData
  timing: TransmissionTiming
}

const RESULT_OF_ERROR = {
  terminal_timeout: TRANSMISSION_RESULT_TIMEOUT,
  network_error: TRANSMISSION_RESULT_OFFLINE,
  http_error: TRANSMISSION_RESULT_ERROR,
  unknown_error: TRANSMISSION_RESULT_ERROR,
} as const

/**
 * Makes a stored document a fiscal one: through the Portal when it answers in time, else in contingency, with a number
 * and a key of the terminal's own. Throws only when no contingency can be issued either.
 */
export async function transmitFiscalDocument(
  state: Pick<AppState, 'HelperSettings'>,
  dispatch: AppDispatch,
  iddocument: string,
): Promise<FiscalResult> {
  const timing: RequestTiming = { transmit_ms: null, responded_at: null }
  if (state.HelperSettings.fiscal.transmitSalesInContingency) {
    const updateData = await dispatch(issueForcedContingency(iddocument))
    if (updateData) return { updateData, timing: { ...timing, result: TRANSMISSION_RESULT_FORCED } }
  }
  try {
    const updateData = await dispatch(transmitToPortal(iddocument, timing))
    return { updateData, timing: { ...timing, result: TRANSMISSION_RESULT_ANSWERED } }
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
