import type { AppDispatch, AppState } from '@/core/store'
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

/** A charge that went back to its customer before its sale was stored. */
interface UndoneCharge {
  card_nsu: string
}

/**
 * Confirms or undoes the charges that a SiTef client holds open; only that client holds any. Answers those it undid: a
 * charge that is not among them was confirmed before and stays.
 */
export async function finalizeTefTransaction(
  { HelperSettings }: AppState,
  _dispatch: AppDispatch,
  confirm: boolean,
): Promise<UndoneCharge[]> {
  const client = getCardClient(HelperSettings, 'sitef')
  // A method may have a client of its own, other than the terminal's.
  const mayHoldCharges = isSiTefCouponOpen() || (HelperSettings.tef.model === 'sitef' && client !== null)
  if (!mayHoldCharges) return []
  if (!client) throw new TefError('Este caixa não tem o cliente SiTef.')
  const undone = await client.finalize(confirm ? 'all' : [])
  closeSiTefCoupon()
  return undone.map(card_nsu => ({ card_nsu }))
}
