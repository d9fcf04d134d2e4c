import { parseJson } from '@/helper/Function/json'

/** The clocks and the storage of the machine; a test brings its own. */
export interface ClockMachine {
  /** The wall clock, in milliseconds since the epoch. Anybody can set it wrong. */
  wallNow(): number
  /** Milliseconds that nobody can set back. */
  monotonicNow(): number
  read(key: string): string | null
  write(key: string, value: string): void
}

export type ClockState = 'absolute-future' | 'implausible' | 'absolute-past' | 'jump'

/** What the next run knows of the clock. */
interface StoredOffset {
  /** Local minus Portal. */
  offset: number
  /** The wall clock at the last moment when it was off by that much. */
  measuredAt: number
  /** The newest time that the clock had given by then. */
  newest: number
  /** The earliest that the right time could be then. */
  earliest: number
}

/** An instant and the monotonic reading taken with it: the time can be counted on from there. */
interface Anchor {
  time: number
  mono: number
}

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

const MAX_ROUND_TRIP = 5 * SECOND
const SAMPLE_COUNT = 5
/** A sample this far from the one before means that the clock was set: the old ones are worth nothing. */
const SAMPLE_BREAK = MINUTE
/** Who keeps the terminal closed for longer may have had the clock set meanwhile. */
const OFFSET_LIFETIME = 12 * HOUR
const MIN_CORRECTION = 30 * SECOND

const FIRST_PLAUSIBLE = Date.UTC(2025, 0, 1)
const LAST_PLAUSIBLE = Date.UTC(2040, 0, 1)
const FUTURE_LIMIT = 400 * DAY
const PAST_TOLERANCE = 10 * MINUTE
/** A computer sleeps through a night; a clock that goes further ahead was set. */
const LONGEST_SLEEP = 12 * HOUR
/** A clock set wrong and right again within this time is not worth a word. */
const PATIENCE = 90 * SECOND

const MAX_STEP_BACK = 5 * MINUTE
const SAVE_PAUSE = 10 * SECOND
const WARNING_PAUSE = 4 * HOUR

const OFFSET_KEY = 'clockOffset'
const WARNING_KEY = 'clockWarningShownAt'

const median = (values: readonly number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? null

const countOn = (anchor: Anchor, mono: number) => anchor.time + mono - anchor.mono

/** Small offsets are left alone: they could be the network's. */
const correctionOf = (offset: number | null) => (offset !== null && Math.abs(offset) >= MIN_CORRECTION ? -offset : 0)

/** The Portal's time in milliseconds; a text without a zone is UTC. */
function parseServerTime(time: unknown): number {
  if (typeof time !== 'string' || time === '') return Number.NaN
  return Date.parse(/(Z|[+-]\d{2}:?\d{2})$/.test(time) ? time : `${time.replace(' ', 'T')}Z`)
}

/**
 * The right time on a machine whose clock may be wrong. Every answer of the Portal tells how far the clock is off, and
 * the monotonic clock shows when somebody moves it. Two rules hold: an offset counts until somebody moves the clock, and
 * no time lies before the newest one given, unless the Portal, or whoever takes back what he set wrong, says that this
 * one was in the future.
 *
 * | The clock                          | The time given                                                        |
 * | ---------------------------------- | --------------------------------------------------------------------- |
 * | is ahead or behind                 | the clock's without its offset, however long the Portal is silent     |
 * | is set while the Portal answers    | the Portal's, from its next answer on                                 |
 * | is set right without the Portal    | the clock's: its offset is gone                                       |
 * | is set back without the Portal     | goes on as if nobody had touched the clock                            |
 * | is set ahead without the Portal    | the same from twelve hours on; less could be a computer that slept    |
 * | was ahead unnoticed and is set     | the clock's, unless it can't be that early after the Portal's last    |
 * | back without the Portal            | answer                                                                |
 * | lost its battery                   | goes on from the newest one given, until the clock is set             |
 *
 * A restart changes nothing of this. Only an offset is forgotten when the terminal was closed for twelve hours.
 */
export class TrustedClock {
  /** Fulfilled once the Portal has said what time it is. */
  readonly portalAnswer: Promise<void>
  #confirm = () => {}
  readonly #machine: ClockMachine
  #samples: number[] = []
  /** Local minus Portal, as long as nobody moves the clock; null when unknown. */
  #offset: number | null = null
  #measuredAt: number | null = null
  /** The right time at the last look. */
  #anchor: Anchor
  /**
   * The earliest that it can be: the time of the Portal's last answer, counted on by the monotonic clock. That misses
   * the hours in which the terminal was closed or asleep, and never runs ahead.
   */
  #earliest: Anchor
  /**
   * Whether the clock was believed in this run. Until then the anchor is the last time of the run before, and lies as
   * far back as the terminal was closed.
   */
  #isAnchored = false
  #newest = 0
  /** The monotonic reading when the clock was first seen far from the right time. */
  #movedSince: number | null = null
  #savedAt = Number.NEGATIVE_INFINITY

  constructor(machine: ClockMachine) {
    this.#machine = machine
    this.portalAnswer = new Promise(resolve => {
      this.#confirm = resolve
    })
    const wall = machine.wallNow()
    this.#anchor = { time: wall, mono: machine.monotonicNow() }
    this.#earliest = this.#anchor

    const stored = this.#readStored()
    if (!stored) return
    const closedFor = wall - stored.measuredAt
    if (closedFor >= 0 && closedFor <= OFFSET_LIFETIME) this.#offset = stored.offset
    this.#measuredAt = stored.measuredAt
    this.#newest = stored.newest
    // More times may have been given after the last one that was stored.
    this.#anchor = { ...this.#anchor, time: stored.newest + SAVE_PAUSE }
    this.#earliest = { ...this.#anchor, time: stored.earliest }
  }

  /** Learns from an answer of the Portal, whose `time` was written between the two local instants. */
  recordServerTime(serverTime: unknown, sentAt: number, receivedAt: number): void {
    const portalNow = parseServerTime(serverTime)
    const roundTrip = receivedAt - sentAt
    if (Number.isNaN(portalNow) || !(roundTrip >= 0 && roundTrip <= MAX_ROUND_TRIP)) return

    const offset = Math.round((sentAt + receivedAt) / 2 - portalNow)
    const previous = this.#samples.at(-1) ?? offset
    const kept = Math.abs(offset - previous) > SAMPLE_BREAK ? [] : this.#samples
    this.#samples = [...kept, offset].slice(-SAMPLE_COUNT)
    this.#offset = median(this.#samples)
    this.#measuredAt = this.#machine.wallNow()

    const time = this.#measuredAt + correctionOf(this.#offset)
    this.#anchor = { time, mono: this.#machine.monotonicNow() }
    this.#earliest = this.#anchor
    this.#isAnchored = true
    if (this.#newest > time + MAX_STEP_BACK) this.#newest = time
    this.#save()
    this.#confirm()
  }

  now(): Date {
    const { time } = this.#look()
    this.#newest = Math.max(this.#newest, time)
    if (this.#machine.monotonicNow() - this.#savedAt >= SAVE_PAUSE) this.#save()
    return new Date(this.#newest)
  }

  /** It is this late at least, whatever the clock was set to. */
  earliestNow(): Date {
    return new Date(countOn(this.#earliest, this.#machine.monotonicNow()))
  }

  /** False after a start with a clock that can't be right: how long the terminal was off is unknown. */
  knowsTime(): boolean {
    this.#look()
    return this.#isAnchored
  }

  getOffsetSeconds(): number | null {
    const { offset } = this.#look()
    return offset === null ? null : Math.round(offset / SECOND)
  }

  isCorrectionActive(): boolean {
    return correctionOf(this.#look().offset) !== 0
  }

  /** 0 for a clock that will do, 2 for one that has to be set. */
  getDriftSeverity(): 0 | 1 | 2 {
    const seconds = Math.abs(this.#look().offset ?? 0) / SECOND
    if (seconds < 180) return 0
    return seconds < 300 ? 1 : 2
  }

  /** What is wrong with the clock at this moment; null when all is well. */
  getState(): ClockState | null {
    this.#look()
    const wall = this.#machine.wallNow()
    if (this.#measuredAt !== null && wall > this.#measuredAt + FUTURE_LIMIT) return 'absolute-future'
    if (wall < FIRST_PLAUSIBLE || wall > LAST_PLAUSIBLE) return 'implausible'
    if (this.#movedSince === null || this.#machine.monotonicNow() - this.#movedSince < PATIENCE) return null
    return this.#measuredAt !== null && wall < this.#measuredAt - PAST_TOLERANCE ? 'absolute-past' : 'jump'
  }

  /** True at most once every four hours. */
  shouldShowWarning(): boolean {
    const now = this.#machine.wallNow()
    const shownAt = Number(this.#machine.read(WARNING_KEY)) || 0
    // An instant later than now was written while the clock was ahead.
    if (shownAt <= now && now - shownAt < WARNING_PAUSE) return false
    this.#write(WARNING_KEY, String(now))
    return true
  }

  /** The right time and how far the clock is from it; notices on the way what was done to the clock. */
  #look(): { time: number; offset: number | null } {
    const wall = this.#machine.wallNow()
    const mono = this.#machine.monotonicNow()
    if (this.#isSetRight(wall, countOn(this.#anchor, mono))) this.#offset = 0
    if (this.#isTakenBack(wall, mono)) {
      this.#offset = 0
      this.#anchor = { time: wall, mono }
      this.#newest = wall
    }
    const untouched = countOn(this.#anchor, mono)

    const corrected = wall + correctionOf(this.#offset)
    const farthest = untouched + (this.#isAnchored ? LONGEST_SLEEP : FUTURE_LIMIT)
    const isMoved = corrected < untouched - MIN_CORRECTION || corrected > farthest
    const time = isMoved ? untouched : corrected
    this.#anchor = { time, mono }
    this.#isAnchored ||= !isMoved

    const isFarOff = Math.abs(corrected - time) >= PAST_TOLERANCE
    this.#movedSince = isFarOff ? (this.#movedSince ?? mono) : null
    return { time, offset: isMoved ? wall - time : this.#offset }
  }

  /** Whoever sets a clock by hand is not exact; the longer the way, the surer it is that this was the aim. */
  #isSetRight(wall: number, rightTime: number): boolean {
    const correction = Math.abs(correctionOf(this.#offset))
    return Math.abs(wall - rightTime) < Math.min(correction / 5, MAX_STEP_BACK)
  }

  /** Whoever sets the clock back to a time that is possible has seen that it was ahead. */
  #isTakenBack(wall: number, mono: number): boolean {
    const isBack = wall + correctionOf(this.#offset) < countOn(this.#anchor, mono) - MAX_STEP_BACK
    return isBack && wall > countOn(this.#earliest, mono) - MAX_STEP_BACK
  }

  #readStored(): StoredOffset | null {
    const stored = parseJson<StoredOffset>(this.#machine.read(OFFSET_KEY))
    if (!Number.isFinite(stored?.offset) || !Number.isFinite(stored?.measuredAt)) return null
    const { offset, measuredAt, ...times } = stored as StoredOffset
    const newest = times.newest ?? measuredAt + correctionOf(offset)
    return { offset, measuredAt, newest, earliest: times.earliest ?? newest }
  }

  #save(): void {
    // While the clock was not believed in this run, how far it is off is unknown: the offset of before stays, and the
    // next run has to find out.
    const offset = (this.#isAnchored ? this.#look().offset : this.#offset) ?? 0
    const newest = Math.max(this.#newest, this.#anchor.time)
    const mono = this.#machine.monotonicNow()
    const earliest = countOn(this.#earliest, mono)
    const stored: StoredOffset = { offset, measuredAt: this.#machine.wallNow(), newest, earliest }
    this.#savedAt = mono
    this.#write(OFFSET_KEY, JSON.stringify(stored))
  }

  #write(key: string, value: string): void {
    try {
      this.#machine.write(key, value)
    } catch (error) {
      console.warn(`Não foi possível guardar ${key}:`, error)
    }
  }
}
