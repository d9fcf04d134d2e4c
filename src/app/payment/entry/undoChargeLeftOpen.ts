import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { finalizeTefTransaction } from '@/tef/heldTransactions'
import { tellUndoneCharges } from '@/tef/siTef/discardSiTefRolledBackPayments'
import { readSaleRecord } from '@/tef/siTef/fiscalRecords'
import type { SalePayment } from '@/type/SalePayment'

/**
 * A payment has left the sale while SiTef still holds its charge open: its reversal was refused, or it is a Pix without
 * NSU. The next confirmation would make the customer pay it, so it is undone, and the sale's other cards with it. True when
 * it was.
 */
export function undoChargeLeftOpen({ tefmodel, card_nsu }: SalePayment): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const record = tefmodel === 'sitef' ? readSaleRecord() : null
    if (record?.due || !record?.charges.some(charge => charge.card_nsu === (card_nsu || null))) return false
    try {
      const undone = await finalizeTefTransaction(getState(), dispatch, false)
      // The customer has the money back after all.
      dispatch(updateSaleReducer({ interactiveError: '' }))
      await dispatch(tellUndoneCharges('ao cancelar um pagamento', undone))
      return true
    } catch (error) {
      reportCaughtError('high', 'tef', 'Pagamento cancelado, mas a cobrança não foi desfeita', error)
      dispatch(updateSaleReducer({ interactiveError: getErrorMessage(error) }))
      return false
    }
  }
}
