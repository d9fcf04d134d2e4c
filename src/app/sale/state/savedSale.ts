/** The sale on screen, as it lies on the disk for a restart. */

import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { getSecretKey } from '@/core/getSecretKey'
import { storage } from '@/core/storage'
import { sha256Hex } from '@/helper/Function/digests'
import { parseJson } from '@/helper/Function/json'
import type { SceneSaleState } from '@/type/SceneSale'
import { getSaleAttempt, type SaleAttempt, setSaleAttempt } from './saleAttempt'
import { noteSale, takeMarkOfLastRun } from './saleMark'
import { serializeSaleInPieces } from './serializeSale'

export type SavedSale = Partial<SceneSaleState> & {
  /** The name of `saleKey` in sales that an older version stored. */
  verantisSessionKey?: string
}

const SAVED_SALE = 'lastSceneSaleState'

export function saveSale(sale: SceneSaleState): void {
  const pieces = serializeSaleInPieces(sale)
  const revision = Math.max(Date.now(), revisions.last + 1)
  revisions.last = revision
  const ending = `,"revision":${revision},"seal":"${seal([...pieces, String(revision)])}"`
  storage.setItem(SAVED_SALE, [...pieces.slice(0, -1), ending, '}'])
  noteSale(sale.saleAttemptId ? { attemptId: sale.saleAttemptId, revision } : null)
}

/** They rise from start to start, also when the clock is set back. */
const revisions = { last: 0 }

export function readSavedSale(): SavedSale | null {
  return readSealedSale()?.sale ?? null
}

export function forgetSavedSale(): void {
  storage.removeItem(SAVED_SALE)
  setSaleAttempt(null, null)
  noteSale(null)
}

/**
 * What a hand did to the saved sale while the program was closed: "changed" when its seal is broken or an older copy took
 * its place, "missing" when the sale that was under way is another one, or none. Null when nothing did. Answers once.
 */
export async function takeSavedSaleFault(): Promise<
  { fault: 'changed' } | { fault: 'missing'; attempt: LostAttempt } | null
> {
  // Read before anything is awaited: the restored sale is stored anew.
  const saved = readSealedSale()
  const attempt = getSaleAttempt()
  const attemptId = saved?.sale.saleAttemptId
  const isAnother = attempt !== null && attemptId !== attempt.id
  if (isAnother) setSaleAttempt(null, null)
  revisions.last = Math.max(revisions.last, saved?.revision ?? 0)
  const isIntact = saved !== null && saved.seal === seal(listSealed(saved))
  const mark = await takeMarkOfLastRun()

  if (isAnother) return { fault: 'missing', attempt }
  if (mark && attemptId !== mark.attemptId) return { fault: 'missing', attempt: { id: mark.attemptId } }
  const holdsAnything = Boolean(saved?.sale.productList?.length || saved?.sale.paymentList?.length)
  const isOlder = mark !== null && (saved?.revision ?? 0) < mark.revision
  return isOlder || (holdsAnything && !isIntact) ? { fault: 'changed' } : null
}

type LostAttempt = Pick<SaleAttempt, 'id'> & Partial<SaleAttempt>

interface SealedSale {
  sale: SavedSale
  /** Absent in sales that an older version stored. */
  revision?: number
  seal?: string
}

const listSealed = ({ sale, revision }: SealedSale) => [
  ...serializeSaleInPieces(sale as SceneSaleState),
  ...(revision === undefined ? [] : [String(revision)]),
]

function readSealedSale(): SealedSale | null {
  const saved = parseJson<SavedSale & Omit<SealedSale, 'sale'>>(storage.getItem(SAVED_SALE))
  if (!saved || typeof saved !== 'object') return null
  const { revision, seal, ...sale } = saved
  return { sale, revision, seal }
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
