import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, copyFileSync, mkdtempSync, openSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir, userInfo } from 'node:os'
import path from 'node:path'

export type Wine = {
  /** `C:` as this machine sees it. */
  drive: string
  userFolder: string
  /** Starts a Windows program; what it says goes to `readOutput`. */
  start: (command: string[], folder?: string) => ChildProcess
  /** The same, to its end; answers its exit code. */
  run: (command: string[], folder?: string) => Promise<number | null>
  /** What all programs said so far, with the text of each message box. */
  readOutput: () => string
  /** Ends every program of this Windows, and removes it. */
  close: () => void
}

/** A fresh Windows 10 without a screen. */
export async function startWine(): Promise<Wine> {
  const place = mkdtempSync(path.join(tmpdir(), 'quenvar-wine-'))
  const prefix = path.join(place, 'windows')
  const outputFile = path.join(place, 'output.txt')
  // A file, because Node.js for Windows cannot write to this machine's pipes.
  const output = openSync(outputFile, 'a')
  const env = {
    PATH: process.env.PATH,
    HOME: place,
    LC_ALL: 'C.UTF-8',
    NO_COLOR: '1',
    NODE_OPTIONS: '--require C:/withoutKeepAlive.cjs',
    WINEPREFIX: prefix,
    WINEDEBUG: '-all,+msgbox',
    WINEDLLOVERRIDES: 'mscoree,mshtml,winemenubuilder.exe=',
  }
  const start: Wine['start'] = (command, cwd = place) =>
    spawn('wine', command, { cwd, env, stdio: ['ignore', output, output] })
  const run: Wine['run'] = async (command, folder) => (await once(start(command, folder), 'exit'))[0]
  const stopServer = () => {
    for (const option of ['--kill', '--wait']) spawnSync('wineserver', [option], { env })
  }
  const close = () => {
    process.off('exit', close)
    stopServer()
    closeSync(output)
    rmSync(place, { recursive: true, force: true, maxRetries: 5 })
  }
  process.once('exit', close)

  await run(['winecfg', '-v', 'win10'])
  // With this driver windows exist though nobody sees them; it is read when the server starts.
  await run(['reg', 'add', 'HKCU\\Software\\Wine\\Drivers', '/v', 'Graphics', '/d', 'null', '/f'])
  stopServer()

  const drive = path.join(prefix, 'drive_c')
  copyFileSync(new URL('withoutKeepAlive.cjs', import.meta.url), path.join(drive, 'withoutKeepAlive.cjs'))
  const userFolder = path.join(drive, 'users', userInfo().username)
  return { drive, userFolder, start, run, readOutput: () => readFileSync(outputFile, 'utf8'), close }
}
