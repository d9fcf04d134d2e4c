import type { ShellEvents, TcpSocketHandle } from '@shell/channels'
import { onShellMessage, requestShell } from '@/core/shell'
import { getErrorMessage } from '@/helper/Function/errors'

/** One device on the store's network. Bytes are text with one character per byte. */
export interface DeviceConnection {
  /** The device's address and port. */
  id: string
  /** Aborted when the connection has ended, with an `Error` as the reason when it failed. */
  ended: AbortSignal
  onData(listener: (bytes: string) => void): void
  /** Does nothing once the connection has ended. */
  write(bytes: string): void
  /** With a failure when the device is sent away for what it did. */
  close(failure?: string): void
}

interface OpenConnection {
  listeners: ((bytes: string) => void)[]
  end: (failure?: string | null) => void
}

export interface DeviceConnections {
  /** Takes over a connection that the shell has just accepted. */
  accept(accepted: ShellEvents['tcp_connection']): DeviceConnection
  /** No more will come; those that are open go on. */
  stopAccepting(): void
}

/** The connections of one server. One listener finds whom a message is for, however many devices are connected. */
export function hearDeviceConnections(): DeviceConnections {
  const connections = new Map<TcpSocketHandle, OpenConnection>()
  let isAccepting = true
  const stopData = onShellMessage('tcp_data', ({ socket, bytes }) => {
    for (const listener of connections.get(socket)?.listeners ?? []) listener(bytes)
  })
  const stopEnds = onShellMessage('tcp_closed', ({ socket, error }) => connections.get(socket)?.end(error))
  const stopHearing = () => {
    if (isAccepting || connections.size > 0) return
    stopData()
    stopEnds()
  }

  return {
    accept: ({ socket, address, port }) => {
      const life = new AbortController()
      const listeners: OpenConnection['listeners'] = []
      const end = (failure?: string | null) => {
        connections.delete(socket)
        stopHearing()
        life.abort(failure ? new Error(failure) : 'closed')
      }
      const close = (failure?: string) => {
        if (life.signal.aborted) return
        end(failure)
        requestShell('tcp_close', { socket }).catch(error => console.error('A conexão não foi encerrada:', error))
      }
      connections.set(socket, { listeners, end })

      return {
        id: `${address}:${port}`,
        ended: life.signal,
        onData: listener => void listeners.push(listener),
        write: bytes => {
          if (!life.signal.aborted)
            requestShell('tcp_write', { socket, bytes }).catch(error => close(getErrorMessage(error)))
        },
        close,
      }
    },
    stopAccepting: () => {
      isAccepting = false
      stopHearing()
    },
  }
}
