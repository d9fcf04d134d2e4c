import type { SerialPort } from 'serialport'
import type { ShellAnswers } from '../answers'
import { requireNative } from '../process/functions'

type SerialAnswers = Pick<ShellAnswers, 'serial_open' | 'serial_write' | 'serial_close'>

/** Serial ports for the page: it reads a weight by opening one, asking and listening. */
export function answerSerial(): SerialAnswers {
  const ports = new Map<number, SerialPort>()
  let lastHandle = 0

  /** Ports on their way out: the system gives the line free only when that is through. */
  const closing = new Map<string, Promise<void>>()

  const close = (port: SerialPort): Promise<void> => {
    const running = closing.get(port.path)
    if (running || !port.isOpen) return running ?? Promise.resolve()
    const closed = new Promise<void>(resolve => port.close(() => resolve())).then(() => {
      closing.delete(port.path)
    })
    closing.set(port.path, closed)
    return closed
  }

  return {
    serial_open: async (options, page) => {
      const { SerialPort } = requireNative<typeof import('serialport')>('serialport')
      const port = new SerialPort({ ...options, autoOpen: false })
      await closing.get(options.path)
      await new Promise<void>((resolve, reject) => port.open(error => (error ? reject(error) : resolve())))
      lastHandle += 1
      const handle = lastHandle
      let failure: string | null = null
      ports.set(handle, port)
      const forget = page.onGone(() => void close(port))
      port.on('data', (bytes: Buffer) => page.emit('serial_data', { port: handle, bytes: bytes.toString('latin1') }))
      port.on('error', error => {
        failure = error.message
      })
      port.on('close', (error: Error | null) => {
        forget()
        ports.delete(handle)
        page.emit('serial_closed', { port: handle, error: error?.message ?? failure })
      })
      return handle
    },

    serial_write: ({ port, bytes }) => {
      const found = ports.get(port)
      if (!found) throw new Error('A porta serial já foi fechada.')
      return new Promise((resolve, reject) => {
        found.write(Buffer.from(bytes, 'latin1'), error => (error ? reject(error) : resolve()))
      })
    },

    /** A late close ends this opening only, never the next one of the same port. */
    serial_close: async ({ port }) => {
      const found = ports.get(port)
      if (found) await close(found)
    },
  }
}
