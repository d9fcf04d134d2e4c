import type { AppThunk } from '@/core/store'
import { reportError } from '@/helper/Function/report/reportError'
import type { Reversal } from '@/sale/engine/cancellation/reverseTefPayment'
import { undoHeldCharges } from '@/sale/engine/cancellation/undoHeldCharges'
import { tellUndoneCharges } from '@/tef/siTef/discardSiTefRolledBackPayments'
import { readOpenCharges } from '@/tef/siTef/fiscalRecords'
import { isSameCharge } from '@/type/CardCharge'
import type { SalePayment } from '@/type/SalePayment'

/**
 * A payment has left the sale while SiTef still holds its charge open: its reversal was refused, or it is a Pix without
 * NSU. The next confirmation would make the customer pay it, so it is undone, and the sale's other cards with it. Null when
 * SiTef does not hold it.
 */
export function undoChargeLeftOpen(payment: SalePayment): AppThunk<Promise<Reversal | null>> {
  return async dispatch => {
    if (!readOpenCharges().some(charge => isSameCharge(charge, payment))) return null
    const { undone, ...undoing } = await dispatch(undoHeldCharges())
    await dispatch(tellUndoneCharges('ao cancelar um pagamento', undone))
    if (undoing.outcome !== 'reversed') {
      reportError('high', 'tef', `Pagamento cancelado, mas a cobrança não foi desfeita: ${undoing.message}`)
    }
    return undoing
  }
}
