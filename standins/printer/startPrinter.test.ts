/*
 * Checks the decoder directly on a byte sequence, then the server over local connections, where a
 * job exists only once its connection has closed.
 */
import { connect } from 'node:net'
import { afterEach, expect, test } from 'vitest'
import { decodePrintout, type Printer, startPrinter } from './index'

let printer: Printer | undefined
afterEach(() => printer?.close())

/**
 * Latin-1 gives one byte per character, so a string's length can serve as a length byte.
 */
const bytes = (...parts: (string | number[])[]) =>
  Buffer.concat(parts.map(part => (typeof part === 'string' ? Buffer.from(part, 'latin1') : Buffer.from(part))))

test('reads commands, code page, codes, cut and drawer as the paper shows them', () => {
  const qr = 'https://nfce?p=1|2'
  const printout = decodePrintout(
    bytes(
      [0x1b, 0x00, 0x1b, 0x20, 0x00, 0x1b, 0x4d, 0x00, 0x1d, 0x21, 0x00, 0x1b, 0x74, 0x03, 0x1b, 0x52, 0x0c],
      [0x1d, 0x42, 0x00, 0x1b, 0x47, 0x00, 0x1b, 0x61, 0x00, 0x1b, 0x33, 0x02],
      'TOTAL ',
      [0xb3],
      ' 4,50\n',
      [0x1b, 0x33, 0x18, 0x0a, 0x0a, 0x1b, 0x33, 0x02],
      [0x1d, 0x28, 0x6b, 0x04, 0x00, 0x31, 0x41, 0x32, 0x00, 0x1d, 0x28, 0x6b, 0x03, 0x00, 0x31, 0x43, 0x05],
      [0x1d, 0x28, 0x6b, qr.length + 3, 0x00, 0x31, 0x50, 0x30],
      qr,
      [0x1d, 0x28, 0x6b, 0x03, 0x00, 0x31, 0x51, 0x30],
      [0x1d, 0x68, 0x32, 0x1d, 0x77, 0x01, 0x1d, 0x6b, 67, 13],
      '7891000000106',
      [0x1d, 0x56, 0x42, 0x18],
      [0x1b, 0x70, 0x00, 0x32, 0x32],
    ),
  )
  // 0xb3 is index 51 of the upper half, "│". The QR length byte is 21: 18 characters and the three
  // bytes before them. The QR line comes from storing the content, not from the later 0x51.
  expect(printout).toEqual({
    lines: ['TOTAL │ 4,50', '', '', `[QR ${qr}]`, '[código de barras 7891000000106]', '[corte]', '[gaveta 2]'],
    qrcodes: [qr],
    barcodes: ['7891000000106'],
    pulses: [2],
    cuts: 1,
    unknown: [],
  })
})

test('one connection is one job, and a second one at the same time is turned away', async () => {
  printer = await startPrinter()
  const { port } = printer
  const first = connect(port, '127.0.0.1')
  // Waiting for the write lets the first connection take the only place before the second tries.
  await new Promise(resolve => first.write('primeiro\n', resolve))
  const second = connect(port, '127.0.0.1')
  second.on('error', () => second.destroy()) // reset while it writes
  await new Promise(resolve => second.on('close', resolve).write('segundo\n'))
  first.end('fim')
  // Waits until the first connection has closed; "fim" has no line feed and still becomes a line.
  const jobs = await printer.jobs(1)
  expect(jobs.map(job => job.lines)).toEqual([['primeiro', 'fim']])
  expect(printer.refused()).toBe(1)
})
