import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { version } from '../package.json'
import type { ShellAnswers, ShellListeners } from './answers'
import { isHardwareAccelerationDisabled } from './appConfig'
import type { ShellEventName, ShellEvents, StartRecord } from './channels'
import { readConfiguration, type ShellConfiguration } from './configuration'
import { getFreeDiskSpace, readPendingCrashes, removePendingCrashes, reportDeadProcess } from './crash'
import { describeDevice } from './deviceDescription'
import type { Environment } from './environment'
import { flushStorageAndWait } from './flushStorage'
import { findBrowser } from './host/findBrowser'
import { writeBridgeScript } from './host/pageBridge'
import type { PageLoad } from './host/pageLoad'
import { developmentServer, ORIGIN, pageFolder } from './host/servePage'
import { getMessage } from './log'
import { enumerateHardware, listSerialPorts } from './machine/enumerateHardware'
import { answerFiles } from './machine/fileAnswers'
import { driveKeyboardDisplay } from './machine/keyboardDisplay'
import { answerNetwork } from './machine/networkAnswers'
import { openExternalUrl } from './machine/openExternalUrl'
import { answerPrinters } from './machine/printerAnswers'
import { answerSecrets, readSecretKey } from './machine/secretAnswers'
import { answerSerial } from './machine/serialAnswers'
import { answerSiTef } from './machine/siTefAnswers'
import { recoverScreen } from './recoverScreen'
import { keepSnapshots } from './recovery'
import { processRestoreFlag } from './restore'
import { DesktopShellApp } from './setup'
import { canShutDownComputer, shutdownComputerNow } from './shutdownComputer'
import { openTerminalStorage } from './terminalStorage'
import { createUpdater } from './update/createUpdater'

export type TerminalOptions = {
  /** Holds the built page in `app`. */
  programFolder: string
  /** A development server in place of the built page. */
  pageServer: string | undefined
  configuration: Partial<ShellConfiguration>
  switches: string[]
}

/** "restart" begins the next run, which first applies a restore that was scheduled. */
export type TerminalEnd = 'quit' | 'restart'

export type Terminal = {
  ended: Promise<TerminalEnd>
  quit: () => void
  comeForward: () => void
}

/** One run of the terminal: the data are made safe, the window opens, the application is served until its end. */
export function runTerminal(environment: Environment, options: TerminalOptions): Terminal {
  const { log } = environment
  const configuration = readConfiguration(environment, options.configuration)
  let app: DesktopShellApp | undefined
  let flushStorage = async () => {}
  let end: TerminalEnd | undefined
  let shutdownComputerOnQuit = false
  let installUpdateOnQuit = false

  const logStorageFailure = (error: unknown) =>
    log.warn('[STORAGE] Falha ao gravar o localStorage em disco:', getMessage(error))
  const getWindow = () => app?.getMainWindow()

  /** Asked once: a second request, from wherever, changes nothing. */
  const finish = async (how: TerminalEnd) => {
    if (end) return
    end = how
    await flushStorageAndWait(flushStorage, logStorageFailure)
    await getWindow()?.close()
  }

  const run = async (): Promise<TerminalEnd> => {
    const browser = findBrowser(configuration.browser ?? undefined)
    if (!browser) throw new Error('Nenhum navegador da família Chromium foi encontrado.')
    await processRestoreFlag(environment)
    const snapshots = keepSnapshots(environment)
    const [device] = await Promise.all([describeDevice(environment), snapshots.takeBootSnapshot()])
    const storage = openTerminalStorage(environment.userDataFolder, logStorageFailure)
    flushStorage = storage.flush
    const secretKey = readSecretKey(environment)
    const emit = <Name extends ShellEventName>(name: Name, data: ShellEvents[Name]) => getWindow()?.emit(name, data)
    const updater = createUpdater(environment, configuration, version, emit)

    const cardLibrary = answerSiTef(environment.programDataFolder, configuration.softwareHouseCnpj)
    const keyboardDisplay = driveKeyboardDisplay(environment, version)

    const answers: ShellAnswers = {
      ...snapshots.answers,
      ...answerFiles(environment),
      ...answerSecrets(environment, secretKey),
      ...answerNetwork(),
      ...answerSerial(),
      ...answerPrinters(environment, browser),
      sitef_call: cardLibrary.sitef_call,
      list_serial_ports: () => listSerialPorts(environment),
      list_system_printers: () => enumerateHardware('printers'),
      // A failure is logged; the sale goes on.
      flush_storage_data: () => storage.flush().catch(logStorageFailure),
      get_free_disk_space: () => getFreeDiskSpace(environment, environment.userDataFolder),
      read_pending_crashes: () => readPendingCrashes(environment),
      remove_pending_crashes: ({ records }) => removePendingCrashes(environment, records),
    }

    const listeners: ShellListeners = {
      storage_write: ({ key, value, keep }) => storage.write(key, value, keep),
      keyboard_screen_write: keyboardDisplay.onKeyboardScreenWrite,
      check_updates: updater.check,
      restart_and_install: () => {
        if (!updater.isReady()) return
        installUpdateOnQuit = true
        return finish('quit')
      },
      restart_app: () => finish('restart'),
      app_version: () => emit('app_version', { version }),
      focus_app: () => getWindow()?.focus(),
      close_window: () => finish('quit'),
      shutdown_computer: () => {
        if (!canShutDownComputer(environment)) return
        log.info('[SHUTDOWN] Fechando o PDV e desligando o computador a pedido do operador')
        shutdownComputerOnQuit = true
        return finish('quit')
      },
      open_dev_tools: () => getWindow()?.openDevTools(),
      set_full_screen: ({ active }) => getWindow()?.setBounds({ windowState: active ? 'fullscreen' : 'normal' }),
      open_external_url: ({ url }) => openExternalUrl(environment, url),
    }

    const receive = (name: string, data: unknown, page: PageLoad): unknown => {
      const handlers: Record<string, unknown> = { ...answers, ...listeners }
      const handler = Object.hasOwn(handlers, name) ? handlers[name] : undefined
      if (typeof handler !== 'function') throw new Error(`Canal desconhecido: ${name}`)
      return handler(data, page)
    }

    const { portalAddress, relayAddress, companyRegistryAddress, postalCodeAddress } = configuration
    const addresses = { portalAddress, relayAddress, companyRegistryAddress, postalCodeAddress }
    const writeStartScript = () => {
      const start: StartRecord = {
        productFolder: environment.productFolder,
        userDataFolder: environment.userDataFolder,
        platform: environment.platform,
        ...device,
        version,
        ...addresses,
        secretKey,
        storage: storage.read(),
      }
      return writeBridgeScript(start)
    }

    const onRenderProcessGone = recoverScreen(environment, version, {
      isOpen: () => end === undefined,
      reload: async () => getWindow()?.load(),
      restart: () => finish('restart'),
      showError: async (title, text) => {
        if (getWindow()) return getWindow()?.showMessage(title, text)
        end = 'quit' // without a window the program must end, or it could not be opened again
        console.error(`${title}: ${text}`)
      },
      wait: sleep,
    })

    const isVideoOff = isHardwareAccelerationDisabled(environment)
    if (isVideoOff) log.info('[VIDEO] Aceleracao de video desativada por configuracao do terminal')

    app = new DesktopShellApp(environment, configuration, {
      browser,
      switches: [...(isVideoOff ? ['--disable-gpu'] : []), ...options.switches],
      source: options.pageServer
        ? developmentServer(options.pageServer)
        : pageFolder(path.join(options.programFolder, 'app')),
      writeStartScript,
      receive,
      onServiceDied: serviceName => {
        const death = { kind: 'child', reason: 'replaced', exitCode: null, serviceName } as const
        log.warn('[CRASH] child-process-gone', death)
        return reportDeadProcess(environment, death, version)
      },
      onPageDied: death => {
        snapshots.forgetSoundness()
        return onRenderProcessGone(death)
      },
    })

    while (!end) {
      const window = await app.init()
      const { closed, ...death } = await window.ended
      if (closed) end ??= 'quit'
      // The whole browser died; once that is recorded the window opens again.
      else if (!end) await onRenderProcessGone({ ...death, url: ORIGIN })
    }

    cardLibrary.stop()
    keyboardDisplay.stop()
    await storage.flush().catch(logStorageFailure)
    if (end === 'quit') await snapshots.takeShutdownSnapshot()
    if (installUpdateOnQuit) await updater.install()
    if (shutdownComputerOnQuit) await shutdownComputerNow(environment)
    return end
  }

  return {
    ended: run(),
    quit: () => void finish('quit'),
    comeForward: () => void getWindow()?.focus(),
  }
}
