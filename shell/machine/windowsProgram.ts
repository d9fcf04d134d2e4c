import path from 'node:path'
import type { Environment } from '../environment'

const PLACES = {
  'powershell.exe': 'System32/WindowsPowerShell/v1.0/powershell.exe',
  'reg.exe': 'System32/reg.exe',
  'shutdown.exe': 'System32/shutdown.exe',
  'rundll32.exe': 'System32/rundll32.exe',
} as const

/** The system's own program, by its full path: a file of the same name elsewhere is never run. */
export function findWindowsProgram({ systemRoot }: Environment, name: keyof typeof PLACES): string {
  return path.join(systemRoot, PLACES[name])
}
