import { execFile } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { release } from 'node:os'
import { type Environment, isWindows } from '../environment'
import { findWindowsProgram } from './windowsProgram'

export type DeviceDescription = { systemVersion: string; deviceModel: string; deviceManufacturer: string }

const BIOS_KEY = 'HKLM\\HARDWARE\\DESCRIPTION\\System\\BIOS'
const LIMIT_MS = 2_000

/** What the Portal's list of terminals shows of the computer; empty texts where the maker left none. */
export async function describeDevice(environment: Environment): Promise<DeviceDescription> {
  const [deviceModel, deviceManufacturer] = isWindows(environment)
    ? await readRegistry(environment, ['SystemProductName', 'SystemManufacturer'])
    : await Promise.all(['product_name', 'sys_vendor'].map(readBoardFile))
  return { systemVersion: release(), deviceModel: deviceModel ?? '', deviceManufacturer: deviceManufacturer ?? '' }
}

function readRegistry(environment: Environment, names: string[]): Promise<string[]> {
  return new Promise(resolve => {
    const program = findWindowsProgram(environment, 'reg.exe')
    execFile(program, ['query', BIOS_KEY], { timeout: LIMIT_MS, windowsHide: true }, (_error, output) => {
      resolve(names.map(name => parseRegistryValue(output, name)))
    })
  })
}

/** One text of what `reg query` printed. An empty value ends with its line: the next line is another value. */
export function parseRegistryValue(output: string, name: string): string {
  return new RegExp(`^[ \\t]*${name}[ \\t]+REG_SZ[ \\t]*(.*)$`, 'm').exec(output)?.[1]?.trim() ?? ''
}

function readBoardFile(name: string): Promise<string> {
  return readFile(`/sys/class/dmi/id/${name}`, 'utf8').then(
    text => text.trim(),
    () => '',
  )
}
