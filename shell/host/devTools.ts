import type { ChildProcess } from 'node:child_process'

type Waiting = { resolve: (result: unknown) => void; reject: (error: Error) => void }
type Message =
  { id: number; result: unknown; error?: { message: string } } | { id: undefined; method: string; params: unknown }

export type DevTools = {
  /** The protocol has hundreds of shapes; each call names the fields it reads. */
  send: <Result = unknown>(method: string, data?: Record<string, unknown>, session?: string) => Promise<Result>
  /** One listener for each event; what it throws goes to the log. */
  on: <Data>(event: string, listener: (data: Data) => unknown) => void
  /** Every command still waiting fails with this reason. */
  end: (reason: string) => void
}

/** Speaks the DevTools protocol over the pipe that the browser opened for us: no port, nobody else can listen. */
export function connectDevTools(browser: ChildProcess, onFailure: (error: unknown) => void): DevTools {
  const [output, input] = [browser.stdio[3] as NodeJS.WritableStream, browser.stdio[4] as NodeJS.ReadableStream]
  const waiting = new Map<number, Waiting>()
  const listeners = new Map<string, (data: never) => unknown>()
  let lastId = 0
  let ended: string | undefined
  let pieces: Buffer[] = []

  const receive = (message: Message) => {
    if (message.id === undefined) {
      void (async () => listeners.get(message.method)?.(message.params as never))().catch(onFailure)
      return
    }
    const command = waiting.get(message.id)
    waiting.delete(message.id)
    if (message.error) command?.reject(new Error(message.error.message))
    else command?.resolve(message.result)
  }

  input.on('data', (chunk: Buffer) => {
    let rest = chunk
    for (let end = rest.indexOf(0); end >= 0; end = rest.indexOf(0)) {
      const text = Buffer.concat([...pieces, rest.subarray(0, end)]).toString()
      pieces = []
      rest = rest.subarray(end + 1)
      receive(JSON.parse(text))
    }
    if (rest.length > 0) pieces.push(rest)
  })
  // A broken pipe is the browser's end, which its exit reports.
  for (const pipe of [output, input]) pipe.on('error', () => {})

  return {
    send: <Result>(method: string, data: Record<string, unknown> = {}, session?: string) =>
      new Promise<Result>((resolve, reject) => {
        if (ended !== undefined) {
          reject(new Error(`${method}: ${ended}`))
          return
        }
        lastId += 1
        waiting.set(lastId, {
          resolve: result => resolve(result as Result),
          reject: error => reject(new Error(`${method}: ${error.message}`)),
        })
        output.write(`${JSON.stringify({ id: lastId, method, params: data, sessionId: session })}\0`)
      }),
    on: (event, listener) => listeners.set(event, listener),
    end: reason => {
      ended = reason
      for (const command of waiting.values()) command.reject(new Error(reason))
      waiting.clear()
    },
  }
}
