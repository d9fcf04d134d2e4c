/*
 * Takes the amounts for opening or closing a cashier, by touch or by keyboard, and keeps them in
 * `SceneCashierOpenClose`. A touch selection asks for the amount in a dialog, while keys go
 * through `handleCashierOpenCloseKey`, which either moves the highlight or passes them on to
 * `typeAmount`. Both ways store through `changeRow`. A row holds `value` as the number and
 * `valueRaw` as the text typed so far, and `activeIsPristine` says that the next digit starts a
 * new amount instead of extending the old one.
 */
import { type AppThunk, hasDialogWithButtons, valueGetterShow } from '@/core'
import {
  appendInputComma,
  appendInputDigits,
  formatInputValue,
  getHotkeyActions,
  handleBackToHomeKey,
  isDecimalSeparatorKey,
  isDigitKeyCode,
  isEditableTarget,
  keyCodeToChar,
  parseInputValue,
  removeInputLastChar,
} from '@/helper/Function'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { type CashierRow, updateCashierOpenClose } from './cashierOpenClose'

const DECIMALS = 2
/**
 * Exclusive: 99,999.99 can still be typed, 100,000.00 cannot.
 */
const AMOUNT_LIMIT = 100_000

/**
 * Reads the rows when it is dispatched and replaces the list with a copy; an index outside it
 * changes nothing.
 */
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
          // Dropping the raw text matters: otherwise later typing would continue from an older
          // entry instead of the confirmed value.
          dispatch(changeRow(index, { value: Number.isFinite(value) ? value : 0, valueRaw: undefined }))
          dispatch(updateCashierOpenClose({ activeIsPristine: true }))
        },
      }),
    )
  }
}

/** A key on the scene: moves over the rows, or types the amount of the highlighted one. */
export function handleCashierOpenCloseKey(event: KeyboardEvent): AppThunk {
  return (dispatch, getState) => {
    const state = getState()
    const { calculatorVisible, loading } = state.SceneCashierOpenClose
    // While a dialog or the calculator is open, the keys belong to it.
    if (state.HelperValueGetter.visible || calculatorVisible || hasDialogWithButtons(state)) return
    // The key that leads home is handled before `loading` is looked at, so it is offered even
    // while the scene loads.
    if (handleBackToHomeKey(event, state) || isEditableTarget(event.target) || loading) return

    const { paymentMethodList, activeIndex } = state.SceneCashierOpenClose
    // A negative index means no highlight and counts as the first row, so moving down from there
    // highlights the second.
    const index = Math.max(activeIndex, 0)
    const actions = getHotkeyActions(event.keyCode, state)
    const moveTo = (nextIndex: number) => {
      event.preventDefault()
      dispatch(updateCashierOpenClose({ activeIndex: nextIndex }))
    }
    // The highlight may go one past the last row: with four rows the index reaches 4. No amount
    // can be typed there, and moving up returns to the last row.
    if ((actions.includes('MOVE_DOWN') || actions.includes('CONFIRM')) && index < paymentMethodList.length) {
      moveTo(index + 1)
    } else if (actions.includes('MOVE_UP') && index > 0) {
      moveTo(index - 1)
    } else if (paymentMethodList[index]) {
      dispatch(typeAmount(event, index, actions))
    }
  }
}

function typeAmount(event: KeyboardEvent, index: number, actions: string[]): AppThunk {
  return (dispatch, getState) => {
    const { paymentMethodList, activeIsPristine } = getState().SceneCashierOpenClose
    const row = paymentMethodList[index]
    const commaMode = getState().HelperSettings.general.useCommaForCents === true
    // The raw text is preferred because a number cannot hold a half-typed entry, such as a comma
    // still waiting for its cents.
    const typed = activeIsPristine ? '' : (row.valueRaw ?? formatInputValue(row.value, DECIMALS, commaMode))

    if (actions.includes('CLEAR')) {
      // An untouched or zero amount is emptied at once, otherwise one character goes. An empty
      // text is stored as null, not as 0.
      const raw = activeIsPristine || !row.value ? '' : removeInputLastChar(typed)
      dispatch(changeRow(index, { value: raw ? parseInputValue(raw, DECIMALS, commaMode) : null, valueRaw: raw }))
      return
    }
    let raw: string
    if (commaMode && isDecimalSeparatorKey(event)) raw = appendInputComma(typed, DECIMALS)
    else if (isDigitKeyCode(event.keyCode)) {
      raw = appendInputDigits(typed, String(keyCodeToChar(event.keyCode)), DECIMALS, commaMode)
    } else return

    const value = parseInputValue(raw, DECIMALS, commaMode)
    // A digit that would reach the limit is ignored, and the amount typed so far stays.
    if (value !== null && value >= AMOUNT_LIMIT) return
    event.preventDefault()
    dispatch(changeRow(index, { value, valueRaw: raw }))
    dispatch(updateCashierOpenClose({ activeIsPristine: false }))
  }
}
