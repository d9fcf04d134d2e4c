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

/** An instant and the monotonic reading taken with it: from there the time can be counted on. */
interface Reference {
  time: number
  mono: number
}

interface StoredOffset {
  /** Local minus Portal. */
  offset: number
  measuredAt: number
}

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

const MAX_ROUND_TRIP = 5 * SECOND
const SAMPLE_COUNT = 5
/** A sample this far from the one before means that the clock was set: the old ones are worth nothing. */
const SAMPLE_BREAK = MINUTE
const OFFSET_LIFETIME = 12 * HOUR
const MIN_CORRECTION = 30 * SECOND

const FIRST_PLAUSIBLE = Date.UTC(2025, 0, 1)
const LAST_PLAUSIBLE = Date.UTC(2040, 0, 1)
const FUTURE_LIMIT = 400 * DAY
const PAST_TOLERANCE = 10 * MINUTE
const JUMP_BACK = -30 * MINUTE
const JUMP_AHEAD = 12 * HOUR
const JUMP_CLOSED = 10 * MINUTE
/** A clock set wrong and right again within this time is not worth a word. */
const PATIENCE = 90 * SECOND

const MAX_STEP_BACK = 5 * MINUTE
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
 * The right time on a machine whose clock may be wrong. Every answer of the Portal tells how far the clock is off; the
 * monotonic clock shows when somebody sets it, and then the time is counted on from the last good reference.
 */
export class TrustedClock {
  readonly #machine: ClockMachine
  readonly #startedAt: number
  #samples: number[] = []
  #sampleTakenAt = 0
  #lastTrusted = 0
  /** The wall clock as it went until now, with the corrected time beside it. */
  #wallAnchor: Reference & { wall: number }
  #serverAnchor: Reference | null = null
  #jumpSince: number | null = null
  #pastSince: number | null = null

  constructor(machine: ClockMachine) {
    this.#machine = machine
    this.#startedAt = machine.monotonicNow()
    this.#wallAnchor = this.#readWall(this.#readStored())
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
    this.#sampleTakenAt = this.#machine.wallNow()

    const stored = { offset: median(this.#samples) ?? offset, measuredAt: this.#sampleTakenAt }
    this.#write(OFFSET_KEY, JSON.stringify(stored))
    this.#jumpSince = null
    this.#pastSince = null
    this.#wallAnchor = this.#readWall(stored)
    this.#serverAnchor = { time: portalNow + roundTrip / 2, mono: this.#machine.monotonicNow() }
  }

  now(): Date {
    const stored = this.#readStored()
    const isDoubtful = this.#evaluate(stored) !== null || this.#jumpSince !== null || this.#pastSince !== null
    const time = isDoubtful
      ? this.#countFromReference(stored)
      : this.#machine.wallNow() + correctionOf(this.#currentOffset(stored))

    const stepBack = this.#lastTrusted - time
    if (!(stepBack > 0 && stepBack <= MAX_STEP_BACK)) this.#lastTrusted = time
    return new Date(this.#lastTrusted)
  }

  getOffsetSeconds(): number | null {
    const offset = this.#currentOffset(this.#readStored())
    return offset === null ? null : Math.round(offset / SECOND)
  }

  isCorrectionActive(): boolean {
    return correctionOf(this.#currentOffset(this.#readStored())) !== 0
  }

  /** 0 for a clock that will do, 2 for one that has to be set. */
  getDriftSeverity(): 0 | 1 | 2 {
    const seconds = Math.abs(this.#currentOffset(this.#readStored()) ?? 0) / SECOND
    if (seconds < 180) return 0
    return seconds < 300 ? 1 : 2
  }

  /** What is wrong with the clock at this moment; null when all is well. */
  getState(): ClockState | null {
    return this.#evaluate(this.#readStored())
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

  #evaluate(stored: StoredOffset | null): ClockState | null {
    const now = this.#machine.wallNow()
    const mono = this.#machine.monotonicNow()
    if (stored && now > stored.measuredAt + FUTURE_LIMIT) return 'absolute-future'
    if (now < FIRST_PLAUSIBLE || now > LAST_PLAUSIBLE) return 'implausible'

    const isPast = stored !== null && (now < stored.measuredAt - PAST_TOLERANCE || this.#isStillBehind(stored))
    this.#pastSince = isPast ? (this.#pastSince ?? mono) : null

    const departure = now - (this.#wallAnchor.wall + mono - this.#wallAnchor.mono)
    if (this.#jumpSince === null) {
      if (departure < JUMP_BACK || departure > JUMP_AHEAD) this.#jumpSince = mono
    } else if (Math.abs(departure) < JUMP_CLOSED) {
      this.#jumpSince = null
    }
    if (this.#jumpSince === null) this.#wallAnchor = this.#readWall(stored)

    if (this.#pastSince !== null && mono - this.#pastSince >= PATIENCE) return 'absolute-past'
    return this.#jumpSince !== null && mono - this.#jumpSince >= PATIENCE ? 'jump' : null
  }

  /** A clock that is hours behind reaches `measuredAt` in mid-shift, and is as wrong then as it was before. */
  #isStillBehind(stored: StoredOffset): boolean {
    const wall = this.#readWall(stored)
    if (this.#pastSince === null || wall.mono - this.#pastSince < PATIENCE) return false
    return wall.time < this.#countFromReference(stored) - PAST_TOLERANCE
  }

  #countFromReference(stored: StoredOffset | null): number {
    const mono = this.#machine.monotonicNow()
    const countFrom = ({ time, mono: takenAt }: Reference) => time + mono - takenAt
    if (this.#serverAnchor) return countFrom(this.#serverAnchor)
    if (this.#jumpSince !== null) return countFrom(this.#wallAnchor)
    if (stored) return countFrom({ time: stored.measuredAt + correctionOf(stored.offset), mono: this.#startedAt })
    return this.#machine.wallNow()
  }

  #readWall(stored: StoredOffset | null): Reference & { wall: number } {
    const wall = this.#machine.wallNow()
    return { wall, time: wall + correctionOf(this.#currentOffset(stored)), mono: this.#machine.monotonicNow() }
  }

  #currentOffset(stored: StoredOffset | null): number | null {
    const now = this.#machine.wallNow()
    const isFresh = (measuredAt: number) => now >= measuredAt && now - measuredAt <= OFFSET_LIFETIME
    if (this.#samples.length > 0 && isFresh(this.#sampleTakenAt)) return median(this.#samples)
    return stored && isFresh(stored.measuredAt) ? stored.offset : null
  }

  #readStored(): StoredOffset | null {
    const stored = parseJson<StoredOffset>(this.#machine.read(OFFSET_KEY))
    return Number.isFinite(stored?.offset) && Number.isFinite(stored?.measuredAt) ? stored : null
  }

  #write(key: string, value: string): void {
    try {
      this.#machine.write(key, value)
    } catch (error) {
      console.warn(`Não foi possível guardar ${key}:`, error)
    }
  }
}
