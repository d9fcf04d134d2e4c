/*
 * Checks and stores what was counted in the cashier scene, as an opening, a closing or the
 * correction of a closing. confirmCashierOpenClose settles whose approval is needed, then
 * saveCashierOpenClose lets one run through at a time and saveCount picks the kind from the
 * scene's state. Each kind makes its own checks, writes through tryWriting, and goes on to its
 * finishing step only if the write succeeded. Refusals and write errors end in a dialog and leave
 * the finishing step out.
 */
import { writeClosing, writeCorrection, writeOpening } from '@/cashier/books/writeCashier'
import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { storageErrorMessage } from '@/helper/Database/storageErrors'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { dateLibrary } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { escapeHtml } from '@/helper/Function/text'
import type { UserRecord } from '@/type/database'
import { finishClosing, finishCorrection, finishOpening } from './afterCashierWrite'
import { checkCloudBeforeOpening, warnOfWrongClock } from './checkBeforeOpening'

const REFUSALS = {
  missingAmounts: {
    title: 'Valores não informados',
    text: 'Por favor, informe o valor em caixa para todas as formas de pagamento.\n\nCaso não tenha valor em caixa, informe zero.',
  },
  missingCashier: {
    title: 'Caixa aberto não encontrado',
    text: 'Não encontramos neste computador o registro do caixa aberto, então o fechamento não pode ser gravado. Entre novamente no sistema para recuperar o caixa da nuvem ou chame o suporte.',
  },
  missingJustification: {
    title: 'Justificativa obrigatória',
    text: 'Informe uma observação justificando a correção do fechamento.',
  },
}

/**
 * The button of the scene. A closing asks for the permission to close, a correction for the password of who made the
 * closing, an opening for nothing. What was counted is stored as it is, however much is missing: the report names the difference.
 */
export function confirmCashierOpenClose(): AppThunk {
  return (dispatch, getState) => {
    const { cashierOpened, correctionMode, correctionCloserIduser, correctionCloserName } =
      getState().SceneCashierOpenClose
    const save = (approver?: UserRecord) => dispatch(saveCashierOpenClose(approver))
    if (correctionMode) {
      // Only an explicit false turns the question off; a setting that is absent still asks.
      const asksCloser = getState().HelperSettings.cashier.askOperatorPasswordForCorrection !== false
      // An empty closer name is filtered out, so the sentence has no double space.
      const text = ['Informe a senha do operador', escapeHtml(correctionCloserName), 'que fez o fechamento.']
        .filter(Boolean)
        .join(' ')
      if (asksCloser && correctionCloserIduser)
        dispatch(askPermission('*', save, () => {}, text, correctionCloserIduser))
      else save()
      return
    }
    const operator = getLoggedUser()
    const needsPermission =
      cashierOpened && operator && operator.usertype !== 'administrator' && 'can_close_cashier' in operator
    if (needsPermission) dispatch(askPermission('can_close_cashier', save))
    else save()
  }
}

/**
 * Held at module level, outside the store, so that calls from any place share the same run.
 */
const runUnderWay = { current: null as Promise<void> | null }

/** Stores the opening, the closing or its correction as counted. A second press while one runs joins it. */
export function saveCashierOpenClose(approver?: UserRecord): AppThunk<Promise<void>> {
  return dispatch => {
    // A call that joins a run does not start saveCount, so its approver is not used. The slot is
    // emptied in `finally`, after a refusal or a failure too; otherwise no later press could save.
    runUnderWay.current ??= dispatch(saveCount(approver)).finally(() => {
      runUnderWay.current = null
    })
    return runUnderWay.current
  }
}

function saveCount(approver?: UserRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodList, cashierOpened, correctionMode } = getState().SceneCashierOpenClose
    const operator = getLoggedUser()
    // Null means not counted and zero is a valid count: rows of 50 and 0 pass, rows of 50 and null
    // are refused.
    if (paymentMethodList.some(row => row.value === null)) return dispatch(dialogShow(REFUSALS.missingAmounts))
    if (!operator) return
    // Tested before cashierOpened, so a correction is never taken for an opening or a closing.
    if (correctionMode) return dispatch(saveClosingCorrection(approver ?? operator))
    return dispatch(cashierOpened ? saveClosing(approver ?? operator) : saveOpening(operator))
  }
}

function saveOpening(operator: UserRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodList } = getState().SceneCashierOpenClose
    // The database is asked again instead of relying on cashierOpened, so a cashier already open
    // here stops a second opening.
    const cashier = await getOpenCashierControl(getState())
    if (cashier) {
      // The dialog text contains markup, so a name from the records is escaped before it goes in.
      const opener = escapeHtml(cashier.user_name || 'outro operador')
      const openedAt = dateLibrary(cashier.opened).format('DD/MM HH:mm')
      const text = `O caixa deste PDV está aberto por ${opener} desde ${openedAt}.<br><br>Feche esse caixa antes de abrir um novo.`
      return dispatch(dialogShow({ title: 'Já existe caixa aberto', text }))
    }
    // A true answer ends the opening here, before an id is made or anything is written.
    if (await dispatch(checkCloudBeforeOpening())) return
    await dispatch(warnOfWrongClock())
    // Made here so that the write and finishOpening work on the same cashier.
    const id = crypto.randomUUID()
    if (await dispatch(tryWriting(() => writeOpening(id, operator, paymentMethodList))))
      await dispatch(finishOpening(id))
  }
}

function saveClosing(approver: UserRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodList, observation } = getState().SceneCashierOpenClose
    const cashier = await getOpenCashierControl(getState())
    if (!cashier) return dispatch(dialogShow(REFUSALS.missingCashier))
    // The approver is not part of the stored closing; it is passed to finishClosing afterwards.
    const isStored = await dispatch(tryWriting(() => writeClosing(cashier, paymentMethodList, observation)))
    if (isStored) await dispatch(finishClosing(cashier.idcashiercontrol, approver))
  }
}

function saveClosingCorrection(approver: UserRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodList, observation, correctionIdCashierControl: id } = getState().SceneCashierOpenClose
    // Spaces alone do not count as a justification, though the observation is stored untrimmed.
    if (!observation.trim()) return dispatch(dialogShow(REFUSALS.missingJustification))
    if (!id) return
    const isStored = await dispatch(tryWriting(() => writeCorrection(id, paymentMethodList, observation)))
    if (isStored) await dispatch(finishCorrection(id, observation, approver))
  }
}

/** Answers whether the write succeeded; the operator reads why it did not. */
function tryWriting(write: () => Promise<void>): AppThunk<Promise<boolean>> {
  // Covers the write alone: an error in a finishing step is not caught here and rejects the whole
  // run.
  return async dispatch => {
    try {
      await write()
      return true
    } catch (error) {
      dispatch(showCashierWriteError(error))
      return false
    }
  }
}

export function showCashierWriteError(error: unknown): AppThunk {
  return dispatch => {
    // A storage error has its own explanation; any other error shows its message, escaped because
    // dialog text may hold markup.
    const storageMessage = storageErrorMessage(error)
    dispatch(
      storageMessage
        ? dialogShow({ title: 'Não foi possível gravar no computador', text: storageMessage })
        : dialogShow({ title: 'Houve uma falha', text: escapeHtml(getErrorMessage(error)) }),
    )
  }
}
