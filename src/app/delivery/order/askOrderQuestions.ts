import type { Table } from 'dexie'
import type { DialogRequest } from '@/core/slices/dialogQueue'
import { logFailure } from '@/helper/Function/report/logFailure'
import { listRecentOrders, type OrderRow } from './listOrders'
import type { MarketplaceIntegration } from './MarketplaceIntegration'

/** What the store is asked about an order. */
export interface OrderNotice extends DialogRequest {
  /** One for each matter: it is told once. */
  dialogId: string
  /** What is told while a sale is open. Markup. */
  hint?: string
}

/** What only the store can answer about an order; false where it has nothing to answer. */
export type OrderQuestion<Row> = (row: Row) => OrderNotice | false | Promise<OrderNotice | false>

/** Asks what the marketplace's orders wait for, each thing once. */
export async function askOrderQuestions<Row extends OrderRow>(
  marketplace: MarketplaceIntegration,
  table: Table<Row, string>,
  questions: readonly OrderQuestion<Row>[],
  getWantedTime?: (row: Row) => string | null,
): Promise<void> {
  try {
    const rows = await listRecentOrders(table, getWantedTime)
    const open = await Promise.all(rows.flatMap(row => questions.map(question => question(row))))
    for (const notice of open) if (notice) marketplace.tellOnce(notice)
  } catch (error) {
    logFailure('As perguntas sobre os pedidos não foram feitas:', error)
  }
}
