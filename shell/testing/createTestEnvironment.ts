import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { onTestFinished } from 'vitest'
import { createEnvironment, type Environment } from '../environment'

export type TestEnvironment = Environment & { lines: string[]; time: number }

/** A Windows machine in a folder of the test, with a clock that the test moves and a log it can read. */
export function createTestEnvironment(platform: NodeJS.Platform = 'win32'): TestEnvironment {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-shell-'))
  onTestFinished(() => rmSync(dataFolder, { recursive: true, force: true }))
  const lines: string[] = []
  const write = (...parts: unknown[]) => lines.push(parts.map(String).join(' '))
  const environment: TestEnvironment = {
    ...createEnvironment({ dataFolder, platform, log: { debug: write, info: write, warn: write, error: write } }),
    systemRoot: path.join(dataFolder, 'windows'),
    // Also on Windows: no test reaches a real IntPos client's folder or a real port.
    driveFolder: path.join(dataFolder, 'drives'),
    lines,
    time: 1_700_000_000_000,
    now: () => environment.time,
  }
  mkdirSync(environment.productFolder, { recursive: true })
  return environment
}

/** Windows runs no shell script and has no pseudo terminal: tests with such stand-ins are skipped there. */
export const IS_UNIX = process.platform !== 'win32'

/** Puts a shell script where Windows has a program of its own. */
export function installProgram({ systemRoot }: Environment, place: string, script: string): void {
  const file = path.join(systemRoot, place)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, `#!/bin/sh\n${script}\n`)
  chmodSync(file, 0o755)
}
