/*
 * Carries TCP between the page and the devices around it, and gives other code a client connection
 * with a time limit. A server that listens is kept under a number; each connection it accepts gets
 * a number of its own, is announced to the page and then reports its data and its end as events,
 * while writes and closes find it again by that number. Entries leave the maps when the server or
 * socket closes, and the end of a page closes what was opened for it. Bytes cross to the page and
 * back as latin1 text, one character per byte.
 */
import { createServer, type Server, Socket } from 'node:net'
import { networkInterfaces } from 'node:os'
import type { ShellAnswers } from '../answers'
import { getErrorCode } from '../file/writeFileWhole'
import type { PageLoad } from '../host/pageLoad'

const CONNECT_LIMIT_MS = 10_000
const CLOSE_LIMIT_MS = 2000
/** A device that was switched off says no goodbye: after so long a silence the system asks whether it is there. */
const KEEP_ALIVE_MS = 30_000
/** More than a store has devices. */
const MAX_CONNECTIONS = 64

type NetworkAnswers = Pick<
  ShellAnswers,
  'get_local_ip_address' | 'tcp_listen' | 'tcp_close_server' | 'tcp_write' | 'tcp_close'
>

/** TCP for the page: the devices that connect to the terminal. */
export function answerNetwork(): NetworkAnswers {
  const servers = new Map<number, Server>()
  const sockets = new Map<number, Socket>()
  // Servers and sockets share this counter, so a number never means both and is not used again:
  // the first server gets 1, its first connection 2.
  let lastHandle = 0

  const own = <Thing>(things: Map<number, Thing>, thing: Thing): number => {
    lastHandle += 1
    things.set(lastHandle, thing)
    return lastHandle
  }

  /** From here on the socket's bytes and its end go to the page. */
  const hand = (socket: Socket, page: PageLoad): number => {
    const handle = own(sockets, socket)
    const forget = page.onGone(() => socket.destroy())
    let failure: string | null = null
    socket.setNoDelay(true)
    socket.on('data', bytes => page.emit('tcp_data', { socket: handle, bytes: bytes.toString('latin1') }))
    // Node throws an 'error' that nobody listens to. It comes before 'close', so its message waits
    // here and the page hears of one end, with null after an orderly one.
    socket.on('error', error => {
      failure = error.message
    })
    socket.on('close', () => {
      forget()
      sockets.delete(handle)
      page.emit('tcp_closed', { socket: handle, error: failure })
    })
    return handle
  }

  return {
    get_local_ip_address: () => {
      const addresses = Object.values(networkInterfaces()).flatMap(list => list ?? [])
      // With several adapters the last one listed wins; without a network the answer is null.
      return addresses.findLast(({ family, internal }) => family === 'IPv4' && !internal)?.address ?? null
    },

    tcp_listen: ({ port }, page) =>
      new Promise((resolve, reject) => {
        const server = createServer(socket => {
          const address = (socket.remoteAddress ?? '').replace(/^::ffff:/, '')
          const remotePort = socket.remotePort ?? 0
          socket.setKeepAlive(true, KEEP_ALIVE_MS)
          // hand() runs while the event is being built, so the socket is already in the map when
          // the page learns its number.
          page.emit('tcp_connection', { server: handle, socket: hand(socket, page), address, port: remotePort })
        })
        server.maxConnections = MAX_CONNECTIONS
        const handle = own(servers, server)
        const forget = page.onGone(() => server.close())
        server.on('close', () => {
          forget()
          servers.delete(handle)
        })
        server.once('error', error => {
          forget()
          servers.delete(handle)
          reject(error)
        })
        server.listen(port, () => {
          // The promise is settled from here on, so a later error goes to the page as an event
          // instead of a rejection.
          server.removeAllListeners('error')
          server.on('error', error => {
            page.emit('tcp_server_failed', { server: handle, code: getErrorCode(error) ?? '', message: error.message })
          })
          const bound = server.address()
          resolve({ server: handle, port: typeof bound === 'object' && bound ? bound.port : port })
        })
      }),

    // The page closes the connections it still has by itself.
    tcp_close_server: ({ server }) => {
      // Closing only stops new connections. The server's own 'close', and with it the removal from
      // the map, waits for the last open one.
      servers.get(server)?.close()
    },

    tcp_write: ({ socket, bytes }) => {
      const found = sockets.get(socket)
      if (!found) throw new Error('A conexão já foi encerrada.')
      return writeToSocket(found, Buffer.from(bytes, 'latin1'))
    },

    tcp_close: ({ socket }) => {
      const found = sockets.get(socket)
      // end() still sends what is queued before it closes this side, which destroy() would drop.
      found?.end()
      // A peer that is gone, or goes on talking, never closes its half.
      setTimeout(() => found?.destroy(), CLOSE_LIMIT_MS).unref()
    },
  }
}

export function connect(host: string, port: number, timeoutMs = CONNECT_LIMIT_MS): Promise<Socket> {
  return new Promise((resolve, reject) => {
    const socket = new Socket()
    const fail = (error: Error) => {
      socket.destroy()
      reject(error)
    }
    socket.setTimeout(timeoutMs, () => {
      fail(Object.assign(new Error(`Sem resposta de ${host}:${port}.`), { code: 'ETIMEDOUT' }))
    })
    socket.once('error', fail)
    socket.connect(port, host, () => {
      // The limit is for connecting only: left on, it would cut a connection that is merely quiet.
      // With fail removed too, the caller has to listen for errors itself.
      socket.setTimeout(0)
      socket.removeAllListeners('timeout')
      socket.removeListener('error', fail)
      resolve(socket)
    })
  })
}

export function writeToSocket(socket: Socket, bytes: Uint8Array): Promise<void> {
  return new Promise((resolve, reject) => {
    socket.write(bytes, error => (error ? reject(error) : resolve()))
  })
}
