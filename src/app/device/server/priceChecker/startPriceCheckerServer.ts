/*
 * Runs the price checkers' server for as long as the application wants it and mirrors its
 * condition in the shared state. Each accepted connection is kept in a set and handed to the
 * conversation handler. A failure goes both to that state and to a dialog. The port is read once,
 * at the start, whereas the handler gets `getState` itself, so each query sees the settings of its
 * moment.
 */
import { ShellError } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import type { DeviceConnection } from '@/device/server/DeviceConnection'
import { startDeviceServer } from '@/device/server/startDeviceServer'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import { handlePriceCheckerTerminalConnection } from './handlePriceCheckerTerminalConnection'
import { updatePriceCheckerTerminalState } from './PriceCheckerTerminalState'

const DEFAULT_PORT = 6500
const PORT_IN_USE =
  'A porta já está em uso por outro programa (por exemplo, o SysTerminal). Feche-o ou escolha outra porta nas configurações.'

/** The port that the setting means. */
export function getPriceCheckerPort(setting: unknown): number {
  // Text from the settings is converted, so "6501" is accepted; an empty text or null becomes 0,
  // which is below the range and gives the default.
  const port = Number(setting)
  return Number.isInteger(port) && port >= 1 && port <= 65_535 ? port : DEFAULT_PORT
}

/** Answers price checkers until the function it gives back is called, which also closes their connections. */
export function startPriceCheckerServer(portSetting: unknown): AppThunk<() => void> {
  return (dispatch, getState) => {
    const connections = new Set<DeviceConnection>()
    const stopListening = startDeviceServer(getPriceCheckerPort(portSetting), {
      onListening: port => updatePriceCheckerTerminalState({ listening: true, port, error: null }),
      onConnection: connection => {
        connections.add(connection)
        // Ended connections leave the set, so that it holds only those a stop still has to close.
        connection.ended.addEventListener('abort', () => connections.delete(connection))
        handlePriceCheckerTerminalConnection(connection, { getState })
      },
      onFailure: error => {
        const message = getErrorMessage(error)
        console.error('Erro no servidor de terminais de consulta:', error)
        updatePriceCheckerTerminalState({ listening: false, error: message })
        const text = error instanceof ShellError && error.code === 'EADDRINUSE' ? PORT_IN_USE : escapeHtml(message)
        dispatch(
          dialogShow({
            title: 'Erro ao iniciar servidor de terminais de consulta',
            text,
          }),
        )
      },
    })
    return () => {
      // Stopping the listener leaves existing connections open, so they are closed here. The state
      // is cleared at once, though the port is given back only when its turn comes.
      for (const connection of connections) connection.close()
      stopListening()
      updatePriceCheckerTerminalState({ listening: false, port: null, terminals: [] })
    }
  }
}
