import { gcm } from '@noble/ciphers/aes.js'
import { bytesToHex, bytesToUtf8, hexToBytes, randomBytes, utf8ToBytes } from '@noble/ciphers/utils.js'
import { getSecretKey } from '@/core/getSecretKey'

/**
 * Secrets on the disk are encrypted. Whoever stands behind the page hands over the key and keeps it apart from the data:
 * a copy of the data folder opens none.
 */

const MARK = 'protected:'
const NONCE_BYTES = 12

const cipher = (nonce: Uint8Array) => gcm(hexToBytes(getSecretKey()), nonce)

export const isProtected = (text: string) => text.startsWith(MARK)

export function protectText(text: string): string {
  const nonce = randomBytes(NONCE_BYTES)
  return MARK + bytesToHex(nonce) + bytesToHex(cipher(nonce).encrypt(utf8ToBytes(text)))
}

/** Null when the key is not the one it was protected with. Earlier versions stored some texts as they are. */
export function revealText(text: string): string | null {
  if (!isProtected(text)) return text
  try {
    const bytes = hexToBytes(text.slice(MARK.length))
    return bytesToUtf8(cipher(bytes.subarray(0, NONCE_BYTES)).decrypt(bytes.subarray(NONCE_BYTES)))
  } catch {
    return null
  }
}
