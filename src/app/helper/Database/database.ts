import Dexie, { type Table } from 'dexie'
import type { DatabaseRecords } from '@/type/database'
import { SCHEMA_VERSIONS } from './schema'

/** The primary keys that are not plain text. */
interface CompoundKeys {
  productname: [idproduct: string, partname: string]
  pizzaflavorprice: [idproduct: string, idpizzaflavor: string]
}

type Tables = {
  [Name in keyof DatabaseRecords]: Table<
    DatabaseRecords[Name],
    Name extends keyof CompoundKeys ? CompoundKeys[Name] : string
  >
}

export type LocalDatabase = Dexie & Tables

/**
 * The local database: what the terminal needs to sell while the network is down, and what it produced until the Portal
 * has it. A finished write is on the disk.
 */
export const db = new Dexie('quenvar', { chromeTransactionDurability: 'strict' }) as LocalDatabase

for (const { version, stores } of SCHEMA_VERSIONS) db.version(version).stores(stores)
