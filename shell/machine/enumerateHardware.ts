/*
 * Lists serial ports and printers by asking a child process, so that a crash there does not end
 * the caller. An answer counts when it says `ok` and carries an array; other answers and
 * exceptions become an empty list. For serial ports an empty list leads to a second way, which on
 * Windows reads the port names from the registry.
 */
import { type ChildProcess, execFile } from 'node:child_process'
import type { SerialPortInfo, SystemPrinter } from '../channels'
import { type Environment, isWindows } from '../environment'
import { askChild, startChild } from '../process/childScript'
import { findWindowsProgram } from './windowsProgram'

export const ENUMERATION_LIMIT_MS = 5_000
const PORTS_KEY = 'HKLM\\HARDWARE\\DEVICEMAP\\SERIALCOMM'

type Hardware = { serial: SerialPortInfo; printers: SystemPrinter }

/** Lists devices in a throw-away process; a crash, a hang or a failure there gives an empty list. */
export async function enumerateHardware<Kind extends keyof Hardware>(
  kind: Kind,
  limitMs = ENUMERATION_LIMIT_MS,
  start: (kind: Kind) => ChildProcess = () => startChild('hardwareEnum', [kind]),
): Promise<Hardware[Kind][]> {
  try {
    const answer = (await askChild(start(kind), undefined, limitMs)) as { ok?: boolean; data?: unknown }
    return answer.ok === true && Array.isArray(answer.data) ? answer.data : []
  } catch {
    return []
  }
}

export async function listSerialPorts(environment: Environment): Promise<SerialPortInfo[]> {
  const ports = await enumerateHardware('serial')
  // An empty list does not tell a failed listing from a machine without ports, so both lead to the
  // registry.
  return ports.length > 0 ? ports : listSerialPortsFromRegistry(environment)
}

/** On some machines the drivers list nothing while Windows shows the ports normally. */
export function listSerialPortsFromRegistry(environment: Environment): Promise<SerialPortInfo[]> {
  if (!isWindows(environment)) return Promise.resolve([])
  return new Promise(resolve => {
    const program = findWindowsProgram(environment, 'reg.exe')
    const options = { timeout: ENUMERATION_LIMIT_MS, windowsHide: true }
    execFile(program, ['query', PORTS_KEY], options, (error, output) => {
      // `\S+` stops before the carriage return that ends the line: `REG_SZ    COM1` gives `COM1`.
      // The set then drops repeated names.
      const names = error ? [] : [...output.matchAll(/REG_SZ[ \t]+(\S+)/g)].map(match => match[1] ?? '')
      resolve([...new Set(names)].map(name => ({ path: name, friendlyName: name })))
    })
  })
}
