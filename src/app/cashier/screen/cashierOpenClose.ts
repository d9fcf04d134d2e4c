/*
 * Fills the scene in which a cashier is opened, closed or has today's closing corrected, and holds
 * the small updates that the scene and its calculator share. `loadCashierOpenClose` resets the
 * state, picks one of two loaders and takes the loading mark off at the end. Both loaders turn
 * payment methods into rows whose `value` is the amount, where null means not informed yet and 0
 * is an answer. All writes go through `updateCashierOpenClose`. Where there is nothing to count or
 * correct, the loader shows a dialog and goes back to Home.
 */
import { listActivePaymentMethods, listCountedPaymentMethods } from '@/cashier/books/paymentMethods'
import { readOpenCashierBalances } from '@/cashier/books/readCashierBalances'
import { findCashierClosedToday } from '@/cashier/books/shiftTimes'
import { navigateTo } from '@/core/history'
import { dialogShow } from '@/core/slices/dialogQueue'
import { SceneCashierOpenClose } from '@/core/slices/SceneCashierOpenClose'
import type { AppThunk } from '@/core/store'
import { openCashDrawer } from '@/device/print/openCashDrawer'
import { db } from '@/helper/Database/database'
import { hasOpenCashier } from '@/helper/Function/cashier/openCashier'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { synchronizePaymentMethod } from '@/sync/download/synchronizePaymentMethod'
import type { CashierRow } from '@/type/CashierRow'
import type { PaymentMethodRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'

type SceneState = (typeof SceneCashierOpenClose)['initialState']

export function updateCashierOpenClose(data: Partial<SceneState>): AppThunk {
  return dispatch => dispatch(SceneCashierOpenClose.updateReducer(data))
}

/**
 * Builds a new list in which only the row at `index` is a new object. An index outside the list
 * changes no row.
 */
export function changeCashierRow(index: number, change: Partial<CashierRow>): AppThunk {
  return (dispatch, getState) => {
    const rows = getState().SceneCashierOpenClose.paymentMethodList
    const paymentMethodList = rows.map((row, position) => (position === index ? { ...row, ...change } : row))
    dispatch(updateCashierOpenClose({ paymentMethodList }))
  }
}

/**
 * The correction is tested first, because it also sets `cashierOpened` and would otherwise be
 * titled as a closing.
 */
export function getCashierSceneTitle({ correctionMode, cashierOpened }: SceneState): string {
  if (correctionMode) return 'Correção de fechamento'
  return cashierOpened ? 'Fechamento de caixa' : 'Abertura de caixa'
}

/**
 * The state of a calculator without a count, spread into an update as it stands. These empty
 * objects and the array are shared between uses, so a writer has to build new ones, as the
 * calculator's functions do, and not change them in place.
 */
export const NO_COUNT = {
  calculatorIndex: 0,
  banknoteQuantities: {},
  coinQuantities: {},
  extraValues: [],
  extraRaw: '',
}

/** Starts the scene afresh: the correction when one was asked for, the closing when a cashier is open, else the opening. */
export function loadCashierOpenClose(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Read before the reset below, which lays the initial state over the scene.
    const { pendingCorrection: correctionMode } = getState().SceneCashierOpenClose
    dispatch(updateCashierOpenClose({ ...SceneCashierOpenClose.initialState, correctionMode, loading: true }))
    try {
      await dispatch(correctionMode ? loadClosingCorrection() : loadCount())
    } finally {
      // Runs after a failed load too, so the scene does not stay on loading; the error still
      // reaches the caller.
      dispatch(updateCashierOpenClose({ loading: false }))
    }
  }
}

function loadCount(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    writeNativeLog('event=cashier_open_close_load_start')
    // A store may well count none; a new terminal just does not know them yet.
    const isNew = !getState().HelperSettings.synchronization.paymentMethodSynchronizedAt
    // Decides between the two modes, and with it which payment methods are listed and whether
    // balances are read.
    const cashierOpened = await hasOpenCashier(getState())
    const paymentMethodList = await listCashierRows(cashierOpened, getState().HelperSettings)
    // All three conditions are needed: a terminal that has synchronized may open with an empty
    // list, and a closing goes on even without rows.
    if (isNew && !cashierOpened && paymentMethodList.length === 0) return dispatch(awaitPaymentMethods())
    dispatch(updateCashierOpenClose({ cashierOpened, paymentMethodList }))
    writeNativeLog(
      `event=cashier_open_close_load_end|cashierOpened=${cashierOpened}|methods=${paymentMethodList.length}`,
    )
    // Not awaited, so the rows do not wait for the drawer.
    void dispatch(openCashDrawer(false))
  }
}

function awaitPaymentMethods(): AppThunk {
  return dispatch => {
    // The download is only started here. Its result shows when the scene is entered again and
    // loads afresh.
    void dispatch(synchronizePaymentMethod())
    const text =
      'As formas de pagamento da loja ainda não chegaram a este caixa.\n\nAguarde a sincronização e abra o caixa de novo.'
    dispatch(dialogShow({ title: 'Formas de pagamento não recebidas', text }))
    navigateTo('/Home')
  }
}

async function listCashierRows(closing: boolean, settings: HelperSettings): Promise<CashierRow[]> {
  // Stays null at the opening, which leaves each row there without an amount.
  const balanceOf = closing ? await readOpenCashierBalances(settings) : null
  // The closing passes a test that is true for a method whose current balance is not 0; the
  // opening takes the active methods and needs no balance.
  const methods = closing
    ? await listCountedPaymentMethods(method => Boolean(balanceOf?.(method).current))
    : await listActivePaymentMethods('cashieropen')
  // With a balance of 140.96 the row starts at 140.96 if the method's autofill flag is 1, and at
  // null if it is 0 or missing, so the operator has to state the amount.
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
      // Leaving early is enough, as the caller's `finally` still ends the loading.
      return
    }
    const { idcashiercontrol } = cashier
    const stated = await db.cashiercontrolpaymentmethod.where({ idcashiercontrol }).toArray()
    // The shift's records may hold other operations than the closing, so these are passed over. If
    // a method was stated twice, the later record in the list wins.
    const findStated = ({ idpaymentmethod }: PaymentMethodRecord) =>
      stated.findLast(row => row.operation === 'close' && row.idpaymentmethod === idpaymentmethod)
    const methods = await listCountedPaymentMethods(method => findStated(method) !== undefined)
    const paymentMethodList = methods.map(method => {
      // A method without a stated record gets the amount 0 and no record id, which tells it apart
      // from one whose record exists.
      const row = findStated(method)
      return { ...method, value: row?.amount ?? 0, idcashiercontrolpaymentmethod: row?.idcashiercontrolpaymentmethod }
    })
    dispatch(
      updateCashierOpenClose({
        cashierOpened: true,
        correctionIdCashierControl: idcashiercontrol,
        correctionCloserIduser: cashier.iduser ?? null,
        correctionCloserName: cashier.user_name ?? '',
        observation: cashier.observation ?? '',
        paymentMethodList,
      }),
    )
  }
}
