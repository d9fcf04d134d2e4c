/*
 * Answers requests to read, write, list and delete files, after turning the given name into a path
 * and refusing it if it leaves the product folder. The ticket gate is the exception: its folder
 * may lie elsewhere, so its file name is restricted instead and the folder must already exist.
 * Windows paths go through `getMachinePath`, which can place drives below an ordinary folder.
 * Missing files are a normal outcome, reported as null or false, while other failures reach the
 * caller.
 */
import { existsSync } from 'node:fs'
import { appendFile, mkdir, readdir, readFile, rm, stat } from 'node:fs/promises'
import path from 'node:path'
import type { ShellAnswers } from '../answers'
import type { Environment } from '../environment'
import { createTurns } from '../file/createTurns'
import { retryWhileLocked } from '../file/retryWhileLocked'
import { getErrorCode, writeFileWhole } from '../file/writeFileWhole'

type FileAnswers = Pick<
  ShellAnswers,
  'read_file' | 'write_file' | 'delete_file' | 'list_folder' | 'write_ticket_gate_file'
>

/** Files of the product folder; nothing else of the machine. */
export function answerFiles(environment: Environment): FileAnswers {
  const getPath = (name: string) => getAllowedPath(environment, name)
  const inTurn = createTurns()
  return {
    read_file: ({ path: name }) => readFile(getPath(name), 'utf8').catch(nullWhenMissing),

    write_file: async ({ path: name, text, encoding = 'utf8', append = false }) => {
      const file = getPath(name)
      // Writes to one path wait for each other, so appended texts keep the order of their
      // requests.
      await inTurn(file, async () => {
        if (!append) return writeFileWhole(file, Buffer.from(text, encoding))
        await mkdir(path.dirname(file), { recursive: true })
        await appendFile(file, text, encoding)
      })
      return file
    },

    delete_file: async ({ path: name }) => {
      const file = getPath(name)
      // Compares resolved paths, so `.` and `log/../` are caught as well. Without this the
      // recursive removal below would take the whole product folder.
      const isRoot = path.relative(environment.productFolder, file) === ''
      if (isRoot) throw new Error('A pasta do programa não pode ser apagada.')
      try {
        // Without `force`, a missing path fails with ENOENT, which is what lets the answer be
        // false.
        await retryWhileLocked(() => rm(file, { recursive: true }))
        return true
      } catch (error) {
        if (getErrorCode(error) === 'ENOENT') return false
        throw error
      }
    },

    list_folder: async ({ path: name }) => {
      const folder = getPath(name)
      const names = await readdir(folder).catch(nullWhenMissing)
      if (!names) return null
      const entries = names.map(async entry => {
        // A file may go between the list and the look at it.
        const found = await stat(path.join(folder, entry)).catch(nullWhenMissing)
        return found && { name: entry, isFolder: found.isDirectory(), size: found.size, modifiedAt: found.mtimeMs }
      })
      // Drops the entries that vanished before `stat` reached them.
      return (await Promise.all(entries)).filter(entry => entry !== null)
    },

    write_ticket_gate_file: async ({ folder, name, text }) => {
      if (!isPlainName(name)) throw new Error(`Nome de arquivo inválido: ${name}`)
      const place = getMachinePath(environment, folder)
      // Never created: in a folder of its own making the file would release nobody.
      if (!isAbsolute(folder) || !existsSync(place)) throw new Error(`A pasta da catraca não existe: ${folder}`)
      // Given `D:/catraca` and `15`, the file is `15.xml` in that folder.
      await writeFileWhole(path.join(place, `${name}.xml`), text)
    },
  }
}

/** Refuses whatever lies outside the product folder, however the name spells it. */
export function getAllowedPath(environment: Environment, name: string): string {
  // An absolute name is resolved by itself, a relative one from the product folder; the check
  // below then judges the resolved path, with its `..` already worked out.
  const file = isAbsolute(name) ? getMachinePath(environment, name) : path.join(environment.productFolder, name)
  if (name.includes('\0') || !isInside(environment.productFolder, file)) {
    throw new Error(`Arquivo fora das pastas do PDV: ${name}`)
  }
  return file
}

function isAbsolute(name: string): boolean {
  // Both rules are asked, so that `C:/x` counts as absolute on Unix and is not joined to the
  // product folder.
  return path.isAbsolute(name) || path.win32.isAbsolute(name)
}

/** A Windows path on the machine it names, or below `driveFolder` where there are no drives. */
export function getMachinePath({ driveFolder }: Pick<Environment, 'driveFolder'>, name: string): string {
  // With `driveFolder` set to `/m`, `C:\Cliente\x` becomes `/m/c/Cliente/x`. A name without a
  // drive letter is resolved as the system does it.
  const drive = /^([a-z]):[\\/]*/i.exec(name)
  if (driveFolder === null || !drive?.[1]) return path.resolve(name)
  return path.join(driveFolder, drive[1].toLowerCase(), name.slice(drive[0].length).replaceAll('\\', '/'))
}

function isInside(folder: string, file: string): boolean {
  const way = path.relative(folder, file)
  // Between two Windows drives there is no relative way, and `path.relative` returns an absolute
  // path; hence the second test.
  return !way.startsWith('..') && !path.isAbsolute(way)
}

/** No folder, no drive, no device of Windows. */
function isPlainName(name: string): boolean {
  // The first pattern leaves out slashes and colons. The second refuses a leading dot and device
  // names, also with an extension: `con` and `con.x` fail, `console` passes.
  return /^[\p{L}\p{N} _.-]+$/u.test(name) && !/^\.|^(con|prn|aux|nul|com\d|lpt\d)(\.|$)/i.test(name)
}

function nullWhenMissing(error: unknown): null {
  // ENOTDIR arises when a part of the path that should be a folder is a file.
  if (['ENOENT', 'ENOTDIR'].includes(getErrorCode(error) ?? '')) return null
  throw error
}
