/**
 * iFood's merchant API. A test changes how it behaves with the record "store" of the table `ifoodscript`: `expiresIn` of
 * the tokens, the store's `state` and `message`, and the `rejectReason` of a partner driver.
 */

import { randomUUID } from 'node:crypto'
import { Answer } from '../answer'
import { DEMO_MERCHANT } from '../marketplace/ifoodOrders'
import { actAtIFood, addIFoodEvent, listIFoodReasons } from '../marketplace/orderBook'
import type { PortalState } from '../PortalState'
import type { Row } from '../tables'
import type { OutsideCall } from './services'

/**
 * The id is checked on the calls that carry a form; the secret matters only when a grant is
 * exchanged for tokens.
 */
export const DEMO_IFOOD_CLIENT = { clientId: 'quenvar-demo', clientSecret: 'segredo-ifood-demo' }
/** An authorization that the demo restaurant's owner has already given. */
export const DEMO_IFOOD_CODE = { authorizationCode: 'DEMO-0001', authorizationCodeVerifier: 'verificador-demo' }

const ok = (body: Row | Row[] | string) => new Answer(200, {}, body)
const refuse = (status: number, code: string, message = code) => new Answer(status, {}, { error: { code, message } })
const ACCEPTED = new Answer(202)
const NO_CONTENT = new Answer(204)

/**
 * Read anew on each use, so a changed script takes effect with the next call.
 */
const getScript = (state: PortalState) => state.tables.get('ifoodscript', 'store') ?? {}

/**
 * Authentication is answered before the token check, since it is where tokens come from.
 * Everything after that needs a token that has not expired.
 */
export function answerIFood(call: OutsideCall): Answer {
  const { state, address, headers, text } = call
  // The version segment is skipped. For /order/v1.0/orders/ID/confirm the rest is orders, ID,
  // confirm, so the id is rest[1] and the action rest[2].
  const [, group, , ...rest] = address.pathname.split('/')
  const path = rest.join('/')
  if (group === 'authentication') return authenticate(call, path, Object.fromEntries(new URLSearchParams(text)))

  const token = state.tables.get('ifoodtoken', headers.authorization?.replace('Bearer ', ''))
  if (!token || Number(token.validUntil) < state.now().getTime()) return refuse(401, 'Unauthorized', 'Token expired')
  if (group === 'merchant') return ok([{ state: getScript(state).state ?? 'OK', message: getScript(state).message }])
  if (path === 'events:polling') {
    if (headers['x-polling-merchants'] !== DEMO_MERCHANT.id) return refuse(403, 'Forbidden')
    // Polling does not consume events. They come back with each poll until the terminal
    // acknowledges them by id.
    const events = state.tables.list('ifoodevent')
    return events.length ? ok(events) : NO_CONTENT
  }
  if (path === 'events/acknowledgment') {
    for (const { id } of JSON.parse(text)) state.tables.remove('ifoodevent', id)
    return ACCEPTED
  }
  return answerAboutOrder(call, rest[1] ?? '', rest[2])
}

function authenticate({ state, address }: OutsideCall, path: string, form: Record<string, string>): Answer {
  // Stands before the client check because a browser opens this page from the link, without a
  // form.
  if (path === 'code') return ok(`Código de autorização: ${address.searchParams.get('c')}`)
  if (form.clientId !== DEMO_IFOOD_CLIENT.clientId) return refuse(401, 'Unauthorized', 'Invalid client')
  if (path === 'oauth/userCode') {
    // Cuts four hex digits, the hyphen and four more out of the UUID, which gives a code of the
    // form XXXX-XXXX.
    const code = randomUUID().slice(4, 13).toUpperCase()
    const verifier = randomUUID()
    state.tables.put('ifoodcode', code, { verifier })
    const verificationUrlComplete = `${state.url}/relay/${address.origin}/authentication/v1.0/code?c=${code}`
    // The code itself is not a field of the answer; it travels in the link, whose page shows it.
    // The verifier goes straight to the caller, and the exchange needs both.
    return ok({ authorizationCodeVerifier: verifier, verificationUrlComplete })
  }

  // A code works once, and so does a refresh token.
  const [table, key = ''] =
    form.grantType === 'refresh_token' ? ['ifoodrefresh', form.refreshToken] : ['ifoodcode', form.authorizationCode]
  const known = state.tables.get(table, key)
  // A refresh token has no verifier; that it is known suffices.
  const isVerified = table === 'ifoodrefresh' || known?.verifier === form.authorizationCodeVerifier
  if (!known || !isVerified || form.clientSecret !== DEMO_IFOOD_CLIENT.clientSecret) {
    state.keep('ifoodrefusal', { grantType: form.grantType })
    return refuse(401, 'Unauthorized', 'Invalid grant')
  }
  // Removed only after all checks have passed, so a failed attempt does not use up the code or
  // refresh token.
  state.tables.remove(table, key)
  // In seconds, six hours by default, while validUntil is kept in milliseconds.
  const expiresIn = Number(getScript(state).expiresIn ?? 21_600)
  const grant = { accessToken: randomUUID(), refreshToken: randomUUID(), expiresIn }
  state.tables.put('ifoodtoken', grant.accessToken, { validUntil: state.now().getTime() + expiresIn * 1000 })
  state.tables.put('ifoodrefresh', grant.refreshToken, {})
  return ok(grant)
}

function answerAboutOrder({ state, text }: OutsideCall, orderId: string, subject: string | undefined): Answer {
  const order = state.tables.get('ifoodorder', orderId)
  if (!order) return refuse(404, 'OrderNotFound', 'Order not found')
  switch (subject) {
    case undefined:
      return ok(order.detail as Row)
    case 'virtual-bag':
      return order.bag ? ok(order.bag as Row) : refuse(404, 'OrderNotFound')
    case 'cancellationReasons': {
      const { httpcode, reasons, message } = listIFoodReasons(order)
      // A concluded order has neither reasons nor a message, so its 204 goes out with a null body.
      return new Answer(httpcode, {}, reasons ?? (message ? { message } : null))
    }
    case 'requestDriver': {
      // The request is accepted even when the script rejects the driver. The outcome arrives later
      // as an event, as the terminal has to expect.
      const { rejectReason } = getScript(state)
      const fullCode = rejectReason ? 'REQUEST_DRIVER_FAILED' : 'REQUEST_DRIVER_SUCCESS'
      addIFoodEvent(state, orderId, { fullCode, metadata: { rejectReason } })
      return ACCEPTED
    }
    default: {
      // Other subjects are taken as action names. An unknown one is allowed in no status and ends
      // as a 400, like a known action at the wrong time. An empty body counts as an empty object.
      const refusal = actAtIFood(state, orderId, subject, JSON.parse(text || '{}'))
      return refusal ? refuse(400, 'BadRequest', refusal) : ACCEPTED
    }
  }
}
