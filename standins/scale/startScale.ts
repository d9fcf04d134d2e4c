import { openPseudoPort } from './openPseudoPort'

const [STX, ENQ, CR] = ['\x02', '\x05', '\r']
const SEND_EVERY_MS = 50

export type Scale = {
  /** The serial port it is connected to. */
  path: string
  /** Puts so many grams on the scale; 0 empties it. */
  put(grams: number): void
  close(): void
}

/** A counter scale: it sends its weight all the time, and at once when it is asked. */
export function startScale(): Scale {
  let grams = 0
  const send = () => port.write(`${STX}${(grams / 1000).toFixed(3).padStart(6, '0')}${CR}`)
  const port = openPseudoPort(bytes => {
    if (bytes.includes(ENQ)) send()
  })
  const timer = setInterval(send, SEND_EVERY_MS)
  timer.unref()
  return {
    path: port.path,
    put: weight => {
      grams = weight
    },
    close: () => {
      clearInterval(timer)
      port.close()
    },
  }
}
