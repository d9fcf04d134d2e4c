import type { AppThunk } from '@/core/store'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import type { Reversal } from '@/sale/engine/cancellation/reverseTefPayment'
import { finalizeTefTransaction } from '@/tef/heldTransactions'
import { tellUndoneCharges } from '@/tef/siTef/discardSiTefRolledBackPayments'
import { readSaleRecord } from '@/tef/siTef/fiscalRecords'
import { describeTefFailure } from '@/tef/TefCardResult'
import type { SalePayment } from '@/type/SalePayment'

/**
 * A payment has left the sale while SiTef still holds its charge open: its reversal was refused, or it is a Pix without
 * NSU. The next confirmation would make the customer pay it, so it is undone, and the sale's other cards with it. Null when
 * SiTef does not hold it.
 */
export function undoChargeLeftOpen({ tefmodel, card_nsu }: SalePayment): AppThunk<Promise<Reversal | null>> {
  return async (dispatch, getState) => {
    const record = tefmodel === 'sitef' ? readSaleRecord() : null
    if (record?.due || !record?.charges.some(charge => charge.card_nsu === (card_nsu || null))) return null
    try {
      const undone = await finalizeTefTransaction(getState(), dispatch, false)
      await dispatch(tellUndoneCharges('ao cancelar um pagamento', undone))
      return { outcome: 'reversed' }
    } catch (error) {
      reportCaughtError('high', 'tef', 'Pagamento cancelado, mas a cobrança não foi desfeita', error)
      return { outcome: 'unknown', message: describeTefFailure(error) }
    }
  }
}
