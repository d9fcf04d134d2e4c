/*
 * Turns a request below /control/ into one call on the controls and answers with its result as
 * JSON. Input comes from a POST body or else from the query, where every value is a string. Errors
 * while reading, parsing or running become a 400 with their message.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { PortalControls, RemoteRequest } from './controls'
import { readBody } from './readBody'
import type { ScriptRule } from './script'
import type { Row } from './tables'

/**
 * An IPv6 socket that also accepts IPv4 reports loopback in the last form.
 */
const LOOPBACK = new Set(['127.0.0.1', '::1', '::ffff:127.0.0.1'])

/** The control paths: what a developer does to the Portal, from this machine only. */
export async function answerControl(
  controls: PortalControls,
  address: URL,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  if (!LOOPBACK.has(request.socket.remoteAddress ?? '')) {
    response.writeHead(403).end()
    return
  }
  const send = (status: number, body: unknown) =>
    response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body))
  try {
    const text = request.method === 'POST' ? await readBody(request) : ''
    // A POST with an empty body falls back to the query too.
    const input = text ? JSON.parse(text) : Object.fromEntries(address.searchParams)
    // `/control/orders/event` becomes `orders/event`. The await keeps a rejected control inside
    // this `try`.
    const result = await runControl(controls, address.pathname.slice('/control/'.length), input)
    send(200, { result })
  } catch (error) {
    send(400, { message: error instanceof Error ? error.message : String(error) })
  }
}

function runControl(controls: PortalControls, name: string, input: Row): Promise<unknown> {
  switch (name) {
    case 'reset':
      return controls.reset(input)
    case 'script':
      // Without a path, the control is called with no rule.
      return controls.script(input.path ? (input as ScriptRule) : undefined)
    case 'calls':
      return controls.calls(input.path as string | undefined)
    case 'records':
      return controls.records(String(input.table), input.rows as Row[] | undefined)
    case 'settings':
      return controls.settings(input.patch as Row, input.iddevice as string | undefined)
    case 'requests':
      return controls.requests(input as RemoteRequest)
    case 'orders':
      return controls.order(String(input.order), input.changes as Row | undefined)
    case 'orders/event': {
      // `orderId` selects the order and is left out of the event itself.
      const { orderId, ...event } = input
      return controls.orderEvent(String(orderId), event)
    }
    case 'pix':
      // A shorthand for `records` with a single row, which carries just the id and the new status.
      return controls.records('pixpayment', [{ idpixpayment: String(input.id), status: input.status }])
    case 'clock':
      // From a query the offset arrives as text, and adding text to a time would join digits.
      return controls.clock(Number(input.offset))
    default:
      throw new Error(`Unknown control: ${name}`)
  }
}
