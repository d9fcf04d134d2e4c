/** The sale on screen, as it lies on the disk for a restart. */

import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { getSecretKey } from '@/core/getSecretKey'
import { storage } from '@/core/storage'
import { sha256Hex } from '@/helper/Function/digests'
import { parseJson } from '@/helper/Function/json'
import type { SceneSaleState } from '@/type/SceneSale'
import { getSaleAttempt, setSaleAttempt } from './saleAttempt'
import { serializeSaleInPieces } from './serializeSale'

export type SavedSale = Partial<SceneSaleState> & {
  /** The name of `saleKey` in sales that an older version stored. */
  verantisSessionKey?: string
}

const SAVED_SALE = 'lastSceneSaleState'

export function saveSale(sale: SceneSaleState): void {
  const pieces = serializeSaleInPieces(sale)
  storage.setItem(SAVED_SALE, [...pieces.slice(0, -1), `,"seal":"${seal(pieces)}"`, '}'])
}

export function readSavedSale(): SavedSale | null {
  return readSealedSale()?.sale ?? null
}

export function forgetSavedSale(): void {
  storage.removeItem(SAVED_SALE)
  setSaleAttempt(null, null)
}

/**
 * What a hand did to the saved sale while the program was closed: "changed" when its seal is broken, "missing" when the
 * sale that was under way is another one, or none. Null when nothing did.
 */
export function findSavedSaleFault(): 'changed' | 'missing' | null {
  const saved = readSealedSale()
  const attempt = getSaleAttempt()
  if (attempt && saved?.sale.saleAttemptId !== attempt.id) return 'missing'
  const holdsAnything = Boolean(saved?.sale.productList?.length || saved?.sale.paymentList?.length)
  if (!saved || !holdsAnything) return null
  return saved.seal === seal(serializeSaleInPieces(saved.sale as SceneSaleState)) ? null : 'changed'
}

function readSealedSale(): { sale: SavedSale; seal: string | undefined } | null {
  const saved = parseJson<SavedSale & { seal?: string }>(storage.getItem(SAVED_SALE))
  if (!saved || typeof saved !== 'object') return null
  const { seal, ...sale } = saved
  return { sale, seal }
}

/** Of the long pieces: old lines keep theirs, so a scan in a long sale works out only the new line's. */
const digests = new Map<string, string>()
const LONG_PIECE = 100
const MAX_DIGESTS = 5000

/** Only the terminal's key, which lies in another place, makes a seal that fits. */
function seal(pieces: readonly string[]): string {
  if (digests.size > MAX_DIGESTS) digests.clear()
  const text = pieces.map(piece => (piece.length < LONG_PIECE ? piece : digestOf(piece))).join('')
  return bytesToHex(hmac(sha256, hexToBytes(getSecretKey()), utf8ToBytes(text)))
}

function digestOf(piece: string): string {
  const known = digests.get(piece)
  if (known) return known
  const digest = sha256Hex(piece)
  digests.set(piece, digest)
  return digest
}
