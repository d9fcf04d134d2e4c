/** Runs in the page: the products and codes into a database of the same make, with nothing around the writes. */
export async function measureInserts(): Promise<number> {
  const BATCH = 1000
  const TABLES = ['product', 'productcode']
  // The handlers are set in the same turn that made the request, so its event cannot fire before
  // they are there.
  const settle = <Result>(request: IDBRequest<Result>) =>
    new Promise<Result>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result)
      request.onerror = () => reject(request.error)
    })
  const source = await settle(indexedDB.open('quenvar'))
  // Opens a new transaction for each read, because IndexedDB ends an idle one by itself while the
  // writes are awaited.
  const readStore = (table: string) => source.transaction(table).objectStore(table)

  const opening = indexedDB.open('bench')
  opening.onupgradeneeded = () => {
    for (const table of TABLES) {
      const model = readStore(table)
      // Key path and indexes are copied from the source, so that each put pays for the same index
      // upkeep.
      const store = opening.result.createObjectStore(table, { keyPath: model.keyPath })
      for (const name of model.indexNames) {
        const { keyPath, unique, multiEntry } = model.index(name)
        store.createIndex(name, keyPath, { unique, multiEntry })
      }
    }
  }
  const target = await settle(opening)
  let spent = 0
  for (const table of TABLES) {
    let rows = await settle(readStore(table).getAll(null, BATCH))
    while (rows.length > 0) {
      const start = performance.now()
      const writing = target.transaction(table, 'readwrite', { durability: 'relaxed' })
      const store = writing.objectStore(table)
      for (const row of rows) store.put(row)
      // The clock runs until the whole transaction completes; reading the next batch stays outside
      // it.
      await new Promise<void>((resolve, reject) => {
        writing.oncomplete = () => resolve()
        writing.onabort = () => reject(writing.error)
      })
      spent += performance.now() - start
      // The open bound (`true`) leaves out the last key already copied. A last key of 1000
      // continues after 1000, and an empty batch ends the loop.
      const after = IDBKeyRange.lowerBound(rows.at(-1)[`id${table}`], true)
      rows = await settle(readStore(table).getAll(after, BATCH))
    }
  }
  source.close()
  target.close()
  await settle(indexedDB.deleteDatabase('bench'))
  return spent
}
