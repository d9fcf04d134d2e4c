import { listActivePaymentMethods, listCountedPaymentMethods } from '@/cashier/books/paymentMethods'
import { readOpenCashierBalances } from '@/cashier/books/readCashierBalances'
import { findCashierClosedToday } from '@/cashier/books/shiftTimes'
import { navigateTo } from '@/core/history'
import { dialogShow } from '@/core/slices/dialogQueue'
import { SceneCashierOpenClose } from '@/core/slices/SceneCashierOpenClose'
import type { AppThunk } from '@/core/store'
import { openCashDrawer } from '@/device/print/openCashDrawer'
import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getOpenCashierControl, hasOpenCashier } from '@/helper/Function/cashier/openCashier'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import type { CashierRow } from '@/type/CashierRow'
import type { CashierControlRecord, PaymentMethodRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'

type SceneState = (typeof SceneCashierOpenClose)['initialState']

export function updateCashierOpenClose(data: Partial<SceneState>): AppThunk {
  return dispatch => dispatch(SceneCashierOpenClose.updateReducer(data))
}

export function changeCashierRow(index: number, change: Partial<CashierRow>): AppThunk {
  return (dispatch, getState) => {
    const rows = getState().SceneCashierOpenClose.paymentMethodList
    const paymentMethodList = rows.map((row, position) => (position === index ? { ...row, ...change } : row))
    dispatch(updateCashierOpenClose({ paymentMethodList }))
  }
}

export function getCashierSceneTitle({ correctionMode, cashierOpened }: SceneState): string {
  if (correctionMode) return 'Correção de fechamento'
  return cashierOpened ? 'Fechamento de caixa' : 'Abertura de caixa'
}

export const NO_COUNT = {
  calculatorIndex: 0,
  banknoteQuantities: {},
  coinQuantities: {},
  extraValues: [],
  extraRaw: '',
}

/**
 * Starts the scene afresh: the correction when one was asked for, the closing when a cashier is open, else the opening.
 * The drawer opens for the count, unless the operator has left meanwhile.
 */
export function loadCashierOpenClose(left?: AbortSignal): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { pendingCorrection: correctionMode } = getState().SceneCashierOpenClose
    dispatch(updateCashierOpenClose({ ...SceneCashierOpenClose.initialState, correctionMode, loading: true }))
    try {
      await dispatch(correctionMode ? loadClosingCorrection() : loadCount())
    } finally {
      dispatch(updateCashierOpenClose({ loading: false }))
    }
    if (correctionMode || left?.aborted) return
    // Noted before the pulse is sent: the operator may leave the scene while the printer still takes it.
    dispatch(updateCashierOpenClose({ drawerOpened: true }))
    if (!(await dispatch(openCashDrawer(false)))) dispatch(updateCashierOpenClose({ drawerOpened: false }))
  }
}

/**
 * Ends the visit. A drawer that opened for a count which nobody stored was opened without need: the store hears of it.
 */
export function leaveCashierOpenClose(): AppThunk {
  return (dispatch, getState) => {
    if (getState().SceneCashierOpenClose.drawerOpened) {
      void registerSuspiciousAction('open-cash-drawer', { source: 'cashier-count' })
    }
    dispatch(updateCashierOpenClose(SceneCashierOpenClose.initialState))
  }
}

function loadCount(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    writeNativeLog('event=cashier_open_close_load_start')
    const cashierOpened = await hasOpenCashier(getState())
    const paymentMethodList = await listCashierRows(cashierOpened, getState().HelperSettings)
    const cashier = cashierOpened ? await getOpenCashierControl(getState()) : null
    const otherOpenerName = nameOtherOpener(cashier)
    dispatch(updateCashierOpenClose({ cashierOpened, paymentMethodList, otherOpenerName }))
    writeNativeLog(
      `event=cashier_open_close_load_end|cashierOpened=${cashierOpened}|methods=${paymentMethodList.length}`,
    )
  }
}

/** Empty for a cashier of the logged operator: another one's is not counted, or corrected, by mistake. */
function nameOtherOpener(cashier: CashierControlRecord | null): string {
  return cashier?.iduser === getLoggedUser()?.iduser ? '' : (cashier?.user_name ?? '')
}

async function listCashierRows(closing: boolean, settings: HelperSettings): Promise<CashierRow[]> {
  const balanceOf = closing ? await readOpenCashierBalances(settings) : null
  const methods = closing
    ? await listCountedPaymentMethods(method => Boolean(balanceOf?.(method).current))
    : await listActivePaymentMethods('cashieropen')
  return methods.map(method => ({
    ...method,
    // Who counts the drawer sees what it should hold only where the store wants it so for this way to pay.
    value: balanceOf && Number(method.autofilloncashierclose) ? balanceOf(method).current : null,
  }))
}

/** Today's last closing with the amounts that were stated; a method that has joined the closing since starts at 0. */
function loadClosingCorrection(): AppThunk<Promise<void>> {
  return async dispatch => {
    const cashier = await findCashierClosedToday()
    if (!cashier) {
      const text = 'Não há fechamento de caixa realizado hoje neste PDV para corrigir.'
      dispatch(dialogShow({ title: 'Nada para corrigir', text }))
      navigateTo('/Home')
      return
    }
    const { idcashiercontrol } = cashier
    const stated = await db.cashiercontrolpaymentmethod.where({ idcashiercontrol }).toArray()
    const findStated = ({ idpaymentmethod }: PaymentMethodRecord) =>
      stated.findLast(row => row.operation === 'close' && row.idpaymentmethod === idpaymentmethod)
    const methods = await listCountedPaymentMethods(method => findStated(method) !== undefined)
    const paymentMethodList = methods.map(method => {
      const row = findStated(method)
      return { ...method, value: row?.amount ?? 0, idcashiercontrolpaymentmethod: row?.idcashiercontrolpaymentmethod }
    })
    dispatch(
      updateCashierOpenClose({
        cashierOpened: true,
        correctionIdCashierControl: idcashiercontrol,
        correctionCloserIduser: cashier.iduser ?? null,
        correctionCloserName: cashier.user_name ?? '',
        otherOpenerName: nameOtherOpener(cashier),
        observation: cashier.observation ?? '',
        paymentMethodList,
      }),
    )
  }
}
