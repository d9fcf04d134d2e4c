import { requestShell } from '@/core/shell'
import type { AppDispatch } from '@/core/store'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { sleep } from '@/helper/Function/sleep'
import { maskCardNumbers } from '@/tef/maskCardNumbers'
import { describeTefFailure, TefError, UnansweredError } from '@/tef/TefCardResult'
import { watchPatience } from '@/tef/watchPatience'
import { INTPOS_DIALECTS, type IntPosModel, type IntPosOperation } from './intPosDialects'
import { type IntPosFields, LAST_FIELD, readIntPosField, writeIntPosMessage } from './intPosMessage'
import type { IntPosRequest } from './intPosRequests'

const POLL_MS = 500
/** A client may pause in the middle of its reply for longer than one poll. */
const QUIET_POLLS = 4

/** One call of an IntPos client: its request, the reply, and the confirmation. The shell knows the folders. */
export class IntPosCall {
  readonly transactionId = String(Math.floor(Math.random() * 10_000_000_001))

  constructor(
    private readonly dispatch: AppDispatch,
    private readonly client: IntPosModel,
    private readonly operation: IntPosOperation,
    private readonly isDebugging: boolean,
  ) {}

  /** Answers the reply, for which it waits as long as the customer takes, or until the operator gives up. */
  async ask({ command, fields }: IntPosRequest, onAcknowledged?: () => void): Promise<string> {
    await requestShell('intpos_open', { client: this.client, operation: this.operation })
    await this.#send(command, fields, { withdraws: true })
    onAcknowledged?.()
    const patience = watchPatience(this.dispatch, INTPOS_DIALECTS[this.client].name)
    try {
      return await this.#waitForReply(patience.givenUp)
    } catch (error) {
      throw new UnansweredError(describeTefFailure(error))
    } finally {
      patience.end()
    }
  }

  /** A confirmation that no client takes stays in the folder, to be found when the client runs again. */
  async confirmIntPosTransaction(reply: string): Promise<void> {
    const fields = { '010-000': readIntPosField(reply, '010-000'), '027-000': readIntPosField(reply, '027-000') }
    await this.#send('CNF', fields, { withdraws: false })
    await this.#clear('replies').catch(error => console.error('Falha ao apagar as respostas do TEF:', error))
  }

  async #send(command: string, fields: IntPosFields, { withdraws }: { withdraws: boolean }): Promise<void> {
    const { name, statusLimitMs } = INTPOS_DIALECTS[this.client]
    const text = writeIntPosMessage({ '000-000': command, '001-000': this.transactionId, ...fields })
    await this.#clear('replies')
    await requestShell('intpos_write', { client: this.client, text })
    await this.#writeIntPosLog('request', text)
    const { givenUp, end } = watchPatience(this.dispatch, name)
    try {
      for (let polls = 0; polls <= statusLimitMs / POLL_MS && !givenUp.aborted; polls += 1) {
        if (polls > 0) await sleep(POLL_MS)
        const status = await this.#read('status')
        if (status !== null) return await this.#writeIntPosLog('status', status)
      }
    } finally {
      end()
    }
    // Takes the request back: a client that is only slow to start would charge a card for which nobody waits any more.
    // When the request is gone, the client has taken it and works on it.
    if (withdraws && !(await this.#clear('request'))) return
    throw new TefError(
      givenUp.aborted
        ? 'Cancelado pelo operador.'
        : `Não foi possível obter uma resposta da ${name} após o tempo limite de espera.`,
    )
  }

  /** A reply may be read while it is being written: it counts with its last line, or once it has stopped growing. */
  async #waitForReply(givenUp: AbortSignal): Promise<string> {
    let quietPolls = 0
    for (let before: string | null = null; ; await sleep(POLL_MS)) {
      const text = await this.#read('reply')
      quietPolls = text === before ? quietPolls + 1 : 0
      if (text && this.#isWhole(text, quietPolls) && this.#isOwn(text)) {
        await this.#writeIntPosLog('reply', text)
        return text
      }
      if (givenUp.aborted) throw new TefError(`${INTPOS_DIALECTS[this.client].name} não respondeu.`)
      before = text
    }
  }

  /** After a power cut the client may still answer the request from before it. */
  #isOwn(reply: string): boolean {
    const identifier = readIntPosField(reply, '001-000')
    return !identifier || Number(identifier) === Number(this.transactionId)
  }

  /** Elgin always writes the last line; a text without a single field will never get one. */
  #isWhole(text: string, quietPolls: number): boolean {
    if (text.includes(LAST_FIELD)) return true
    if (!/\d{3}-\d{3}/.test(text)) return quietPolls > 0
    return this.client !== 'elgin' && quietPolls >= QUIET_POLLS
  }

  #read(file: 'status' | 'reply'): Promise<string | null> {
    return requestShell('intpos_read', { client: this.client, file })
  }

  /** Deletes these files; false when there were none. */
  #clear(files: 'request' | 'replies'): Promise<boolean> {
    return requestShell('intpos_clear', { client: this.client, files })
  }

  /** A log that can't be written stops no payment. */
  async #writeIntPosLog(file: 'request' | 'status' | 'reply', content: string): Promise<void> {
    const text = maskCardNumbers(content)
    if (this.isDebugging) writeLocalLog(INTPOS_DIALECTS[this.client].logCategory, null, `${file}\r\n${text}`)
    await requestShell('intpos_log', { client: this.client, file, text }).catch(error =>
      console.error('Falha ao gravar o log do TEF:', error),
    )
  }
}
