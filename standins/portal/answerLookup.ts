import type { IncomingMessage, ServerResponse } from 'node:http'
import { allowOrigin } from './allowOrigin'
import { Answer, Refusal } from './answer'
import { answerCall } from './answerCall'
import { OUTSIDE_SERVICES } from './outside/services'
import type { PortalState } from './PortalState'
import { readBody } from './readBody'
import type { Row } from './tables'

const RELAY = '/relay/'

/**
 * The public look-ups of companies and postal codes, and the relay in front of outside services. The relay never
 * leaves this machine: an outside address is noted, and answered by its stand-in, by the script, or else with 502.
 */
export async function answerLookup(
  state: PortalState,
  address: URL,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  if (allowOrigin(request, response)) return
  const isRelayed = address.pathname.startsWith(RELAY)
  const target = isRelayed ? new URL(address.pathname.slice(RELAY.length) + address.search) : address
  const isOutside = isRelayed && target.origin !== state.url
  const path = isOutside ? `${RELAY}${target.origin}${target.pathname}` : target.pathname
  const text = request.method === 'GET' ? '' : await readBody(request)
  const fields = { ...Object.fromEntries(target.searchParams), ...(text && { body: text }) }

  await answerCall(state, request, response, { path, fields }, headers => {
    if (!isOutside) return new Answer(200, {}, lookUp(state, target.pathname))
    const service = OUTSIDE_SERVICES[target.host]
    if (!service) throw new Refusal(502)
    return service({ state, method: request.method ?? 'GET', address: target, headers, text })
  })
}

function lookUp(state: PortalState, path: string): Row {
  const [, cnpj] = path.match(/^\/v1\/cnpj\/(\w+)$/) ?? []
  const [, cep] = path.match(/^\/ws\/(\d+)\/json\/?$/) ?? []
  const found = cnpj ? state.tables.get('company', cnpj) : state.tables.get('postalcode', cep)
  if (!found) throw new Refusal(404)
  return found
}
