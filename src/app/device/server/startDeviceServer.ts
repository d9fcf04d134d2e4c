import type { TcpServerHandle } from '@shell/channels'
import { onShellMessage, requestShell, ShellError } from '@/core/shell'
import { acceptDeviceConnection, type DeviceConnection } from './DeviceConnection'

export interface DeviceServerEvents {
  onListening: (port: number) => void
  onConnection: (connection: DeviceConnection) => void
  /** The server did not start, or has stopped by itself. */
  onFailure: (error: unknown) => void
}

/** Starts and stops take turns: a server that is started again finds its port given back. */
const turns = { last: Promise.resolve() }

function inTurn(step: () => Promise<void>): void {
  turns.last = turns.last.then(step).catch(error => console.error('Erro em um servidor de dispositivos:', error))
}

/** Listens on every interface until the function it answers is called. Connections already made outlive the server. */
export function startDeviceServer(port: number, events: DeviceServerEvents): () => void {
  let handle: TcpServerHandle | null = null
  let isStopped = false

  const stopConnections = onShellMessage('tcp_connection', accepted => {
    if (accepted.server !== handle) return
    const connection = acceptDeviceConnection(accepted)
    if (isStopped) connection.close()
    else events.onConnection(connection)
  })
  const stopFailures = onShellMessage('tcp_server_failed', ({ server, message, code }) => {
    if (server === handle && !isStopped) events.onFailure(new ShellError(message, code))
  })
  inTurn(async () => {
    if (isStopped) return
    try {
      const listening = await requestShell('tcp_listen', { port })
      handle = listening.server
      if (!isStopped) events.onListening(listening.port)
    } catch (error) {
      if (!isStopped) events.onFailure(error)
    }
  })

  return () => {
    isStopped = true
    stopFailures()
    inTurn(async () => {
      try {
        if (handle !== null) await requestShell('tcp_close_server', { server: handle })
      } finally {
        stopConnections()
      }
    })
  }
}
