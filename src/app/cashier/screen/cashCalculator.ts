/** Counting the drawer by notes and coins. The count lives in the scene only; just its total goes into the cash row. */

import {
  BANKNOTE_CENTS,
  type CashCount,
  COIN_CENTS,
  centsToValue,
  countTotalCents,
  MAX_COUNT_TOTAL_CENTS,
  MAX_DENOMINATION_QUANTITY,
  type Quantities,
} from '@/cashier/books/cashCount'
import { printCashCountingSlip } from '@/cashier/books/printCashCountingSlip'
import { getMoneyInput, type TypedKey, typeAmountKey } from '@/cashier/movement/typeAmountKey'
import type { KeyNote } from '@/core/keyboard/keyRoad'
import { isEditableElement } from '@/core/kit/isEditableElement'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { parseInputValue } from '@/core/valueGetter/rawInput'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'
import { changeCashierRow, getCashierSceneTitle, NO_COUNT, updateCashierOpenClose } from './cashierOpenClose'

/**
 * The values are field names of the scene state, through which `setCalculatorQuantity` reads and
 * writes a count, so they have to match the slice.
 */
export const QUANTITY_FIELDS = { banknote: 'banknoteQuantities', coin: 'coinQuantities' } as const
export type DenominationKind = keyof typeof QUANTITY_FIELDS

/**
 * A row's position here is its `calculatorIndex`, with the banknotes before the coins. Changing
 * the order changes which row a stored index highlights.
 */
export const CALCULATOR_ROWS: { kind: DenominationKind; cents: number }[] = [
  ...BANKNOTE_CENTS.map(cents => ({ kind: 'banknote' as const, cents })),
  ...COIN_CENTS.map(cents => ({ kind: 'coin' as const, cents })),
]
/** The entry of other values, below the last coin. */
export const CALCULATOR_EXTRA_INDEX = CALCULATOR_ROWS.length

/** The row that takes the total: the highlighted one when it is cash, else the first that is; -1 without any. */
export function findCashPaymentMethodIndex({
  paymentMethodList,
  activeIndex,
}: AppState['SceneCashierOpenClose']): number {
  // The optional access covers an empty list or an index outside it; the search then decides.
  if (paymentMethodList[activeIndex]?.type === 'cash') return activeIndex
  return paymentMethodList.findIndex(row => row.type === 'cash')
}

/**
 * A second call while the calculator is open does nothing, so the highlight does not jump back to
 * the first row. The count is not cleared, so what was counted before hiding is still there.
 */
export function showCashCalculator(): AppThunk {
  return (dispatch, getState) => {
    if (getState().SceneCashierOpenClose.calculatorVisible) return
    // A field that kept the focus would stay the target of the keys, and `handleCalculatorKey`
    // leaves keys from an editable element alone at the extra entry.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    dispatch(updateCashierOpenClose({ calculatorVisible: true, calculatorIndex: 0 }))
  }
}

/**
 * Hides only: quantities, extra values and a half-typed amount stay in the state.
 */
export const hideCashCalculator = () => updateCashierOpenClose({ calculatorVisible: false })

/**
 * Also moves the highlight to the first row, since `NO_COUNT` carries the index; whether the
 * calculator is visible does not change.
 */
export const clearCashCalculator = () => updateCashierOpenClose(NO_COUNT)

/**
 * Clamps to 0 up to the extra entry, so callers may pass the current index plus or minus 1
 * unchecked: -1 becomes 0, and one past the extra entry stays on it.
 */
export const setCalculatorIndex = (index: number) =>
  updateCashierOpenClose({ calculatorIndex: Math.min(Math.max(index, 0), CALCULATOR_EXTRA_INDEX) })

/** Stores a change of the count, unless the total would pass its limit. */
function changeCount(change: Partial<CashCount> & { extraRaw?: string }): AppThunk {
  return (dispatch, getState) => {
    // Lays the change over the current scene and sums that, so the limit is tested on the count as
    // it would become, before anything is stored.
    const total = countTotalCents({ ...getState().SceneCashierOpenClose, ...change })
    // A total exactly at the limit still passes. A refused change is dropped whole, so an
    // `extraRaw` sent along with it is not cleared and the typed amount stays.
    if (total > MAX_COUNT_TOTAL_CENTS) showFastMessage('O total apurado passaria do limite permitido.', 'warning')
    else dispatch(updateCashierOpenClose(change))
  }
}

/**
 * Replaces the quantity of one denomination with what the field now holds; it does not add to it.
 */
export function setCalculatorQuantity(kind: DenominationKind, cents: number, typed: string): AppThunk {
  return (dispatch, getState) => {
    const field = QUANTITY_FIELDS[kind]
    // An empty text counts as 0, and a quantity above the maximum is cut down to it without a
    // message.
    const quantity = Math.min(Number(onlyNumbers(typed)), MAX_DENOMINATION_QUANTITY)
    // The old entry is taken out first, so a quantity of 0 leaves no key behind. From {5000: 2,
    // 1000: 3}, typing 0 for 1000 gives {5000: 2}, and typing 4 gives {5000: 2, 1000: 4}.
    const { [cents]: _replaced, ...others } = getState().SceneCashierOpenClose[field]
    dispatch(changeCount({ [field]: quantity ? { ...others, [cents]: quantity } : others }))
  }
}

export function addCalculatorExtraValue(amount: number): AppThunk {
  return (dispatch, getState) => {
    const { extraValues } = getState().SceneCashierOpenClose
    // Zero, a negative amount and NaN fail the comparison and change nothing. The new amount and
    // the emptied text travel in one change, so both are stored or neither.
    if (amount > 0) dispatch(changeCount({ extraValues: [...extraValues, amount], extraRaw: '' }))
  }
}

/**
 * Works by position, because the same amount may be listed twice. It skips the limit check, as
 * taking away a positive amount cannot raise the total. Position -1, which Delete sends for an
 * empty list, matches nothing.
 */
export function removeCalculatorExtraValue(position: number): AppThunk {
  return (dispatch, getState) => {
    const extraValues = getState().SceneCashierOpenClose.extraValues.filter((_value, index) => index !== position)
    dispatch(updateCashierOpenClose({ extraValues }))
  }
}

/** A touch on the entry of other values: where there may be no keyboard, the keypad asks for the amount. */
export function editCalculatorExtraValue(): AppThunk {
  return (dispatch, getState) => {
    dispatch(setCalculatorIndex(CALCULATOR_EXTRA_INDEX))
    // With this sale model the highlight is enough: the amount is typed through
    // `handleCalculatorKey` into `extraRaw`.
    if (getState().HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL) return
    // Runs when the keypad is confirmed and takes the same road as a typed amount, so the checks
    // for zero and for the limit apply here too.
    const onConfirm = (amount: number) => dispatch(addCalculatorExtraValue(amount))
    dispatch(valueGetterShow({ title: 'Novo valor', money: true, decimal: 2, value: 0, autoClose: true, onConfirm }))
  }
}

/** Carries the counted total into the cash row, and closes the calculator. */
export function useCalculatorTotalInCash(): AppThunk {
  return (dispatch, getState) => {
    const scene = getState().SceneCashierOpenClose
    const index = findCashPaymentMethodIndex(scene)
    const totalCents = countTotalCents(scene)
    // Both refusals return before anything is stored, so the calculator stays open with its count.
    if (index < 0) {
      showFastMessage('Não há forma de pagamento em dinheiro nesta tela para receber o total.', 'warning')
      return
    }
    if (totalCents > MAX_COUNT_TOTAL_CENTS) {
      showFastMessage('O total apurado passa do limite permitido.', 'warning')
      return
    }
    const value = centsToValue(totalCents)
    // The text typed earlier in the row goes together with the value it stood for.
    dispatch(changeCashierRow(index, { value, valueRaw: undefined }))
    dispatch(updateCashierOpenClose({ activeIndex: index, activeIsPristine: true, calculatorVisible: false }))
    // `scene` was read before the dispatches, but only value and typed text of the row have
    // changed since, so its name still holds.
    showFastMessage(`Total de ${formatMoney(value)} levado para ${escapeHtml(scene.paymentMethodList[index].name)}.`)
  }
}

export function printCalculatorCount(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const scene = getState().SceneCashierOpenClose
    const totalCents = countTotalCents(scene)
    if (totalCents <= 0) {
      showFastMessage('Informe alguma quantidade ou valor antes de imprimir.', 'warning')
      return
    }
    // Lists each denomination, with 0 for those that have no key in the count.
    const list = (values: number[], counted: Quantities) =>
      values.map(cents => ({ cents, quantity: counted[cents] ?? 0 }))
    await dispatch(
      printCashCountingSlip({
        title: `Contagem - ${getCashierSceneTitle(scene)}`,
        banknotes: list(BANKNOTE_CENTS, scene.banknoteQuantities),
        coins: list(COIN_CENTS, scene.coinQuantities),
        extraValues: scene.extraValues,
        totalCents,
      }),
    )
  }
}

/** A key in the calculator; digits in a quantity field never come here. Answers whether it acted. */
export function handleCalculatorKey(
  { key, target }: KeyboardEvent,
  { keyCode, actions, scannedProduct }: KeyNote,
): AppThunk<boolean> {
  // The order of the branches matters. Confirming adds the amount at the extra entry but moves
  // down on the other rows, so the test with `isAtExtra` has to come first. Past the moves, a key
  // is taken only at the extra entry and outside an editable element, which handles its own
  // typing.
  return (dispatch, getState) => {
    const { calculatorIndex, extraRaw, extraValues } = getState().SceneCashierOpenClose
    const isAtExtra = calculatorIndex === CALCULATOR_EXTRA_INDEX
    const confirms = key === 'Enter' || actions.includes('CONFIRM')
    const input = getMoneyInput(getState())

    // A product's code is no count.
    if (scannedProduct) dispatch(updateCashierOpenClose({ extraRaw: '' }))
    else if (key === 'Escape' || actions.includes('CANCEL')) dispatch(hideCashCalculator())
    else if (actions.includes('MOVE_UP')) dispatch(setCalculatorIndex(calculatorIndex - 1))
    else if (confirms && isAtExtra) dispatch(addCalculatorExtraValue(parseInputValue(extraRaw, input).value))
    else if (confirms || actions.includes('MOVE_DOWN')) dispatch(setCalculatorIndex(calculatorIndex + 1))
    else if (!isAtExtra || isEditableElement(target)) return false
    else if (key === 'Delete') dispatch(removeCalculatorExtraValue(extraValues.length - 1))
    else {
      // Backspace is handed on as the CLEAR action, whatever actions the hotkeys gave it.
      const pressed: TypedKey = { keyCode, actions: key === 'Backspace' ? ['CLEAR'] : actions }
      // No ceiling applies while typing; the limit is tested on the whole total once the amount is
      // added.
      const typed = typeAmountKey(extraRaw, pressed, input, Number.POSITIVE_INFINITY)
      if (!typed) return false
      dispatch(updateCashierOpenClose({ extraRaw: typed.raw }))
    }
    // True also when nothing visibly changed, as with a move up on the first row or an amount over
    // the limit.
    return true
  }
}
