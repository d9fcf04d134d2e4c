/*
 * Exercises the crash queue on disk, the measuring of a folder against a deadline, and the
 * question to Windows for free space. Every test gets a fresh environment, so no queue carries
 * over. A function stands in for the clock, and a shell script for PowerShell.
 */
import { beforeEach, expect, test } from 'vitest'
import type { CrashRecord } from './channels'
import {
  getFreeDiskSpaceAsync,
  measureDirectory,
  readPendingCrashes,
  recordRendererCrash,
  removePendingCrashes,
} from './crash'
import { createTestEnvironment, IS_UNIX, installProgram, type TestEnvironment } from './testing/createTestEnvironment'
import { readFiles, writeFiles } from './testing/files'

let environment: TestEnvironment
beforeEach(() => {
  environment = createTestEnvironment()
})

/**
 * Records with the same exit code are deeply equal, which gives the removal test its duplicates.
 */
const crash = (exitCode: number): CrashRecord => ({
  kind: 'child',
  reason: 'exit',
  exitCode,
  version: '1.0.0',
  memory: {},
  storage: { userDataPath: '', userDataBytes: 0, userDataPartial: false, freeDiskBytes: null },
  occurredAt: '2026-01-01T00:00:00.000Z',
})
const queue = () => readPendingCrashes(environment).map(({ exitCode }) => exitCode)

test('the newest twenty crashes stay in the queue', () => {
  // Of codes 1 to 25 the last 20 remain, so the queue starts at 6.
  for (let code = 1; code <= 25; code += 1) recordRendererCrash(environment, crash(code))
  expect(queue()).toEqual(Array.from({ length: 20 }, (_, position) => position + 6))
})

// The first two parse but are no arrays, the third breaks off; each reads as an empty queue.
for (const damaged of ['{"kind":"child"}', 'null', '[{"kind":']) {
  test(`a queue file that holds ${damaged} starts anew`, () => {
    writeFiles(environment.productFolder, { '.crash-pending.json': damaged })
    recordRendererCrash(environment, crash(1))
    expect(queue()).toEqual([1])
  })
}

test('a crash recorded while the queue is being sent stays; an empty queue leaves no file', () => {
  for (const code of [1, 1, 2]) recordRendererCrash(environment, crash(code))
  // The queue is 1, 1, 2 and the sent part 1, 2. Each sent record removes one equal entry, so 1,
  // 1, 2, 3 becomes 1, 3.
  const sent = readPendingCrashes(environment).slice(1)
  recordRendererCrash(environment, crash(3))
  removePendingCrashes(environment, sent)
  expect(queue()).toEqual([1, 3])
  removePendingCrashes(environment, readPendingCrashes(environment))
  expect(readFiles(environment.productFolder)).toEqual({})
})

test('a folder that takes too long to measure gives what was counted, marked as partial', async () => {
  writeFiles(environment.userDataFolder, { a: '12', b: { c: '345' }, d: '6789' })
  expect(await measureDirectory(environment.userDataFolder, 1, () => 0)).toEqual({ bytes: 9, partial: false })
  let asked = 0
  // The clock is asked once per entry, nested ones included: two pass, and the third reading, 2,
  // exceeds the deadline of 1. Directory order is not fixed, so the test asks only for fewer than
  // 9 bytes.
  const slow = () => (asked++ < 2 ? 0 : 2)
  const { bytes, partial } = await measureDirectory(environment.userDataFolder, 1, slow)
  expect([bytes < 9, partial]).toEqual([true, true])
  expect(await measureDirectory('/nao/existe', 1, () => 0)).toEqual({ bytes: 0, partial: true })
})

const POWERSHELL = 'System32/WindowsPowerShell/v1.0/powershell.exe'
for (const { name, script, free } of [
  { name: 'digits and a line end', script: 'printf "52428800\\r\\n"', free: 52_428_800 },
  { name: 'an error text', script: 'echo "Get-PSDrive : não encontrado"', free: null },
  { name: 'a failure', script: 'echo 5; exit 1', free: null },
]) {
  test.runIf(IS_UNIX)(`free disk space from ${name}`, async () => {
    // The third argument is the command; a drive other than D exits with 2, which yields null.
    installProgram(environment, POWERSHELL, `[ "$3" = "(Get-PSDrive -Name 'D').Free" ] || exit 2; ${script}`)
    expect(await getFreeDiskSpaceAsync(environment, 'D:\\dados\\perfil')).toBe(free)
    environment.platform = 'linux'
    expect(await getFreeDiskSpaceAsync(environment, 'D:\\dados\\perfil')).toBeNull()
  })
}
