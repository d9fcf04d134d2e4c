import type Dexie from 'dexie'
import type { Table } from 'dexie'
import { reportError } from '@/helper/Function/report/reportError'

const LONG_TRANSACTION_MS = 10_000

type Work = (...args: unknown[]) => unknown

/** Reports transactions that stay open for more than ten seconds: everyone else waits for them. Nothing is aborted. */
export function watchLongTransactions(database: Dexie): void {
  const runTransaction = database.transaction as (this: Dexie, mode: string, ...rest: unknown[]) => unknown

  function transaction(this: Dexie, mode: string, ...rest: unknown[]): unknown {
    const tables = rest.slice(0, -1)
    const work = rest[rest.length - 1] as Work
    // An async function, or the library would lose the transaction at the first await of the work.
    const watchedWork = async (...args: unknown[]) => {
      const timer = setTimeout(() => reportLongTransaction(mode, tables), LONG_TRANSACTION_MS)
      try {
        return await work(...args)
      } finally {
        clearTimeout(timer)
      }
    }
    return runTransaction.call(this, mode, ...tables, watchedWork)
  }

  database.transaction = transaction as typeof database.transaction
}

function reportLongTransaction(mode: string, tables: unknown[]): void {
  try {
    const names = tables.flat().map(table => (typeof table === 'string' ? table : (table as Table).name))
    const description = JSON.stringify({ mode, tables: names })
    reportError('high', 'terminal-database', `Transação aberta há mais de 10 segundos:\n${description}`)
  } catch (error) {
    console.warn('Falha ao relatar uma transação longa.', error)
  }
}
