/*
 * Connects to a terminal and queues what it sends, cut into messages, so that callers take them
 * one by one in order of arrival.
 */
import { once } from 'node:events'
import { connectDevice } from '../connectDevice'

const PATIENCE_MS = 20_000

export type PriceChecker = {
  send(text: string): void
  /** The terminal's next message, with its "#". */
  read(): Promise<string>
  /**
   * Gives the oldest unread message, so earlier ones must be read first.
   */
  ask(text: string): Promise<string>
  isConnected(): boolean
  close(): void
}

/** A price checker at the shelf. */
export async function connectPriceChecker(port: number): Promise<PriceChecker> {
  const socket = await connectDevice(port)
  const messages: string[] = []
  socket.on('data', (text: string) => messages.push(...text.split(/(?=#)/)))
  const send = (text: string) => void socket.write(text, 'latin1')
  const read = async () => {
    // The queue's listener was added first, so it has run when this wait ends; 20 s without data
    // reject.
    if (messages.length === 0) await once(socket, 'data', { signal: AbortSignal.timeout(PATIENCE_MS) })
    return messages.shift() ?? ''
  }
  return {
    send,
    read,
    ask: text => {
      send(text)
      return read()
    },
    isConnected: () => !socket.destroyed,
    close: () => void socket.destroy(),
  }
}
