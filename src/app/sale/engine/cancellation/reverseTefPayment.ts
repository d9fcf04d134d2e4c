import type { AppDispatch, AppState } from '@/core'
import type { SalePayment } from '@/type/SalePayment'

/** Reverses the charge of a card payment; false when it failed. */
export function reverseTefPayment(_dispatch: AppDispatch, _state: AppState, _payment: SalePayment): Promise<boolean> {
  throw new Error('reverseTefPayment is not filled in yet')
}
