import type { AppState, AppThunk } from '@/core/store'
import { findNumbering } from '@/fiscal/fiscalNumbering'
import { issueInContingency } from '@/fiscal/issueInContingency'
import { getDocumentModel } from '@/fiscal/rules/documentModel'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { deleteDocumentWithLines } from '@/helper/Database/deleteDocumentWithLines'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatCpfCnpj } from '@/helper/Function/identifiers'
import { sumBy, sumOf, uniqueValues } from '@/helper/Function/lists'
import { logFailure } from '@/helper/Function/report/logFailure'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { getDocumentGroup } from '@/payment/records/documentGroup'
import { isFinalizingSale } from '@/payment/records/finalizingFlag'
import { deleteServiceReceipt } from '@/payment/records/serviceReceipt'
import { toCents } from '@/sale/totals/splitCents'
import { type DocumentRecord, SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import { withdrawFromPortal } from './withdrawFromPortal'

type Attempt = Pick<SceneSaleState, 'saleAttemptId'>

/** Whether this attempt to sell has stored any document: at a press before this one, or before the power went. */
export async function hasEarlierTry({ saleAttemptId }: Attempt): Promise<boolean> {
  if (!saleAttemptId) return false
  const count = () => db.document.where('sale_attempt_id').equals(saleAttemptId).count()
  return (await readUntilChanged('triesOfSale', ['document'], count, saleAttemptId)) > 0
}

/** The document that an interrupted finalization of this sale or return stored and never had numbered. */
export async function findFirstTry({ saleAttemptId }: Attempt): Promise<DocumentRecord | undefined> {
  if (!saleAttemptId) return undefined
  return db.document
    .where('synchronization')
    .equals(SYNCHRONIZATION_HELD)
    .filter((held): boolean => held.sale_attempt_id === saleAttemptId && !isDocumentRegistered(held))
    .first()
}

/**
 * Whether the sale goes on under the identity and number of its first try. The tax office may have authorized that one as
 * it was: a sale that has changed since gets a document of its own.
 */
export function reuseFirstTry(firstTry: DocumentRecord): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const state = getState()
    if ((await isSameSale(firstTry, state)) || !(await mayBeAuthorized(firstTry, state))) return true
    try {
      await dispatch(giveUpFirstTry(firstTry, state.SceneSale))
      return false
    } catch (error) {
      reportCaughtError(
        'high',
        'terminal-database',
        `Primeira tentativa não cancelada: ${getErrorMessage(error)}`,
        error,
      )
      return true
    }
  }
}

/** The same goods for the same customer, paid alike: a fiscal document says all that. */
async function isSameSale(firstTry: DocumentRecord, { SceneSale: sale, HelperSettings }: AppState): Promise<boolean> {
  const documents = await getDocumentGroup(firstTry)
  const iddocuments = documents.map(({ iddocument }) => iddocument)
  const lines = await db.documentproduct.where('iddocument').anyOf(iddocuments).toArray()
  const payments = await db.documentpayment.where('iddocument').anyOf(iddocuments).toArray()
  const buyer = { customer_cpf_cnpj: formatCpfCnpj(sale.customerCpfCnpj ?? ''), total_document: sale.totalFinal }
  const model = getDocumentModel(buyer, HelperSettings, sale)
  return (
    sumBy(documents, one => toCents(one.total_document)) === toCents(sale.totalFinal) &&
    (firstTry.customer_cpf_cnpj ?? '') === buyer.customer_cpf_cnpj &&
    // What is held of a return is always an NF-e.
    (firstTry.operation !== 'sale' || (await findNumbering(firstTry, HelperSettings)).model === model) &&
    listGoods(lines) === listGoods(sale.productList.filter(line => !line.cancelled)) &&
    listMethods(payments) === listMethods(sale.paymentList)
  )
}

const listGoods = (lines: readonly Pick<SaleProduct, 'idproduct' | 'quantity' | 'price'>[]) =>
  lines
    .map(({ idproduct, quantity, price }) => `${idproduct} ${quantity} ${price}`)
    .sort()
    .join()

const listMethods = (payments: readonly { idpaymentmethod?: string | null }[]) =>
  uniqueValues(payments.map(({ idpaymentmethod }) => idpaymentmethod))
    .sort()
    .join()

/** A sale that is cancelled leaves no such document behind: the cashier's balance would count its money. */
export function withdrawFirstTry(
  sale: SceneSaleState,
  isKept: (sale: SceneSaleState) => Promise<boolean> = async () => false,
): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      const firstTry = await findFirstTry(sale)
      if (!firstTry || (await isKept(sale))) return
      await reopenBudget(sale)
      await dispatch(giveUpFirstTry(firstTry, sale))
    } catch (error) {
      const message = `Registro sem numeração de venda cancelada não excluído: ${getErrorMessage(error)}`
      reportCaughtError('medium', 'terminal-database', message, error)
    }
  }
}

/** The budget that a sale had billed is open again, with what its customer has paid for it: there is no such sale. */
export async function reopenBudget({ budgetOringinId }: Pick<SceneSaleState, 'budgetOringinId'>): Promise<void> {
  const open = { status: 'active', cancelled: undefined, synchronization: SYNCHRONIZATION_WAITING } as const
  if (budgetOringinId) await db.document.update(budgetOringinId, open)
}

/** A comanda that is put away leaves no such document behind either: billed later, it gets another number. */
export function leaveFirstTry(sale: SceneSaleState): AppThunk<Promise<void>> {
  return async dispatch => {
    // Asked before anything is read: by then the document may be registered, and no first try any more.
    if (isFinalizingSale()) return
    await dispatch(withdrawFirstTry(sale, async () => isFinalizingSale() || (await isOfMarketplace(sale))))
  }
}

/** An order of a marketplace is billed again under the identity of its first try. */
async function isOfMarketplace({ saleAttemptId }: Attempt): Promise<boolean> {
  const isOfSale = (order: { saleAttemptId?: string | null }) => order.saleAttemptId === saleAttemptId
  const orders = [db.ifoodorder.filter(isOfSale).count(), db.food99order.filter(isOfSale).count()]
  return sumOf(await Promise.all(orders)) > 0
}

/** It was on its way to the tax office when the power went: a coupon has its number by then, an NF-e gets it there. */
async function mayBeAuthorized(firstTry: DocumentRecord, { HelperSettings }: AppState): Promise<boolean> {
  const { reservation, model } = await findNumbering(firstTry, HelperSettings)
  return reservation !== undefined || model === '55'
}

function giveUpFirstTry(firstTry: DocumentRecord, { food99Order }: SceneSaleState): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // A 99Food order is billed again under the same identity and number.
    if (!food99Order && (await mayBeAuthorized(firstTry, getState()))) {
      try {
        await dispatch(cancelNumberedTry(firstTry))
        return
      } catch (error) {
        // Without a series of its own the terminal can't name it: the Portal is told at once.
        logFailure('Primeira tentativa sem numeração:', error)
      }
    }
    await deleteServiceReceipt(firstTry.iddocument)
    await deleteDocumentWithLines(firstTry.iddocument)
    void dispatch(withdrawFromPortal(firstTry.iddocument))
  }
}

/** The Portal may have authorized what it could not answer any more: it hears of the number, and that it is cancelled. */
function cancelNumberedTry({ iddocument }: DocumentRecord): AppThunk<Promise<void>> {
  return async dispatch => {
    const numbering = await dispatch(issueInContingency(iddocument))
    const withdrawal = {
      ...numbering,
      status: 'cancelled',
      cancelled: trustedNow().toISOString(),
      synchronization: SYNCHRONIZATION_WAITING,
      // The attempt and its payments are those of the sale on screen.
      sale_attempt_id: null,
    } as const
    await runCriticalWrite(() =>
      db.transaction('rw', db.document, db.documentproduct, db.documentpayment, async () => {
        await deleteServiceReceipt(iddocument)
        await db.document.update(iddocument, withdrawal)
        await db.documentpayment.where({ iddocument }).delete()
      }),
    )
  }
}
