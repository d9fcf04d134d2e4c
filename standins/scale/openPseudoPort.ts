import { execFileSync } from 'node:child_process'
import { closeSync, openSync, read, writeSync } from 'node:fs'
import koffi from 'koffi'

const O_RDWR = 2
const O_NOCTTY = process.platform === 'linux' ? 0o400 : 0x20000
const O_NONBLOCK = process.platform === 'linux' ? 0o4000 : 0x4
const TCIFLUSH = process.platform === 'linux' ? 0 : 1
const POLL_MS = 5

export type PseudoPort = {
  /** What a program opens as its serial port. */
  path: string
  write(bytes: string): void
  close(): void
}

/** A serial port without hardware: what is written here, the program that opened `path` reads, and the other way round. */
export function openPseudoPort(onData: (bytes: string) => void): PseudoPort {
  const system = koffi.load(null)
  const master: number = system.func('int posix_openpt(int flags)')(O_RDWR | O_NOCTTY | O_NONBLOCK)
  if (master < 0) throw new Error('no pseudo terminal is free')
  system.func('int grantpt(int fd)')(master)
  system.func('int unlockpt(int fd)')(master)
  const path: string = system.func('const char *ptsname(int fd)')(master)
  // Held open here, so that the line stays up between two programs that use it.
  const slave = openSync(path, O_RDWR | O_NOCTTY)
  execFileSync('stty', ['-F', path, 'raw', '-echo'])

  const discardUnread = system.func('int tcflush(int fd, int queue)')
  let isOpen = true
  const chunk = Buffer.alloc(1024)
  const listen = () => {
    if (!isOpen) return
    read(master, chunk, 0, chunk.length, null, (error, length) => {
      // A read that finds nothing fails too (EAGAIN), and means no harm.
      if (!error && length > 0) onData(chunk.toString('latin1', 0, length))
      if (isOpen) setTimeout(listen, POLL_MS).unref()
    })
  }
  listen()

  return {
    path,
    write: bytes => {
      if (!isOpen) return
      // A closed port keeps nothing: whoever opens it next must not read old weights.
      discardUnread(slave, TCIFLUSH)
      try {
        writeSync(master, bytes, null, 'latin1')
      } catch (error) {
        // Nobody reads and the line is full: as on a real one, the bytes are lost.
        if ((error as NodeJS.ErrnoException).code !== 'EAGAIN') throw error
      }
    },
    close: () => {
      if (!isOpen) return
      isOpen = false
      closeSync(slave)
      closeSync(master)
    },
  }
}
