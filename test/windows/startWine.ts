import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, copyFileSync, mkdtempSync, openSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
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
  isRunning: (program: string) => Promise<boolean>
  /** What all programs said so far, with the text of each message box. */
  readOutput: () => string
  /** Ends every program of this Windows, and removes it. */
  close: () => void
}

const NO_SUCH_PROGRAM = 128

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
    WINEDLLOVERRIDES: 'kernelbase=n,b;mscoree,mshtml,winemenubuilder.exe=',
  }
  const start: Wine['start'] = (command, cwd = place) =>
    spawn('wine', command, { cwd, env, stdio: ['ignore', output, output] })
  const run: Wine['run'] = async (command, folder) => (await once(start(command, folder), 'exit'))[0]
  // Without /f it only asks windows to close, and a launcher has none; Wine's list of programs stays empty.
  const isRunning: Wine['isRunning'] = async program => (await run(['taskkill', '/im', program])) !== NO_SUCH_PROGRAM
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
  hideMemoryFunction(path.join(drive, 'windows/system32/kernelbase.dll'))
  copyFileSync(new URL('withoutKeepAlive.cjs', import.meta.url), path.join(drive, 'withoutKeepAlive.cjs'))
  const userFolder = path.join(drive, 'users', userInfo().username)
  return { drive, userFolder, start, run, isRunning, readOutput: () => readFileSync(outputFile, 'utf8'), close }
}

/** Debian's Wine has this function but only half of what it does, and Node.js fails on that; without it, it helps itself. */
function hideMemoryFunction(library: string): void {
  const content = readFileSync(library)
  const name = content.indexOf('\0VirtualAlloc2\0')
  if (name < 0) return
  content.write('VirtualAlloc1', name + 1)
  // Wine takes a library with this mark for its own, and reads that from elsewhere.
  content.fill(0, content.indexOf('Wine builtin DLL'), 0x60)
  rmSync(library)
  writeFileSync(library, content)
}
