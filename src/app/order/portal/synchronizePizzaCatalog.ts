import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { decodeSyncPayload } from '@/sync/client/decodeSyncPayload'
import { server } from '@/sync/client/PortalClient'
import type { PizzaFlavorPriceRecord, PizzaFlavorRecord, PizzaSizeRecord } from '@/type/database'

type Sent<Record> = { [Field in keyof Record]?: unknown }

interface PizzaCatalog {
  unchanged?: boolean
  etag?: string | null
  idpricelist?: string | null
  sizes?: Sent<PizzaSizeRecord>[]
  flavors?: Sent<PizzaFlavorRecord>[]
  prices?: Sent<PizzaFlavorPriceRecord>[]
}

/** Texts already reported in this run: a store without a pizza catalogue would report at every pass. */
const reported = new Set<string>()

/**
 * Replaces the local pizza catalogue when the Portal has another one; `force` fetches it in any case. Answers whether it
 * was replaced; never fails.
 */
export async function synchronizePizzaCatalog(force = false): Promise<boolean> {
  try {
    const catalog = await fetchCatalog(force)
    if (catalog.unchanged) return false
    await storeCatalog(catalog)
    return true
  } catch (error) {
    const name = (error instanceof Error && error.name) || 'Error'
    const text = `Falha ao sincronizar o catálogo de pizza: ${name} ${getErrorMessage(error)}`
    if (!reported.has(text)) reportError('low', 'terminal-synchronize-pizza', text)
    reported.add(text)
    return false
  }
}

async function fetchCatalog(force: boolean): Promise<PizzaCatalog> {
  const etag = force ? null : (await db.meta.get('pizzaCatalogEtag'))?.value
  const answer = await server.post<{ data?: string }>('/synchronize/pizza', etag ? { etag } : {})
  if (answer === true || !answer.data?.data) throw new Error('Resposta sem dados.')
  return decodeSyncPayload<PizzaCatalog>(answer.data.data)
}

async function storeCatalog({ sizes = [], flavors = [], prices = [], etag, idpricelist }: PizzaCatalog): Promise<void> {
  await db.transaction('rw', db.pizzasize, db.pizzaflavor, db.pizzaflavorprice, db.meta, async () => {
    await Promise.all([db.pizzasize.clear(), db.pizzaflavor.clear(), db.pizzaflavorprice.clear()])
    await db.pizzasize.bulkPut(
      sizes.map(({ idproduct, maxflavors, displayorder }) => ({
        idproduct: String(idproduct),
        maxflavors: Number(maxflavors),
        displayorder: Number(displayorder) || 0,
      })),
    )
    await db.pizzaflavor.bulkPut(
      flavors.map(({ idpizzaflavor, name, description, displayorder, active }) => ({
        idpizzaflavor: String(idpizzaflavor),
        name: String(name),
        description: description ? String(description) : null,
        displayorder: Number(displayorder) || 0,
        active: Number(active) === 1 ? 1 : 0,
      })),
    )
    await db.pizzaflavorprice.bulkPut(
      prices.map(({ idproduct, idpizzaflavor, price }) => ({
        idproduct: String(idproduct),
        idpizzaflavor: String(idpizzaflavor),
        price: Number(price),
      })),
    )
    await db.meta.put({ key: 'pizzaCatalogEtag', value: etag ?? null })
    await db.meta.put({ key: 'pizzaCatalogPriceList', value: idpricelist ?? null })
  })
}
