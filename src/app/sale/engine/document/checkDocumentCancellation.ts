import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl, isCashierControlActive } from '@/helper/Function/cashier/openCashier'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { refreshExchangeVoucher } from '@/payment/portal/findExchangeVoucher'
import { getUsedValue } from '@/payment/records/voucherFields'
import type { CashierControlRecord, DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { OPERATION_BUDGET, RETURNTYPE_CASH } from '@/type/sale'

/**
 * Until when a finished sale can be cancelled. Where the store sets `blockCancelSaleOutsideOpenedCashier`, only until its shift
 * closes; a sale that was made while no cashier was open belongs to the shift that began next. Else this terminal sets no limit.
 * The tax office has a limit of its own, and the Portal refuses what comes too late (`undoFinishedDocument`).
 */

type CashierSettings = HelperSettings['cashier']
const DAY_MS = 24 * 60 * 60 * 1000

/** Fails, in words for the operator, when a document may not be cancelled here and now. */
export function checkDocumentCancellation(document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (isCashierRuleActive(getState())) await checkCashierWindow(getState(), document)
    if (document.operation !== 'sale-return') return
    if (document.return_type === RETURNTYPE_CASH) await getRefundCashier(getState(), document)
    else await dispatch(checkVoucher(document))
  }
}

async function checkCashierWindow(state: AppState, document: DocumentRecord): Promise<void> {
  const { cashier } = state.HelperSettings
  const openCashier = await getOpenCashierControl(state)
  const previousClose = await getPreviousCashierClose(openCashier, cashier)
  if (isInCashierWindow(document, openCashier, cashier, previousClose)) return
  throw new Error(
    'Só é possível cancelar vendas realizadas após a última abertura de caixa, com o caixa aberto, ou vendas feitas sem caixa aberto depois do último fechamento. Esta venda pertence a um caixa já fechado ou a outro turno.',
  )
}

/** Refuses to cancel a return whose voucher has paid something, here or at another checkout. */
function checkVoucher(document: DocumentRecord): AppThunk<Promise<void>> {
  return async dispatch => {
    if (getUsedValue(await dispatch(refreshExchangeVoucher(document))) === 0) return
    throw new Error('Não é possível cancelar: o vale-troca desta devolução já foi utilizado em outra venda.')
  }
}

/** The drawer that paid a return out gets the money back; null where no cashier is in use, or for any other document. */
export async function getRefundCashier(
  state: AppState,
  document: DocumentRecord,
): Promise<CashierControlRecord | null> {
  const { cashier } = state.HelperSettings
  const isCashReturn = document.operation === 'sale-return' && document.return_type === RETURNTYPE_CASH
  if (!isCashReturn || !cashier.active) return null
  const openCashier = await getOpenCashierControl(state)
  if (openCashier && isInCurrentCashier(document, openCashier, cashier)) return openCashier
  throw new Error(
    'Só é possível cancelar uma devolução em dinheiro com o caixa em que ela foi realizada aberto, para lançar o estorno.',
  )
}

/** Cancellations are bound to the open cashier. */
export function isCashierRuleActive({ SceneSale, HelperSettings }: AppState): boolean {
  const { cashier } = HelperSettings
  const countsOperation = SceneSale.operation !== OPERATION_BUDGET || cashier.mergeSaleAndBudget
  return isCashierControlActive({ HelperSettings }) && cashier.blockCancelSaleOutsideOpenedCashier && countsOperation
}

/** When the cashier before this one closed; without one, the midnight before this one opened. */
export async function getPreviousCashierClose(
  openCashier: CashierControlRecord | null | undefined,
  { enableOperatorChange }: CashierSettings,
): Promise<Date | null> {
  if (!openCashier) return null
  const previous = await db.cashiercontrol
    .where('closed')
    .belowOrEqual(openCashier.opened)
    .reverse()
    .filter(cashier => !enableOperatorChange || cashier.iduser === openCashier.iduser)
    .first()
  if (previous?.closed) return previous.closed
  const midnight = new Date(openCashier.opened)
  midnight.setHours(0, 0, 0, 0)
  return midnight
}

const isOfOperator = (document: DocumentRecord, openCashier: CashierControlRecord, settings: CashierSettings) =>
  !settings.enableOperatorChange || document.iduser === openCashier.iduser

function isInCurrentCashier(
  document: DocumentRecord,
  openCashier: CashierControlRecord | null | undefined,
  settings: CashierSettings,
): boolean {
  if (document.operation === 'budget' && !settings.mergeSaleAndBudget) return true
  if (!openCashier) return false
  const created = document.created.getTime()
  const isInTime = created >= openCashier.opened.getTime() && created <= trustedNow().getTime() + DAY_MS
  return isInTime && isOfOperator(document, openCashier, settings)
}

/** The open cashier's documents, and those made since the last one closed. */
export function isInCashierWindow(
  document: DocumentRecord,
  openCashier: CashierControlRecord | null | undefined,
  settings: CashierSettings,
  previousClose: Date | null,
): boolean {
  if (isInCurrentCashier(document, openCashier, settings)) return true
  if (!openCashier || !previousClose) return false
  const isInGap = document.created >= previousClose && document.created < openCashier.opened
  return isInGap && isOfOperator(document, openCashier, settings)
}
