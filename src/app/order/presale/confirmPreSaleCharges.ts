import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { finalizeTefTransaction } from '@/tef/heldTransactions'
import { clearTefPendingOf } from '@/tef/tefPending'

/**
 * The Portal counts the bill's cards as paid. Left unconfirmed, a charge would be undone by the next start after a power
 * cut, and the guest would leave without paying it.
 */
export function confirmPreSaleCharges(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const cards = getState().SceneSale.paymentList.filter(payment => payment.tefmodel && !payment.from_presale)
    if (cards.length === 0) return
    try {
      await finalizeTefTransaction(getState(), dispatch, true)
      for (const card of cards) clearTefPendingOf(card)
    } catch (error) {
      reportError('high', 'tef', `Falha ao finalizar o TEF: ${getErrorMessage(error)}`)
      const text =
        'O pagamento foi gravado, mas houve uma falha na confirmação do TEF.<br>Por favor, peça ajuda para verificar a situação.'
      dispatch(dialogShow({ title: 'Atenção', text }))
    }
  }
}
