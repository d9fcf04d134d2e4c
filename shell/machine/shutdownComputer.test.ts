/*
 * Replaces shutdown.exe and PowerShell with shell scripts below the test's system root, then
 * checks which were called, in what order, and what the log says. PowerShell is the second way,
 * taken when shutdown.exe refuses or cannot be started. The scripts need a Unix shell, so these
 * cases are skipped on Windows.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createTestEnvironment, IS_UNIX, installProgram } from '../testing/createTestEnvironment'
import { canShutDownComputer, shutdownComputerNow } from './shutdownComputer'

const POWERSHELL = 'System32/WindowsPowerShell/v1.0/powershell.exe'
const ACCEPTED = 'shutdown.exe aceitou'

// first and second are how the two scripts end, asked is the calls expected in order, and said the
// log lines. Exit code 5 with "ocupado" on stderr, for example, gives "codigo 5 ocupado".
for (const { name, first, second, asked, said } of [
  { name: 'Windows accepts', first: 'exit 0', second: 'exit 0', asked: ['/s /t 0'], said: [ACCEPTED] },
  {
    name: 'a refusal is asked a second way, once',
    first: 'echo ocupado >&2; exit 5',
    second: 'exit 0',
    asked: ['/s /t 0', 'powershell'],
    said: ['shutdown.exe falhou: codigo 5 ocupado', 'Stop-Computer aceitou'],
  },
  {
    name: 'both refusals are in the log',
    first: 'exit 5',
    second: 'exit 1',
    asked: ['/s /t 0', 'powershell'],
    said: ['shutdown.exe falhou: codigo 5', 'Stop-Computer falhou: codigo 1'],
  },
]) {
  test.runIf(IS_UNIX)(name, async () => {
    const environment = createTestEnvironment()
    const calls = path.join(environment.systemRoot, 'calls')
    // Each script notes its call before it ends, so a refused call is counted too; this one also
    // notes its arguments.
    installProgram(environment, 'System32/shutdown.exe', `echo "$@" >> '${calls}'; ${first}`)
    installProgram(environment, POWERSHELL, `echo powershell >> '${calls}'; ${second}`)
    await shutdownComputerNow(environment)
    expect(readFileSync(calls, 'utf8').trim().split('\n')).toEqual(asked)
    // Compares the whole list, so an extra log line fails the test as well.
    expect(environment.lines).toEqual(said.map(text => expect.stringContaining(`[SHUTDOWN] ${text}`)))
  })
}

test.runIf(IS_UNIX)('without shutdown.exe the second way is tried', async () => {
  const environment = createTestEnvironment()
  // Only PowerShell is installed, so the start of shutdown.exe itself fails, which is logged
  // differently from an exit code.
  installProgram(environment, POWERSHELL, 'exit 0')
  await shutdownComputerNow(environment)
  expect(environment.lines).toEqual([
    expect.stringContaining('Falha ao chamar o shutdown.exe'),
    expect.stringContaining('Stop-Computer aceitou'),
  ])
})

test('off Windows the request is refused with one warning', () => {
  const environment = createTestEnvironment('linux')
  // The question itself writes the warning; no shutdown is asked for here.
  expect(canShutDownComputer(environment)).toBe(false)
  expect(environment.lines).toHaveLength(1)
})
