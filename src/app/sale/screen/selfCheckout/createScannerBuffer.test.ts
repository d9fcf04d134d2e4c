/*
 * Replays strings of keys through a scanner buffer, with simulated times and a door that opens and
 * closes, and compares the codes it answers with those expected.
 */
import { expect, test } from 'vitest'
import { createScannerBuffer } from './createScannerBuffer'

/** "↵" is Enter, "…" a pause; the door is closed between brackets. */
const CASES: [name: string, keys: string, codes: string[]][] = [
  ['two scans', '789↵101↵', ['789', '101']],
  ['only what follows the last letter counts', '78A101↵', ['101']],
  ['the tail of a refused scan is no code', '[789]101↵45↵', ['45']],
  ['nor is one that was refused in its middle', '78[9]101↵', []],
  ['its head does not stick to the next scan', '789[101↵]45↵', ['45']],
  ['a pause ends a refused scan', '[789]…45↵', ['45']],
]
test.each(CASES)('no guest buys another product than he scanned: %s', (_name, keys, codes) => {
  const hear = createScannerBuffer()
  const heard: unknown[] = []
  let [isOpen, timeStamp] = [true, 0]
  for (const key of keys) {
    // In the last case 9 comes at 20 ms and 4 at 330 ms, a gap of 310 ms that ends the spoiled
    // scan; without the pause it would be 10 ms.
    timeStamp += key === '…' ? 300 : 5
    if ('[]'.includes(key)) isOpen = key === ']'
    else if (key !== '…') heard.push(hear({ key: key === '↵' ? 'Enter' : key, timeStamp }, isOpen))
  }
  expect(heard.filter(Boolean)).toEqual(codes)
})
