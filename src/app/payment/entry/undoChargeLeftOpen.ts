import type { AppThunk } from '@/core/store'
import { reportError } from '@/helper/Function/report/reportError'
import type { Reversal } from '@/sale/engine/cancellation/reverseTefPayment'
import { undoHeldCharges } from '@/sale/engine/cancellation/undoHeldCharges'
import { tellUndoneCharges } from '@/tef/siTef/discardSiTefRolledBackPayments'
import { readSaleRecord } from '@/tef/siTef/fiscalRecords'
import type { SalePayment } from '@/type/SalePayment'

/**
 * A payment has left the sale while SiTef still holds its charge open: its reversal was refused, or it is a Pix without
 * NSU. The next confirmation would make the customer pay it, so it is undone, and the sale's other cards with it. Null when
 * SiTef does not hold it.
 */
export function undoChargeLeftOpen({ tefmodel, card_nsu }: SalePayment): AppThunk<Promise<Reversal | null>> {
  return async dispatch => {
    const record = tefmodel === 'sitef' ? readSaleRecord() : null
    if (record?.due || !record?.charges.some(charge => charge.card_nsu === (card_nsu || null))) return null
    const { undone, ...undoing } = await dispatch(undoHeldCharges())
    await dispatch(tellUndoneCharges('ao cancelar um pagamento', undone))
    if (undoing.outcome !== 'reversed') {
      reportError('high', 'tef', `Pagamento cancelado, mas a cobrança não foi desfeita: ${undoing.message}`)
    }
    return undoing
  }
}
