/*
 * Takes each call through one sequence: it is recorded, matched with a script rule, answered by
 * that rule or by `perform`, and sent. A rule can also cut the connection, delay the answer or
 * leave it half sent.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { Answer, Refusal } from './answer'
import { formatTime, type PortalState } from './PortalState'
import type { ScriptRule } from './script'
import type { Row } from './tables'

/** Notes a request and answers it, as the script says or else by doing it. */
export async function answerCall(
  state: PortalState,
  request: IncomingMessage,
  response: ServerResponse,
  call: { path: string; fields: Row },
  perform: (headers: Record<string, string>) => Answer,
): Promise<void> {
  const headers = Object.fromEntries(Object.entries(request.headers).map(([name, value]) => [name, String(value)]))
  const time = formatTime(state.now())
  state.record({ method: request.method ?? '', path: call.path, fields: readJsonTexts(call.fields), headers, time })

  const rule = state.script.next(call.path)
  // The call is already recorded here, but `perform` has not run, so no record changes.
  if (rule?.drop) {
    request.socket.destroy()
    return
  }
  // The text goes out exactly as scripted, without `time`; the empty `Answer` just supplies status
  // and content type.
  if (rule?.text !== undefined) return send(response, rule, new Answer(rule.status ?? 200, {}, null), rule.text)

  // A status wins over a body: a rule with status 500 and a body sends the refusal and ignores the
  // body.
  const answer = rule?.status
    ? refuse(new Refusal(rule.status, rule.message))
    : rule?.body
      ? new Answer(200, {}, rule.body)
      : performSafely(() => perform(headers))
  // Unlike with `drop`, the work is done by now unless the rule gave a status or body, so a
  // repeated call meets records that the first one changed.
  if (rule?.lose) {
    request.socket.destroy()
    return
  }
  // The time before the records were read: as a marker, a later one would skip what changed meanwhile.
  const body = writeBody(answer, time)
  await send(response, rule, answer, body)
}

async function send(response: ServerResponse, rule: ScriptRule | null, answer: Answer, body: string): Promise<void> {
  if (rule?.delayMs) await new Promise(resolve => setTimeout(resolve, rule.delayMs))
  await rule?.until
  response.writeHead(answer.status, {
    'Content-Type': typeof answer.body === 'string' ? 'text/plain; charset=utf-8' : 'application/json',
    ...answer.headers,
  })
  // Half the body goes out and the response stays open, so the client keeps waiting for the rest.
  if (rule?.stall) response.write(body.slice(0, body.length / 2))
  else response.end(body)
}

function writeBody({ body }: Answer, time: string): string {
  if (body === null || typeof body === 'string') return body ?? ''
  // A handler's own `time` overrides the added one, as it is spread later; lists go out without
  // any.
  return JSON.stringify(Array.isArray(body) ? body : { time, ...body })
}

function performSafely(perform: () => Answer): Answer {
  try {
    return perform()
  } catch (error) {
    if (error instanceof Refusal) return refuse(error)
    throw error
  }
}

function refuse({ status, message }: Refusal): Answer {
  return new Answer(status, {}, message ? { message } : null)
}

/** Large records travel as JSON text in one field. */
function readJsonTexts(form: Row): Row {
  return Object.fromEntries(
    Object.entries(form).map(([name, value]) => {
      // Plain values such as "12" or "true" stay text.
      if (typeof value !== 'string' || !/^[[{]/.test(value)) return [name, value]
      try {
        return [name, JSON.parse(value)]
      } catch {
        return [name, value] // a text that only begins like JSON
      }
    }),
  )
}
