/*
 * Runs single readings and the continuous loop against a simulated shell and scale, from the
 * serial port up to the weight in kilograms. The tests set a weight or a series of raw answers,
 * then check the result and often that the port still serves the next reading. Readings of one
 * port wait for each other, so several tests start two at once or stop one midway.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { sleep } from '@/helper/Function/sleep'
import { type ScaleOptions, startScale } from '../../../../standins/scale'
import { startShell } from '../../../../standins/shell/startShell'
import { isContinuousWeighingActive, startContinuousWeighing, stopContinuousWeighing } from './continuousWeighing'
import { cancelScaleReading, readScaleWeight } from './readScaleWeight'

function connectScale(options?: ScaleOptions) {
  const shell = startShell()
  const scale = startScale(options)
  // The loop is stopped before the shell and the scale close, so it does not go on reading from a
  // port that is gone.
  onTestFinished(() => {
    stopContinuousWeighing()
    shell.close()
    scale.close()
  })
  return scale
}
const readOnDemand = (port: string, timeoutMs = 10_000) => readScaleWeight(port, '9600', '0', timeoutMs, 'demand')

test('a scale that sends by itself is never asked, and two callers share its port in turn', async () => {
  const scale = connectScale()
  scale.put(500)
  // With no decimals set, 500 grams come back as 0.5 kilograms.
  expect(await Promise.all([readScaleWeight(scale.path, 9600), readScaleWeight(scale.path, 9600)])).toEqual([0.5, 0.5])
  expect(scale.countRequests()).toBe(0)
})

test('three equal readings make a weight, and the one that differed is not among them', async () => {
  const scale = connectScale({ onDemand: true })
  // The first 1250 only breaks with the 1000 before it, so two readings are left to confirm it,
  // one short of three. The weight is therefore the 1300 that follows.
  scale.answer('\x0201000\r', '\x0201250\r', '\x0201250\r', '\x0201250\r', '\x0201300\r')
  expect(await readScaleWeight(scale.path, '9600', '3', 10_000, 'demand')).toBe(1.3)
})

test('an empty plate runs into the time limit, unless zero is accepted', async () => {
  const { path } = connectScale({ onDemand: true })
  // The message has two lines, and the second ends with the name of the protocol in use.
  await expect(readOnDemand(path, 400)).rejects.toThrow(/^Tempo limite esgotado\.\n.*"Demanda"\.$/)
  expect(await readScaleWeight(path, 9600, 0, 10_000, 'demand', true)).toBe(0)
})

test('a missing port and endless noise fail that reading only', async () => {
  const scale = connectScale({ onDemand: true })
  await expect(readOnDemand('/dev/no-such-port')).rejects.toThrow('Erro ao conectar com a balança.')
  // Three thousand bytes without a frame must end in an error, not be collected until the time
  // runs out.
  scale.answer('\xfe'.repeat(3000))
  await expect(readOnDemand(scale.path)).rejects.toThrow('Erro ao ler o peso da balança.')
  scale.put(750)
  expect(await readOnDemand(scale.path)).toBe(0.75)
})

test('a cable pulled during a reading ends it at once', async () => {
  const scale = connectScale({ onDemand: true })
  // The expectation is attached before the cable is pulled, so the rejection finds a handler. With
  // a limit of a minute, the time limit cannot be what ends the reading.
  const failure = expect(readOnDemand(scale.path, 60_000)).rejects.toThrow('Erro ao ler o peso da balança.')
  await expect.poll(scale.countRequests).toBeGreaterThan(0)
  scale.close()
  await failure
})

test('a port that its driver does not give back ends in the time limit, and serves again once it is free', async () => {
  const scale = connectScale({ onDemand: true })
  const shell = globalThis.shell as NonNullable<typeof globalThis.shell>
  // The real request is kept before the spy replaces it, so that everything except the delayed
  // close still gets through.
  const request = shell.request.bind(shell)
  let giveBack = () => {}
  const isFree = new Promise<void>(resolve => {
    giveBack = resolve
  })
  vi.spyOn(shell, 'request').mockImplementation(async (name, data) => {
    if (name === 'serial_close') await isFree
    return request(name, data)
  })
  scale.put(750)
  // A weight lies on the scale, yet the reading fails, because the port is not given back within
  // 400 ms.
  await expect(readOnDemand(scale.path, 400)).rejects.toThrow('Tempo limite esgotado.')
  giveBack()
  expect(await readOnDemand(scale.path)).toBe(0.75)
})

test('a cancelled reading answers null, and the one behind it is served', async () => {
  const scale = connectScale({ onDemand: true })
  scale.fallSilent()
  const [first, second] = [readOnDemand(scale.path), readOnDemand(scale.path)]
  await expect.poll(scale.countRequests).toBeGreaterThan(0)
  // Cancelling must hit only the reading in progress; had it reached the one in the queue, second
  // would be null too.
  cancelScaleReading()
  expect(await first).toBeNull()
  scale.put(1200)
  expect(await second).toBe(1.2)

  // Nobody goes on asking: a checkout weighs all day.
  const requests = vi.spyOn(globalThis.shell as NonNullable<typeof shell>, 'request')
  await sleep(600)
  expect(requests).not.toHaveBeenCalled()
})

test('only the newest loop reports, and stopping it leaves the reading of another alone', async () => {
  const scale = connectScale()
  const [replaced, grams]: [number[], number[]] = [[], []]
  startContinuousWeighing(scale.path, 9600, 0, 'default', weight => replaced.push(weight), 10)
  // The loop pauses 300 ms before it starts, so after 350 ms it is replaced in the middle of a
  // reading.
  await sleep(350) // into its first reading
  startContinuousWeighing(scale.path, 9600, 0, 'default', weight => grams.push(weight), 10)
  await expect.poll(() => grams).toContain(0)
  // 1.005 * 1000 falls just short of 1005 in binary fractions, so this weight also shows that the
  // loop rounds to whole grams.
  scale.put(1005)
  await expect.poll(() => grams).toContain(1005)

  const reading = readScaleWeight(scale.path, 9600)
  // This aborts the loop's own controller only, so the separate reading started just before still
  // gets its weight.
  stopContinuousWeighing()
  const reported = grams.length
  expect(await reading).toBe(1.005)
  expect([replaced, grams.length, isContinuousWeighingActive()]).toEqual([[], reported, false])
})

test('off the desktop there is no weight and no loop', async () => {
  // No shell is started in this test, so both calls have to give up before they touch a port.
  startContinuousWeighing('com1', 9600, 0, 'default', () => {}, 10)
  expect([await readScaleWeight('com1', 9600), isContinuousWeighingActive()]).toEqual([null, false])
})
