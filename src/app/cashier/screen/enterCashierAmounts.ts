/*
 * Turns touches and key presses on the cashier count into a highlighted row and its amount, both
 * kept in SceneCashierOpenClose. A touch highlights a row and may open a value prompt, while a key
 * either moves the highlight or falls through to typeAmount. Both paths share activeIsPristine:
 * while it is true, the next typed key starts a new amount instead of extending the one shown.
 */
import { getMoneyInput, type TypedKey, typeAmountKey } from '@/cashier/movement/typeAmountKey'
import type { KeyNote } from '@/core/keyboard/keyRoad'
import { handleBackToHomeKey } from '@/core/kit/handleBackToHomeKey'
import type { AppThunk } from '@/core/store'
import { formatInputValue } from '@/core/valueGetter/rawInput'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { changeCashierRow, updateCashierOpenClose } from './cashierOpenClose'

/** Highlights a row; on a touch screen its amount is asked at once. */
export function selectCashierPaymentMethod(index: number): AppThunk {
  return (dispatch, getState) => {
    const row = getState().SceneCashierOpenClose.paymentMethodList[index]
    if (!row) return
    dispatch(updateCashierOpenClose({ activeIndex: index }))
    if (getState().HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL) return
    dispatch(
      valueGetterShow({
        title: row.name,
        money: true,
        decimal: 2,
        autoClose: true,
        value: row.value ?? 0,
        onConfirm: (value: number) => {
          // The raw text is dropped with the new value, since typeAmount prefers valueRaw and
          // would otherwise go on from outdated text.
          dispatch(changeCashierRow(index, { value: Number.isFinite(value) ? value : 0, valueRaw: undefined }))
          dispatch(updateCashierOpenClose({ activeIsPristine: true }))
        },
      }),
    )
  }
}

/** A key on the scene: moves over the rows, or types the amount of the highlighted one. Answers whether it acted. */
export function handleCashierOpenCloseKey(
  event: KeyboardEvent,
  { keyCode, actions, owner, scannedProduct }: KeyNote,
): AppThunk<boolean> {
  return (dispatch, getState) => {
    if (owner !== 'scene' && owner !== 'field') return false
    if (handleBackToHomeKey(event, getState())) return true
    const { loading, paymentMethodList, activeIndex } = getState().SceneCashierOpenClose
    if (owner === 'field') return false
    if (loading) return true

    // A negative activeIndex counts as the first row.
    const index = Math.max(activeIndex, 0)
    // A product's code is no amount, and its Enter confirms nothing.
    if (scannedProduct) {
      // Null is not zero: saveCashierOpenClose refuses the count until this row has an amount
      // again.
      dispatch(changeCashierRow(index, { value: null, valueRaw: undefined }))
      return true
    }
    const moveTo = (nextIndex: number) => {
      dispatch(updateCashierOpenClose({ activeIndex: nextIndex }))
      return true
    }
    const goesDown = actions.includes('MOVE_DOWN') || actions.includes('CONFIRM')
    // The highlight may go one past the last row: with 3 rows it stops at index 3, where no row is
    // found and typing answers false.
    if (goesDown && index < paymentMethodList.length) return moveTo(index + 1)
    if (actions.includes('MOVE_UP') && index > 0) return moveTo(index - 1)
    return Boolean(paymentMethodList[index]) && dispatch(typeAmount(index, { keyCode, actions }))
  }
}

function typeAmount(index: number, key: TypedKey): AppThunk<boolean> {
  return (dispatch, getState) => {
    const { paymentMethodList, activeIsPristine } = getState().SceneCashierOpenClose
    const row = paymentMethodList[index]
    const input = getMoneyInput(getState())
    const before = activeIsPristine ? '' : (row.valueRaw ?? formatInputValue(row.value, input))
    const typed = typeAmountKey(before, key, input)
    if (!typed) return false

    const clears = key.actions.includes('CLEAR')
    // CLEAR gives null on an untouched row or one at 0 or null; on a row being edited with 50 in
    // it, the result of typeAmountKey is stored instead.
    const isEmptied = clears && (activeIsPristine || !row.value)
    dispatch(changeCashierRow(index, { value: isEmptied ? null : typed.value, valueRaw: typed.raw }))
    if (!clears) dispatch(updateCashierOpenClose({ activeIsPristine: false }))
    return true
  }
}
