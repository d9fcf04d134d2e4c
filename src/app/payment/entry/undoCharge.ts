import type { AppThunk } from '@/core/store'
import { reverseTefPayment } from '@/sale/engine/cancellation/reverseTefPayment'
import { finalizeTefTransaction } from '@/tef/heldTransactions'
import { discardSiTefRolledBackPayments } from '@/tef/siTef/discardSiTefRolledBackPayments'
import type { TefCardResult } from '@/tef/TefCardResult'
import { clearTefPending } from '@/tef/tefPending'
import type { PaymentMethodRecord } from '@/type/database'

export const OTHERS_UNDONE =
  '<br><br><b>Atenção:</b> os outros cartões já lançados nesta venda também foram desfeitos pelo TEF e precisam ser passados de novo.'

/**
 * Gives an approved charge back that the sale does not take; throws when it stays. SiTef undoes all open charges of a sale
 * together: answers whether others went along, which are then out of the sale too. One that it no longer holds open is
 * reversed like any other.
 */
export function undoCharge(
  { idpaymentmethod, name, type }: PaymentMethodRecord,
  card: TefCardResult,
  value: number,
  when: string,
): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    let areOthersUndone = false
    if (card.tefmodel === 'sitef') {
      const undone = await finalizeTefTransaction(getState(), dispatch, false)
      areOthersUndone = await dispatch(discardSiTefRolledBackPayments(when, undone))
      if (undone.some(({ card_nsu }) => (card_nsu || null) === (card.card_nsu || null))) {
        clearTefPending()
        return areOthersUndone
      }
    }
    if (!card.card_nsu) throw new Error('O TEF não deu um NSU para estornar a cobrança.')
    const charge = { ...card, idpaymentmethod, name: name ?? '', type: type ?? '', value, received: value, change: 0 }
    if (!(await reverseTefPayment(dispatch, getState(), charge))) throw new Error(getState().SceneSale.interactiveError)
    clearTefPending()
    return areOthersUndone
  }
}
