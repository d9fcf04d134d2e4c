/*
 * Offers three ways of clearing data and carries out two of them: emptying the sale screen and
 * deleting old database records. Wiping the whole terminal is handed to clearAllData, which asks
 * again before it deletes. The sale screen is cleared in a fixed order, from payments to saved
 * sale to sale state, and both actions report to the user with a short message.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { clearOldData } from '@/helper/Database/clearOldData'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { giveBackSavedPayments } from '@/sale/screen/restoreSavedSale'
import { forgetSavedSale } from '@/sale/state/savedSale'
import { clearAllData } from './clearAllData'

export function clearMemory(): AppThunk {
  return dispatch => {
    dispatch(
      dialogShow({
        title: 'Limpar memória',
        text: 'Qual tipo de memória você deseja limpar?',
        buttons: [
          { text: 'Todos os dados', color: 'danger', onClick: () => dispatch(clearAllData()) },
          { text: 'Tela de vendas', color: 'primary', onClick: () => dispatch(clearSaleScreen()) },
          { text: 'Dados antigos do BD', color: 'primary', onClick: () => dispatch(clearOldRecords()) },
          { text: 'Cancelar', color: 'danger', icon: 'undo', hotkey: 'escape' },
        ],
      }),
    )
  }
}

/** The way out of a stuck sale: it waits for no running sale command, and no failure stops it. */
export function clearSaleScreen(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Runs first, while the saved sale has not yet been forgotten. A rejection is logged and
    // swallowed here, so the clearing goes on.
    await dispatch(giveBackSavedPayments()).catch(error =>
      console.error('Os pagamentos da venda não foram desfeitos:', error),
    )
    forgetSavedSale()
    // Read after the payments were handled, so a dialog they put in front is the one remembered;
    // an empty queue gives undefined and nothing is shown again. The later includes compares by
    // identity, so a dialog still queued is not doubled.
    const [notice] = getState().HelperDialog.dialogs
    await dispatch(resetSaleState({ releaseServiceOrderReservation: true }))
    // A self-checkout's new sale closes the dialog in front, but a reversal that failed must be read.
    if (notice && !getState().HelperDialog.dialogs.includes(notice)) dispatch(dialogShow(notice))
    showFastMessage('Memória da tela de vendas limpa com sucesso!')
    reportError('low', 'user-action', 'Executou ação de limpar memória da tela de vendas.')
  }
}

/**
 * A failure does not reject: it is reported and shown as a message, and the veil is lifted in
 * either case.
 */
export function clearOldRecords(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(setLoading(true, 'Limpando dados antigos do banco de dados...'))
    try {
      await clearOldData(true)
      showFastMessage('Dados antigos do banco de dados limpos com sucesso!')
    } catch (error) {
      // The report gets the plain message; only the one on screen is escaped.
      const message = getErrorMessage(error)
      reportError('high', 'terminal-database', `Erro ao limpar dados antigos do banco de dados: ${message}`)
      showFastMessage(escapeHtml(message), 'danger')
    } finally {
      dispatch(setLoading(false))
    }
  }
}
