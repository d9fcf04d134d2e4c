import { getCashierPaymentMethodBalance } from '@/cashier/books/getCashierPaymentMethodBalance'
import { SceneCashierOpenClose } from '@/core/slices/SceneCashierOpenClose'
import type { AppThunk } from '@/core/store'
import { openCashDrawer } from '@/device/print/openCashDrawer'
import { db } from '@/helper/Database/database'
import { hasOpenCashier } from '@/helper/Function/cashier/openCashier'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import type { CashierRow } from '@/type/CashierRow'
import type { PaymentMethodRecord } from '@/type/database'

type SceneData = Partial<(typeof SceneCashierOpenClose)['initialState']>

export function updateCashierOpenClose(data: SceneData): AppThunk {
  return dispatch => dispatch(SceneCashierOpenClose.updateReducer(data))
}

const NO_CORRECTION = {
  pendingCorrection: false,
  correctionMode: false,
  correctionIdCashierControl: null,
  correctionCloserIduser: null,
  correctionCloserName: '',
}

const NO_COUNTING = {
  calculatorVisible: false,
  calculatorIndex: 0,
  banknoteQuantities: {},
  coinQuantities: {},
  extraValues: [],
  extraRaw: '',
}

/** Lists the payment methods to count: those of the closing when a cashier is open, else those of the opening. */
export function loadCashierOpenClose(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    writeNativeLog('event=cashier_open_close_load_start')
    dispatch(updateCashierOpenClose({ ...NO_COUNTING, loading: true, activeIndex: 0, paymentMethodList: [] }))
    try {
      const cashierOpened = await hasOpenCashier(getState())
      const paymentMethodList = await listCashierRows(
        cashierOpened,
        getState().HelperSettings.cashier.mergeSaleAndBudget === true,
      )
      dispatch(
        updateCashierOpenClose({
          ...NO_COUNTING,
          ...NO_CORRECTION,
          activeIndex: 0,
          activeIsPristine: true,
          cashierOpened,
          observation: '',
          paymentMethodList,
        }),
      )
      writeNativeLog(
        `event=cashier_open_close_load_end|cashierOpened=${cashierOpened}|methods=${paymentMethodList.length}`,
      )
    } finally {
      dispatch(updateCashierOpenClose({ loading: false }))
    }
    await dispatch(openCashDrawer(false))
  }
}

async function listCashierRows(closing: boolean, mergeSaleAndBudget: boolean): Promise<CashierRow[]> {
  const takesPart = (method: PaymentMethodRecord) =>
    Number(method.active) === 1 && Number(closing ? method.cashierclose : method.cashieropen) === 1
  const counted = (await db.paymentmethod.toArray())
    .filter(takesPart)
    .sort((a, b) => Number(a.sequence ?? 0) - Number(b.sequence ?? 0))
  return Promise.all(
    counted.map(async method => {
      const balance =
        closing && Number(method.autofilloncashierclose)
          ? await getCashierPaymentMethodBalance(method, null, mergeSaleAndBudget)
          : null
      return { ...method, value: balance?.current ?? null }
    }),
  )
}
