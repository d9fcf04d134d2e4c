import { beforeEach, expect, test } from 'vitest'
import { TrustedClock } from './TrustedClock'

const HOUR = 3_600_000

/** A machine whose clocks go on with `pass` and whose wall clock anybody can set. */
function createMachine(wallTime: string) {
  const stored = new Map<string, string>()
  let wall = Date.parse(wallTime)
  let mono = 0
  return {
    wallNow: () => wall,
    monotonicNow: () => mono,
    read: (key: string) => stored.get(key) ?? null,
    write: (key: string, value: string) => void stored.set(key, value),
    pass(milliseconds: number) {
      wall += milliseconds
      mono += milliseconds
    },
    setWall(change: number) {
      wall += change
    },
  }
}

let machine: ReturnType<typeof createMachine>
let clock: TrustedClock
beforeEach(() => {
  machine = createMachine('2026-03-10T12:00:39.900Z')
  clock = new TrustedClock(machine)
})

const now = () => clock.now().toISOString().slice(11)

/** An answer of the Portal that says how far the machine's clock is ahead. */
function answer(offset: number) {
  const instant = machine.wallNow()
  clock.recordServerTime(new Date(instant - offset).toISOString(), instant, instant)
}

test('the time goes on from the Portal when somebody sets the clock, and returns to the clock when it is right', () => {
  const sentAt = machine.wallNow()
  machine.pass(200)
  clock.recordServerTime('2026-03-10T12:00:00', sentAt, machine.wallNow())
  expect(JSON.parse(machine.read('clockOffset') ?? '')).toEqual({ offset: 40_000, measuredAt: 1773144040100 })
  machine.pass(900)
  expect(now()).toBe('12:00:01.000Z')

  machine.pass(60_000)
  machine.setWall(-2 * HOUR)
  expect(clock.getState()).toBeNull()
  expect(now()).toBe('12:01:01.000Z')
  machine.pass(89_999)
  expect(clock.getState()).toBeNull()
  expect(now()).toBe('12:02:30.999Z')
  machine.pass(1)
  expect(clock.getState()).toBe('absolute-past')
  expect(now()).toBe('12:02:31.000Z')

  machine.setWall(2 * HOUR)
  expect(clock.getState()).toBeNull()
  expect(now()).toBe('12:02:31.000Z')
})

test('without any measurement a step back is a jump, and the time goes on as if nobody had touched the clock', () => {
  machine.pass(100)
  machine.setWall(-2 * HOUR)
  expect(now()).toBe('12:00:40.000Z')
  machine.pass(90_000)
  expect(clock.getState()).toBe('jump')
  expect(now()).toBe('12:02:10.000Z')
})

const OFFSETS = [
  { name: 'the upper median of the samples corrects the clock', samples: [40, 41, 39], seconds: 40, severity: 0 },
  { name: 'an offset under half a minute is left alone', samples: [20], seconds: 20, corrected: 0, severity: 0 },
  { name: 'three minutes are worth a remark', samples: [200], seconds: 200, severity: 1 },
  { name: 'five minutes are worth a warning', samples: [300], seconds: 300, severity: 2 },
  { name: 'a slow clock is as wrong as a fast one', samples: [-400], seconds: -400, severity: 2 },
  { name: 'a sample a minute away replaces the others', samples: [40, 40, 101], seconds: 101, severity: 0 },
]
for (const { name, samples, seconds, corrected = seconds, severity } of OFFSETS) {
  test(name, () => {
    for (const sample of samples) answer(sample * 1000)
    expect(clock.getOffsetSeconds()).toBe(seconds)
    expect(clock.getDriftSeverity()).toBe(severity)
    expect(clock.isCorrectionActive()).toBe(corrected !== 0)
    expect(machine.wallNow() - clock.now().getTime()).toBe(corrected * 1000)
  })
}

test('slow, unreadable and undated answers teach nothing', () => {
  const instant = machine.wallNow()
  clock.recordServerTime('2026-03-10T12:00:00', instant - 5001, instant)
  clock.recordServerTime('2026-03-10T12:00:00', instant + 1, instant)
  clock.recordServerTime('amanhã', instant, instant)
  clock.recordServerTime(undefined, instant, instant)
  expect(clock.getOffsetSeconds()).toBeNull()
})

test.each(['2026-03-10 12:00:00', '2026-03-10T09:00:00-03:00', '2026-03-10T09:00:00-0300'])(
  '%s is noon in UTC',
  time => {
    const instant = Date.parse('2026-03-10T12:00:40Z')
    clock.recordServerTime(time, instant, instant)
    expect(clock.getOffsetSeconds()).toBe(40)
  },
)

test('a known offset corrects the next run too, for twelve hours', () => {
  answer(60_000)
  machine.pass(12 * HOUR)
  clock = new TrustedClock(machine)
  expect(clock.getOffsetSeconds()).toBe(60)
  machine.pass(1)
  expect(clock.getOffsetSeconds()).toBeNull()
})

test('a clock that was three hours ahead and is set right stamps nothing in the future', () => {
  answer(3 * HOUR)
  clock = new TrustedClock(machine) // a new run that the Portal has not answered yet
  const rightTime = clock.now().getTime()
  machine.setWall(-3 * HOUR)
  machine.pass(1000)
  expect(clock.now().getTime()).toBe(rightTime + 1000)

  clock = new TrustedClock(machine)
  machine.pass(5000)
  expect(clock.now().getTime()).toBe(rightTime + 5000)
})

test('in a year out of reason the time still goes on from the last measurement', () => {
  answer(0)
  const measuredAt = machine.wallNow()
  machine.setWall(-800 * 24 * HOUR)
  clock = new TrustedClock(machine)
  machine.pass(1000)
  expect(clock.getState()).toBe('implausible')
  expect(clock.now().getTime()).toBe(measuredAt + 1000)
  machine.pass(1000)
  expect(clock.now().getTime()).toBe(measuredAt + 2000)
})

test('a clock more than a year past the last measurement is in the future', () => {
  answer(0)
  machine.setWall(400 * 24 * HOUR + 1)
  expect(clock.getState()).toBe('absolute-future')
})

test('a small step back of the clock never gives an earlier time', () => {
  const first = clock.now()
  machine.setWall(-120_000)
  expect(clock.now()).toEqual(first)
})

test('the warning comes every four hours, and a clock that was years ahead does not silence it', () => {
  expect(clock.shouldShowWarning()).toBe(true)
  machine.pass(4 * HOUR - 1)
  expect(clock.shouldShowWarning()).toBe(false)
  machine.pass(1)
  expect(clock.shouldShowWarning()).toBe(true)
  machine.write('clockWarningShownAt', String(machine.wallNow() + 10_000 * HOUR))
  expect(clock.shouldShowWarning()).toBe(true)
})

test('offline on a clock three hours behind, the time never falls back; it follows a clock that was set right', () => {
  machine = createMachine('2026-03-10T15:00:00Z')
  machine.write('clockOffset', JSON.stringify({ offset: 0, measuredAt: Date.parse('2026-03-10T18:00:00Z') }))
  clock = new TrustedClock(machine)
  for (let hour = 18; hour <= 22; hour += 1) {
    expect(now()).toBe(`${hour}:00:00.000Z`)
    machine.pass(HOUR)
  }
  expect(clock.getState()).toBe('absolute-past')
  machine.setWall(3.5 * HOUR)
  expect([now(), clock.getState()]).toEqual(['23:30:00.000Z', null])
})
