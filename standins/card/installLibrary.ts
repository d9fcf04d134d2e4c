import { execFile, spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { promisify } from 'node:util'
import type { createLibrary } from './createLibrary'

/** Scripts and tests run in the project's folder. */
const SOURCE = path.resolve('standins/card/library.c')

/** The library is compiled on the spot, which takes Linux and a C compiler. */
export function canBuildCardLibrary(): boolean {
  return process.platform === 'linux' && spawnSync('cc', ['--version']).status === 0
}

/** Puts the card library where support would install it, and answers its calls until the returned function is called. */
export async function installLibrary(
  programDataFolder: string,
  load: () => ReturnType<typeof createLibrary>,
): Promise<() => void> {
  const socketFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-card-'))
  const socketPath = path.join(socketFolder, 'library')
  const folder = path.join(programDataFolder, 'QuenvarPDV')
  mkdirSync(folder, { recursive: true })
  // Never unloaded: binding it anew keeps its state.
  const options = ['-shared', '-fPIC', '-Wl,-z,nodelete', `-DSOCKET_PATH=${JSON.stringify(socketPath)}`]
  await promisify(execFile)('cc', [...options, '-o', path.join(folder, 'CliSiTef64I.so'), SOURCE])

  const sockets = new Set<Socket>()
  const server = createServer(socket => {
    const library = load()
    let received = ''
    sockets.add(socket)
    socket.setEncoding('utf8')
    socket.on('error', () => socket.destroy()) // a power cut
    socket.on('close', library.close)
    socket.on('data', async text => {
      received += text
      if (!received.endsWith('\0')) return
      const call = received.slice(0, -1).split('\t')
      received = ''
      const { retorno, comando, tipoCampo, valor } = await library.call(call)
      socket.write(`${retorno}\t${comando}\t${tipoCampo}\t${valor}\0`)
    })
  })
  await new Promise<void>(resolve => server.listen(socketPath, resolve))
  return () => {
    server.close()
    for (const socket of sockets) socket.destroy()
    rmSync(socketFolder, { recursive: true, force: true })
  }
}
