import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'

/** What must outlive a restart: the calls that Mercafacil has yet to get, and the transactions that became sales. */

const PENDINGS_KEY = 'mercafacil-pendings'
const FINALIZED_KEY = 'mercafacil-finalized-transactions'
const FINALIZED_KEPT = 100

export interface PendingCall {
  transactionId: string
  method: 'cancelTransaction' | 'confirmTransaction'
}

function readList<Entry>(key: string): Entry[] {
  const list = parseJson<Entry[]>(storage.getItem(key))
  return Array.isArray(list) ? list : []
}

/** As they are stored: an entry may be damaged. */
export const readPendings = () => readList<Partial<PendingCall> | null>(PENDINGS_KEY)

export function addPending(call: PendingCall): void {
  storage.setItem(PENDINGS_KEY, JSON.stringify([...readPendings(), call]))
}

export function removePending(call: Partial<PendingCall> | null): void {
  const pendings = readPendings()
  const others = pendings.filter(
    other => other?.transactionId !== call?.transactionId || other?.method !== call?.method,
  )
  if (others.length < pendings.length) storage.setItem(PENDINGS_KEY, JSON.stringify(others))
}

export const isFinalized = (transactionId: string) => readList<string>(FINALIZED_KEY).includes(transactionId)

export function addFinalized(transactionId: string): void {
  if (isFinalized(transactionId)) return
  storage.setItem(FINALIZED_KEY, JSON.stringify([...readList(FINALIZED_KEY), transactionId].slice(-FINALIZED_KEPT)))
}
