import type { AppDispatch, AppState } from '@/core'
import type { SalePayment } from '@/type/SalePayment'
import { getCardClient, type TefReversalResult } from './cardClient'
import { closeSiTefCoupon, isSiTefCouponOpen } from './siTefCoupon'
import { TefError } from './TefCardResult'
import { runTefOperation } from './tefOperation'

/** Reverses a card charge. Without a card client the charge stays, and the operator must know. */
export async function cancelTefTransaction(
  { HelperSettings }: AppState,
  _dispatch: AppDispatch,
  payment: SalePayment,
): Promise<TefReversalResult> {
  const client = getCardClient(HelperSettings, payment.tefmodel || HelperSettings.tef.model || '')
  if (!client) {
    throw new TefError('Este caixa não tem um cliente de cartão para estornar o pagamento. Estorne na maquininha.')
  }
  return runTefOperation(() => client.reverse(payment.card_nsu ?? '', payment.total_payment ?? payment.value))
}

/** Confirms or undoes the charge that a SiTef client holds open; only that client holds any. */
export async function finalizeTefTransaction(
  { HelperSettings }: AppState,
  _dispatch: AppDispatch,
  confirm: boolean,
): Promise<boolean> {
  // A method may have a client of its own, other than the terminal's.
  if (HelperSettings.tef.model !== 'sitef' && !isSiTefCouponOpen()) return true
  const client = getCardClient(HelperSettings, 'sitef')
  if (!client) throw new TefError('Este caixa não tem o cliente SiTef.')
  await client.finalize(confirm ? 'all' : [])
  closeSiTefCoupon()
  return true
}
