import { waitFor } from '../test/operator/ShellProcess'
import type { Terminal } from '../test/terminal'
import { type Figure, inTimes } from './statistics'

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
  const inserts = await terminal.evaluate(measureInserts)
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
async function measureInserts(): Promise<number> {
  const TABLES = ['product', 'productname', 'productcode']
  const BATCH = 1000
  const settle = <Result>(request: IDBRequest<Result>) =>
    new Promise<Result>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result)
      request.onerror = () => reject(request.error)
    })
  const source = await settle(indexedDB.open('quenvar'))
  const opening = indexedDB.open('bench')
  opening.onupgradeneeded = () => {
    for (const table of TABLES) {
      const { keyPath, indexNames, ...store } = source.transaction(table).objectStore(table)
      const copy = opening.result.createObjectStore(table, { keyPath })
      void store
      for (const name of indexNames) {
        const index = source.transaction(table).objectStore(table).index(name)
        copy.createIndex(name, index.keyPath, { unique: index.unique, multiEntry: index.multiEntry })
      }
    }
  }
  const target = await settle(opening)
  let spent = 0
  for (const table of TABLES) {
    const rows: unknown[] = await settle(source.transaction(table).objectStore(table).getAll())
    const start = performance.now()
    for (let first = 0; first < rows.length; first += BATCH) {
      const writing = target.transaction(table, 'readwrite')
      for (const row of rows.slice(first, first + BATCH)) writing.objectStore(table).put(row)
      await new Promise<void>((resolve, reject) => {
        writing.oncomplete = () => resolve()
        writing.onabort = () => reject(writing.error)
      })
    }
    spent += performance.now() - start
  }
  source.close()
  target.close()
  await settle(indexedDB.deleteDatabase('bench'))
  return spent
}
