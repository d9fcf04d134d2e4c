/*
 * Follows production requests after an order was sent: asks the server for their statuses in up to
 * three rounds and warns the cashier when printing failed or is still open at the end. Each round
 * replaces the statuses of the one before, so the closing decision rests on the last answer alone.
 * A failed request or a fully settled list ends the watch early.
 */
import * as v from 'valibot'
import type { AppThunk } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { TELL_THE_KITCHEN, warnWithResendHint } from './productionWarnings'

/**
 * Milliseconds to wait before each look, not points in time. They add up: the looks come about 20,
 * 45 and 90 seconds after the start, plus the time the requests take.
 */
export const PRODUCTION_STATUS_DELAYS = [20_000, 25_000, 45_000]

const StatusAnswer = v.object({ requests: v.array(v.object({ status: v.string() })) })

/** Looks three times whether the kitchen printed an order, while the next customers are served. */
export function watchProductionRequests(ids: readonly string[], number: string, wait = sleep): AppThunk<Promise<void>> {
  return async dispatch => {
    if (ids.length === 0) return
    const order = `O pedido ${escapeHtml(number)}`
    let statuses: string[] = []
    for (const delay of PRODUCTION_STATUS_DELAYS) {
      await wait(delay)
      statuses = await fetchStatuses(ids)
      if (statuses.includes('failed')) {
        const text = `${order} não saiu na impressora do preparo (impressora desligada ou fora da rede).<br>${TELL_THE_KITCHEN}`
        dispatch(warnWithResendHint('A cozinha não imprimiu o pedido.', text))
        return
      }
      // The length check is needed because every() is true for an empty list, which is what a
      // failed request yields; without it one lost answer would end the watch.
      if (statuses.length > 0 && statuses.every(status => status === 'completed' || status === 'expired')) return
    }
    // An empty last answer also ends here in silence, even if an earlier round still saw pending
    // requests.
    if (!statuses.some(status => status === 'pending' || status === 'processing')) return
    const text = `${order} ainda não saiu na impressora do preparo.<br>Verifique a impressora e se algum caixa da loja está com a impressão nos locais de produção ligada.`
    dispatch(warnWithResendHint('A cozinha ainda não imprimiu o pedido.', text))
  }
}

/** Without an answer nothing is known, and nothing is said. */
async function fetchStatuses(ids: readonly string[]): Promise<string[]> {
  try {
    const { data } = requireAnswer(await server.post('/request/status', { idrequests: ids.join(',') }))
    return v.parse(StatusAnswer, data).requests.map(({ status }) => status)
  } catch {
    return []
  }
}
