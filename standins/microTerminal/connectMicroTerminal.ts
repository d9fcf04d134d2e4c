import { setTimeout as sleep } from 'node:timers/promises'
import { connectDevice } from '../connectDevice'

export const [BACKSPACE, ENTER, ESCAPE] = ['\b', '\r', '\x1b']
const [ERASE, CLEAR, WRITE_TEXT, WRITE_CHARACTER] = [33, 39, 51, 53]
const PATIENCE_MS = 20_000

export type MicroTerminal = {
  /** Each frame it received, as "39 00 01 00 01". */
  frames: string[]
  /** The display's lines that are not empty, with a line feed between them. */
  display(): string
  /** Waits until the display shows exactly this. */
  see(text: string): Promise<void>
  /** Presses a key for each character. */
  type(keys: string): void
  /** Passes on what its scale sent: six characters. */
  sendWeight(text: string): void
  sendBytes(bytes: string): void
  close(): void
}

/** A waiter's micro terminal: two lines of display, a keypad and a scale. */
export async function connectMicroTerminal(port: number, { acknowledges = true } = {}): Promise<MicroTerminal> {
  const socket = await connectDevice(port)
  const sendBytes = (bytes: string) => void socket.write(bytes, 'latin1')
  const frames: string[] = []
  let lines = ['', '']
  let received = ''

  const obey = (command: number, data: string) => {
    const [first = '', second = ''] = lines
    if (command === CLEAR) lines = ['', '']
    if (command === WRITE_TEXT) lines = data.split('\n').map(line => line.trimEnd())
    // Typing happens on the second line.
    if (command === WRITE_CHARACTER) lines = [first, second + data]
    if (command === ERASE) lines = [first, second.slice(0, -1)]
    if (acknowledges) sendBytes(String.fromCharCode(command + 1, 0, 0, 0))
  }
  socket.on('data', (bytes: string) => {
    received += bytes
    while (received.length >= 4 + received.charCodeAt(2)) {
      const frame = received.slice(0, 4 + received.charCodeAt(2))
      received = received.slice(frame.length)
      frames.push(
        Buffer.from(frame, 'latin1')
          .toString('hex')
          .replace(/..(?!$)/g, '$& '),
      )
      obey(frame.charCodeAt(0), frame.slice(4))
    }
  })

  const display = () => lines.filter(Boolean).join('\n')
  return {
    frames,
    display,
    see: async text => {
      const deadline = Date.now() + PATIENCE_MS
      while (display() !== text) {
        if (Date.now() > deadline) throw new Error(`"${text}" não apareceu no visor: "${display()}"`)
        await sleep(5)
      }
    },
    type: keys => sendBytes(Array.from(keys, key => `\x1d\0\x01\0${key}`).join('')),
    sendWeight: text => sendBytes(`\x3d\0\x0e\0\0\0${text.padEnd(6)}\0\0\0\0\0\0\x01`),
    sendBytes,
    close: () => void socket.destroy(),
  }
}
