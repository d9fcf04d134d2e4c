/** The part of a customer order's deposit that leaves the drawer, because the sale did not need it. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { formatMoney } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import type { CashierControlMovementRecord } from '@/type/database'
import type { DepositRefund } from '@/type/orders'
import { buildCashRefund, handOverCash } from './cashRefunds'

/** The movements to store in one transaction with the sale's document. */
export async function buildDepositSurplusMovements(
  state: Pick<AppState, 'HelperSettings'>,
  refunds: readonly DepositRefund[],
): Promise<CashierControlMovementRecord[]> {
  if (!state.HelperSettings.cashier.active) return []
  const movements: CashierControlMovementRecord[] = []
  for (const { amount, code, reference } of refunds) {
    const movement = await buildCashRefund(state, amount, null, reference)
    if (movement) movements.push({ ...movement, description: `Devolução de sinal da encomenda ${code}` })
  }
  return movements
}

/** After the sale: opens the drawer and prints the receipt, or asks for a movement that is missing. */
export function settleDepositSurplusRefunds(refunds: readonly DepositRefund[]): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!getState().HelperSettings.cashier.active) return
    for (const { amount, code, reference } of refunds) {
      const movement = await db.cashiercontrolmovement.get(reference)
      if (movement) {
        void dispatch(handOverCash(movement))
        continue
      }
      const surplus = `sobra do sinal da encomenda ${code}`
      const report = `Saída de caixa da ${surplus} não foi gravada com a venda (movimento ${reference} ausente).`
      reportError('medium', 'customer-order', report)
      const text = `A venda foi finalizada, mas a saída de ${formatMoney(amount)} (${escapeHtml(surplus)}) não entrou no caixa.<br>Lance a devolução manualmente em Controle de caixa.`
      dispatch(dialogShow({ title: 'Atenção', text }))
    }
  }
}
