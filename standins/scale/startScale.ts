import { openPseudoPort } from './openPseudoPort'

const [STX, ENQ, CR] = ['\x02', '\x05', '\r']
const SEND_EVERY_MS = 50

export type ScaleOptions = {
  /** Sends only when it is asked. */
  onDemand?: boolean
}

export type Scale = {
  /** The serial port it is connected to; each scale has its own. */
  path: string
  /** Puts so many grams on the scale; 0 empties it. */
  put(grams: number): void
  /** From now on it sends only when asked: these frames one by one, and the last of them again and again. */
  answer(...frames: string[]): void
  /** Sends nothing until the next `put` or `answer`. */
  fallSilent(): void
  /** How often it was asked for its weight. */
  countRequests(): number
  /** Pulls the cable. */
  close(): void
}

const toFrame = (grams: number) => `${STX}${(grams / 1000).toFixed(3).padStart(6, '0')}${CR}`

/** A counter scale: it sends its weight all the time, and at once when it is asked. */
export function startScale({ onDemand = false }: ScaleOptions = {}): Scale {
  let frames = [toFrame(0)]
  let sendsByItself = !onDemand
  let requests = 0
  const send = () => {
    const frame = frames.length > 1 ? frames.shift() : frames[0]
    if (frame) port.write(frame)
  }
  const port = openPseudoPort(bytes => {
    const asked = bytes.split(ENQ).length - 1
    requests += asked
    if (asked > 0) send()
  })
  const timer = setInterval(() => sendsByItself && send(), SEND_EVERY_MS)
  timer.unref()
  return {
    path: port.path,
    put: grams => {
      frames = [toFrame(grams)]
      sendsByItself = !onDemand
    },
    answer: (...answers) => {
      frames = answers
      sendsByItself = false
    },
    fallSilent: () => {
      frames = []
    },
    countRequests: () => requests,
    close: () => {
      clearInterval(timer)
      port.close()
    },
  }
}
