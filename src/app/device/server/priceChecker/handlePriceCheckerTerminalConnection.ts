/*
 * Holds the conversation with one connected price checker, from the greeting to the removal of its
 * entry in the shared state. Chunks of data reach two independent listeners: one restarts the
 * silence timers, the other cuts the chunks into messages and queues them. The queue hands each
 * message to a handler that remembers the model and decides between a product query, an
 * identification and a text that needs no answer. The end of the connection stops the timers and
 * keeps queued messages from being handled.
 */
import type { AppState } from '@/core/store'
import type { DeviceConnection } from '@/device/server/DeviceConnection'
import { cutPriceCheckerMessages } from './cutPriceCheckerMessages'
import {
  getPriceCheckerTerminalState,
  type PriceCheckerTerminal,
  updatePriceCheckerTerminalState,
} from './PriceCheckerTerminalState'
import { NOT_FOUND, queryPriceCheckerProduct } from './queryPriceCheckerProduct'

export interface PriceCheckerOptions {
  getState: () => AppState
  /** After a silence of this length the device is asked whether it lives; after a second one the connection is closed. */
  keepAliveMs?: number
  /** A device ends no message: after so long a silence the open one is complete. */
  trailingDelayMs?: number
}

/** Serves one price checker until its connection ends. */
export function handlePriceCheckerTerminalConnection(
  connection: DeviceConnection,
  { getState, keepAliveMs = 120_000, trailingDelayMs = 80 }: PriceCheckerOptions,
): void {
  const { id, ended } = connection
  listTerminal({ id, address: id, model: null })
  ended.addEventListener('abort', () => {
    if (ended.reason instanceof Error) console.error(`Terminal de consulta ${id}:`, ended.reason)
    const { terminals } = getPriceCheckerTerminalState()
    updatePriceCheckerTerminalState({ terminals: terminals.filter(terminal => terminal.id !== id) })
  })
  connection.write('#ok')
  watchSilence(connection, keepAliveMs)
  readMessages(connection, trailingDelayMs, answerMessages(connection, getState))
}

/**
 * An entry with the same id is replaced, so a device that identifies itself after connecting is
 * still listed once, now with its model.
 */
function listTerminal(terminal: PriceCheckerTerminal): void {
  const others = getPriceCheckerTerminalState().terminals.filter(({ id }) => id !== terminal.id)
  updatePriceCheckerTerminalState({ terminals: [...others, terminal] })
}

function watchSilence(connection: DeviceConnection, keepAliveMs: number): void {
  let timer: ReturnType<typeof setTimeout> | undefined
  // Both stages share one variable, so data cancels whichever is pending. With 120,000 ms the
  // question leaves after two minutes of silence and the connection closes after four.
  const waitAnew = () => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      connection.write('#live?')
      timer = setTimeout(() => connection.close(), keepAliveMs)
    }, keepAliveMs)
  }
  waitAnew()
  connection.onData(waitAnew)
  connection.ended.addEventListener('abort', () => clearTimeout(timer))
}

/** Hands on the device's messages one at a time, so that replies leave in the order of the queries. */
function readMessages(connection: DeviceConnection, trailingDelayMs: number, handle: (text: string) => Promise<void>) {
  let open: string | null = null
  let flushTimer: ReturnType<typeof setTimeout> | undefined
  let last = Promise.resolve()

  const enqueue = (message: string) => {
    const text = message.trim()
    if (!text) return
    // Each message waits for the one before it, even if its lookup would be faster. The catch
    // keeps the chain resolved, since a rejection would make it skip all later messages.
    last = last
      .then(() => (connection.ended.aborted ? undefined : handle(text)))
      .catch(error => console.error(`Terminal de consulta ${connection.id}:`, error))
  }
  const flush = () => {
    enqueue(open ?? '')
    open = null
  }
  connection.onData(chunk => {
    clearTimeout(flushTimer)
    // Each chunk restarts the wait, so "#7" and "89" arriving 50 ms apart give 789. After a flush
    // nothing is open, and a late "89" without its "#" is dropped.
    flushTimer = setTimeout(flush, trailingDelayMs)
    const cut = cutPriceCheckerMessages(open, chunk)
    open = cut.open
    for (const message of cut.messages) enqueue(message)
  })
  connection.ended.addEventListener('abort', () => clearTimeout(flushTimer))
}

function answerMessages(connection: DeviceConnection, getState: () => AppState): (text: string) => Promise<void> {
  const { id } = connection
  let model: string | null = null

  const answerQuery = async (code: string) => {
    // Noted before the lookup, so a code that finds nothing is shown too.
    updatePriceCheckerTerminalState({ lastCode: code, lastTerminal: id })
    try {
      connection.write((await queryPriceCheckerProduct(getState(), code, model)).reply)
    } catch (error) {
      console.error('Erro ao consultar produto para o terminal de consulta:', error)
      connection.write(NOT_FOUND)
    }
  }

  // The order of the tests matters. Digits come first, so a device can query before it has
  // identified itself. The first other text, apart from "live", becomes the model; after that, a
  // text such as "ABC" is looked up as a code, while "SC501|1.2" or "macaddr_OK" gets no answer.
  return async text => {
    if (/^\d{1,30}$/.test(text)) return answerQuery(text)
    if (/^live$/i.test(text)) return
    if (model === null) {
      model = text
      listTerminal({ id, address: id, model })
      return connection.write('#alwayslive')
    }
    // The device identifies itself again, or acknowledges a command.
    if (!/\||_ok$/i.test(text)) return answerQuery(text)
  }
}
