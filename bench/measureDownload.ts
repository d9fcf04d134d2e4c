import { waitFor } from '../test/operator/ShellProcess'
import type { Terminal } from '../test/terminal'
import { type Figure, inTimes } from './statistics'

/** So many of the products are written again; the time for all follows from theirs. */
const INSERTED = 10_000
const PATIENCE_MS = 600_000
const inSeconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`

/** The first synchronization of a new terminal, from its first page of products until the catalogue is complete. */
export async function measureDownload(terminal: Terminal, products: number): Promise<Figure[]> {
  const firstCall = await waitFor(async () => (await terminal.portal.calls('/synchronize/product'))[0], PATIENCE_MS)
  const start = Date.parse(firstCall.time)
  await waitFor(async () => {
    const { productTotal, synchronizingProduct } = await terminal.state('HelperSynchronizer')
    return Number(productTotal) >= products && !synchronizingProduct
  }, PATIENCE_MS)
  const download = Date.now() - start
  const inserted = Math.min(INSERTED, products)
  const inserts = ((await terminal.evaluate(measureInserts, inserted)) * products) / inserted
  return [
    {
      name: `carga de ${products} produtos`,
      measured: `${inSeconds(download)} = ${inTimes(download / inserts)}`,
      limit: `${inSeconds(inserts)} para só gravar os mesmos registros`,
      goal: '< 2 ×',
      isMet: download < 2 * inserts,
    },
  ]
}

/** Runs in the page: the same records into a database of the same make, with nothing around the writes. */
async function measureInserts(products: number): Promise<number> {
  const BATCH = 1000
  const settle = <Result>(request: IDBRequest<Result>) =>
    new Promise<Result>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result)
      request.onerror = () => reject(request.error)
    })
  const source = await settle(indexedDB.open('quenvar'))
  const readStore = (table: string) => source.transaction(table).objectStore(table)
  const product = await settle(readStore('product').getAll(null, products))
  const untilLast = IDBKeyRange.upperBound(product.at(-1).idproduct)
  const productname = await settle(readStore('productname').index('idproduct').getAll(untilLast))
  const productcode = await settle(readStore('productcode').index('idproduct').getAll(untilLast))
  const rowsOf: Record<string, unknown[]> = { product, productname, productcode }

  const opening = indexedDB.open('bench')
  opening.onupgradeneeded = () => {
    for (const table of Object.keys(rowsOf)) {
      const model = readStore(table)
      const store = opening.result.createObjectStore(table, { keyPath: model.keyPath })
      for (const name of model.indexNames) {
        const { keyPath, unique, multiEntry } = model.index(name)
        store.createIndex(name, keyPath, { unique, multiEntry })
      }
    }
  }
  const target = await settle(opening)
  const start = performance.now()
  for (const [table, rows] of Object.entries(rowsOf)) {
    for (let first = 0; first < rows.length; first += BATCH) {
      const writing = target.transaction(table, 'readwrite')
      for (const row of rows.slice(first, first + BATCH)) writing.objectStore(table).put(row)
      await new Promise<void>((resolve, reject) => {
        writing.oncomplete = () => resolve()
        writing.onabort = () => reject(writing.error)
      })
    }
  }
  const spent = performance.now() - start
  source.close()
  target.close()
  await settle(indexedDB.deleteDatabase('bench'))
  return spent
}
