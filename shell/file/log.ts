import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs'
import path from 'node:path'
import { retryWhileLockedSync } from './retryWhileLocked'

export type LogLevel = 'debug' | 'info' | 'warn' | 'error'
export type Log = Record<LogLevel, (...parts: unknown[]) => void>

const MAX_LOG_BYTES = 5_000_000

/** The shell's log file; the lines of the last file stay in `<name>.old`. */
export function openLog(file: string, echo: (line: string) => void = () => {}): Log {
  mkdirSync(path.dirname(file), { recursive: true })

  const write =
    (level: LogLevel) =>
    (...parts: unknown[]) => {
      const line = `[${new Date().toISOString()}] [${level}] ${parts.map(toText).join(' ')}`
      echo(line)
      try {
        appendFileSync(file, `${line}\n`)
      } catch (error) {
        // A full disk must not end the checkout; the console still has the line.
        console.error(line, getMessage(error))
      }
    }
  try {
    const size = statSync(file, { throwIfNoEntry: false })?.size ?? 0
    if (size > MAX_LOG_BYTES) retryWhileLockedSync(() => renameSync(file, `${file}.old`))
  } catch (error) {
    // Support may have the file open, which keeps its name then: it grows until the next start.
    write('warn')('O log não foi trocado:', getMessage(error))
  }
  return { debug: write('debug'), info: write('info'), warn: write('warn'), error: write('error') }
}

export function getMessage(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

function toText(part: unknown): string {
  if (part instanceof Error) return part.stack ?? part.message
  return typeof part === 'string' ? part : JSON.stringify(part)
}
