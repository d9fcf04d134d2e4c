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
  /** The wall clock at the Portal's last answer. */
  measuredAt: number
  /** The newest time that the clock had given. */
  newest?: number
}

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

const MAX_ROUND_TRIP = 5 * SECOND
const SAMPLE_COUNT = 5
/** A sample this far from the one before means that the clock was set: the old ones are worth nothing. */
const SAMPLE_BREAK = MINUTE
const MIN_CORRECTION = 30 * SECOND

const FIRST_PLAUSIBLE = Date.UTC(2025, 0, 1)
const LAST_PLAUSIBLE = Date.UTC(2040, 0, 1)
const FUTURE_LIMIT = 400 * DAY
const PAST_TOLERANCE = 10 * MINUTE
/** A computer sleeps through a night; a clock that is further ahead afterwards was set. */
const LONGEST_SLEEP = 12 * HOUR
/** A clock set wrong and right again within this time is not worth a word. */
const PATIENCE = 90 * SECOND

const MAX_STEP_BACK = 5 * MINUTE
const SAVE_PAUSE = 10 * SECOND
const WARNING_PAUSE = 4 * HOUR

const OFFSET_KEY = 'clockOffset'
const WARNING_KEY = 'clockWarningShownAt'

const median = (values: readonly number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? null

/** Small offsets are left alone: they could be the network's. */
const correctionOf = (offset: number | null) => (offset !== null && Math.abs(offset) >= MIN_CORRECTION ? -offset : 0)

/** The Portal's time in milliseconds; a text without a zone is UTC. */
function parseServerTime(time: unknown): number {
  if (typeof time !== 'string' || time === '') return Number.NaN
  return Date.parse(/(Z|[+-]\d{2}:?\d{2})$/.test(time) ? time : `${time.replace(' ', 'T')}Z`)
}

/**
 * The right time on a machine whose clock may be wrong. Every answer of the Portal tells how far the clock is off; between
 * two answers the monotonic clock shows when somebody sets it back, or far ahead, and the time is counted on from before.
 * So it is after a start with a dead battery, from the newest time given, until the Portal answers or the clock is set.
 */
export class TrustedClock {
  /** Fulfilled once the Portal has said what time it is. */
  readonly portalAnswer: Promise<void>
  #confirm = () => {}
  readonly #machine: ClockMachine
  #samples: number[] = []
  /** Local minus Portal; null when unknown. */
  #offset: number | null = null
  #measuredAt: number | null = null
  /** The right time at the last look, and the monotonic reading taken with it. */
  #anchor: { time: number; mono: number }
  /** Whether the machine's clock was possible in this run. Until then nobody knows how long the terminal was off. */
  #knowsTime = false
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
    const stored = parseJson<StoredOffset>(machine.read(OFFSET_KEY))
    if (!stored || !Number.isFinite(stored.offset) || !Number.isFinite(stored.measuredAt)) return

    const { offset, measuredAt, newest = measuredAt + correctionOf(offset) } = stored
    this.#measuredAt = measuredAt
    this.#anchor.time = newest
    // Who keeps the terminal closed for longer than a night may have had the clock set meanwhile.
    const closedFor = wall + correctionOf(offset) - newest
    if (closedFor >= -MAX_STEP_BACK && closedFor <= LONGEST_SLEEP) this.#offset = offset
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
    this.#anchor = { time: this.#measuredAt + correctionOf(this.#offset), mono: this.#machine.monotonicNow() }
    this.#knowsTime = true
    this.#save(this.#anchor.time)
    this.#confirm()
  }

  now(): Date {
    const { time } = this.#look()
    // Two records never get decreasing times from a small step back of the clock.
    if (time > this.#newest || time < this.#newest - MAX_STEP_BACK) this.#newest = time
    if (this.#machine.monotonicNow() - this.#savedAt >= SAVE_PAUSE) this.#save(this.#newest)
    return new Date(this.#newest)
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
    if (now - shownAt < WARNING_PAUSE) return false
    this.#write(WARNING_KEY, String(now))
    return true
  }

  /** The right time and how far the machine's clock is from it. */
  #look(): { time: number; offset: number | null } {
    const wall = this.#machine.wallNow()
    const mono = this.#machine.monotonicNow()
    const counted = this.#anchor.time + mono - this.#anchor.mono
    const corrected = wall + correctionOf(this.#offset)
    const farthest = counted + (this.#knowsTime ? LONGEST_SLEEP : FUTURE_LIMIT)
    const isMoved = corrected < counted - MAX_STEP_BACK || corrected > farthest
    const time = isMoved ? counted : corrected
    this.#anchor = { time, mono }
    this.#knowsTime ||= !isMoved
    this.#movedSince = isMoved ? (this.#movedSince ?? mono) : null
    return { time, offset: isMoved ? wall - time : this.#offset }
  }

  #save(newest: number): void {
    this.#savedAt = this.#machine.monotonicNow()
    const measuredAt = this.#measuredAt ?? this.#machine.wallNow()
    const stored: StoredOffset = { offset: this.#offset ?? 0, measuredAt, newest }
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
