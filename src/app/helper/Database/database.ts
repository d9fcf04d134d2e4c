import Dexie, { type Table } from 'dexie'
import {
  type DatabaseRecords,
  type DocumentRecord,
  SYNCHRONIZATION_SENT,
  SYNCHRONIZATION_WAITING,
} from '@/type/database'
import { arrangeWrites } from './arrangeWrites'
import { protectUsers } from './protectUsers'
import { CURRENT_VERSION, SCHEMA_VERSIONS } from './schema'
import { watchLongTransactions } from './watchLongTransactions'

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
export const db = createDatabase('quenvar')

export function createDatabase(name: string): LocalDatabase {
  const database = new Dexie(name, { chromeTransactionDurability: 'strict' }) as LocalDatabase
  // As one version: for each further one Dexie would read all tables' indexes again, at every start.
  const stores = Object.assign({}, ...SCHEMA_VERSIONS.map(version => version.stores))
  database.version(CURRENT_VERSION).stores(stores)
  database.on('ready', refuseNewerVersion, true)
  database.on('versionchange', closeAskedConnection)
  database.document.hook('updating', sendChangedFiscalDataAgain)
  protectUsers(database)
  arrangeWrites(database)
  watchLongTransactions(database)
  return database
}

/** An opening that was given up may still have got its connection, which would hold up a deletion for ever. */
function closeAskedConnection({ target }: IDBVersionChangeEvent): void {
  if (target instanceof IDBDatabase) target.close()
}

/** A newer program's data would be read without an error, and written back without what it added. */
function refuseNewerVersion(database: Dexie): void {
  const storedVersion = Math.floor(database.backendDB().version / 10)
  if (storedVersion <= CURRENT_VERSION) return
  const error = new Error(`O banco local é da versão ${storedVersion}; este programa conhece até a ${CURRENT_VERSION}.`)
  error.name = 'VersionError'
  throw error
}

/** A document whose fiscal data changed after the Portal took it is sent again. */
function sendChangedFiscalDataAgain(changes: Partial<DocumentRecord>, _key: string, stored: DocumentRecord) {
  const hasNewFiscalData = Boolean(changes.sale_key || changes.xml)
  const contingency = 'contingency' in changes ? changes.contingency : stored.contingency
  if (!hasNewFiscalData || contingency !== 0 || stored.synchronization !== SYNCHRONIZATION_SENT) return undefined
  return { synchronization: SYNCHRONIZATION_WAITING }
}
