import { db } from '@/helper/Database/database'
import { isDatabaseOpen } from '@/helper/Database/openDatabase'
import { indexProductNames, listNameParts } from '@/helper/Function/product/localProducts'
import { sleep } from '@/helper/Function/sleep'
import type { ProductNameRecord, ProductRecord } from '@/type/database'

const PROGRESS_KEY = 'nameIndexProgress'
/** So many products at a time: a scan that comes in between waits for less than a frame. */
const SLICE = 10
/** Noting the progress waits for the disk. */
const SLICES_BETWEEN_NOTES = 100
/** Nobody waits for the words, so the database is left free most of the time: for scans and for price checkers. */
const PAUSE_MS = 40
const REST_MS = 500

/** Kept in `meta` until the word index is complete. */
interface Progress {
  /** Tells one large load from the next, which begins the work anew. */
  load: string
  /** The last product whose words are known to be right. */
  lastid: string
}

/** A large load calls this before it writes products without their words; `fillNameIndex` writes them later. */
export async function postponeNameIndex(): Promise<void> {
  const progress: Progress = { load: crypto.randomUUID(), lastid: '' }
  await db.meta.put({ key: PROGRESS_KEY, value: progress })
}

/**
 * Brings the word index up to the catalogue after a large load, a few products at a time, and goes on after a restart.
 * `mustRest` has to hold while products are downloaded; the signal ends the work where it is.
 */
export async function fillNameIndex(mustRest: () => boolean, signal?: AbortSignal): Promise<void> {
  while (!isDatabaseOpen() && !signal?.aborted) await sleep(REST_MS)
  while (!signal?.aborted) {
    const progress = await readProgress()
    if (!progress) return
    let lastid: string | null = progress.lastid
    for (let slice = 0; slice < SLICES_BETWEEN_NOTES && lastid !== null && !signal?.aborted; slice++) {
      if (!mustRest()) lastid = await indexNextProducts(lastid, mustRest)
      await sleep(mustRest() ? REST_MS : PAUSE_MS)
    }
    if (lastid !== progress.lastid) await noteProgress(progress.load, lastid)
  }
}

/**
 * Answers the last product that is done, null at the end of the catalogue. Products are only read, in a transaction of
 * their own, so that no scan has to queue behind this work.
 */
async function indexNextProducts(lastid: string, mustRest: () => boolean): Promise<string | null> {
  const products = await db.product.where('idproduct').above(lastid).limit(SLICE).toArray()
  const last = products.at(-1)?.idproduct
  if (last === undefined) return null
  const stored = await db.productname.where('idproduct').between(lastid, last, false, true).toArray()
  // A download that began meanwhile may have renamed them.
  if (mustRest()) return lastid

  // A deleted product is an inactive one, and has no words; it gets them when it comes back.
  const outdated = products
    .map(({ idproduct, name, active }) => ({ idproduct, name: active ? name : '' }))
    .filter(product => !isIndexed(product, stored))
  await indexProductNames(outdated, stored.length > 0)
  return last
}

function isIndexed(product: Pick<ProductRecord, 'idproduct' | 'name'>, stored: ProductNameRecord[]): boolean {
  const rows = stored.filter(row => row.idproduct === product.idproduct)
  return rows.length === 0 ? listNameParts(product).length === 0 : rows.every(row => row.name === product.name)
}

async function readProgress(): Promise<Progress | undefined> {
  return (await db.meta.get(PROGRESS_KEY))?.value as Progress | undefined
}

/** This write waits for the disk and takes the words written before it along. */
function noteProgress(load: string, lastid: string | null): Promise<void> {
  return db.transaction('rw', db.meta, async () => {
    if ((await readProgress())?.load !== load) return
    if (lastid === null) await db.meta.delete(PROGRESS_KEY)
    else await db.meta.put({ key: PROGRESS_KEY, value: { load, lastid } satisfies Progress })
  })
}
