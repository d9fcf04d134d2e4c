import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { copyFileSync, mkdirSync } from 'node:fs'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import path from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { fileURLToPath } from 'node:url'
import { compileNsis } from '../../scripts/release/compileNsis'
import { requireBrowser } from '../../scripts/requireBrowser'
import type { Wine } from './startWine'

const getSource = (name: string) => fileURLToPath(new URL(name, import.meta.url))
const FOR_TESTS = ['--headless=new', '--remote-debugging-port=0', ...(process.getuid?.() === 0 ? ['--no-sandbox'] : [])]

/**
 * Puts a program in Edge's place that has this machine's browser do the work. It is the one that a fresh Windows has: it
 * does not know the command that lists the screens, and at its first start it puts an update of its own in place and
 * ends. Answers the way to end it.
 */
export async function installBrowser({ drive }: Wine, windowsNode: string): Promise<() => Promise<void>> {
  const running = new Set<ChildProcess>()
  let isUpdated = false
  const open = (line: Socket, command: string) => {
    if (!isUpdated) {
      isUpdated = true
      line.destroy()
      return
    }
    const [, ...switches] = (command.match(/"[^"]*"|\S+/g) ?? []).map(word => word.replaceAll('"', ''))
    const local = switches.map(word => word.replace(/=C:(.*)/, (_, rest) => `=${drive}${rest.replaceAll('\\', '/')}`))
    const browser = spawn(requireBrowser(), [...FOR_TESTS, ...local], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    })
    const [input, output] = [browser.stdio[3] as Writable, browser.stdio[4] as Readable]
    // A broken pipe is the end of one side, which the other learns below.
    for (const pipe of [line, input, output]) pipe.on('error', () => {})
    line.write('\n')
    line.on('data', data => input.write(data.toString('latin1').replace('getScreenInfos', 'getNothing'), 'latin1'))
    output.pipe(line, { end: false })
    running.add(browser)
    browser.once('exit', () => {
      running.delete(browser)
      line.destroy()
    })
  }
  const server = createServer({ noDelay: true }, line => line.once('data', command => open(line, String(command))))
  await once(server.listen(0, '127.0.0.1'), 'listening')

  const folder = path.join(drive, 'Program Files (x86)/Microsoft/Edge/Application')
  mkdirSync(folder, { recursive: true })
  copyFileSync(windowsNode, path.join(folder, 'node.exe'))
  copyFileSync(getSource('relayPipes.cjs'), path.join(folder, 'relayPipes.cjs'))
  const PORT = String((server.address() as AddressInfo).port)
  compileNsis(getSource('browser.nsi'), { OUTPUT: path.join(folder, 'msedge.exe'), PORT })

  return async () => {
    server.close()
    await Promise.all([...running].map(browser => browser.kill() && once(browser, 'exit')))
  }
}
