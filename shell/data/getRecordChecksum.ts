const POLYNOMIAL = 0x82f63b78
const MASK = 0xa282ead8

const REMAINDERS = Uint32Array.from({ length: 256 }, (_, byte) => {
  let remainder = byte
  for (let bit = 0; bit < 8; bit++) remainder = (remainder >>> 1) ^ (remainder & 1 ? POLYNOMIAL : 0)
  return remainder
})

/** What the browser's database writes before a record: the CRC-32C of its type and content, rotated and masked. */
export function getRecordChecksum(typeAndContent: Uint8Array): number {
  let crc = ~0
  for (const byte of typeAndContent) crc = (crc >>> 8) ^ (REMAINDERS[(crc ^ byte) & 0xff] ?? 0)
  crc = ~crc
  return (((crc >>> 15) | (crc << 17)) + MASK) >>> 0
}
