import { once } from 'node:events'
import { connect, type Socket } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'

const PATIENCE_MS = 20_000

/** Connects to a terminal on this machine as a device does: again and again, until the terminal listens. */
export async function connectDevice(port: number): Promise<Socket> {
  const deadline = Date.now() + PATIENCE_MS
  for (;;) {
    const socket = connect({ port, host: '127.0.0.1', noDelay: true })
    try {
      await once(socket, 'connect')
      // A connection that the terminal resets is just closed for the device.
      return socket.setEncoding('latin1').on('error', () => socket.destroy())
    } catch (error) {
      if (Date.now() > deadline) throw error
      await sleep(25)
    }
  }
}
