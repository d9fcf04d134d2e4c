import * as v from 'valibot'
import { HelperFood99 } from '@/core/slices/HelperFood99'
import { HelperIFood } from '@/core/slices/HelperIFood'
import type { AppThunk } from '@/core/store'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { FilledText } from '@/sync/client/answerShapes'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { handleRemoteRequest } from './handleRemoteRequest'
import { findAnswer, keepAnswer, type RequestAnswer } from './lastAnswers'
import type { RequestResult, TerminalRemoteRequest } from './remoteRequest'
import { reportRequestFailure } from './reportRequestFailure'

const PendingRequest = v.object({
  idrequest: FilledText,
  requesttype: v.optional(v.unknown()),
  input: v.optional(v.unknown()),
})

const poll: { running: Promise<void> | null } = { running: null }

/** One poll at a time for the whole application: the timer and the order screens all ask, and share the one that runs. */
export function pollRemoteRequest(): AppThunk<Promise<void>> {
  return dispatch => {
    poll.running ??= dispatch(serveRequests()).finally(() => {
      poll.running = null
    })
    return poll.running
  }
}

/**
 * Fetches the Portal's requests, runs and answers one after the other until none is left: on a busy evening dozens wait, and
 * the marketplaces' time to confirm runs. Never fails: the Portal offers again what it got no answer to.
 */
function serveRequests(): AppThunk<Promise<void>> {
  return async dispatch => {
    const served = new Set<string>()
    try {
      // Without the network there is nothing to fetch; the next poll tries again.
      const fetchNext = () => dispatch(fetchRequest()).catch(() => null)
      for (let request = await fetchNext(); request; request = await fetchNext()) {
        const { isProgramEnding } = await dispatch(serveRequest(request))
        // One that comes again in spite of its answer would be answered for ever.
        if (isProgramEnding || served.has(request.idrequest)) return
        served.add(request.idrequest)
      }
    } catch (error) {
      console.error('A resposta a um pedido do Portal não foi enviada:', error)
    }
  }
}

function fetchRequest(): AppThunk<Promise<TerminalRemoteRequest | null>> {
  return async (dispatch, getState) => {
    const { printer, presale, ifood, food99 } = getState().HelperSettings
    const { data } = requireAnswer(
      await server.get('/request/verify-pending', {
        activeRemotePrinter: Boolean(printer.active && presale.activeRemotePrinter),
        ifoodActive: Boolean(ifood.active),
        food99Active: Boolean(food99.active),
      }),
    )
    const contact = { cloudSynchronization: trustedNow().toISOString() }
    if (ifood.active && ifood.operationType === 'grocery') dispatch(HelperIFood.updateReducer(contact))
    if (food99.active) dispatch(HelperFood99.updateReducer(contact))

    if (!v.is(PendingRequest, data)) return null
    return { idrequest: String(data.idrequest), requesttype: String(data.requesttype), input: data.input }
  }
}

function serveRequest(request: TerminalRemoteRequest): AppThunk<Promise<{ isProgramEnding: boolean }>> {
  return async dispatch => {
    // The Portal offers a request until it has the answer; a kitchen ticket must not come out twice for that.
    const known = findAnswer(request.idrequest)
    if (known) {
      await sendAnswer(known)
      return { isProgramEnding: false }
    }

    const { afterAnswer, ...outcome } = await dispatch(runRequest(request))
    const answer = { idrequest: request.idrequest, ...outcome }
    keepAnswer(request.requesttype, answer)
    try {
      await sendAnswer(answer)
    } finally {
      await afterAnswer?.()
    }
    return { isProgramEnding: afterAnswer !== undefined }
  }
}

function runRequest(request: TerminalRemoteRequest): AppThunk<Promise<RequestResult & Pick<RequestAnswer, 'status'>>> {
  return async dispatch => {
    try {
      return { status: 'completed', ...(await dispatch(handleRemoteRequest(request))) }
    } catch (error) {
      const output = { error: getErrorMessage(error) }
      reportRequestFailure(request, error, output)
      return { status: 'failed', output }
    }
  }
}

async function sendAnswer(answer: RequestAnswer): Promise<void> {
  requireAnswer(await server.post('/request/finished', { ...answer }))
}
