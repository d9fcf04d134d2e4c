import type { IncomingMessage, ServerResponse } from 'node:http'
import { parse } from 'qs'
import { Answer, type PortalRequest, Refusal } from './answer'
import { formatTime, type PortalState } from './PortalState'
import { PATHS } from './paths'
import { readBody } from './readBody'
import { normalizePath } from './script'
import type { Row } from './tables'

/** Paths that a terminal may ask before it is registered. */
const OPEN_PATHS = new Set([
  '/store/references',
  '/register/check',
  '/register',
  '/status',
  '/app-version',
  '/logerror',
])

// The defaults of the parser drop fields without an error.
const FORM_OPTIONS = { depth: 20, arrayLimit: 10_000, parameterLimit: Number.POSITIVE_INFINITY }

/** Answers one call of the device API, as the script or the store says. */
export async function answerDevice(
  state: PortalState,
  address: URL,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  allowOrigin(request, response)
  if (request.method === 'OPTIONS') {
    response.writeHead(204).end()
    return
  }

  const path = normalizePath(address.pathname.slice('/api/device'.length))
  const form = request.method === 'GET' ? Object.fromEntries(address.searchParams) : await readForm(request)
  const headers = Object.fromEntries(Object.entries(request.headers).map(([name, value]) => [name, String(value)]))
  state.record({
    method: request.method ?? '',
    path,
    fields: readJsonTexts(form),
    headers,
    time: formatTime(state.now()),
  })

  const rule = state.script.next(path)
  if (rule?.drop) {
    request.socket.destroy()
    return
  }
  const answer = rule?.status
    ? refuse(new Refusal(rule.status, rule.message))
    : rule?.body
      ? new Answer(200, {}, rule.body)
      : perform(state, `${request.method} ${path}`, {
          path,
          fields: form,
          headers,
          iddevice: String(form.iddevice ?? ''),
        })
  if (rule?.lose) {
    request.socket.destroy()
    return
  }
  if (rule?.delayMs) await new Promise(resolve => setTimeout(resolve, rule.delayMs))

  const body = answer.body === null ? '' : JSON.stringify({ time: formatTime(state.now()), ...answer.body })
  response.writeHead(answer.status, { 'Content-Type': 'application/json', ...answer.headers }).end(body)
}

function perform(state: PortalState, name: string, request: PortalRequest): Answer {
  try {
    const handler = PATHS[name]
    if (!handler) throw new Refusal(404)
    if (!OPEN_PATHS.has(request.path) && !state.tables.get('device', request.iddevice)) {
      throw new Refusal(403, 'Dispositivo não cadastrado nesta loja.')
    }
    const answer = handler(state, request)
    return answer instanceof Answer ? answer : new Answer(200, {}, answer)
  } catch (error) {
    if (error instanceof Refusal) return refuse(error)
    throw error
  }
}

function refuse({ status, message }: Refusal): Answer {
  return new Answer(status, {}, message ? { message } : null)
}

/** The terminal's page has an origin of its own, and reads the settings' tag. */
function allowOrigin(request: IncomingMessage, response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', request.headers.origin ?? '*')
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, OPTIONS')
  response.setHeader(
    'Access-Control-Allow-Headers',
    request.headers['access-control-request-headers'] ?? 'Content-Type, If-None-Match',
  )
  response.setHeader('Access-Control-Allow-Private-Network', 'true')
  response.setHeader('Access-Control-Expose-Headers', 'ETag')
  response.setHeader('Vary', 'Origin')
  response.setHeader('Cache-Control', 'no-store')
}

async function readForm(request: IncomingMessage): Promise<Row> {
  return parse(await readBody(request), FORM_OPTIONS) as Row
}

/** Large records travel as JSON text in one field. */
function readJsonTexts(form: Row): Row {
  return Object.fromEntries(
    Object.entries(form).map(([name, value]) => {
      if (typeof value !== 'string' || !/^[[{]/.test(value)) return [name, value]
      try {
        return [name, JSON.parse(value)]
      } catch {
        return [name, value] // a text that only begins like JSON
      }
    }),
  )
}
