import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { clearOldData } from '@/helper/Database/clearOldData'
import { getErrorMessage } from '@/helper/Function/errors'
import { parseJson } from '@/helper/Function/json'
import { logFailure } from '@/helper/Function/report/logFailure'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { recordSaleCancellation } from '@/sale/engine/cancellation/cancelOpenSale'
import { undoSalePayments } from '@/sale/engine/cancellation/undoSalePayments'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { prepareSavedSale } from '@/sale/screen/restoreSavedSale'
import { replaceSale } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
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
          { text: 'Cancelar', color: 'danger', hotkey: 'escape' },
        ],
      }),
    )
  }
}

/** The way out of a stuck sale: it waits for no running sale command, and no failure stops it. */
export function clearSaleScreen(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await dispatch(giveBackPayments()).catch(error => logFailure('Os pagamentos da venda não foram desfeitos:', error))
    storage.removeItem('lastSceneSaleState')
    const [notice] = getState().HelperDialog.dialogs
    await dispatch(resetSaleState({ releaseServiceOrderReservation: true }))
    // A self-checkout's new sale closes the dialog in front, but a reversal that failed must be read.
    if (notice && !getState().HelperDialog.dialogs.includes(notice)) dispatch(dialogShow(notice))
    showFastMessage('Memória da tela de vendas limpa com sucesso!')
    reportError('low', 'user-action', 'Executou ação de limpar memória da tela de vendas.')
  }
}

/** A sale with a document is finished: its payments stay. */
const holdsPayments = (sale: Partial<SceneSaleState>) => Boolean(sale.paymentList?.length) && !sale.idDocument

function giveBackPayments(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getState().SceneSale.paymentList.length === 0) {
      // After a start the sale is only in storage, until the sale scene opens.
      const saved = parseJson<Partial<SceneSaleState>>(storage.getItem('lastSceneSaleState'))
      if (saved && holdsPayments(saved)) await dispatch(replaceSale(prepareSavedSale(saved, getState().HelperSettings)))
    }
    if (!holdsPayments(getState().SceneSale)) return
    const payments = await dispatch(undoSalePayments())
    await dispatch(recordSaleCancellation(payments ?? []))
  }
}

export function clearOldRecords(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(setLoading(true, 'Limpando dados antigos do banco de dados...'))
    try {
      await clearOldData(true)
      showFastMessage('Dados antigos do banco de dados limpos com sucesso!')
    } catch (error) {
      const message = getErrorMessage(error)
      reportError('high', 'terminal-database', `Erro ao limpar dados antigos do banco de dados: ${message}`)
      showFastMessage(escapeHtml(message), 'danger')
    } finally {
      dispatch(setLoading(false))
    }
  }
}
