import type { AppThunk } from '@/core/store'
import { type Reversal, reverseTefPayment } from '@/sale/engine/cancellation/reverseTefPayment'
import { undoHeldCharges } from '@/sale/engine/cancellation/undoHeldCharges'
import { discardSiTefRolledBackPayments } from '@/tef/siTef/discardSiTefRolledBackPayments'
import type { TefCardResult } from '@/tef/TefCardResult'
import { isSameCharge } from '@/type/CardCharge'
import type { PaymentMethodRecord } from '@/type/database'

export const OTHERS_UNDONE =
  '<br><br><b>Atenção:</b> os outros cartões já lançados nesta venda também foram desfeitos pelo TEF e precisam ser passados de novo.'

/**
 * Gives an approved charge back that the sale does not take. SiTef undoes all open charges of a sale together: answers
 * whether others went along, which are then out of the sale too. One that it no longer holds open is reversed like any other.
 */
export function undoCharge(
  { idpaymentmethod, name, type }: PaymentMethodRecord,
  card: TefCardResult,
  value: number,
  when: string,
): AppThunk<Promise<Reversal & { areOthersUndone: boolean }>> {
  return async (dispatch, getState) => {
    let areOthersUndone = false
    if (card.tefmodel === 'sitef') {
      const { undone, ...undoing } = await dispatch(undoHeldCharges())
      areOthersUndone = await dispatch(discardSiTefRolledBackPayments(when, undone))
      const isUndone = undone.some(charge => isSameCharge(charge, card))
      if (isUndone || undoing.outcome !== 'reversed') return { ...undoing, areOthersUndone }
    }
    if (!card.card_nsu) {
      return { outcome: 'refused', message: 'O TEF não deu um NSU para estornar a cobrança.', areOthersUndone }
    }
    const charge = { ...card, idpaymentmethod, name: name ?? '', type: type ?? '', value, received: value, change: 0 }
    return { ...(await reverseTefPayment(dispatch, getState(), charge)), areOthersUndone }
  }
}
