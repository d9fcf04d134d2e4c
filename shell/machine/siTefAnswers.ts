import type { ChildProcess } from 'node:child_process'
import type { ShellAnswers } from '../answers'
import { startChild } from '../childScript'

type Reply = { id: number; data?: unknown; error?: string }

/** The bridge to the card library. Calls are served in their order; when the library dies, the next one binds it anew. */
export function answerSiTef(
  programDataFolder: string,
  softwareHouseCnpj: string,
  start: () => ChildProcess = () => startChild('siTef', [programDataFolder, softwareHouseCnpj]),
): Pick<ShellAnswers, 'sitef_call'> & { stop: () => void } {
  const waiting = new Map<number, (reply: Omit<Reply, 'id'>) => void>()
  let child: ChildProcess | undefined
  let lastId = 0

  const getChild = () => {
    if (child) return child
    const started = start()
    const end = (reason: string) => {
      if (child === started) child = undefined
      for (const settle of waiting.values()) settle({ error: `A biblioteca do TEF parou (${reason}).` })
      waiting.clear()
    }
    started.on('message', ({ id, ...reply }: Reply) => {
      waiting.get(id)?.(reply)
      waiting.delete(id)
    })
    started.on('error', error => end(error.message))
    started.on('exit', (code, signal) => end(String(signal ?? code)))
    child = started
    return started
  }

  return {
    sitef_call: request =>
      new Promise((resolve, reject) => {
        lastId += 1
        waiting.set(lastId, ({ data, error }) => (error === undefined ? resolve(data) : reject(new Error(error))))
        getChild().send({ id: lastId, request })
      }),
    stop: () => child?.kill(),
  }
}
