import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { ShellAnswers } from '../../shell/answers'
import type { CrashRecord, ShellMessageName } from '../../shell/channels'
import { readPendingCrashes, recordRendererCrash, removePendingCrashes } from '../../shell/crash'
import { createEnvironment } from '../../shell/environment'
import { answerFiles } from '../../shell/machine/fileAnswers'

export interface ShellStandIn {
  /** The program's own folder, a new one for each shell. */
  productFolder: string
  /** What the application told the shell, oldest first. */
  messages: { name: ShellMessageName; data: unknown }[]
  recordCrash(record: CrashRecord): void
  close(): void
}

/**
 * The shell without its window, for tests of the application's own code: files and the crash queue are the real ones,
 * in a folder of the test. What it does not answer is refused.
 */
export function startShell(): ShellStandIn {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-shell-'))
  const environment = createEnvironment({ dataFolder, log: console })
  const messages: ShellStandIn['messages'] = []
  const answers: Partial<ShellAnswers> = {
    ...answerFiles(environment),
    read_pending_crashes: () => readPendingCrashes(environment),
    remove_pending_crashes: ({ records }) => removePendingCrashes(environment, records),
  }

  globalThis.shell = {
    start: undefined as never, // the application read it when it was loaded
    request: async (name, data) => {
      const answer = answers[name as keyof ShellAnswers] as ((data: unknown) => unknown) | undefined
      if (!answer) throw new Error(`O teste não responde a "${name}".`)
      return answer(data)
    },
    send: (name, data) => messages.push({ name: name as ShellMessageName, data }),
    on: () => () => {},
  }
  return {
    productFolder: environment.productFolder,
    messages,
    recordCrash: record => recordRendererCrash(environment, record),
    close() {
      globalThis.shell = undefined
      rmSync(dataFolder, { recursive: true, force: true })
    },
  }
}
