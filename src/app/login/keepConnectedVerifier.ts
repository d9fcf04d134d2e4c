import { sha256Hex } from '@/helper/Function/digests'

const SALT_BYTES = 16

/** Proves at the next start that the operator's password is still the same, without storing it or its digest. */
export function createKeepConnectedVerifier(
  passwordDigest: string,
  salt = crypto.getRandomValues(new Uint8Array(SALT_BYTES)),
): string {
  const saltHex = Array.from(salt, byte => byte.toString(16).padStart(2, '0')).join('')
  return `${saltHex}:${sha256Hex(saltHex + passwordDigest)}`
}

export function matchesKeepConnectedVerifier(verifier: string, passwordDigest: string): boolean {
  const [saltHex, digest] = verifier.split(':')
  return Boolean(digest) && sha256Hex(saltHex + passwordDigest) === digest
}
