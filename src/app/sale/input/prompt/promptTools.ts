import type { AppDispatch, AppState, AppThunk } from '@/core/store'
import { updateValueGetterReducer, type ValueGetterRequest } from '@/core/valueGetter/valueGetter'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import type { ValueStatus } from '@/type/statuses'

/** What the value entry of a status is built from. */
export type PromptTools = ReturnType<typeof createPromptTools>

/** The value entry of some statuses; null where a status opens none this time. */
export type StatusPrompts = {
  readonly [Status in is.SaleStatus]?: (
    prompt: PromptTools,
  ) => ValueGetterRequest | null | Promise<ValueGetterRequest | null>
}

/** A status that asks for a value has to have one. Only the keyboard counter sells by a total. */
export type AllStatusPrompts = StatusPrompts &
  Required<Pick<StatusPrompts, Exclude<ValueStatus, typeof is.STATUS_WAITING_PRODUCT_TOTAL_VALUE>>>

/** Digits that are a code, not a number: their leading zeros count. */
export const CODE_MASK = '9'.repeat(14)

/** `close` closes the entry that is opened with them. */
export function createPromptTools(dispatch: AppDispatch, getState: () => AppState, close: () => void) {
  const state = getState()
  const closeAnd = (act: () => AppThunk<unknown>) => () => {
    close()
    dispatch(act())
  }
  return {
    dispatch,
    getState,
    state,
    sale: state.SceneSale,
    settings: state.HelperSettings,
    close,
    closeAnd,
    /** The first cancellation only takes back what was typed. */
    clearOrLeave: (leave: () => AppThunk<unknown>) => (value: string) =>
      value ? dispatch(updateValueGetterReducer({ value: '' })) : closeAnd(leave)(),
  }
}

export const toPaymentMethods = () => updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })

/** Reais or per cent, as the operator last chose. */
export function getValueUnit({ typeOfValueEntered }: SceneSaleState) {
  const percent = typeOfValueEntered === 'percent'
  return { decimal: 2, money: !percent, percent }
}

export function switchValueUnit({ typeOfValueEntered }: SceneSaleState) {
  return updateSaleReducer({ typeOfValueEntered: typeOfValueEntered === 'percent' ? 'value' : 'percent' })
}
