import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import path from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startPrinter } from '../../standins/printer'
import type { PrinterConnection } from '../channels'
import { createTestEnvironment, IS_UNIX } from '../testing/createTestEnvironment'
import { createTestPage } from '../testing/createTestPage'
import { answerPrinters } from './printerAnswers'

const print = (
  printers: ReturnType<typeof answerPrinters>,
  connection: PrinterConnection,
  address: string,
  bytes: string,
) => printers.print_raw({ connection, address, bytes }, createTestPage().page)

test('a network printer gets one job at a time, whole and in order', async () => {
  const printer = await startPrinter()
  onTestFinished(printer.close)
  const printers = answerPrinters(createTestEnvironment(), '')
  // The first job is 9 characters 5,000 times, so 45,000 bytes; \xff shows that they arrive as
  // single bytes.
  const jobs = ['primeiro', 'segundo', 'terceiro'].map(text => `${text}\xff`.repeat(5_000))
  // All three are asked for at once, so it is the queue that has to keep them apart and in order.
  await Promise.all(jobs.map(bytes => print(printers, 'network', printer.address, bytes)))
  expect((await printer.jobs(3)).map(({ bytes }) => bytes.toString('latin1'))).toEqual(jobs)
  expect(printer.refused()).toBe(0)
})

test('a printer that refuses says why, and the next job is tried all the same', async () => {
  const printers = answerPrinters(createTestEnvironment(), '')
  // Opened and closed again just to learn a port on which nobody listens; the printer started
  // later takes the same one.
  const closed = createServer().listen(0, '127.0.0.1')
  await new Promise(resolve => closed.once('listening', resolve))
  const { port } = closed.address() as { port: number }
  await new Promise(resolve => closed.close(resolve))
  const refused = print(printers, 'network', `127.0.0.1:${port}`, 'x')
  await expect(refused).rejects.toMatchObject({ code: 'ECONNREFUSED' })
  const printer = await startPrinter({ port })
  onTestFinished(printer.close)
  await print(printers, 'network', `127.0.0.1:${port}`, 'agora')
  expect(await printer.jobs(1)).toHaveLength(1)
})

test('a port of the machine gets the bytes as they are, by either of its names', async () => {
  const environment = createTestEnvironment()
  const port = path.join(environment.driveFolder ?? '', 'com1')
  mkdirSync(path.dirname(port), { recursive: true })
  for (const name of ['COM1', '\\\\.\\com1']) {
    // Emptied before each name, because the port is opened without truncating: what the first name
    // wrote would otherwise still be there and hide a second write that went missing.
    writeFileSync(port, '')
    await print(answerPrinters(environment, ''), 'localport', name, '\x1b@\xe7\x00')
    expect(readFileSync(port, 'latin1')).toBe('\x1b@\xe7\x00')
  }
  // A well-formed name whose file is missing: the port is opened without the flag that creates it,
  // so the print fails.
  await expect(print(answerPrinters(environment, ''), 'localport', 'com2', 'x')).rejects.toThrow('ENOENT')
})

// Slashes become backslashes first and a leading \\.\ is cut off, then the whole rest must be com
// or lpt with digits: //./C: is left as C: and refused.
for (const address of ['com1"', 'lpt1 & calc', '\\\\.\\PhysicalDrive0', '//./C:', '/etc/passwd', '..\\com1', 'C:/x']) {
  test(`${address} is no printer port`, async () => {
    await expect(print(answerPrinters(createTestEnvironment(), ''), 'localport', address, 'x')).rejects.toThrow(
      'inválida',
    )
  })
}

// printPage looks the name up before it starts a browser, so the empty browser path plays no part.
test.skipIf(IS_UNIX)("Windows' spooler says that it has no such printer, and a page for it goes nowhere", async () => {
  const printers = answerPrinters(createTestEnvironment(), '')
  await expect(print(printers, 'system', 'Nenhuma', 'x')).rejects.toThrow(/^error on PrinterHandle/)
  await expect(printers.print_page({ printer: 'Nenhuma', html: 'x' }, createTestPage().page)).rejects.toThrow(
    'não foi encontrada',
  )
})
