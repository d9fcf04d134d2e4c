/*
 * Checks the size texts on both sides of the GB limit, and the empty text for values without a
 * size.
 */
import { expect, test } from 'vitest'
import { formatStorageSize } from './storageSpace'

/**
 * One byte below the limit is still counted in MB, and rounds up to 1024.
 */
const SIZES: [bytes: unknown, text: string][] = [
  [1_073_741_824, '1,0 GB'],
  [1_073_741_823, '1024 MB'],
  [3_221_225_472, '3,0 GB'],
  [null, ''],
  [Number.NaN, ''],
]
for (const [bytes, text] of SIZES) {
  test(`${bytes} bytes read "${text}"`, () => {
    expect(formatStorageSize(bytes)).toBe(text)
  })
}
