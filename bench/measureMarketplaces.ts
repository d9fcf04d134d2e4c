import { scriptFood99Order } from '../standins/portal/marketplace/food99Orders'
import { scriptIFoodOrder } from '../standins/portal/marketplace/ifoodOrders'
import { openTerminal } from '../test/terminal'
import { measureScan } from './measureScan'
import type { Figure } from './statistics'
import { waitForCatalogue } from './waitForCatalogue'

const STORED_ORDERS = 200

/** The counter's scan while both marketplaces are polled, five times as often as in a shop. */
export async function measureScanBesideOrders(products: number): Promise<Figure[]> {
  const terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    products,
    pace: 5,
    records: { ifoodcode: [{ idifoodcode: 'CODE-1234', verifier: 'verifier' }] },
    settings: {
      ifood: { active: true, authorizationCode: 'CODE-1234', authorizationCodeVerifier: 'verifier' },
      food99: { active: true },
    },
  })
  try {
    await waitForCatalogue(terminal, products)
    // The keys are the names of the tables that `storeOrders` writes to, and each also gives its
    // key field, as in `idifoodorder`.
    const details = {
      ifoodorder: JSON.stringify(scriptIFoodOrder('1001', '', new Date())?.detail),
      food99order: JSON.stringify(scriptFood99Order('4711', '', new Date())?.detail),
    }
    // Half for each of the two tables: 200 / 2 gives 100 orders in each.
    await terminal.evaluate(storeOrders, details, STORED_ORDERS / 2)
    const figures = await measureScan(terminal, products)
    return figures.map(figure => ({ ...figure, name: `com ${STORED_ORDERS} pedidos: ${figure.name}` }))
  } finally {
    await terminal.close()
  }
}

/** Runs in the page: so many open orders in each table. */
function storeOrders(details: Record<string, string>, count: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open('quenvar')
    opening.onsuccess = () => {
      // One transaction covers both tables, so either all the orders are stored or none.
      const writing = opening.result.transaction(Object.keys(details), 'readwrite')
      for (const [table, detail] of Object.entries(details)) {
        for (let number = 0; number < count; number += 1) {
          // Numbers run from `order-0` to `order-99` in each table. `add` refuses a key that
          // exists, which would fail the whole transaction.
          writing
            .objectStore(table)
            .add({ [`id${table}`]: `order-${number}`, status: 'CONFIRMED', created: new Date(), detail })
        }
      }
      writing.onerror = () => reject(writing.error)
      writing.oncomplete = () => resolve(opening.result.close())
    }
  })
}
