/*
 * Drives the trusted clock through a simulated machine whose true time, wall clock and monotonic
 * clock can drift apart. Small helpers tell what happens in a shop, such as an answer of the
 * Portal, a sale, sleep, a restart or a power cut, and most of them also check that the time given
 * never goes back. The machine keeps its storage when the clock object is replaced, so a restart
 * leaves the new clock just what the old one had saved. Tables of stories and offsets come first,
 * then single tests of parsing, expiry, clock states and the warning's pause.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { TrustedClock } from './TrustedClock'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
/** In minutes. */
const DAY = 24 * 60
const SHOP_OPENS = Date.parse('2026-03-10T12:00:39.900Z')

/** A machine in a shop: the true time passes, and anybody can set the wall clock. */
function createMachine() {
  const stored = new Map<string, string>()
  let truth = SHOP_OPENS
  let wall = truth
  let mono = 0
  return {
    wallNow: () => wall,
    monotonicNow: () => mono,
    read: (key: string) => stored.get(key) ?? null,
    write: (key: string, value: string) => void stored.set(key, value),
    trueNow: () => truth,
    pass(milliseconds: number) {
      truth += milliseconds
      wall += milliseconds
      mono += milliseconds
    },
    /** The monotonic clock of some systems stands still meanwhile. */
    sleep(milliseconds: number) {
      truth += milliseconds
      wall += milliseconds
    },
    // Takes a change, not a time: two calls with -60 minutes leave the clock two hours behind.
    setWall(change: number) {
      wall += change
    },
  }
}

let machine: ReturnType<typeof createMachine>
let clock: TrustedClock
beforeEach(() => {
  machine = createMachine()
  clock = new TrustedClock(machine)
})

/** An answer of the Portal that says how far the machine's clock is ahead. */
function answer(offset: number) {
  const instant = machine.wallNow()
  // Sending and receiving at the same instant makes the round trip zero, so the offset measured is
  // exactly the one given.
  clock.recordServerTime(new Date(instant - offset).toISOString(), instant, instant)
}

/** Whatever happens meanwhile, the time given never goes back. */
function neverBack(happens: () => void) {
  // Reading the time isn't passive: it moves the clock's anchor and may save. This reading fixes
  // the point from which a change made in between is judged.
  const before = clock.now().getTime()
  happens()
  expect(clock.now().getTime()).toBeGreaterThanOrEqual(before)
}

const online = () => answer(machine.wallNow() - machine.trueNow())
const set = (minutes: number) => neverBack(() => machine.setWall(minutes * MINUTE))
const setRight = () => neverBack(() => machine.setWall(machine.trueNow() - machine.wallNow()))
const sleep = (hours: number) => neverBack(() => machine.sleep(hours * HOUR))

function sell(minutes: number) {
  // Time passes minute by minute with a reading after each, so the anchor follows. That is why 721
  // minutes offline don't run into the twelve-hour limit, which applies to the gap between two
  // looks.
  for (let minute = 0; minute < minutes; minute += 1) neverBack(() => machine.pass(MINUTE))
}

function restart(minutesClosed: number, beforeStart = () => {}) {
  neverBack(() => {
    machine.pass(minutesClosed * MINUTE)
    // The wall clock has to be changed before the new clock is made, because the constructor
    // compares it with the stored time.
    beforeStart()
    clock = new TrustedClock(machine)
  })
}

/** The plug is pulled, and the computer without a battery starts in 2015. */
const cutPower = (minutes: number) => restart(minutes, () => machine.setWall(Date.UTC(2015, 0, 1) - machine.wallNow()))

interface ClockCase {
  name: string
  story: () => void
  /** Minutes by which the time given is ahead of the true one in the end. */
  ahead?: number
  /** Whether the operator is told that the clock is wrong. */
  warns?: boolean
}

/**
 * A jump forward of up to twelve hours can't be told from sleep, so two hours ahead is believed
 * and gives no warning. A step back of more than five minutes is refused, and the time is counted
 * on by the monotonic clock. When a clock two hours ahead is set right offline, the old correction
 * would give a time two hours early; counting on gives the right time and an offset of 0.
 */
const CASES: ClockCase[] = [
  { name: 'right', story: () => [online(), sell(5)] },
  { name: 'ahead', story: () => [set(120), online(), sell(5)], warns: true },
  { name: 'behind', story: () => [set(-120), online(), sell(5)], warns: true },
  { name: 'ahead, twelve hours offline', story: () => [set(120), online(), sell(721)], warns: true },
  { name: 'behind, twelve hours offline', story: () => [set(-120), online(), sell(721)], warns: true },
  { name: 'behind, three days offline', story: () => [set(-120), online(), sell(3 * DAY)], warns: true },
  { name: 'ahead, set right online', story: () => [set(120), online(), setRight(), online(), sell(5)] },
  { name: 'behind, set right online', story: () => [set(-120), online(), setRight(), online(), sell(5)] },
  { name: 'ahead, set right offline', story: () => [set(120), online(), sell(5), setRight(), sell(721)] },
  { name: 'a day behind, set right offline', story: () => [set(-DAY), online(), setRight(), sell(5)] },
  { name: 'set wrong online', story: () => [online(), set(120), online(), sell(5)], warns: true },
  { name: 'set back offline', story: () => [online(), set(-120), sell(5)], warns: true },
  { name: 'set back offline and right again', story: () => [online(), set(-120), sell(5), setRight(), sell(5)] },
  { name: 'behind, set back further offline', story: () => [set(-60), online(), set(-60), sell(5)], warns: true },
  { name: 'set two hours ahead offline: it may have slept', story: () => [online(), set(120), sell(5)], ahead: 120 },
  { name: 'the same, until the Portal answers', story: () => [online(), set(120), sell(5), online()], warns: true },
  { name: 'asleep for a night', story: () => [online(), sleep(10), sell(5)] },
  { name: 'behind and asleep for a night', story: () => [set(-120), online(), sleep(10), sell(5)], warns: true },
  { name: 'battery dead', story: () => [online(), sell(2 * DAY), cutPower(30), sell(5)], ahead: -30, warns: true },
  { name: 'battery dead, set right', story: () => [online(), sell(5), cutPower(3 * DAY), setRight(), sell(5)] },
  {
    name: 'battery dead, two power cuts',
    // With the wall clock in 2015 the time resumes from the newest one stored, so the minutes
    // without power are lost: 30 for each cut, 60 in the end.
    story: () => [online(), cutPower(30), sell(5), cutPower(30)],
    ahead: -60,
    warns: true,
  },
]
describe.each(CASES)('a clock $name', ({ story, ahead = 0, warns = false }) => {
  test.each([
    { next: 'in the same run', go: () => {} },
    { next: 'after a restart', go: () => restart(0) },
  ])('$next', ({ go }) => {
    story()
    go()
    expect(Math.abs(clock.now().getTime() - machine.trueNow() - ahead * MINUTE)).toBeLessThan(MINUTE)
    expect(clock.getDriftSeverity()).toBe(warns ? 2 : 0)
  })
})

/**
 * The last row differs from the sample before it by 61 seconds, over the limit of 60, so the old
 * samples go and 101 stands alone; the median of the three would have been 40. An offset of 20
 * seconds is reported but not corrected, as corrections start at 30.
 */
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
  // One millisecond over the longest round trip accepted. The next call has a negative one, as if
  // the clock had been set back while waiting.
  clock.recordServerTime('2026-03-10T12:00:00', instant - 5001, instant)
  clock.recordServerTime('2026-03-10T12:00:00', instant + 1, instant)
  clock.recordServerTime('amanhã', instant, instant)
  clock.recordServerTime(undefined, instant, instant)
  expect(clock.getOffsetSeconds()).toBeNull()
})

test.each(['2026-03-10 12:00:00', '2026-03-10T09:00:00-03:00', '2026-03-10T09:00:00-0300'])(
  '%s is noon in UTC',
  time => {
    // Forty seconds past noon, so each spelling must be read as exactly noon UTC to give an offset
    // of 40. A text without a zone gets a Z.
    const instant = Date.parse('2026-03-10T12:00:40Z')
    clock.recordServerTime(time, instant, instant)
    expect(clock.getOffsetSeconds()).toBe(40)
  },
)

test('closed for twelve hours, the terminal forgets the offset', () => {
  answer(MINUTE)
  // The limit is inclusive: exactly twelve hours since the newest time saved keeps the offset, and
  // one millisecond more drops it.
  machine.pass(12 * HOUR)
  clock = new TrustedClock(machine)
  expect(clock.getOffsetSeconds()).toBe(60)
  answer(MINUTE)
  machine.pass(12 * HOUR + 1)
  clock = new TrustedClock(machine)
  expect(clock.getOffsetSeconds()).toBeNull()
})

test('what an older version stored still corrects the clock', () => {
  // There is no newest time in this record, so the constructor derives it from measuredAt and the
  // offset. That makes the time closed 0, and the offset is kept.
  machine.write('clockOffset', JSON.stringify({ offset: 2 * HOUR, measuredAt: machine.wallNow() }))
  clock = new TrustedClock(machine)
  expect(clock.now().getTime()).toBe(machine.wallNow() - 2 * HOUR)
})

/**
 * A clock merely far from the counted time gets 90 seconds of patience. The last two rows are
 * judged by the wall clock alone and reported at once.
 */
const PROBLEMS = [
  { name: 'set back behind the last answer', change: -2 * HOUR, state: 'absolute-past', patience: true },
  { name: 'set a day ahead', change: 24 * HOUR, state: 'jump', patience: true },
  { name: 'more than a year past the last answer', change: 400 * 24 * HOUR + 1, state: 'absolute-future' },
  { name: 'in a year before the terminal was made', change: -800 * 24 * HOUR, state: 'implausible' },
]
test.each(PROBLEMS)(
  'on a clock $name the time goes on, and it is a problem until it is right again',
  ({ change, state, patience }) => {
    answer(0)
    machine.setWall(change)
    if (patience) {
      // This look starts the patience: 89,999 ms later there is still no state, and at 90,000
      // there is one.
      expect(clock.getState()).toBeNull()
      machine.pass(89_999)
      expect(clock.getState()).toBeNull()
      machine.pass(1)
    }
    expect(clock.getState()).toBe(state)
    expect(clock.now().getTime()).toBe(machine.trueNow())
    machine.setWall(-change)
    expect(clock.getState()).toBeNull()
  },
)

test('a small step back of the clock never gives an earlier time', () => {
  const first = clock.now()
  // Two minutes is within the five-minute tolerance, so the clock doesn't count as moved; the
  // newest time is simply given again.
  machine.setWall(-120_000)
  expect(clock.now()).toEqual(first)
  expect(clock.getState()).toBeNull()
})

test('the warning comes every four hours', () => {
  expect(clock.shouldShowWarning()).toBe(true)
  machine.pass(4 * HOUR - 1)
  // A refused call doesn't store the time, so it doesn't start the four hours again.
  expect(clock.shouldShowWarning()).toBe(false)
  machine.pass(1)
  expect(clock.shouldShowWarning()).toBe(true)
})
