/*
 * Keeps the local pizza sizes, flavours and prices in step with the Portal. The etag of the last
 * stored catalogue goes out with the request, and an answer of `unchanged` ends the pass without
 * touching the database. Any other answer must fit the whole shape before the old rows are
 * cleared. Rows, etag and price list id are replaced together, so that a stored etag belongs to
 * the rows beside it. A failure ends in `false`, and each distinct text is reported once per run.
 */
import * as v from 'valibot'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { Amount, Figure, OptionalText, read, Text } from '@/sync/client/answerShapes'
import { decodeSyncPayload } from '@/sync/client/decodeSyncPayload'
import { server } from '@/sync/client/PortalClient'

const Unchanged = v.object({ unchanged: v.literal(true) })
/**
 * What `Number` turns into 1 counts as set: 1, "1" and true give 1. A missing value defaults to 0,
 * and a text such as "S" becomes NaN and so 0.
 */
const Flag = v.pipe(
  v.optional(v.unknown(), 0),
  v.transform(value => (Number(value) === 1 ? 1 : 0)),
)
const FlavorShape = v.object({
  idpizzaflavor: Text,
  name: Text,
  description: OptionalText,
  displayorder: Amount,
  active: Flag,
})
const CatalogShape = v.object({
  etag: OptionalText,
  idpricelist: OptionalText,
  sizes: v.array(v.object({ idproduct: Text, maxflavors: Figure, displayorder: Amount })),
  flavors: v.array(FlavorShape),
  prices: v.array(v.object({ idproduct: Text, idpizzaflavor: Text, price: Amount })),
})
type PizzaCatalog = v.InferOutput<typeof CatalogShape>

/** Texts already reported in this run: a store without a pizza catalogue would report at every pass. */
const reported = new Set<string>()

/**
 * Replaces the local pizza catalogue when the Portal has another one; `force` fetches it in any case. Answers whether it
 * was replaced; never fails.
 */
export async function synchronizePizzaCatalog(force = false): Promise<boolean> {
  try {
    const catalog = await fetchCatalog(force)
    if (v.is(Unchanged, catalog)) return false
    await storeCatalog(read(CatalogShape, catalog))
    return true
  } catch (error) {
    const name = (error instanceof Error && error.name) || 'Error'
    const text = `Falha ao sincronizar o catálogo de pizza: ${name} ${getErrorMessage(error)}`
    if (!reported.has(text)) reportError('low', 'terminal-synchronize-pizza', text)
    reported.add(text)
    return false
  }
}

async function fetchCatalog(force: boolean): Promise<unknown> {
  // With `force`, or before the first catalogue is stored, the request carries no etag.
  const etag = force ? null : (await db.meta.get('pizzaCatalogEtag'))?.value
  const answer = await server.post<{ data?: string }>('/synchronize/pizza', etag ? { etag } : {})
  if (answer === true || !answer.data?.data) throw new Error('Resposta sem dados.')
  return decodeSyncPayload(answer.data.data)
}

async function storeCatalog({ sizes, flavors, prices, etag, idpricelist }: PizzaCatalog): Promise<void> {
  // One transaction: if a later write fails, the clearing is rolled back too, and the old
  // catalogue stays with its old etag.
  await db.transaction('rw', db.pizzasize, db.pizzaflavor, db.pizzaflavorprice, db.meta, async () => {
    // `bulkPut` alone would leave rows that the new catalogue no longer has.
    await Promise.all([db.pizzasize.clear(), db.pizzaflavor.clear(), db.pizzaflavorprice.clear()])
    await db.pizzasize.bulkPut(sizes)
    await db.pizzaflavor.bulkPut(flavors)
    await db.pizzaflavorprice.bulkPut(prices)
    await db.meta.put({ key: 'pizzaCatalogEtag', value: etag })
    await db.meta.put({ key: 'pizzaCatalogPriceList', value: idpricelist })
  })
}
