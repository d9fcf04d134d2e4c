import type { ChildProcess } from 'node:child_process'
import type { ShellAnswers } from '../answers'
import type { SiTefRequest } from '../process/callSiTef'
import { startChild } from '../process/childScript'

type Reply = { id: number; data?: unknown; error?: string }

const CONFIGURE = 'ConfiguraIntSiTefInterativoEx'
/** A step may last as long as a customer takes with the card; one that lasts longer than any customer is stuck. */
const LIMITS_MS = { step: 300_000, other: 60_000 }

/** The bridge to the card library. Calls are served in their order; when the library dies, the next one binds it anew. */
export function answerSiTef(
  programDataFolder: string,
  softwareHouseCnpj: string,
  start: () => ChildProcess = () => startChild('siTef', [programDataFolder, softwareHouseCnpj]),
  limitsMs = LIMITS_MS,
): Pick<ShellAnswers, 'sitef_call'> & { stop: () => void } {
  let library: LibraryProcess | undefined
  let configuration: SiTefRequest | undefined
  let last: Promise<unknown> = Promise.resolve()

  async function serve(request: SiTefRequest): Promise<unknown> {
    if (!library?.isAlive) {
      library = new LibraryProcess(start())
      // A library that is not configured drops a confirmation without an error.
      if (configuration && request.funcao !== CONFIGURE) await reconfigure(library, configuration)
    }
    const isStep = request.funcao === 'ContinuaFuncaoSiTefInterativo'
    const data = await library.call(request, isStep ? limitsMs.step : limitsMs.other)
    if (request.funcao === CONFIGURE && data === 0) configuration = request
    return data
  }

  async function reconfigure(started: LibraryProcess, request: SiTefRequest): Promise<void> {
    try {
      const code = await started.call(request, limitsMs.other)
      if (code !== 0) throw new Error(`A biblioteca do TEF não aceitou a configuração ao reiniciar (código ${code}).`)
    } catch (error) {
      started.stop()
      throw error
    }
  }

  return {
    sitef_call(request) {
      const served = last.then(() => serve(request))
      last = Promise.allSettled([served])
      return served
    },
    stop: () => library?.stop(),
  }
}

/** The child that holds the library; it is asked one thing at a time. */
class LibraryProcess {
  isAlive = true
  #settle: ((reply: Omit<Reply, 'id'>) => void) | undefined
  #lastId = 0

  constructor(private readonly child: ChildProcess) {
    child.on('message', ({ id, ...reply }: Reply) => id === this.#lastId && this.#settle?.(reply))
    child.on('error', error => this.stop(error.message))
    child.on('exit', (code, signal) => this.stop(String(signal ?? code)))
  }

  call(request: SiTefRequest, limitMs: number): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => this.stop('não respondeu a tempo'), limitMs)
      this.#settle = ({ data, error }) => {
        clearTimeout(timer)
        if (error === undefined) resolve(data)
        else reject(new Error(error))
      }
      this.#lastId += 1
      this.child.send({ id: this.#lastId, request })
    })
  }

  stop(reason = 'encerrada'): void {
    this.isAlive = false
    this.child.kill('SIGKILL')
    this.#settle?.({ error: `A biblioteca do TEF parou (${reason}).` })
  }
}
