/**
 * The short number by which a customer collects his order. The checkouts of a store must not give the same one on a day,
 * so each reserves ranges at the Portal and hands their numbers out by itself.
 */

import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { server } from '@/sync/client/PortalClient'

const RANGE_SIZE = 20
/** The customer has paid and waits. */
const LIMIT_MS = 3000

/** The document's number; null, and reported, when none can be had. Never fails. */
export async function reserveWithdrawalNumber(iddocument: string, date = trustedNow()): Promise<number | null> {
  const localdate = dateLibrary(date).format('YYYY-MM-DD')
  try {
    const atHand = await assignWithdrawalNumber(iddocument, localdate)
    if (atHand !== null) return atHand
    await reserveWithdrawalRange(localdate)
    const number = await assignWithdrawalNumber(iddocument, localdate)
    if (number === null) throw new Error('Não há uma faixa de senha de retirada disponível.')
    return number
  } catch (error) {
    reportCaughtError('medium', 'withdrawal-password-reservation', getErrorMessage(error), error)
    return null
  }
}

/** The number that the document has, else the next one of the day's oldest open range, else null. */
export function assignWithdrawalNumber(iddocument: string, localdate: string): Promise<number | null> {
  return runCriticalWrite(() =>
    db.transaction('rw', db.withdrawalreservation, db.withdrawalassignment, async () => {
      const assigned = await db.withdrawalassignment.get(iddocument)
      if (assigned) return assigned.withdrawal_number
      const ranges = await db.withdrawalreservation.where({ localdate }).sortBy('created')
      const range = ranges.find(({ next_number, last_number }) => next_number <= last_number)
      if (!range) return null
      const now = trustedNow()
      await db.withdrawalreservation.put({ ...range, next_number: range.next_number + 1, updated: now })
      await db.withdrawalassignment.add({ iddocument, created: now, localdate, withdrawal_number: range.next_number })
      return range.next_number
    }),
  )
}

const reservation: { inFlight: Promise<void> | null } = { inFlight: null }

/** Reserves and stores a new range; whoever asks meanwhile waits for that one. */
export function reserveWithdrawalRange(localdate: string): Promise<void> {
  reservation.inFlight ??= requestRange(localdate).finally(() => {
    reservation.inFlight = null
  })
  return reservation.inFlight
}

async function requestRange(localdate: string): Promise<void> {
  const idempotency_key = await takeRequestKey(localdate)
  const request = { localdate, quantity: RANGE_SIZE, idempotency_key }
  const answer = await server.post('/withdrawal/password/reserve', request, { timeout: LIMIT_MS })
  const data = answer === true ? undefined : answer.data
  const [first, last] = [Number(data?.firstNumber), Number(data?.lastNumber)]
  if (!Number.isInteger(first) || !Number.isInteger(last) || first <= 0 || last < first) {
    throw new Error('O Portal retornou uma faixa inválida para a senha de retirada.')
  }
  const now = trustedNow()
  const range = { idwithdrawalreservation: crypto.randomUUID(), idempotency_key, localdate, created: now, updated: now }
  await runCriticalWrite(() =>
    db.transaction('rw', db.withdrawalreservation, db.withdrawalreservationpending, async () => {
      const isStored = (await db.withdrawalreservation.where({ idempotency_key }).count()) > 0
      if (!isStored) await db.withdrawalreservation.add({ ...range, next_number: first, last_number: last })
      await db.withdrawalreservationpending.delete(localdate)
    }),
  )
}

/** The key stays until its range is stored: asked again after a lost answer, the Portal gives the same range. */
function takeRequestKey(localdate: string): Promise<string> {
  return runCriticalWrite(() =>
    db.transaction('rw', db.withdrawalreservationpending, async () => {
      const pending = await db.withdrawalreservationpending.get(localdate)
      if (pending) return pending.idempotency_key
      const [idempotency_key, now] = [crypto.randomUUID(), trustedNow()]
      await db.withdrawalreservationpending.add({ localdate, idempotency_key, created: now, updated: now })
      return idempotency_key
    }),
  )
}
