/** The library files each transaction under a fiscal record, and confirms or undoes all of one record together. */

import { flushStorage } from '@/core/flushStorage'
import { storage } from '@/core/storage'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { parseJson } from '@/helper/Function/json'
import type { CardCharge } from '@/type/CardCharge'

export interface FiscalRecord {
  CupomFiscal: string
  DataFiscal: string
  HoraFiscal: string
}

export interface SiTefCharge extends CardCharge {
  value: number
}

/** Shared by all cards of one sale. */
export interface SaleRecord extends FiscalRecord {
  /** Approved, and neither confirmed nor undone yet. */
  charges: SiTefCharge[]
  /** Its sale is stored: the record is only ever confirmed, and no other sale joins it. */
  due?: boolean
  /** Its undo was asked for and may have failed: it is undone after the next configuration, before another card joins. */
  abandoned?: boolean
}

export const SALE_RECORD_KEY = 'sitef_dadosTransacao'
export const STANDALONE_RECORD_KEY = 'sitef_dadosOperacaoAvulsa'

export function createFiscalRecord(): FiscalRecord {
  const now = dateLibrary(trustedNow())
  return { CupomFiscal: String(now.valueOf()), DataFiscal: now.format('YYYYMMDD'), HoraFiscal: now.format('HHmmss') }
}

function readRecord<Stored extends FiscalRecord>(key: string): Stored | null {
  const record = parseJson<Stored>(storage.getItem(key))
  return record?.CupomFiscal ? record : null
}

export function readSaleRecord(): SaleRecord | null {
  return readRecord(SALE_RECORD_KEY)
}

export function lerRegistroOperacaoAvulsa(): FiscalRecord | null {
  return readRecord(STANDALONE_RECORD_KEY)
}

/** Stores the record, and ends once it is on the disk. */
export function storeRecord(key: string, record: FiscalRecord | SaleRecord): Promise<void> {
  storage.setItem(key, JSON.stringify(record))
  return flushStorage()
}

export async function openSaleRecord(): Promise<SaleRecord> {
  const record = readSaleRecord() ?? { ...createFiscalRecord(), charges: [] }
  await storeRecord(SALE_RECORD_KEY, record)
  return record
}

export async function markSaleRecordDue(): Promise<void> {
  const record = readSaleRecord()
  if (record) await storeRecord(SALE_RECORD_KEY, { ...record, due: true })
}

export async function markSaleRecordAbandoned(): Promise<void> {
  const record = readSaleRecord()
  if (record && !record.abandoned) await storeRecord(SALE_RECORD_KEY, { ...record, abandoned: true })
}

/** The charges of the unfinished sale, which wait for its end. */
export function readOpenCharges(): SiTefCharge[] {
  const record = readSaleRecord()
  return record && !record.due ? record.charges : []
}

export const hasOpenCharges = () => readOpenCharges().length > 0
