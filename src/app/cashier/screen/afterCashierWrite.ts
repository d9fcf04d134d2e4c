/** What follows once an opening, a closing or a correction is stored. None of it can undo the record. */

import { printCashierOpeningReceipt, printCashierReport } from '@/cashier/books/printCashierReport'
import { navigateTo } from '@/core/history'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { isBackupRecoveryEnabled } from '@/helper/Database/backup/isBackupRecoveryEnabled'
import { dbBackupFull } from '@/helper/Database/backup/snapshots'
import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { isDesktopShell } from '@/helper/Function/platform'
import { sleep } from '@/helper/Function/sleep'
import { logout, shutdownComputer } from '@/login/logout'
import { synchronizeProduct } from '@/sync/download/synchronizeProduct'
import { synchronizeCashierControl } from '@/sync/upload/synchronizeCashierControl'
import { SYNCHRONIZATION_SENT, type UserRecord } from '@/type/database'

/**
 * Used twice on purpose: as the loop's deadline in uploadUntilSent and as the outer limit in
 * finishClosing.
 */
const UPLOAD_LIMIT_MS = 15_000
const UPLOAD_PAUSE_MS = 500
const PRICE_UPDATE_LIMIT_MS = 15_000
/**
 * Pause between two looks at whether another product synchronization is still running.
 */
const BUSY_POLL_MS = 200

/**
 * The receipt prints in the background, the snapshot is awaited before the upload starts, and the
 * sale scene opens only after the price update has finished or run out of time.
 */
export function finishOpening(idcashiercontrol: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    void dispatch(printCashierOpeningReceipt(idcashiercontrol))
    await dispatch(takeSnapshot())
    void dispatch(synchronizeCashierControl())
    // With synchronization switched off the sale scene opens without the veil or a price update.
    if (getState().HelperSettings.synchronization.active) {
      await dispatch(underVeil('Atualizando os preços dos produtos...', () => dispatch(updatePrices())))
    }
    navigateTo('/Sale')
  }
}

/**
 * Records and saves first, then prints, asks about the shutdown and logs out. Without a shutdown
 * the upload is left running in the background; with one, printing and upload are waited for under
 * a veil.
 */
export function finishClosing(idcashiercontrol: string, approver: UserRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await dispatch(auditAndSnapshot('cashier-close', { idcashiercontrol }, approver))
    // The printing starts before the question, so the paper does not wait for an answer. The
    // promise is kept because a shutdown has to wait for it, and since printClosing catches its
    // own printing errors it may also be left unawaited.
    const printing = dispatch(printClosing(idcashiercontrol))
    // The setting must be exactly true, so an undefined one does not ask. Outside the desktop
    // shell the question is skipped too.
    const asksShutdown = getState().HelperSettings.cashier.askShutdownAfterClose === true && isDesktopShell()
    const shutdown = asksShutdown && (await dispatch(askShutdown()))
    // The logout happens on both paths, after the answer, so the question is still asked within
    // the session.
    logout('cashier_close')
    if (!shutdown) {
      void dispatch(synchronizeCashierControl())
      return
    }
    const finish = async () => {
      await printing
      // The loop in uploadUntilSent looks at its deadline only between attempts, so a single
      // hanging upload could outlast it. The race with sleep ends the wait regardless, and the
      // catch lets the shutdown go on after a failed upload.
      await Promise.race([dispatch(uploadUntilSent(idcashiercontrol)), sleep(UPLOAD_LIMIT_MS)]).catch(error =>
        console.error('Falha ao enviar o fechamento ao Portal antes de desligar o computador', error),
      )
    }
    await dispatch(underVeil('Finalizando o fechamento...', finish))
    // Reached whether or not the closing was sent; an unsent one stays in the local database.
    shutdownComputer('cashier_close')
  }
}

/**
 * A correction follows the same order of audit, snapshot, print and upload, but asks for no
 * shutdown and does not log out. The observation goes into the audit entry.
 */
export function finishCorrection(
  idcashiercontrol: string,
  observation: string,
  approver: UserRecord,
): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(auditAndSnapshot('cashier-close-correction', { idcashiercontrol, observation }, approver))
    void dispatch(printClosing(idcashiercontrol))
    void dispatch(synchronizeCashierControl())
    showFastMessage('Fechamento corrigido com sucesso!')
    navigateTo('/Home')
  }
}

function auditAndSnapshot(
  action: 'cashier-close' | 'cashier-close-correction',
  details: object,
  approver: UserRecord,
): AppThunk<Promise<void>> {
  return async dispatch => {
    // The approver's fields come after the spread, so details cannot overwrite them. The entry is
    // awaited, and the snapshot is taken after it.
    await registerSuspiciousAction(action, {
      ...details,
      approver_iduser: approver.iduser,
      approver_user: approver.name,
    })
    await dispatch(takeSnapshot())
  }
}

function takeSnapshot(): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    // Does nothing when backup recovery is switched off in the settings.
    if (isBackupRecoveryEnabled(getState().HelperSettings)) await dbBackupFull()
  }
}

/** Never throws. */
function printClosing(idcashiercontrol: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { autoPrintOnClose, printViasNumberForClosing } = getState().HelperSettings.cashier
    // Only an explicit false stops the print; a missing setting still prints.
    if (autoPrintOnClose === false) return
    // A null or undefined number of copies becomes 1, while a stored 0 is passed on as 0, because
    // ?? replaces neither zero nor an empty text.
    await dispatch(printCashierReport(idcashiercontrol, Number(printViasNumberForClosing ?? 1))).catch(error => {
      console.error('Falha ao imprimir o fechamento de caixa', error)
      showFastMessage('Não foi possível imprimir o fechamento de caixa. Verifique a impressora.', 'danger')
    })
  }
}

/** The login scene starts an upload of its own, and any upload may fail: only the record tells that the closing arrived. */
function uploadUntilSent(idcashiercontrol: string): AppThunk<Promise<void>> {
  return async dispatch => {
    const deadline = Date.now() + UPLOAD_LIMIT_MS
    while (Date.now() < deadline) {
      await dispatch(synchronizeCashierControl())
      // A record that is missing or not yet marked as sent leads to another attempt, until the
      // deadline. A failing attempt throws out of the loop, and finishClosing catches it.
      if ((await db.cashiercontrol.get(idcashiercontrol))?.synchronization === SYNCHRONIZATION_SENT) return
      await sleep(UPLOAD_PAUSE_MS)
    }
  }
}

function askShutdown(): AppThunk<Promise<boolean>> {
  // The promise is settled by the two buttons alone, so finishClosing waits for as long as the
  // question stays unanswered. Esc counts as no.
  return dispatch =>
    new Promise(resolve => {
      dispatch(
        dialogShow({
          title: 'Caixa fechado',
          text: 'Deseja desligar o computador?',
          buttons: [
            { text: 'Não', color: 'danger', hotkey: 'esc', onClick: () => resolve(false) },
            { text: 'Sim, desligar', color: 'success', onClick: () => resolve(true) },
          ],
        }),
      )
    })
}

/**
 * Updates the prices before the day's first sale. A slow Portal holds the opening up for a quarter of a minute at most.
 */
function updatePrices(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      // One deadline covers both the wait for a running synchronization and the update itself, so
      // the two together stay within the limit.
      const deadline = Date.now() + PRICE_UPDATE_LIMIT_MS
      while (getState().HelperSynchronizer.synchronizingProduct && Date.now() < deadline) await sleep(BUSY_POLL_MS)
      // If the running synchronization took 4 seconds, 11 of the 15 remain for this one. If it
      // used up all the time, the update is skipped.
      const timeLeft = deadline - Date.now()
      // Losing the race ends the wait, not the work: the synchronization goes on in the background
      // while the sale scene opens.
      if (timeLeft > 0) await Promise.race([dispatch(synchronizeProduct()), sleep(timeLeft)])
    } catch (error) {
      // The prices of the last synchronization stay in force.
      console.error('Falha ao atualizar os preços na abertura do caixa:', error)
    }
  }
}
