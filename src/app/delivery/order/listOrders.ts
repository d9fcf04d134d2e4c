import type { Table } from 'dexie'
import { db } from '@/helper/Database/database'
import type { Food99OrderRecord, IFoodOrderRecord } from '@/type/database'

export type OrderRow = IFoodOrderRecord | Food99OrderRecord
export type OrderKey = Pick<IFoodOrderRecord, 'idifoodorder'> | Pick<Food99OrderRecord, 'idfood99order'>

const MOST_LISTED = 200

export function getOrderId(row: OrderRow): string {
  return 'idifoodorder' in row ? row.idifoodorder : row.idfood99order
}

export function getStoredOrder(order: OrderKey): PromiseLike<OrderRow | undefined> {
  return 'idifoodorder' in order ? db.ifoodorder.get(order.idifoodorder) : db.food99order.get(order.idfood99order)
}

export function isFinalStatus(status: string | null | undefined): status is 'CONCLUDED' | 'CANCELLED' {
  return status === 'CONCLUDED' || status === 'CANCELLED'
}

/** The orders that are neither concluded nor cancelled. */
export function listOpenOrders<Row extends OrderRow>(table: Table<Row, string>): Promise<Row[]> {
  return table.where('status').noneOf(['CONCLUDED', 'CANCELLED']).toArray()
}

/** The orders of a status, newest first. Without a status: those in progress, and the concluded ones not yet billed. */
export async function listOrders<Row extends OrderRow>(table: Table<Row, string>, status: string): Promise<Row[]> {
  const rows = status
    ? await table.where('status').equals(status).toArray()
    : [...(await listOpenOrders(table)), ...(await listConcludedWithoutDocument(table))]
  return rows.sort((a, b) => Number(b.created) - Number(a.created)).slice(0, MOST_LISTED)
}

/** By the two indexes alone: months of billed orders are not read for it. */
async function listConcludedWithoutDocument<Row extends OrderRow>(table: Table<Row, string>): Promise<Row[]> {
  const concluded = await table.where('status').equals('CONCLUDED').primaryKeys()
  const billed = new Set(await table.where('iddocument').above('').primaryKeys())
  const rows = await table.bulkGet(concluded.filter(id => !billed.has(id)))
  return rows.filter(row => row !== undefined)
}
