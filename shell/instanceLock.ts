import { createHash } from 'node:crypto'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { Environment } from './environment'
import { getErrorCode } from './file/writeFileWhole'

const ANSWER_LIMIT_MS = 2_000

/**
 * One terminal for each data folder. The lock is a pipe that the system takes back when its owner dies, whatever the
 * way; a second start knocks on it, so that the running window comes forward, and gets null.
 */
export async function takeInstanceLock(environment: Environment, onSecondInstance: () => void): Promise<Server | null> {
  const address = getPipeAddress(environment.profileFolder)
  for (let attempt = 0; attempt < 3; attempt += 1) {
    const server = await listen(address, onSecondInstance)
    if (server) return server
    if (await knock(address)) return null
    // The owner ended between the two questions.
  }
  return null
}

function getPipeAddress(folder: string): string {
  const name = `quenvar-pdv-${createHash('sha256').update(path.resolve(folder)).digest('hex').slice(0, 16)}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  return process.platform === 'linux' ? `\0${name}` : path.join(tmpdir(), name)
}

function listen(address: string, onKnock: () => void): Promise<Server | null> {
  return new Promise((resolve, reject) => {
    const server = createServer(socket => {
      socket.on('error', () => {})
      socket.end('here')
      onKnock()
    })
    server.once('error', error => (getErrorCode(error) === 'EADDRINUSE' ? resolve(null) : reject(error)))
    server.listen(address, () => resolve(server))
  })
}

function knock(address: string): Promise<boolean> {
  return new Promise(resolve => {
    const socket = connect(address)
    socket.setTimeout(ANSWER_LIMIT_MS, () => {
      // The other terminal takes the knock and does not answer: it is busy, for instance with a snapshot, but it runs.
      socket.destroy()
      resolve(true)
    })
    socket.once('data', () => resolve(true))
    socket.once('error', () => resolve(false))
    socket.once('close', () => resolve(false))
  })
}
