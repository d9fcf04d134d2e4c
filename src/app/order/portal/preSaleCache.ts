/** The local copy of the Portal's presales, from which a comanda is paid while the line is down. Nothing here throws. */

import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { type ReportLevel, reportError } from '@/helper/Function/report/reportError'
import type { PreSaleRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'

/** The `reconcileStatus` of a presale that was paid here, until the Portal knows. */
const PAID_HERE = 1
const NEW_ROW = {
  identificator: '',
  reconcileStatus: 0,
  consumedByDocument: null,
  productList: null,
  paymentList: null,
}
const byNumber = new Intl.Collator('pt-BR', { numeric: true })

async function attempt<Result>(
  failure: string,
  fallback: Result,
  work: () => Promise<Result>,
  level: ReportLevel = 'medium',
): Promise<Result> {
  try {
    return await work()
  } catch (error) {
    reportError(level, 'presale-cache', `${failure}: ${getErrorMessage(error)}`)
    return fallback
  }
}

/** The record as the Portal lists it, without what only the cache knows. */
function withoutCacheFields(row: PreSale | PreSaleRecord): PreSale {
  const { reconcileStatus: _status, consumedByDocument: _document, cachedAt: _time, ...rest } = row
  const {
    productList: _lines,
    paymentList: _payments,
    itemsUpdate: _stamp,
    asRead: _read,
    ...preSale
  } = rest as PreSale
  return preSale
}

function writeRow(preSale: PreSale, fields: Partial<PreSaleRecord>): Promise<void> {
  return db.transaction('rw', db.presale, async () => {
    const known = await db.presale.get(preSale.idpresale)
    await db.presale.put({ ...NEW_ROW, ...known, ...withoutCacheFields(preSale), ...fields, cachedAt: Date.now() })
  })
}

/** `prune` says that the list is complete for its type: what it lacks is gone. */
export function mirrorPreSaleList(
  preSales: readonly PreSale[],
  { presaletype, prune = false }: { presaletype: string; prune?: boolean },
): Promise<void> {
  const cachedAt = Date.now()
  return attempt('Erro ao espelhar lista de pré-vendas no cache', undefined, () =>
    db.transaction('rw', db.presale, async () => {
      const known = new Map((await db.presale.toArray()).map(row => [row.idpresale, row]))
      // One that was paid here keeps its stamp, by which the Portal finds what was ordered since.
      const isUnpaid = ({ idpresale }: PreSale) => known.get(idpresale)?.reconcileStatus !== PAID_HERE
      await db.presale.bulkPut(
        preSales
          .filter(isUnpaid)
          .map(preSale => ({ ...NEW_ROW, ...known.get(preSale.idpresale), ...preSale, cachedAt })),
      )
      if (!prune) return
      for (const { idpresale } of preSales) known.delete(idpresale)
      const gone = [...known.values()].filter(
        row => row.presaletype === presaletype && row.reconcileStatus !== PAID_HERE,
      )
      await db.presale.bulkDelete(gone.map(row => row.idpresale))
    }),
  )
}

export function cachePreSaleItems(
  preSale: PreSale,
  productList: SaleProduct[],
  paymentList: SalePayment[] = [],
): Promise<void> {
  return attempt('Erro ao espelhar produtos da pré-venda no cache', undefined, () =>
    writeRow(preSale, { productList, paymentList, itemsUpdate: preSale.update ?? null }),
  )
}

export function updateCachedPreSale(idpresale: string, fields: Partial<PreSaleRecord>): Promise<void> {
  return attempt('Erro ao atualizar pré-venda no cache', undefined, async () => {
    await db.presale.update(idpresale, fields)
  })
}

export function forgetCachedPreSale(idpresale: string): Promise<void> {
  return attempt('Erro ao remover pré-venda do cache', undefined, () => db.presale.delete(idpresale))
}

/** The open ones first, then by number. */
export function readCachedPreSaleList(filter: { presaletype?: string; status?: string } = {}): Promise<PreSale[]> {
  const { presaletype, status } = filter
  const isClosed = (row: PreSaleRecord) => Number(row.status !== 'open')
  return attempt('Erro ao ler lista de pré-vendas do cache', [], async () => {
    const rows = await (presaletype ? db.presale.where('presaletype').equals(presaletype) : db.presale).toArray()
    return rows
      .filter(row => row.reconcileStatus !== PAID_HERE && (!status || row.status === status))
      .sort((a, b) => isClosed(a) - isClosed(b) || byNumber.compare(a.identificator, b.identificator))
      .map(withoutCacheFields)
  })
}

export function getCachedPreSale(idpresale: string): Promise<PreSaleRecord | null> {
  return attempt('Erro ao ler pré-venda do cache', null, async () => (await db.presale.get(idpresale)) ?? null)
}

/** Remembers which document paid a presale, so that nobody charges it again while the Portal does not know. */
export function markPreSaleConsumedOffline(preSale: PreSale, iddocument: string): Promise<void> {
  const mark = () => writeRow(preSale, { reconcileStatus: PAID_HERE, consumedByDocument: iddocument })
  return attempt('Erro ao marcar pré-venda cobrada offline', undefined, mark, 'high')
}

/** The presales that were paid here and that the Portal still takes for unpaid. */
export function readPendingReconciles(): Promise<PreSaleRecord[]> {
  return attempt('Erro ao ler pré-vendas pendentes de reconciliação', [], () =>
    db.presale.where('reconcileStatus').equals(PAID_HERE).toArray(),
  )
}

export async function getPendingReconcileIds(): Promise<Set<string>> {
  return new Set((await readPendingReconciles()).map(row => row.idpresale))
}
