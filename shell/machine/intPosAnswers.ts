/*
 * Exchanges text files with payment clients installed on the same machine: a request is written
 * into the client's folder, and its status and reply are read from there. Opening an operation
 * checks that folder and starts a log, which the later log entries are appended to; the current
 * log of each client is held in one shared map. Clearing removes old requests or replies, and
 * tells whether there were any. Reading gives null as long as the file is not available, so the
 * caller can ask again.
 */
import { existsSync } from 'node:fs'
import { appendFile, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { ShellAnswers } from '../answers'
import type { IntPosClient } from '../channels'
import type { Environment } from '../environment'
import { retryWhileLocked } from '../file/retryWhileLocked'
import { getErrorCode, renameWithRetry } from '../file/writeFileWhole'
import { getMachinePath } from './fileAnswers'

const LOWER_CASE = { request: 'Req/intpos.001', status: 'Resp/intpos.sts', reply: 'Resp/intpos.001' }

/** Elgin has one log for each kind of operation; the others one for each operation, kept for some days. */
const INTPOS_CLIENTS = {
  elgin: {
    name: 'Elgin',
    folder: 'C:/Cliente',
    request: 'Req/IntPos.001',
    status: 'Resp/IntPos.Sts',
    reply: 'Resp/IntPos.001',
    logDays: null,
  },
  scope: { name: 'Scope', folder: 'C:/Tef_Dial', ...LOWER_CASE, logDays: 14 },
  paygo: { name: 'PayGo', folder: 'c:/PAYGO', ...LOWER_CASE, logDays: 3 },
}

const DAY_MS = 86_400_000
/**
 * The cleanup runs at entry 0, 51, 102 and so on, and not at each entry, because it reads the
 * whole log folder.
 */
const ENTRIES_BETWEEN_CLEANUPS = 51
/** The file is not there yet, or the client still holds it. */
const NOT_YET = ['ENOENT', 'EBUSY', 'EPERM', 'EACCES']

type IntPosAnswers = Pick<ShellAnswers, Extract<keyof ShellAnswers, `intpos_${string}`>>

/** The request and reply files of the IntPos clients that run beside the terminal. */
export function answerIntPos(environment: Environment): IntPosAnswers {
  const logs = new Map<IntPosClient, { file: string; entries: number }>()
  const locate = (client: IntPosClient, name = '') =>
    path.join(getMachinePath(environment, INTPOS_CLIENTS[client].folder), name)

  return {
    async intpos_open({ client, operation }) {
      const { name, folder, logDays } = INTPOS_CLIENTS[client]
      if (!existsSync(locate(client))) {
        throw new Error(
          `Diretorio de integração não encontrado: ${folder}<br/>Verifique se o ${name} foi instalado corretamente.`,
        )
      }
      // `2023-11-14 10:20:30` becomes `20231114-102030`, the form that `removeLogsBefore` looks
      // for in file names.
      const stamp = formatLocalTime(environment.now()).replace(/[-:]/g, '').replace(' ', '-')
      // `basename` keeps folders in the operation's name from moving the log elsewhere.
      const file = locate(client, `Log/${path.basename(operation)}${logDays === null ? '' : `-${stamp}`}.log`)
      // The entry count carries over from the previous operation; starting again at 0 would make
      // every operation run a cleanup.
      logs.set(client, { file, entries: logs.get(client)?.entries ?? 0 })
      try {
        await mkdir(path.dirname(file), { recursive: true })
        // Empties a log that already exists. With `logDays` null the name has no stamp, so the log
        // holds just the latest operation of its kind.
        await writeFile(file, '')
      } catch (error) {
        // A log that cannot be created must not stop the operation.
        environment.log.warn('[TEF] O log da operação não foi criado:', error)
      }
    },

    async intpos_clear({ client, files }) {
      const names =
        files === 'request'
          ? [INTPOS_CLIENTS[client].request]
          : (await readdir(locate(client, 'Resp'), { withFileTypes: true }))
              .filter(entry => entry.isFile())
              .map(({ name }) => `Resp/${name}`)
      let wereAny = false
      for (const name of names) {
        // The removal stands before `||`, so it runs for every file; the other way round, the
        // first success would skip the rest.
        wereAny = (await retryWhileLocked(() => removeFile(locate(client, name)))) || wereAny
      }
      return wereAny
    },

    async intpos_write({ client, text }) {
      // The client must never see half a request.
      const draft = locate(client, 'Req/intpos.tmp')
      await writeFile(draft, text)
      await renameWithRetry(draft, locate(client, INTPOS_CLIENTS[client].request))
    },

    intpos_read: ({ client, file }) =>
      readFile(locate(client, INTPOS_CLIENTS[client][file]), 'utf8').catch(error => {
        if (NOT_YET.includes(getErrorCode(error) ?? '')) return null
        throw error
      }),

    async intpos_log({ client, file, text }) {
      // Without a prior `intpos_open` for this client there is no log, and the entry is dropped.
      const log = logs.get(client)
      if (!log) return
      // `file` picks the client's own file name, which heads the entry together with the folder.
      const { folder, logDays, [file]: name } = INTPOS_CLIENTS[client]
      await appendFile(log.file, `${formatLocalTime(environment.now())}\r\n${folder}/${name}\r\n${text}\r\n\r\n`)
      // Taken before the count goes up, so the very first entry is due.
      const isCleanupDue = log.entries % ENTRIES_BETWEEN_CLEANUPS === 0
      log.entries += 1
      if (isCleanupDue && logDays !== null)
        await removeLogsBefore(locate(client, 'Log'), environment.now() - logDays * DAY_MS)
    },
  }
}

/** Deletes the file; false when it was not there. */
async function removeFile(file: string): Promise<boolean> {
  try {
    await rm(file)
    return true
  } catch (error) {
    if (getErrorCode(error) === 'ENOENT') return false
    throw error
  }
}

function formatLocalTime(time: number): string {
  // `toISOString` prints UTC; shifting the time by the zone's offset first makes it print the
  // local clock.
  const local = new Date(time - new Date(time).getTimezoneOffset() * 60_000)
  return local.toISOString().slice(0, 19).replace('T', ' ')
}

async function removeLogsBefore(folder: string, limit: number): Promise<void> {
  for (const name of await readdir(folder)) {
    // The date is the part before the last hyphen: `venda-20231105-101010.log` gives `20231105`.
    // Names without one yield no year and are left alone.
    const [, year, month, day] = /^(\d{4})(\d\d)(\d\d)$/.exec(name.split('-').at(-2) ?? '') ?? []
    // A date with a time but no zone is read as local, matching the local stamp in the name. An
    // impossible date gives NaN, which is not below the limit, so that file stays.
    if (year && Date.parse(`${year}-${month}-${day}T00:00`) < limit) await rm(path.join(folder, name), { force: true })
  }
}
