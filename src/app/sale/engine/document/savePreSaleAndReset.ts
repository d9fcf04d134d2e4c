import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { savePreSale } from '@/order/presale/savePreSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { finalizeTefTransaction } from '@/tef/heldTransactions'
import { clearTefPending } from '@/tef/tefPending'

/** Saves the open presale, for the kitchen too where it prints now; the next sale starts only once it is saved. */
export function savePreSaleAndReset(): AppThunk<Promise<void>> {
  return (dispatch, getState) =>
    dispatch(putPreSaleAway(getState().HelperSettings.presale.printProductionPlace === 'presale_confirmation'))
}

/** Leaves the open presale on the Portal, with what was paid of it, and starts a new sale. */
export function putPreSaleAway(forcePrint = false): AppThunk<Promise<void>> {
  return runSaleCommand(
    dispatch => {
      const leave = async () => {
        await dispatch(confirmCardCharges())
        await dispatch(resetSaleState())
      }
      return dispatch(savePreSale(leave, false, forcePrint, { mustReachPortal: true }))
    },
    { joinAs: 'putPreSaleAway', locks: true },
  )
}

/** Left unconfirmed, a charge would be undone by the next cancelled sale, while the comanda counts it as paid. */
function confirmCardCharges(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!getState().SceneSale.paymentList.some(payment => payment.tefmodel && !payment.from_presale)) return
    try {
      await finalizeTefTransaction(getState(), dispatch, true)
      clearTefPending()
    } catch (error) {
      reportError('high', 'tef', `Falha ao finalizar o TEF: ${getErrorMessage(error)}`)
      const text =
        'O pagamento foi gravado, mas houve uma falha na confirmação do TEF.<br>Por favor, peça ajuda para verificar a situação.'
      dispatch(dialogShow({ title: 'Atenção', text }))
    }
  }
}
