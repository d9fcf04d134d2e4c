import type { AppState } from '@/core'
import { db } from '@/helper/Database'
import { getOpenCashierControl } from '@/helper/Function'
import type { CashierControlRecord, DocumentRecord } from '@/type/database'
import { RETURNTYPE_CASH } from '@/type/sale'
import { getPreviousCashierClose, isCashierRuleActive, isInCashierWindow, isInCurrentCashier } from './cashierWindow'

/** Fails, in words for the operator, when a document may not be cancelled here and now. */
export async function checkDocumentCancellation(state: AppState, document: DocumentRecord): Promise<void> {
  if (isCashierRuleActive(state)) await checkCashierWindow(state, document)
  if (document.operation !== 'sale-return') return
  if (document.return_type !== RETURNTYPE_CASH) await checkVoucher(document)
  else await getRefundCashier(state, document)
}

async function checkCashierWindow({ HelperSettings }: AppState, document: DocumentRecord): Promise<void> {
  const { cashier } = HelperSettings
  const openCashier = await getOpenCashierControl()
  const previousClose = await getPreviousCashierClose(openCashier, cashier)
  if (isInCashierWindow(document, openCashier, cashier, previousClose)) return
  throw new Error(
    'Só é possível cancelar vendas realizadas após a última abertura de caixa, com o caixa aberto, ou vendas feitas sem caixa aberto depois do último fechamento. Esta venda pertence a um caixa já fechado ou a outro turno.',
  )
}

async function checkVoucher({ iddocument, created, exchange_voucher_used }: DocumentRecord): Promise<void> {
  const isUsed =
    exchange_voucher_used === 'S' ||
    (await db.documentpayment
      .where('created')
      .aboveOrEqual(created)
      .filter(payment => payment.iddocumentreturn === iddocument)
      .first())
  if (!isUsed) return
  throw new Error('Não é possível cancelar: o vale-troca desta devolução já foi utilizado em outra venda.')
}

/** The drawer that paid a return out gets the money back; null where no cashier is in use, or for any other document. */
export async function getRefundCashier(
  { HelperSettings }: AppState,
  document: DocumentRecord,
): Promise<CashierControlRecord | null> {
  const { cashier } = HelperSettings
  const isCashReturn = document.operation === 'sale-return' && document.return_type === RETURNTYPE_CASH
  if (!isCashReturn || !cashier.active) return null
  const openCashier = await getOpenCashierControl()
  if (openCashier && isInCurrentCashier(document, openCashier, cashier)) return openCashier
  throw new Error(
    'Só é possível cancelar uma devolução em dinheiro com o caixa em que ela foi realizada aberto, para lançar o estorno.',
  )
}
