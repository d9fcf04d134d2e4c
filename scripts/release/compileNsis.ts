import { spawnSync } from 'node:child_process'
import { installSystemPackages } from '../installSystemPackages'
import { runTool } from './runTool'

const hasCompiler = () => spawnSync('makensis', ['-VERSION']).status === 0

/** Makes a Windows program of an NSIS script, which reads each of the values by its name. */
export function compileNsis(script: string, values: Record<string, string>): void {
  if (!hasCompiler()) installSystemPackages('nsis')
  if (!hasCompiler()) throw new Error('Falta o makensis: instale o pacote nsis.')
  const definitions = Object.entries(values).map(([name, value]) => `-D${name}=${value}`)
  // Without a locale the compiler cannot read a path with an accent.
  const env = { ...process.env, LC_ALL: 'C.UTF-8' }
  runTool('makensis', ['-V2', '-WX', '-INPUTCHARSET', 'UTF8', ...definitions, script], { env })
}
