/**
 * The tax office may refuse to cancel a sale, so it is asked first, and the sale's cards go back last. Between the two the
 * power may go, or a card client refuse: a sale that cards paid stands here from the question until its last card is back.
 * Any other stands here once the question got no answer.
 */

import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { getDocumentGroupTefPayments } from '@/payment/records/documentGroup'
import { isTefPayment } from '@/tef/tefPayments'
import type { DocumentRecord } from '@/type/database'

const KEY = 'startedCancellations'
/** The first document of each of which an operator has read that it stopped. */
const TOLD_KEY = 'toldCancellations'

/** Each with the documents of one sale. The one that was chosen comes first. */
type StartedCancellation = string[]

const readAll = async () => ((await db.meta.get(KEY))?.value ?? []) as StartedCancellation[]

const change = (update: (started: StartedCancellation[]) => StartedCancellation[]) =>
  runCriticalWrite(() =>
    db.transaction('rw', db.meta, async () => {
      const rest = update(await readAll())
      if (rest.length > 0) await db.meta.put({ key: KEY, value: rest })
      else await db.meta.delete(KEY)
    }),
  )

export async function noteCancellationStarted(group: readonly DocumentRecord[]): Promise<void> {
  const ids = group.map(({ iddocument }) => iddocument)
  await changeTold(told => told.filter(id => id !== ids[0]))
  await change(started => [...started.filter(([first]) => first !== ids[0]), ids])
}

export async function forgetStartedCancellations(group: readonly DocumentRecord[]): Promise<void> {
  await change(started => started.filter(ids => !group.some(({ iddocument }) => ids.includes(iddocument))))
}

const readTold = async () => ((await db.meta.get(TOLD_KEY))?.value ?? []) as string[]

async function changeTold(update: (told: string[]) => string[]): Promise<void> {
  const told = await readTold()
  const changed = update(told)
  if (changed.length !== told.length) await runCriticalWrite(() => db.meta.put({ key: TOLD_KEY, value: changed }))
}

/** The operator has read of it. It can still be repeated, also by the next one, who has a cashier of his own. */
export async function noteCancellationTold([first]: readonly DocumentRecord[]): Promise<void> {
  if (first) await changeTold(told => [...told.filter(id => id !== first.iddocument), first.iddocument])
}

export async function isCancellationTold([first]: readonly DocumentRecord[]): Promise<boolean> {
  return first !== undefined && (await readTold()).includes(first.iddocument)
}

/**
 * The documents of each sale whose cancellation has not come to its end. One that the back office has carried out meanwhile
 * has, unless a card is left to go back.
 */
export async function findStartedCancellations(): Promise<DocumentRecord[][]> {
  const groups = await Promise.all((await readAll()).map(ids => db.document.bulkGet(ids)))
  const started = groups
    .map(group => group.filter(document => document !== undefined))
    .filter(group => group.length > 0)
  const areOver = await Promise.all(started.map(isOver))
  for (const group of started.filter((_, index) => areOver[index])) await forgetStartedCancellations(group)
  return started.filter((_, index) => !areOver[index])
}

/** A card that was charged on a machine of its own goes back there. */
const isOver = async (group: readonly DocumentRecord[]) =>
  group.every(({ status }) => status === 'cancelled') && !(await getDocumentGroupTefPayments(group)).some(isTefPayment)

/** The documents of the sale, when its cancellation has begun. */
export async function findStartedCancellation(iddocument: string): Promise<DocumentRecord[] | undefined> {
  return (await findStartedCancellations()).find(group => group.some(document => document.iddocument === iddocument))
}
