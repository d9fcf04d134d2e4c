/*
 * Checks the image by its size, without decoding the code.
 */
import { expect, test } from 'vitest'
import { generateQrCodeImage } from './generateQrCodeImage'

test('the smallest code has 21 modules of 10 pixels and no margin', async () => {
  const address = await generateQrCodeImage('PIX')
  const base64 = await generateQrCodeImage('PIX', true)
  expect(address).toBe(`data:image/png;base64,${base64}`)
  const png = Buffer.from(base64, 'base64')
  // A PNG holds its width at byte 16 and its height at byte 20, both big-endian; 21 × 10 gives
  // 210.
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([210, 210])
})
