import { storage } from '@/core/storage'
import { hasClockProblem, trustedNow, waitForPortalTime } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { SYNCHRONIZATION_SENT } from '@/type/database'
import { db } from './database'
import { isDatabaseUnavailableError, isDatabaseVersionError } from './databaseErrors'

const KEPT_MONTHS = 3
/** What an open cashier sold is kept until it closes, but not for ever. */
const KEPT_MONTHS_OF_OPEN_CASHIER = 12
const UNFORCED_INTERVAL_MS = 86_400_000
const BATCH = 500

interface CleanupStep {
  /** What the log and support read when it fails. */
  failure: string
  logLine?: string
  run: () => Promise<unknown>
}

/**
 * Deletes what the Portal already has and the terminal no longer needs, three months after its creation. Unforced it
 * runs once a day, after the Portal has said what day it is, and never fails; forced it finishes every kind of record
 * and then fails with the first error.
 */
export async function clearOldData(force = true): Promise<void> {
  if (!force) await waitForPortalTime()
  if (hasClockProblem()) {
    if (force) throw new Error('O relógio deste computador parece errado. Acerte a data e a hora e tente de novo.')
    return
  }
  const now = trustedNow()
  if (!force && !claimDailyRun(now)) return

  const errors: unknown[] = []
  for (const step of cleanupSteps(now)) {
    try {
      await step.run()
    } catch (error) {
      errors.push(error)
      console.error(step.logLine ?? step.failure, error)
      const level = isDatabaseVersionError(error) ? 'low' : 'high'
      reportError(level, 'terminal-database', `${step.failure}: ${getErrorMessage(error)}`)
      if (isDatabaseUnavailableError(error)) break
    }
  }
  if (force && errors.length > 0) throw errors[0]
}

/** Whether a day has passed; a last run later than now (the clock went back) doesn't count. */
function claimDailyRun(now: Date): boolean {
  const lastRun = Number(storage.getItem('lastClearOldDataAt'))
  const age = now.getTime() - lastRun
  if (lastRun && age >= 0 && age < UNFORCED_INTERVAL_MS) return false
  storage.setItem('lastClearOldDataAt', String(now.getTime()))
  return true
}

function cleanupSteps(now: Date): CleanupStep[] {
  const limit = monthsBefore(now, KEPT_MONTHS)
  let documents: string[] = []
  return [
    {
      failure: 'Erro ao preparar limpeza de document',
      run: async () => {
        documents = await findOldDocuments(now, limit)
      },
    },
    { failure: 'Erro ao limpar documentos e relacionados', run: () => deleteDocuments(documents) },
    { failure: 'Erro ao limpar caixas antigos', run: () => deleteOldCashiers(limit) },
    tableStep('suspiciousaction', () =>
      db.suspiciousaction
        .where('created')
        .below(limit)
        .filter(action => action.synchronization === SYNCHRONIZATION_SENT)
        .delete(),
    ),
    tableStep('ifoodorder', () => db.ifoodorder.where('created').below(limit).delete()),
    tableStep('food99order', () => db.food99order.where('created').below(limit).delete()),
  ]
}

function tableStep(name: string, run: () => Promise<unknown>): CleanupStep {
  return { failure: `Erro ao limpar tabela ${name}`, logLine: `Erro ao limpar tabela: ${name}`, run }
}

/** By the calendar: three months before 31 May is the last day of February. */
function monthsBefore(date: Date, months: number): Date {
  return dateLibrary(date).subtract(months, 'month').toDate()
}

async function findOldDocuments(now: Date, limit: Date): Promise<string[]> {
  const documentLimit = await keepOpenCashiers(now, limit)
  const sent = await db.document.where('synchronization').equals(SYNCHRONIZATION_SENT).primaryKeys()
  const old = new Set(await db.document.where('created').below(documentLimit).primaryKeys())
  return sent.filter(iddocument => old.has(iddocument))
}

/** The balance of an open cashier is counted from its documents, so they stay. */
async function keepOpenCashiers(now: Date, limit: Date): Promise<Date> {
  const openings = await db.cashiercontrol.filter(cashier => Boolean(cashier.opened) && !cashier.closed).toArray()
  const earliest = Math.min(...openings.map(({ opened }) => new Date(opened).getTime()).filter(Number.isFinite))
  const floor = monthsBefore(now, KEPT_MONTHS_OF_OPEN_CASHIER).getTime()
  return new Date(Math.min(limit.getTime(), Math.max(earliest, floor)))
}

async function deleteDocuments(iddocuments: string[]): Promise<void> {
  const batches = splitIntoBatches(iddocuments)
  for (const batch of batches) await db.documentproduct.where('iddocument').anyOf(batch).delete()
  for (const batch of batches) await db.documentpayment.where('iddocument').anyOf(batch).delete()
  for (const batch of batches) await db.document.bulkDelete(batch)
}

async function deleteOldCashiers(limit: Date): Promise<void> {
  const cashiers = await db.cashiercontrol
    .where('created')
    .below(limit)
    .filter(cashier => Boolean(cashier.closed) && cashier.synchronization === SYNCHRONIZATION_SENT)
    .primaryKeys()
  for (const batch of splitIntoBatches(cashiers)) {
    await db.cashiercontrolpaymentmethod.where('idcashiercontrol').anyOf(batch).delete()
    await db.cashiercontrolmovement.where('idcashiercontrol').anyOf(batch).delete()
    await db.cashiercontrol.bulkDelete(batch)
  }
}

function splitIntoBatches(ids: string[]): string[][] {
  return Array.from({ length: Math.ceil(ids.length / BATCH) }, (_, index) =>
    ids.slice(index * BATCH, (index + 1) * BATCH),
  )
}
