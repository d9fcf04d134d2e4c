import { EventEmitter } from 'node:events'
import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { ShellAnswers } from '../../shell/answers'
import type { CrashRecord, ShellMessageName } from '../../shell/channels'
import { readPendingCrashes, recordRendererCrash, removePendingCrashes } from '../../shell/crash'
import { createEnvironment } from '../../shell/environment'
import { type PageLoad, startPageLoad } from '../../shell/host/pageLoad'
import { answerFiles } from '../../shell/machine/fileAnswers'
import { answerNetwork } from '../../shell/machine/networkAnswers'
import { answerPrinters } from '../../shell/machine/printerAnswers'
import { answerSerial } from '../../shell/machine/serialAnswers'

export interface ShellStandIn {
  /** The program's own folder, a new one for each shell. */
  productFolder: string
  /** What the application told the shell, oldest first. */
  messages: { name: ShellMessageName; data: unknown }[]
  recordCrash(record: CrashRecord): void
  close(): void
}

/**
 * The shell without its window, for tests of the application's own code: files, serial ports, TCP, printers and the
 * crash queue are the real ones, the files in a folder of the test. It refuses all else.
 */
export function startShell(): ShellStandIn {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-shell-'))
  const environment = createEnvironment({ dataFolder, log: console })
  const messages: ShellStandIn['messages'] = []
  const events = new EventEmitter().setMaxListeners(0)
  const { page, end } = startPageLoad(message => {
    const { event, data } = message as { event: string; data: unknown }
    events.emit(event, data)
  })
  const answers: Partial<ShellAnswers> = {
    ...answerFiles(environment),
    ...answerSerial(),
    ...answerNetwork(),
    print_raw: answerPrinters(environment, '').print_raw,
    read_pending_crashes: () => readPendingCrashes(environment),
    remove_pending_crashes: ({ records }) => removePendingCrashes(environment, records),
    read_data_mark: () => null,
    write_data_mark: () => {},
  }

  globalThis.shell = {
    start: undefined as never, // the application read it when it was loaded
    request: async (name, data) => {
      const answer = answers[name as keyof ShellAnswers] as ((data: unknown, page: PageLoad) => unknown) | undefined
      if (!answer) throw new Error(`O teste não responde a "${name}".`)
      return answer(data, page)
    },
    send: (name, data) => messages.push({ name: name as ShellMessageName, data }),
    on: (name, listener) => {
      const hear = (data: unknown) => listener(data as never)
      events.on(name, hear)
      return () => events.off(name, hear)
    },
  }
  return {
    productFolder: environment.productFolder,
    messages,
    recordCrash: record => recordRendererCrash(environment, record),
    close() {
      end()
      globalThis.shell = undefined
      // The last lines of the log are still being written.
      rm(dataFolder, { recursive: true, force: true, maxRetries: 5 }).catch(error => console.warn(error))
    },
  }
}
