import { printCashierOpeningReceipt, printCashierReport } from '@/cashier/books/printCashierReport'
import { navigateTo } from '@/core/history'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { isBackupRecoveryEnabled } from '@/helper/Database/backup/isBackupRecoveryEnabled'
import { dbBackupFull } from '@/helper/Database/backup/snapshots'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { storageErrorMessage } from '@/helper/Database/storageErrors'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { isDesktopShell } from '@/helper/Function/platform'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { logout, shutdownComputer } from '@/login/logout'
import { synchronizeProduct } from '@/sync/download/synchronizeProduct'
import { synchronizeCashierControl } from '@/sync/upload/synchronizeCashierControl'
import type { CashierRow } from '@/type/CashierRow'
import type { CashierControlRecord, UserRecord } from '@/type/database'
import { checkCloudBeforeOpening, warnOfWrongClock } from './checkBeforeOpening'

const UPLOAD_LIMIT_MS = 15_000
const PRICE_UPDATE_LIMIT_MS = 15_000
const BUSY_POLL_MS = 200

/** The closing belongs to who may close; the opening asks nobody. */
export function confirmCashierOpenClose(): AppThunk {
  return (dispatch, getState) => {
    const { loading, cashierOpened } = getState().SceneCashierOpenClose
    if (loading) return
    const operator = getLoggedUser()
    const save = (approver?: UserRecord) => dispatch(saveCashierOpenClose(approver))
    const needsPermission =
      cashierOpened && operator && operator.usertype !== 'administrator' && 'can_close_cashier' in operator
    if (needsPermission) dispatch(askPermission('can_close_cashier', save, () => {}))
    else save()
  }
}

const runUnderWay = { current: null as Promise<void> | null }

/** Stores the opening or the closing as counted. A second press while one runs joins it. */
export function saveCashierOpenClose(approver?: UserRecord): AppThunk<Promise<void>> {
  return dispatch => {
    runUnderWay.current ??= dispatch(storeOpenClose(approver)).finally(() => {
      runUnderWay.current = null
    })
    return runUnderWay.current
  }
}

function storeOpenClose(approver?: UserRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodList: rows, cashierOpened: closing, observation } = getState().SceneCashierOpenClose
    const openCashier = await getOpenCashierControl(getState())
    const obstacle = findObstacle(rows, closing, openCashier)
    if (obstacle) {
      dispatch(dialogShow(obstacle))
      return
    }
    if (!closing) {
      if (await dispatch(checkCloudBeforeOpening())) return
      await dispatch(warnOfWrongClock())
    }
    const idcashiercontrol = closing && openCashier ? openCashier.idcashiercontrol : crypto.randomUUID()
    try {
      await writeCashier(idcashiercontrol, rows, closing, observation)
    } catch (error) {
      dispatch(showCashierWriteError(error))
      return
    }
    await dispatch(closing ? finishClosing(idcashiercontrol, approver) : finishOpening(idcashiercontrol))
  }
}

function findObstacle(rows: CashierRow[], closing: boolean, openCashier: CashierControlRecord | null) {
  if (rows.some(row => row.value === null || row.value === undefined)) {
    return {
      title: 'Valores não informados',
      text: 'Por favor, informe o valor em caixa para todas as formas de pagamento.\n\nCaso não tenha valor em caixa, informe zero.',
    }
  }
  if (!closing && openCashier) {
    const opener = escapeHtml(openCashier.user_name || 'outro operador')
    const openedAt = dateLibrary(openCashier.opened).format('DD/MM HH:mm')
    return {
      title: 'Já existe caixa aberto',
      text: `O caixa deste PDV está aberto por ${opener} desde ${openedAt}.<br><br>Feche esse caixa antes de abrir um novo.`,
    }
  }
  if (closing && !openCashier) {
    return {
      title: 'Caixa aberto não encontrado',
      text: 'Não encontramos neste computador o registro do caixa aberto, então o fechamento não pode ser gravado. Entre novamente no sistema para recuperar o caixa da nuvem ou chame o suporte.',
    }
  }
  return null
}

async function writeCashier(
  idcashiercontrol: string,
  rows: CashierRow[],
  closing: boolean,
  observation: string,
): Promise<void> {
  const operator = getLoggedUser()
  const statedAmounts = rows.map(row => ({
    idcashiercontrolpaymentmethod: crypto.randomUUID(),
    created: trustedNow(),
    idcashiercontrol,
    idpaymentmethod: row.idpaymentmethod,
    paymentmethod_name: row.name,
    operation: closing ? ('close' as const) : ('open' as const),
    amount: row.value ?? 0,
  }))
  await runCriticalWrite(() =>
    db.transaction('rw', db.cashiercontrol, db.cashiercontrolpaymentmethod, async () => {
      if (closing) {
        await db.cashiercontrol.update(idcashiercontrol, { closed: trustedNow(), observation, synchronization: 1 })
      } else {
        await db.cashiercontrol.add({
          idcashiercontrol,
          created: trustedNow(),
          opened: trustedNow(),
          iduser: operator?.iduser ?? null,
          user_name: operator?.name ?? null,
          synchronization: 1,
        })
      }
      await db.cashiercontrolpaymentmethod.bulkAdd(statedAmounts)
    }),
  )
}

export function showCashierWriteError(error: unknown): AppThunk {
  return dispatch => {
    const storageMessage = storageErrorMessage(error)
    dispatch(
      storageMessage
        ? dialogShow({ title: 'Não foi possível gravar no computador', text: storageMessage })
        : dialogShow({ title: 'Houve uma falha', text: escapeHtml(getErrorMessage(error)) }),
    )
  }
}

function finishClosing(idcashiercontrol: string, approver?: UserRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { cashier } = getState().HelperSettings
    const responsible = approver ?? getLoggedUser()
    await registerSuspiciousAction('cashier-close', {
      idcashiercontrol,
      approver_iduser: responsible?.iduser,
      approver_user: responsible?.name,
    })
    if (isBackupRecoveryEnabled(getState().HelperSettings)) await dbBackupFull()

    const copies = Number(cashier.printViasNumberForClosing ?? 1)
    const printing =
      cashier.autoPrintOnClose === false ? Promise.resolve() : dispatch(printCashierReport(idcashiercontrol, copies))
    printing.catch(() =>
      showFastMessage('Não foi possível imprimir o fechamento de caixa. Verifique a impressora.', 'danger'),
    )
    const shutdown = cashier.askShutdownAfterClose === true && isDesktopShell() ? await dispatch(askShutdown()) : false
    logout('cashier_close')

    if (!shutdown) {
      void dispatch(synchronizeCashierControl())
      return
    }
    dispatch(setLoading(true, 'Finalizando o fechamento...'))
    await printing.catch(error => logFailure('Falha ao imprimir o fechamento antes de desligar o computador', error))
    await Promise.race([dispatch(synchronizeCashierControl()), sleep(UPLOAD_LIMIT_MS)]).catch(error =>
      logFailure('Falha ao enviar o fechamento ao Portal antes de desligar o computador', error),
    )
    dispatch(setLoading(false))
    shutdownComputer('cashier_close')
  }
}

function askShutdown(): AppThunk<Promise<boolean>> {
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

function finishOpening(idcashiercontrol: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    void dispatch(printCashierOpeningReceipt(idcashiercontrol))
    if (isBackupRecoveryEnabled(getState().HelperSettings)) await dbBackupFull()
    void dispatch(synchronizeCashierControl())
    if (getState().HelperSettings.synchronization.active && navigator.onLine) await dispatch(updatePrices())
    navigateTo('/Sale')
  }
}

/** The day starts with today's prices, unless the cloud is slow. */
function updatePrices(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(setLoading(true, 'Atualizando os preços dos produtos...'))
    try {
      const deadline = Date.now() + PRICE_UPDATE_LIMIT_MS
      while (getState().HelperSynchronizer.synchronizingProduct && Date.now() < deadline) await sleep(BUSY_POLL_MS)
      const timeLeft = deadline - Date.now()
      if (timeLeft > 0) await Promise.race([dispatch(synchronizeProduct()), sleep(timeLeft)])
    } catch (error) {
      // The prices of the last synchronization stay in force.
      logFailure('Falha ao atualizar os preços na abertura do caixa:', error)
    } finally {
      dispatch(setLoading(false))
    }
  }
}
