/*
 * Loads the returnable history for the chosen date, and deletes single records and then asks for a
 * reload. The flag loadingHistoryData in the shared routine state serves as a lock: a call that
 * finds it set only switches to the history page and leaves the fetching to the loop that is
 * already running.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { escapeHtml } from '@/helper/Function/text'
import { fetchReturnableHistory, HISTORY_FAILURE, postReturnableDeletion } from '@/order/portal/returnableCalls'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { setRoutineReturnable, showReturnableFailure } from './returnableRoutine'

/** One request at a time: a date that was typed meanwhile is fetched next, and only its answer is shown. */
export function loadReturnableHistory(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const readRoutine = () => getState().SceneRoutineReturnable
    // Must be read before the next dispatch sets the flag; read afterwards, it would stop every
    // call.
    const { loadingHistoryData: isLoading } = readRoutine()
    dispatch(setRoutineReturnable({ activePage: 'history', loadingHistoryData: true }))
    if (isLoading) return
    try {
      // If the filter changes from the 1st to the 2nd during a request, the dates differ when the
      // answer arrives, and another round fetches the 2nd.
      for (let date: string | null = null; date !== readRoutine().filterDate; ) {
        date = readRoutine().filterDate
        dispatch(setRoutineReturnable({ historyData: await fetchReturnableHistory(date) }))
      }
    } catch (error) {
      const text = `${HISTORY_FAILURE}<br />${escapeHtml(describePortalFailure(error))}`
      dispatch(dialogShow({ title: 'Erro ao carregar histórico', text }))
    } finally {
      // Runs after a failure too, since a flag left set would keep later calls from fetching.
      dispatch(setRoutineReturnable({ loadingHistoryData: false }))
    }
  }
}

export function deleteReturnableRecord(idreturnablecontrol: string): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(underVeil('Excluindo...', () => postReturnableDeletion(idreturnablecontrol)))
      showFastMessage('Registro excluído com sucesso.')
      await dispatch(loadReturnableHistory())
    } catch (error) {
      dispatch(showReturnableFailure(error))
    }
  }
}
