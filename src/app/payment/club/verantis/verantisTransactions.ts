import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { SYNCHRONIZATION_WAITING, type VerantisTransaction } from '@/type/database'
import type { VerantisRequest } from './verantisRequest'

/** The stored life of a validation. */

type TransactionKey = Pick<VerantisTransaction, 'idverantistransaction'>

export const NOTHING_TO_SEND = { operation: null, nextAttempt: null, synchronization: 0 } as const

/** The record of this request. One that was interrupted before its answer is taken up again, with its key. */
export async function openVerantisTransaction(request: VerantisRequest, sessionKey: string) {
  const { body: _body, ...identity } = request
  const interrupted = await db.verantistransaction
    .where({ requestFingerprint: request.requestFingerprint })
    .filter(record => record.sessionKey === sessionKey && record.state === 'validating')
    .sortBy('updated')
  const known = interrupted.at(-1)
  if (known) return known
  const now = trustedNow()
  const record: VerantisTransaction = {
    idverantistransaction: crypto.randomUUID(),
    iddocument: null,
    ...identity,
    sessionKey,
    portalTransactionId: null,
    externalKey: null,
    benefitData: null,
    state: 'validating',
    ...NOTHING_TO_SEND,
    operation: 'validate',
    attemptCount: 0,
    created: now,
    updated: now,
  }
  await runCriticalWrite(() => db.verantistransaction.add(record))
  return record
}

/** `getChange` sees the record as it is stored now; null leaves it. Answers the record afterwards, if there is one. */
export function changeVerantisTransaction(
  { idverantistransaction }: TransactionKey,
  getChange: (stored: VerantisTransaction) => Partial<VerantisTransaction> | null,
): Promise<VerantisTransaction | undefined> {
  return runCriticalWrite(() =>
    db.transaction('rw', db.verantistransaction, async () => {
      const stored = await db.verantistransaction.get(idverantistransaction)
      const change = stored && getChange(stored)
      if (!stored || !change) return stored
      const changed = { ...stored, ...change, updated: trustedNow() }
      await db.verantistransaction.put(changed)
      return changed
    }),
  )
}

/** An abandoned record; the synchronizer cancels it at the club when the Portal knows it. */
export function asAbandoned(portalTransactionId: string | null): Partial<VerantisTransaction> {
  if (!portalTransactionId) return { state: 'abandoned', ...NOTHING_TO_SEND }
  return {
    state: 'abandoned',
    operation: 'cancel',
    nextAttempt: trustedNow(),
    synchronization: SYNCHRONIZATION_WAITING,
  }
}

/** Gives a benefit that no document got back to the club. `strict` throws unless the record ends up abandoned. */
export async function abandonVerantisTransaction(
  transaction: TransactionKey | null,
  { strict = false } = {},
): Promise<boolean> {
  if (!transaction?.idverantistransaction) return true
  try {
    const record = await changeVerantisTransaction(transaction, ({ iddocument, state, portalTransactionId }) =>
      !iddocument && (state === 'validating' || state === 'validated') ? asAbandoned(portalTransactionId) : null,
    )
    if (!record) throw new Error('Transação Verantis não encontrada para registrar abandono.')
    // A refused identifier has spent nothing.
    if (strict && record.state !== 'abandoned' && record.state !== 'rejected') {
      throw new Error('Não foi possível confirmar o abandono da transação Verantis.')
    }
    return true
  } catch (error) {
    if (strict) throw error
    console.error('Falha ao abandonar a transação Verantis:', error)
    return false
  }
}

/** Runs inside the database transaction that stores the document. */
export async function linkVerantisTransaction(transaction: VerantisTransaction | null, iddocument: string) {
  if (!transaction?.portalTransactionId) return
  // A finalization that failed before has queued a cancellation.
  const linked = { iddocument, state: 'linked', operation: 'validate', nextAttempt: null, synchronization: 0 } as const
  await db.verantistransaction.update(transaction.idverantistransaction, { ...linked, updated: trustedNow() })
}

export function verantisDocumentFields(transaction: VerantisTransaction | null) {
  return {
    verantis_transaction_id: transaction?.portalTransactionId ?? null,
    verantis_key: transaction?.externalKey ?? null,
  }
}
