import { setTimeout as sleep } from 'node:timers/promises'
import { openTerminal } from '../test/terminal'

export type CatalogReport = {
  products: number
  /** From the first request to the last record on the disk. */
  downloadMs: number
  /** The same records, put into bare tables with the same indexes and nothing else. */
  insertMs: number
  /** How long the window left a key unanswered during the download. */
  longestTaskMs: number
}

/** Downloads a large catalogue into an empty terminal, and measures the limit in the same window right after. */
export async function downloadCatalog(products: number): Promise<CatalogReport> {
  const terminal = await openTerminal({ cashierOpen: false })
  try {
    await terminal.reach('HelperSynchronizer', state => !Object.values(state).includes(true))
    const devices = await terminal.portal.records('device')
    await terminal.portal.reset({ products })
    await terminal.portal.records('device', devices)

    // The page keeps the result: one question to it must not last for minutes.
    await terminal.evaluate(`catalogReport = null, (${measure})().then(report => { catalogReport = report })`)
    for (;;) {
      await sleep(1_000)
      const report = await terminal.evaluate(
        () => Reflect.get(window, 'catalogReport') as Omit<CatalogReport, 'products'>,
      )
      if (report) return { products, ...report }
    }
  } finally {
    await terminal.close()
  }
}

/** Runs in the page, so it has nothing but what stands in it. */
async function measure(): Promise<Omit<CatalogReport, 'products'>> {
  const { db, synchronizeAll } = window as unknown as {
    db: typeof import('../src/app/helper/Database/database').db
    synchronizeAll: (full: boolean, parallel: boolean) => Promise<unknown>
  }
  const tables = [db.product, db.productcode, db.productname]
  for (const table of [db.category, db.pricelistproduct, ...tables]) await table.clear()

  const tasks: number[] = []
  const observer = new PerformanceObserver(list => tasks.push(...list.getEntries().map(entry => entry.duration)))
  observer.observe({ entryTypes: ['longtask'] })
  const downloadStart = performance.now()
  await synchronizeAll(false, false)
  const downloadMs = performance.now() - downloadStart
  observer.disconnect()

  const records = await Promise.all(tables.map(table => table.toArray()))
  const bare = await new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('bare', 1)
    request.onerror = () => reject(request.error)
    request.onsuccess = () => resolve(request.result)
    request.onupgradeneeded = () => {
      for (const { name, schema } of tables) {
        const store = request.result.createObjectStore(name, { keyPath: schema.primKey.keyPath })
        for (const index of schema.indexes) store.createIndex(index.name, index.keyPath as string | string[])
      }
    }
  })
  const insertStart = performance.now()
  for (const [index, { name }] of tables.entries()) {
    for (let start = 0; start < records[index].length; start += 2_000) {
      await new Promise((resolve, reject) => {
        const transaction = bare.transaction(name, 'readwrite')
        transaction.oncomplete = resolve
        transaction.onabort = () => reject(transaction.error)
        for (const record of records[index].slice(start, start + 2_000)) transaction.objectStore(name).put(record)
      })
    }
  }
  const insertMs = performance.now() - insertStart
  bare.close()
  indexedDB.deleteDatabase('bare')
  return { downloadMs, insertMs, longestTaskMs: Math.max(0, ...tasks) }
}
