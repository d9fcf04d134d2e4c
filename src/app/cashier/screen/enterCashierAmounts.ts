import type { KeyNote } from '@/core/keyboard/keyRoad'
import { handleBackToHomeKey } from '@/core/kit/handleBackToHomeKey'
import type { AppThunk } from '@/core/store'
import {
  appendInputComma,
  appendInputDigits,
  formatInputValue,
  isDecimalSeparatorKey,
  parseInputValue,
  removeInputLastChar,
} from '@/core/valueGetter/rawInput'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { isDigitKeyCode, keyCodeToChar } from '@/helper/Function/keys'
import type { CashierRow } from '@/type/CashierRow'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { updateCashierOpenClose } from './cashierOpenClose'

const DECIMALS = 2
const AMOUNT_LIMIT = 100_000

function changeRow(index: number, change: Partial<CashierRow>): AppThunk {
  return (dispatch, getState) => {
    const rows = getState().SceneCashierOpenClose.paymentMethodList
    dispatch(
      updateCashierOpenClose({
        paymentMethodList: rows.map((row, position) => (position === index ? { ...row, ...change } : row)),
      }),
    )
  }
}

/** Highlights a row; on a touch screen its amount is asked at once. */
export function selectCashierPaymentMethod(index: number): AppThunk {
  return (dispatch, getState) => {
    const { loading, paymentMethodList } = getState().SceneCashierOpenClose
    const row = paymentMethodList[index]
    if (loading || !row) return
    dispatch(updateCashierOpenClose({ activeIndex: index }))
    if (getState().HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL) return
    dispatch(
      valueGetterShow({
        title: row.name,
        money: true,
        decimal: DECIMALS,
        autoClose: true,
        value: row.value ?? 0,
        onConfirm: (value: number) => {
          dispatch(changeRow(index, { value: Number.isFinite(value) ? value : 0, valueRaw: undefined }))
          dispatch(updateCashierOpenClose({ activeIsPristine: true }))
        },
      }),
    )
  }
}

/** A key on the scene: moves over the rows, or types the amount of the highlighted one. Answers whether it acted. */
export function handleCashierOpenCloseKey(
  event: KeyboardEvent,
  { keyCode, actions, owner }: KeyNote,
): AppThunk<boolean> {
  return (dispatch, getState) => {
    if (owner !== 'scene' && owner !== 'field') return false
    if (handleBackToHomeKey(event, getState())) return true
    const { paymentMethodList, activeIndex, loading } = getState().SceneCashierOpenClose
    if (owner === 'field' || loading) return false

    const index = Math.max(activeIndex, 0)
    const moveTo = (nextIndex: number) => {
      dispatch(updateCashierOpenClose({ activeIndex: nextIndex }))
      return true
    }
    const goesDown = actions.includes('MOVE_DOWN') || actions.includes('CONFIRM')
    if (goesDown && index < paymentMethodList.length) return moveTo(index + 1)
    if (actions.includes('MOVE_UP') && index > 0) return moveTo(index - 1)
    return paymentMethodList[index] ? dispatch(typeAmount(index, keyCode, actions.includes('CLEAR'))) : false
  }
}

function typeAmount(index: number, keyCode: number, clears: boolean): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { paymentMethodList, activeIsPristine } = getState().SceneCashierOpenClose
    const row = paymentMethodList[index]
    const options = { decimals: DECIMALS, useComma: getState().HelperSettings.general.useCommaForCents === true }
    const typed = activeIsPristine ? '' : (row.valueRaw ?? formatInputValue(row.value, options))

    if (clears) {
      const raw = removeInputLastChar(typed)
      const value = activeIsPristine || !row.value ? null : parseInputValue(raw, options).value
      dispatch(changeRow(index, { value, valueRaw: raw }))
      return true
    }
    let raw: string
    if (options.useComma && isDecimalSeparatorKey(keyCode)) raw = appendInputComma(typed, options)
    else if (isDigitKeyCode(keyCode)) raw = appendInputDigits(typed, String(keyCodeToChar(keyCode)), options)
    else return false

    const { value } = parseInputValue(raw, options)
    if (value >= AMOUNT_LIMIT) return true
    dispatch(changeRow(index, { value, valueRaw: raw }))
    dispatch(updateCashierOpenClose({ activeIsPristine: false }))
    return true
  }
}
