import { startRecord } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import type { DeviceConnection } from '@/device/server/DeviceConnection'
import { startDeviceServer } from '@/device/server/startDeviceServer'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import { MicroTerminalDriver } from './MicroTerminalDriver'
import { takeOrders } from './takeOrders'
import { traceMicroTerminal } from './traceMicroTerminal'

declare global {
  /** The device that connected last, for the support to inspect. */
  var microTerminal: MicroTerminalDriver | undefined
}

/** The devices know no other. */
const MICRO_TERMINAL_PORT = 6550

/** Accepts micro terminals until the function it gives back is called; those already connected go on. */
export function startMicroTerminalServer(
  port = startRecord.microTerminalPort ?? MICRO_TERMINAL_PORT,
): AppThunk<() => void> {
  return (dispatch, getState) =>
    startDeviceServer(port, {
      onListening: bound => traceMicroTerminal(0, `Servidor socket iniciado na porta ${bound}`),
      onConnection: connection => {
        serveMicroTerminal(connection, getState).catch(error => connection.close(getErrorMessage(error)))
      },
      onFailure: error => {
        console.error('Erro ao iniciar o servidor socket:', error)
        dispatch(
          dialogShow({
            title: 'Erro ao iniciar servidor',
            text: escapeHtml(getErrorMessage(error)),
          }),
        )
      },
    })
}

async function serveMicroTerminal(connection: DeviceConnection, getState: () => AppState): Promise<void> {
  const { id, ended } = connection
  traceMicroTerminal(0, 'Novo cliente conectado:', id)
  ended.addEventListener('abort', () => {
    if (ended.reason instanceof Error) console.error(`Microterminal ${id}:`, ended.reason)
  })
  const device = new MicroTerminalDriver(connection)
  // The start ends by clearing the display, and would wipe a prompt that came before.
  await device.started
  const { presale } = getState().HelperSettings
  if (presale.microTerminalBalanceActive) {
    await device.configureSerialPort(
      Number(presale.microTerminalBalanceBaudRate ?? 9600),
      Number(presale.microTerminalBalanceDataBits ?? 8),
      Number(presale.microTerminalBalanceParity ?? 0),
      Number(presale.microTerminalBalanceStopBits ?? 1),
    )
  }
  globalThis.microTerminal = device
  await takeOrders(device, getState)
}
