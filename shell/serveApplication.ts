import { version } from '../package.json'
import type { ShellAnswers, ShellListeners } from './answers'
import type { ShellEventName, ShellEvents, StartRecord } from './channels'
import type { ShellConfiguration } from './configuration'
import { getFreeDiskSpaceAsync, readPendingCrashes, removePendingCrashes } from './crash'
import type { SnapshotKeeper } from './data/recovery'
import { readSecretKey } from './data/secretKey'
import type { TerminalStorage } from './data/terminalStorage'
import { scheduleWipe } from './data/wipeData'
import type { Environment } from './environment'
import type { HostWindow } from './host/openWindow'
import { writeBridgeScript } from './host/pageBridge'
import type { PageLoad } from './host/pageLoad'
import { answerDataMark } from './machine/dataMark'
import { describeDevice } from './machine/deviceDescription'
import { enumerateHardware, listSerialPorts } from './machine/enumerateHardware'
import { answerFiles } from './machine/fileAnswers'
import { answerIntPos } from './machine/intPosAnswers'
import { driveKeyboardDisplay } from './machine/keyboardDisplay'
import { answerNetwork } from './machine/networkAnswers'
import { openExternalUrl } from './machine/openExternalUrl'
import { answerPrinters } from './machine/printerAnswers'
import { answerSerial } from './machine/serialAnswers'
import { canShutDownComputer } from './machine/shutdownComputer'
import { createCommandGuard } from './machine/signedCommand'
import { answerSiTef } from './machine/siTefAnswers'
import type { TerminalEnd } from './runTerminal'
import { createUpdater, type Updater } from './update/createUpdater'

export type ServiceContext = {
  configuration: ShellConfiguration
  browser: string
  snapshots: SnapshotKeeper
  storage: TerminalStorage
  logStorageFailure: (error: unknown) => void
  getWindow: () => HostWindow | undefined
  /** Ends this run. */
  finish: (how: TerminalEnd) => Promise<void>
}

export type Service = {
  receive: (name: string, data: unknown, page: PageLoad) => unknown
  writeStartScript: () => string
  updater: Updater
  stop: () => void
}

/** Everything that the shell does for the application: the other end of each channel. */
export async function serveApplication(environment: Environment, context: ServiceContext): Promise<Service> {
  const { configuration, browser, snapshots, storage, logStorageFailure, getWindow, finish } = context
  const device = await describeDevice(environment)
  const secretKey = readSecretKey(environment)
  const emit = <Name extends ShellEventName>(name: Name, data: ShellEvents[Name]) => getWindow()?.emit(name, data)
  const updater = createUpdater(environment, configuration, version, emit)
  const cardLibrary = answerSiTef(environment.programDataFolder, configuration.softwareHouseCnpj)
  const keyboardDisplay = driveKeyboardDisplay(environment, version)
  const requireSignature = createCommandGuard(configuration.diagnosticKey, environment.productFolder)
  const evaluate = (command: string) => getWindow()?.evaluate(command) ?? ''

  const answers: ShellAnswers = {
    ...snapshots.answers,
    ...answerFiles(environment),
    ...answerDataMark(environment, secretKey),
    ...answerNetwork(),
    ...answerSerial(),
    ...answerPrinters(environment, browser),
    ...answerIntPos(environment),
    sitef_call: cardLibrary.sitef_call,
    list_serial_ports: () => listSerialPorts(environment),
    list_system_printers: () => enumerateHardware('printers'),
    // A failure is logged; the sale goes on.
    flush_storage_data: () => storage.flush().catch(logStorageFailure),
    get_free_disk_space: () => getFreeDiskSpaceAsync(environment, environment.userDataFolder),
    evaluate_command: ({ command }) => evaluate(command),
    evaluate_signed_command: signed => {
      requireSignature(signed)
      environment.log.info(`Executando o comando de diagnóstico da requisição ${signed.idrequest}`)
      return evaluate(signed.command)
    },
    is_update_ready: () => updater.isReady(),
    schedule_wipe: () => scheduleWipe(environment),
    read_pending_crashes: () => readPendingCrashes(environment),
    remove_pending_crashes: ({ records }) => removePendingCrashes(environment, records),
  }

  const listeners: ShellListeners = {
    storage_write: ({ key, value, keep }) => storage.write(key, value, keep),
    keyboard_screen_write: keyboardDisplay.onKeyboardScreenWrite,
    check_updates: updater.check,
    restart_and_install: () => updater.isReady() && finish('update'),
    restart_app: () => finish('restart'),
    app_version: () => emit('app_version', { version }),
    focus_app: () => getWindow()?.focus(),
    close_window: () => finish('quit'),
    shutdown_computer: () => {
      if (!canShutDownComputer(environment)) return
      environment.log.info('[SHUTDOWN] Fechando o PDV e desligando o computador a pedido do operador')
      return finish('shutdown')
    },
    open_dev_tools: () => getWindow()?.openDevTools(),
    set_full_screen: ({ active }) => getWindow()?.setFullScreen(active),
    open_external_url: ({ url }) => openExternalUrl(environment, url),
  }

  const handlers: Record<string, unknown> = { ...answers, ...listeners }
  const { portalAddress, relayAddress, companyRegistryAddress, postalCodeAddress } = configuration

  return {
    updater,
    receive: (name, data, page) => {
      const handler = Object.hasOwn(handlers, name) ? handlers[name] : undefined
      if (typeof handler !== 'function') throw new Error(`Canal desconhecido: ${name}`)
      return handler(data, page)
    },
    writeStartScript: () => {
      const start: StartRecord = {
        productFolder: environment.productFolder,
        userDataFolder: environment.userDataFolder,
        platform: environment.platform,
        ...device,
        version,
        portalAddress,
        fontServiceAddress: configuration.fontAddresses[0],
        relayAddress,
        companyRegistryAddress,
        postalCodeAddress,
        tefRegistrationCode: configuration.tefRegistrationCode,
        pixProviderAddress: configuration.pixProviderAddress,
        pixPayerEmail: configuration.pixPayerEmail,
        secretKey,
        microTerminalPort: environment.microTerminalPort,
        storage: storage.read(),
      }
      return writeBridgeScript(start)
    },
    stop: () => {
      cardLibrary.stop()
      keyboardDisplay.stop()
    },
  }
}
