const [STX, CR] = ['\x02', '\r']
/** The end of one frame (ETX) and the start of the next (STX). */
const FRAME_BORDER = '\x03\x02'
const THREE_BLANKS = '   '

export interface ParsedWeight {
  /** In the scale's own measure; null while the text holds none. */
  weight: number | null
  /** The text has nothing more to tell and can be thrown away. */
  isSpent: boolean
}

/** The newest weight in what a scale has sent so far. */
export function parseScaleWeight(received: string, protocol: string): ParsedWeight {
  return protocol === 'prt4' ? parsePrt4(received) : parseFrames(received)
}

function parsePrt4(received: string): ParsedWeight {
  const values = (received.match(/\d{1,2}[.,]\d{3}/g) ?? []).map(text => Number(text.replace(',', '.')))
  if (values.length === 0) return { weight: null, isSpent: false }
  return { weight: values.findLast(value => value > 0) ?? 0, isSpent: true }
}

function parseFrames(received: string): ParsedWeight {
  const lastFrame = findLastBetween(received, FRAME_BORDER, FRAME_BORDER)
  const value =
    readLeadingNumber(findLastBetween(received, STX, CR)) ??
    readLeadingNumber(findLastBetween(received, FRAME_BORDER, THREE_BLANKS)) ??
    readLeadingNumber(lastFrame)
  // A frame of I says that the weight is unstable, one of N that it is negative.
  if (value === null) return { weight: null, isSpent: /^(I+|N+)$/.test(lastFrame) }
  return value < 0 ? { weight: null, isSpent: false } : { weight: Math.abs(value), isSpent: value === 0 }
}

/** The text before the last `end` and after the nearest `start`; empty when there is none on one line. */
function findLastBetween(text: string, start: string, end: string): string {
  const head = text.slice(0, Math.max(0, text.lastIndexOf(end)))
  const from = head.lastIndexOf(start)
  const between = from < 0 ? '' : head.slice(from + start.length)
  return /[\r\n]/.test(between) ? '' : between
}

function readLeadingNumber(text: string): number | null {
  const value = Number.parseFloat(text)
  return Number.isFinite(value) ? value : null
}
