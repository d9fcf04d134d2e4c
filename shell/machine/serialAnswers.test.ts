import { expect, onTestFinished, test } from 'vitest'
import { openPseudoPort, startScale } from '../../standins/scale'
import { IS_UNIX } from '../testing/createTestEnvironment'
import { createTestPage } from '../testing/createTestPage'
import { answerSerial } from './serialAnswers'

test.runIf(IS_UNIX)('the page reads the scale, and a reload frees the port for the next page', async () => {
  const scale = startScale()
  onTestFinished(scale.close)
  scale.put(1250)
  const serial = answerSerial()
  const options = { path: scale.path, baudRate: 9600 }
  const first = createTestPage()
  const port = await serial.serial_open(options, first.page)
  const read = (page: typeof first) => page.heard('serial_data').map(({ bytes }) => bytes)
  // The weight 1250 arrives as 01.250 between \x02 and a carriage return. Data comes in pieces of
  // any size, so they are joined before the search.
  await expect.poll(() => read(first).join('')).toContain('\x0201.250\r')
  first.end()

  const second = createTestPage()
  // The first page's close may still be running; serial_open waits for it before it opens the same
  // path. The new opening gets a number of its own, so the old one cannot reach it.
  await serial.serial_open(options, second.page)
  // A late close of the first page's reading does not end the second's.
  await serial.serial_close({ port }, second.page)
  // Only pieces that arrive after the late close prove that the second reading goes on.
  const before = read(second).length
  await expect.poll(() => read(second).length).toBeGreaterThan(before)
})

test.runIf(IS_UNIX)('what the page writes reaches the device', async () => {
  let received = ''
  const device = openPseudoPort(bytes => {
    received += bytes
  })
  onTestFinished(device.close)
  const serial = answerSerial()
  const { page, heard } = createTestPage()
  const port = await serial.serial_open({ path: device.path, baudRate: 9600 }, page)
  // \xff has to arrive as one byte; as UTF-8 it would be two.
  await serial.serial_write({ port, bytes: '\x05\xff' }, page)
  await expect.poll(() => received).toBe('\x05\xff')
  await serial.serial_close({ port }, page)
  // serial_close answers once the port is closed, so no polling is needed; null means that it
  // ended without an error.
  expect(heard('serial_closed')).toEqual([{ port, error: null }])
  await expect(async () => serial.serial_write({ port, bytes: 'x' }, page)).rejects.toThrow('fechada')
})

test.runIf(IS_UNIX)('a port that does not exist is refused', async () => {
  const { page } = createTestPage()
  await expect(answerSerial().serial_open({ path: '/dev/ttyNONE', baudRate: 9600 }, page)).rejects.toThrow()
})
