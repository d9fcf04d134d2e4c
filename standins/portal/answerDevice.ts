import type { IncomingMessage, ServerResponse } from 'node:http'
import { parse } from 'qs'
import { allowOrigin } from './allowOrigin'
import { Answer, Refusal } from './answer'
import { answerCall } from './answerCall'
import type { PortalState } from './PortalState'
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

/** Answers one call of the device API. */
export async function answerDevice(
  state: PortalState,
  address: URL,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  if (allowOrigin(request, response)) return
  const path = normalizePath(address.pathname.slice('/api/device'.length))
  const fields =
    request.method === 'GET' ? readQuery(address.searchParams) : (parse(await readBody(request), FORM_OPTIONS) as Row)

  await answerCall(state, request, response, { path, fields }, headers => {
    const handler = PATHS[`${request.method} ${path}`]
    if (!handler) throw new Refusal(404)
    const iddevice = String(fields.iddevice ?? '')
    if (!OPEN_PATHS.has(path) && !state.tables.get('device', iddevice)) {
      throw new Refusal(403, 'Dispositivo não cadastrado nesta loja.')
    }
    const answer = handler(state, { path, fields, headers, iddevice })
    return answer instanceof Answer ? answer : new Answer(200, {}, answer)
  })
}

/** In a query the terminal writes a missing value as the word. */
function readQuery(query: URLSearchParams): Row {
  return Object.fromEntries([...query].map(([name, value]) => [name, value === 'null' ? null : value]))
}
