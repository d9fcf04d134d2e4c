import type { AppState, AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { isPizzaSize } from '@/order/rules/isPizzaSize'
import { resetProduct } from '@/sale/item/resetProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { ProductRecord } from '@/type/database'
import type { Complements } from '@/type/SaleProduct'

/** True when the product is a pizza size, which this terminal cannot assemble: the operator was told so. */
export function openPizzaAssembly(product: ProductRecord, _scanGeneration: number | null): AppThunk<Promise<boolean>> {
  return async dispatch => {
    if (!(await isPizzaSize(product.idproduct))) return false
    dispatch(showPizzaError('Este caixa ainda não está liberado para vender pizza.'))
    return true
  }
}

export type PizzaLine = { ok: true; snapshot: object; unitPrice: number } | { ok: false; message: string }

/** No pizza is ever assembled here, so there is none to price. */
export async function buildPizzaLine(_state: AppState, _complements: Complements | null): Promise<PizzaLine> {
  return { ok: false, message: 'Não foi possível montar a pizza. Monte de novo.' }
}

export function showPizzaError(message: string): AppThunk<void> {
  return dispatch => {
    dispatch(resetProduct())
    dispatch(updateSaleReducer({ interactiveError: message }))
    dispatch(setLoading(false))
  }
}
