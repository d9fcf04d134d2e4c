/*
 * Tests the driver's waits with fake timers and a connection made of plain functions: written
 * collects what the driver sends, weigh plays a frame from the scale. No command is acknowledged
 * here, so a sender is freed by its time limit or by the end of the connection.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { MicroTerminalDriver } from './MicroTerminalDriver'

function connectDriver() {
  globalThis.microTerminalDebugLevel = 0
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const life = new AbortController()
  const written: string[] = []
  let receive = (_bytes: string) => {}
  const driver = new MicroTerminalDriver({
    id: 'balcão',
    ended: life.signal,
    onData: listener => {
      receive = listener
    },
    write: bytes => written.push(bytes),
    close: () => life.abort(),
  })
  return { driver, written, weigh: (text: string) => receive(`\x3d\0\x0e\0\0\0${text}\0\0\0\0\0\0\x01`) }
}

test('a weight that never settles is given up after half a minute', async () => {
  const { driver, weigh } = connectDriver()
  const weight = driver.getBalanceWeight()
  // The weight changes every 300 ms and is sampled every 100 ms, so no run gets to five equal
  // samples; 100 steps make up the 30 seconds of the limit.
  for (let step = 0; step < 100; step += 1) {
    weigh(step % 2 ? '00.500' : '00.505')
    await vi.advanceTimersByTimeAsync(300)
  }
  expect(await weight).toBeNull()
  expect(driver.waitingInput).toBe(false)
})

test('the end of the connection ends every wait, and nothing more is written', async () => {
  const { driver, written } = connectDriver()
  const weight = driver.getBalanceWeight('Coloque na balança.')
  const before = written.length
  driver.socket.close()
  await driver.started
  const answers = [await weight, await driver.askForInput('Código:'), await driver.askForInput('Confirma?', true)]
  expect(answers).toEqual([null, null, false])
  // No timer left means that the half minute and the pauses were given up too.
  expect([written.length, vi.getTimerCount()]).toEqual([before, 0])
})
