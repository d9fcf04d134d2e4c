/*
 * Checks how device listing behaves when the process that does it answers, stalls or dies, and how
 * port names are read from the registry. Small scripts take the place of the child through the
 * `start` parameter, and a shell script takes the place of `reg.exe`. The real child is run too,
 * where the outcome depends on the machine, so the check there is for an array and not for its
 * contents.
 */
import { fork } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createTestEnvironment, IS_UNIX, installProgram } from '../testing/createTestEnvironment'
import { enumerateHardware, listSerialPortsFromRegistry } from './enumerateHardware'

const PORTS = [{ path: 'COM1', friendlyName: 'Balança' }]
/**
 * Left without its closing parenthesis, so that a script can either close the call or add a
 * callback. Exiting in that callback lets the message leave before the process ends.
 */
const REPLY = `process.send({ ok: true, data: ${JSON.stringify(PORTS)} }`

for (const { name, script, ports } of [
  { name: 'answers and ends at once', script: `${REPLY}, () => process.exit(0))`, ports: PORTS },
  { name: 'answers and stays', script: `${REPLY}); setInterval(() => {}, 1000)`, ports: PORTS },
  { name: 'hangs', script: 'setInterval(() => {}, 1000)', ports: [] },
  { name: 'crashes', script: 'process.abort()', ports: [] },
  { name: 'fails to list', script: 'process.send({ ok: false, data: [] })', ports: [] },
  { name: 'answers no list', script: 'process.send({ ok: true, data: "COM1" })', ports: [] },
]) {
  test(`a child that ${name}: ${ports.length} ports`, async () => {
    const file = path.join(createTestEnvironment().productFolder, 'child.cjs')
    writeFileSync(file, script)
    const start = () => fork(file, { execArgv: [], stdio: ['ignore', 'ignore', 'ignore', 'ipc'] })
    // The hanging child is cut off after 300 ms; the others get ten seconds, so a slow start is
    // not taken for a hang.
    expect(await enumerateHardware('serial', name === 'hangs' ? 300 : 10_000, start)).toEqual(ports)
  })
}

test('the real child lists what this machine has, and never fails', async () => {
  expect(await enumerateHardware('printers', 20_000)).toBeInstanceOf(Array)
  expect(await enumerateHardware('serial', 20_000)).toBeInstanceOf(Array)
})

test.runIf(IS_UNIX)('the registry names each port once', async () => {
  const environment = createTestEnvironment()
  const lines = ['HKEY_LOCAL_MACHINE\\HARDWARE', '', '    \\Device\\Serial0    REG_SZ    COM1']
  // COM1 stands twice in this output.
  const output = [...lines, '    \\Device\\Serial1    REG_SZ    COM3', lines[2]].join('\r\n')
  installProgram(environment, 'System32/reg.exe', `cat <<'END'\n${output}\r\nEND`)
  expect(await listSerialPortsFromRegistry(environment)).toEqual([
    { path: 'COM1', friendlyName: 'COM1' },
    { path: 'COM3', friendlyName: 'COM3' },
  ])
  installProgram(environment, 'System32/reg.exe', 'exit 1')
  expect(await listSerialPortsFromRegistry(environment)).toEqual([])
})
