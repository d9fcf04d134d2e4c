import { bytesToHex, randomBytes } from '@noble/ciphers/utils.js'
import { startRecord } from './shell'
import { storage } from './storage'

/** A plain browser has no key to hand over. The one made here is in storage alone: no secret in the mirror file opens. */
const OWN_KEY = 'secretKey'

/** The terminal's own key, 32 bytes in hexadecimal. */
export function getSecretKey(): string {
  if (startRecord.secretKey) return startRecord.secretKey
  const key = storage.getItem(OWN_KEY) ?? bytesToHex(randomBytes(32))
  storage.setItem(OWN_KEY, key)
  return key
}
