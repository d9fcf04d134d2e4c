import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError, reportError } from '@/helper/Function/report/reportError'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { isCounter } from '@/type/saleModels'
import { getCashBalance } from './getCashBalance'

/** The cash in the drawer when the store's limit was reached, and the limit then in force. */
export type BleedGate = {
  cashAmount: number
  limit: number
}

/** Whether the store blocks the next sale once the drawer holds too much cash. */
function isBleedLimitBlocking({ HelperSettings }: Pick<AppState, 'HelperSettings'>): boolean {
  const { cashier, general } = HelperSettings
  return (
    cashier.active === true &&
    cashier.blockOnBleedLimit === true &&
    Number(cashier.maxCashForBleed) > 0 &&
    isCounter(general)
  )
}

export async function checkBleedLimit(state: Pick<AppState, 'HelperSettings'>): Promise<BleedGate | null> {
  if (!isBleedLimitBlocking(state)) return null
  const limit = Number(state.HelperSettings.cashier.maxCashForBleed)
  const cashAmount = await getCashBalance()
  return cashAmount >= limit ? { cashAmount, limit } : null
}

/** Sets or lifts the gate that asks for a bleed before the next sale. A sale that has begun is never blocked. */
export function refreshBleedGate(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getState().SceneSale.productList.length) return
    let found: BleedGate | null
    try {
      found = await checkBleedLimit(getState())
    } catch (error) {
      const message = getErrorMessage(error)
      reportError('medium', 'terminal-cashier', `Falha ao verificar o ponto de sangria: ${message}`)
      return
    }
    // The operator may have gone on selling while the balance was read.
    const { productList, bleedGate: current } = getState().SceneSale
    if (found && productList.length) return
    const unchanged = found?.cashAmount === current?.cashAmount && found?.limit === current?.limit
    if (!unchanged) dispatch(updateSaleReducer({ bleedGate: found }))
  }
}

/** Where the store does not block the next sale, the operator is only told. */
export function tellFullDrawer(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { active, maxCashForBleed } = getState().HelperSettings.cashier
    const limit = Number(maxCashForBleed)
    if (!active || !(limit > 0) || isBleedLimitBlocking(getState())) return
    try {
      if ((await getCashBalance()) < limit) return
    } catch (error) {
      reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
      return
    }
    const text = 'O valor em caixa está acima do limite permitido.<br>Por favor, efetue uma sangria.'
    dispatch(dialogShow({ title: 'Atenção', text }))
  }
}
