import type { ShellEvents } from '@shell/channels'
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

/** Takes over a connection that the shell has just accepted. */
export function acceptDeviceConnection({ socket, address, port }: ShellEvents['tcp_connection']): DeviceConnection {
  const life = new AbortController()
  const untilEnd = (stop: () => void) => life.signal.addEventListener('abort', stop)
  const end = (failure?: string | null) => life.abort(failure ? new Error(failure) : 'closed')
  const close = (failure?: string) => {
    if (life.signal.aborted) return
    end(failure)
    requestShell('tcp_close', { socket }).catch(error => console.error('A conexão não foi encerrada:', error))
  }
  untilEnd(onShellMessage('tcp_closed', closed => closed.socket === socket && end(closed.error)))

  return {
    id: `${address}:${port}`,
    ended: life.signal,
    onData: listener => untilEnd(onShellMessage('tcp_data', data => data.socket === socket && listener(data.bytes))),
    write: bytes => {
      if (!life.signal.aborted)
        requestShell('tcp_write', { socket, bytes }).catch(error => close(getErrorMessage(error)))
    },
    close,
  }
}
