import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { version } from '../package.json'
import { WIPE_FAILURE_KEY } from './channels'
import { readConfiguration, type ShellConfiguration } from './configuration'
import { reportDeadProcess } from './crash'
import { isHardwareAccelerationDisabled } from './data/appConfig'
import { cutTornRecords } from './data/cutTornRecords'
import { flushRendererStorageAndWait } from './data/flushStorage'
import { keepSnapshots } from './data/recovery'
import { processRestoreFlag } from './data/restore'
import { openTerminalStorage } from './data/terminalStorage'
import { wipeDataIfScheduled } from './data/wipeData'
import type { Environment } from './environment'
import { getMessage, type Log } from './file/log'
import { chooseBrowser } from './host/chooseBrowser'
import { recoverScreen } from './host/recoverScreen'
import { developmentServer, pageFolder } from './host/servePage'
import { shutdownComputerNow } from './machine/shutdownComputer'
import { serveApplication } from './serveApplication'
import { DesktopShellApp } from './setup'
import type { Updater } from './update/createUpdater'

export type TerminalOptions = {
  /** Holds the built page in `app`. */
  programFolder: string
  /** A development server in place of the built page. */
  pageServer: string | undefined
  configuration: Partial<ShellConfiguration>
  switches: string[]
  /** Tells the operator why the program ends, when there is no window to say it in. */
  tellFailure: (text: string) => void
}

/** "restart" begins the next run, which first applies a restore that was scheduled. */
export type TerminalEnd = 'quit' | 'restart' | 'update' | 'shutdown'

export type Terminal = {
  ended: Promise<TerminalEnd>
  quit: () => void
  comeForward: () => void
}

/** One run of the terminal: the data are made safe, the window opens, the application is served until its end. */
export function runTerminal(environment: Environment, options: TerminalOptions): Terminal {
  const { log } = environment
  let app: DesktopShellApp | undefined
  let flushStorage = async () => {}
  let end: TerminalEnd | undefined

  const getWindow = () => app?.getMainWindow()
  const logStorageFailure = (error: unknown) =>
    log.warn('[STORAGE] Falha ao gravar o localStorage em disco:', getMessage(error))

  /** Ends this run. The first request counts: a second one, from wherever, changes nothing. */
  const finish = async (how: TerminalEnd) => {
    if (end) return
    end = how
    await flushRendererStorageAndWait(flushStorage, logStorageFailure)
    await getWindow()?.close()
  }

  const run = async (): Promise<TerminalEnd> => {
    const configuration = readConfiguration(environment, options.configuration)
    const browser = chooseBrowser(environment, configuration.browser)

    // Before the page has opened anything in the data folder.
    const wipeFailure = await wipeDataIfScheduled(environment)
    await processRestoreFlag(environment)
    await cutTornRecords(environment)
    const snapshots = keepSnapshots(environment)
    await snapshots.takeBootSnapshot()

    const storage = openTerminalStorage(environment.userDataFolder, logStorageFailure)
    flushStorage = storage.flush
    if (wipeFailure !== null) storage.write(WIPE_FAILURE_KEY, wipeFailure)
    const service = await serveApplication(environment, {
      configuration,
      browser,
      snapshots,
      storage,
      logStorageFailure,
      getWindow,
      finish,
    })

    const onRenderProcessGone = recoverScreen(environment, version, {
      isOpen: () => end === undefined,
      reload: async () => app?.loadMainWindow(),
      restart: () => finish('restart'),
      showError: async (title, text) => {
        if (getWindow()) return getWindow()?.showMessage(title, text)
        end = 'quit' // without a window the program must end, or it could not be opened again
        options.tellFailure(`${title}: ${text}`)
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
      writeStartScript: service.writeStartScript,
      receive: service.receive,
      onServiceDied: death => {
        log.warn('[CRASH] child-process-gone', death)
        return reportDeadProcess(environment, { kind: 'child', ...death }, version)
      },
      onPageDied: death => {
        snapshots.forgetSoundness()
        return onRenderProcessGone(death)
      },
    })

    while (!end) {
      const window = await app.init()
      // The run was asked to end while the window opened: there was none to close yet.
      if (end) await window.close()
      const { closed, ...death } = await window.ended
      if (closed) end ??= 'quit'
      // The whole browser died; once that is recorded the window opens again.
      else if (!end) await onRenderProcessGone({ ...death, url: app.getCustomURLScheme() })
    }

    service.stop()
    await storage.flush().catch(logStorageFailure)
    await snapshots.finishCopy()
    if (end !== 'restart') await snapshots.takeShutdownSnapshot()
    if (end === 'update' && !(await startUpdate(service.updater, log))) return 'restart'
    if (end === 'shutdown') await shutdownComputerNow(environment)
    return end
  }

  return {
    ended: run().catch(error => {
      if (!end) throw error
      log.warn('O PDV foi encerrado enquanto abria:', getMessage(error))
      return end
    }),
    quit: () => void finish('quit'),
    comeForward: () => void getWindow()?.focus(),
  }
}

/** Whether the new version's package runs; one that does not must not leave the checkout closed. */
async function startUpdate(updater: Updater, log: Log): Promise<boolean> {
  try {
    await updater.install()
    return true
  } catch (error) {
    log.error('Houve uma falha na atualização.', getMessage(error))
    return false
  }
}
