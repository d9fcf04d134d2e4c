import type { AppDispatch, AppState } from '@/core'
import type { SalePayment } from '@/type/SalePayment'

/** Receipts of a reversal. */
export interface TefReversalResult {
  customer_print?: string | null
  store_print?: string | null
}

/** Reverses a card charge. Without a card client the charge stays, and the operator must know. */
export async function cancelTefTransaction(
  _state: AppState,
  _dispatch: AppDispatch,
  _payment: SalePayment,
): Promise<TefReversalResult> {
  throw new Error('Este caixa não tem um cliente de cartão para estornar o pagamento. Estorne na maquininha.')
}

/** Confirms or undoes the charge that a SiTef client holds open; only that client holds any. */
export async function finalizeTefTransaction(
  state: AppState,
  _dispatch: AppDispatch,
  _confirm: boolean,
): Promise<boolean> {
  if (state.HelperSettings.tef.model !== 'sitef') return true
  throw new Error('Este caixa não tem o cliente SiTef.')
}
